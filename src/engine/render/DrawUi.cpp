/*
 * Draws the triangles of the interface, given in pixels, to the screen or into a render texture.
 * DrawUi uploads all vertices and indices once, then goes through the batches in the order given;
 * each brings its clip, its way of shading, a texture and perhaps a mask. The buffers and the
 * plain materials are kept from call to call, and the buffers are made anew when the graphics
 * session has changed. Frame values and target are set for the whole call, and DrawingInto gives
 * the former ones back.
 */
#include "engine/render/Shader.h"
#include "engine/Time.h"

namespace
{
struct UiBuffers
{
    // `session` tells in which session the three handles were made. It begins at 0, which no
    // running session has, so the first drawing makes them.
    unsigned vertexArray = 0, vertices = 0, indices = 0, session = 0;
};

void MakeBuffers(UiBuffers& buffers)
{
    unsigned made[2];
    glGenVertexArrays(1, &buffers.vertexArray);
    glGenBuffers(2, made);
    buffers = {buffers.vertexArray, made[0], made[1], Graphics::Session()};
    // The vertex array has to be bound first, as it records everything below: the index buffer,
    // the enabled attributes, and for each pointer the vertex buffer that is bound at that moment.
    Graphics::BindVertexArray(buffers.vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffers.indices);
    const auto offset = [](size_t bytes) { return reinterpret_cast<const void*>(bytes); };
    glEnableVertexAttribArray(PositionPlace);
    glEnableVertexAttribArray(UvPlace);
    glEnableVertexAttribArray(ColorPlace);
    glVertexAttribPointer(PositionPlace, 2, GL_FLOAT, GL_FALSE, sizeof(UiVertex), offset(offsetof(UiVertex, position)));
    glVertexAttribPointer(UvPlace, 2, GL_FLOAT, GL_FALSE, sizeof(UiVertex), offset(offsetof(UiVertex, uv)));
    // GL_TRUE turns the bytes 0 to 255 into 0 to 1.
    glVertexAttribPointer(ColorPlace, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(UiVertex), offset(offsetof(UiVertex, color)));
}

FrameValues PixelView(Vector2 size)
{
    FrameValues values;
    // Written column by column: x becomes 2x / width - 1, so in a picture 1920 wide 0 goes to -1,
    // 960 to 0 and 1920 to 1. The same holds for y, with 0 at the lower edge, where glScissor
    // counts from too.
    values.projection = Matrix4(2 / size.x, 0, 0, 0, 0, 2 / size.y, 0, 0, 0, 0, 1, 0, -1, -1, 0, 1);
    values.viewProjection = values.projection;
    values.screen = {size.x, size.y, float(Time::UnscaledNow()), 0};
    return values;
}

// False when nothing of it is inside the picture.
bool SetClip(const Rect& clip, Vector2 size)
{
    // Clamping comes first, so that huge values fit into an int. Both edges are rounded in the
    // same way: two clips that meet at 10.5 both put the edge at 11, without gap or overlap.
    const int left = int(std::floor(std::clamp(clip.x, 0.0f, size.x) + 0.5f)), right = int(std::floor(std::clamp(clip.XMax(), 0.0f, size.x) + 0.5f));
    const int low = int(std::floor(std::clamp(clip.y, 0.0f, size.y) + 0.5f)), high = int(std::floor(std::clamp(clip.YMax(), 0.0f, size.y) + 0.5f));
    if (left >= right || low >= high)
        return false;
    glScissor(left, low, right - left, high - low);
    return true;
}

// One material for each way of shading, with and without a mask.
Material& MaterialFor(const UiBatch& batch)
{
    // A custom batch without a material falls through to the plain picture.
    if (batch.shading == UiShading::Custom && batch.material)
        return *batch.material;
    static std::vector<Material>& materials = *[]
    {
        auto* all = new std::vector<Material>;
        all->reserve(6);
        for (const UiShading shading : {UiShading::Picture, UiShading::Glyph, UiShading::Grey})
            for (const bool masked : {false, true})
            {
                Material& material = all->emplace_back("Ui");
                material.SetKeyword("GLYPH", shading == UiShading::Glyph);
                material.SetKeyword("GREY", shading == UiShading::Grey);
                material.SetKeyword("MASK", masked);
            }
        return all;
    }();
    // The list holds pairs, without and with mask, in the order of the loop above: shading 1 with
    // a mask is entry 3. So that order has to follow the numbers of UiShading.
    return materials[(batch.shading == UiShading::Custom ? 0 : 2 * int(batch.shading)) + (batch.mask ? 1 : 0)];
}

void SetMask(Program& program, const UiBatch& batch)
{
    const Rect& place = batch.maskRect;
    // One over the size, so that the shader can multiply: a mask 200 wide gives 0.005. The floor
    // avoids a division by zero for an empty one.
    const Vector4 rect(place.x, place.y, 1 / std::max(place.width, 1e-6f), 1 / std::max(place.height, 1e-6f));
    program.SetNow("_MaskRect", rect);
    program.SetNow("_MaskTex", batch.mask);
}
}

void DrawUi(std::span<const UiVertex> vertices, std::span<const uint32_t> indices, std::span<const UiBatch> batches, RenderTexture* target)
{
    if (!Graphics::Session() || batches.empty())
        return;
    static UiBuffers buffers;
    if (buffers.session != Graphics::Session())
        MakeBuffers(buffers);
    const Vector2 size = Graphics::SizeOf(target);
    const DrawingInto drawing(target);
    Graphics::SetFrame(PixelView(size));
    Graphics::BindVertexArray(buffers.vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, buffers.vertices);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
    // This fills the index buffer of the bound vertex array, so BindVertexArray must come before
    // it.
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size_bytes()), indices.data(), GL_STREAM_DRAW);
    glEnable(GL_SCISSOR_TEST);
    for (const UiBatch& batch : batches)
    {
        if (batch.indexCount == 0 || !SetClip(batch.clip, size))
            continue;
        // Added as size_t, since the sum of two 32-bit numbers could wrap round and pass the test.
        if (batch.firstIndex + size_t(batch.indexCount) > indices.size())
            throw std::logic_error("An interface batch has more triangles than there are");
        const Material& material = MaterialFor(batch);
        Program& program = Program::For(material);
        program.Use(material);
        // A custom material without a texture in its batch keeps its own "_MainTex". It is set
        // after Use, so that the batch's texture wins.
        if (batch.texture || batch.shading != UiShading::Custom)
            program.SetNow("_MainTex", batch.texture);
        if (batch.mask)
            SetMask(program, batch);
        Graphics::Set(program.state());
        // OpenGL wants the start in bytes, four for each index. This does not go through
        // Graphics::Draw, so the counters are raised by hand.
        glDrawElements(GL_TRIANGLES, GLsizei(batch.indexCount), GL_UNSIGNED_INT, reinterpret_cast<const void*>(size_t(batch.firstIndex) * 4));
        ++Graphics::Counting().draws;
        Graphics::Counting().triangles += int(batch.indexCount / 3);
    }
}
