/*
 * Stands between the engine and OpenGL: it starts and stops graphics, remembers what is set so
 * that repeated calls are left out, and sends the draws. `card` holds all of this state, and code
 * that changes bindings directly has to call ForgetState afterwards. For a draw the frame values,
 * the instances, the program and the draw state are set first, then Draw is called. DrawingInto
 * objects form a chain: each binds a target, and at its end finishes it and restores the one
 * before.
 */
#include "engine/render/Graphics.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/render/Shader.h"
#include "engine/render/TextureChanges.h"
#include <GLES2/gl2ext.h>
#include <SDL_video.h>

namespace
{
struct Card                                        // what OpenGL holds now, so that nothing is set twice
{
    GraphicsBackend backend = GraphicsBackend::None;
    // Session 0 means no graphics. lastSession survives StopGraphics, so a restart gets a new
    // number and others can tell that their old handles are void.
    unsigned session = 0, lastSession = 0;
    unsigned frameBuffer = 0, instanceBuffer = 0;
    std::shared_ptr<Texture> white;
    std::optional<DrawState> state;
    unsigned program = 0, vertexArray = 0;
    unsigned textures[TextureUnits] = {};
    int activeUnit = -1;
    FrameValues frame;
    // The innermost one alive; each knows the one before it.
    DrawingInto* drawingInto = nullptr;
    FrameStatistics counting, last;
    GLsync pictureBefore = nullptr;
    PFNGLDRAWELEMENTSINSTANCEDBASEINSTANCEEXTPROC drawFromInstance = nullptr;      // null: the card cannot
};

Card& card = *new Card;                            // never destroyed: textures of static objects ask it at the end

constexpr unsigned nothing = ~0u;                  // forces the next call through
}

Instance::Instance(const Matrix4& place, const Color& tint) : color(tint)
{
    // The matrix is stored by columns and sent as three rows, each with its share of the shift in
    // w. The fourth row, 0 0 0 1, is left out.
    for (int row = 0; row < 3; ++row)
        rows[row] = {place[0][row], place[1][row], place[2][row], place[3][row]};
}

unsigned Graphics::Session()
{
    return card.session;
}

void StartGraphics(GraphicsBackend backend)
{
    // Starting twice is allowed: what ran before is ended first. With the backend None the session
    // stays 0, and drawing code tests for that.
    StopGraphics();
    card.backend = backend;
    ForgetShaderFiles();
    if (backend == GraphicsBackend::None)
        return;
    // Without a current context glGetString returns null.
    if (!glGetString(GL_VERSION))
        throw std::logic_error("StartGraphics needs a window with an OpenGL context: call OpenWindow first");
    card.session = ++card.lastSession;
    LogInfo(fmt::format("Drawing with {}, {}", reinterpret_cast<const char*>(glGetString(GL_RENDERER)),
                        reinterpret_cast<const char*>(glGetString(GL_VERSION))));
    // Has to come before the first texture, since the remembered bindings do not hold for a new
    // session.
    Graphics::ForgetState();
    const Color32 white;
    card.white = std::make_shared<Texture>(1, 1, TextureOptions{}, std::as_bytes(std::span(&white, 1)));
    unsigned buffers[2];
    glGenBuffers(2, buffers);
    card.frameBuffer = buffers[0];
    card.instanceBuffer = buffers[1];
    glBindBufferBase(GL_UNIFORM_BUFFER, 0, card.frameBuffer);
    glFrontFace(GL_CW);                            // left-handed axes

    // What a vertex has when its mesh does not say.
    glVertexAttrib3f(NormalPlace, 0, 1, 0);
    // OpenGL uses these where a vertex array has no array enabled for the attribute. The three
    // instance rows make the matrix that changes nothing.
    glVertexAttrib4f(TangentPlace, 0, 0, 0, 0);
    glVertexAttrib4f(ColorPlace, 1, 1, 1, 1);
    glVertexAttrib4f(InstancePlace, 1, 0, 0, 0);
    glVertexAttrib4f(InstancePlace + 1, 0, 1, 0, 0);
    glVertexAttrib4f(InstancePlace + 2, 0, 0, 1, 0);
    glVertexAttrib4f(InstanceColorPlace, 1, 1, 1, 1);
    if (SDL_GL_ExtensionSupported("GL_EXT_base_instance"))
        card.drawFromInstance = reinterpret_cast<PFNGLDRAWELEMENTSINSTANCEDBASEINSTANCEEXTPROC>(
            SDL_GL_GetProcAddress("glDrawElementsInstancedBaseInstanceEXT"));
}

// May be called when nothing is running. The white texture is let go while the session still
// counts as running, and only then is it set to 0. A null fence does no harm, as glDeleteSync
// ignores it.
void StopGraphics()
{
    if (card.session)
    {
        const unsigned buffers[] = {card.frameBuffer, card.instanceBuffer};
        glDeleteBuffers(2, buffers);
        glDeleteSync(card.pictureBefore);
        card.pictureBefore = nullptr;
        card.white.reset();
    }
    card.drawFromInstance = nullptr;
    card.session = 0;
    card.backend = GraphicsBackend::None;
}

GraphicsBackend GetGraphicsBackend()
{
    return card.backend;
}

bool IsLowestGraphicsTier()
{
    // Without a session this stays 0, so the answer is yes. A card with exactly 8192 is no longer
    // in the lowest tier.
    GLint largestTexture = 0;
    if (card.session)
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &largestTexture);
    return largestTexture < 8192;
}

SceneLight& Light()
{
    static auto& light = *new SceneLight;
    return light;
}

FrameStatistics& Graphics::Counting()
{
    return card.counting;
}

void Graphics::BeginFrame()
{
    // The counters are swapped even without a session, so LastFrame() always speaks of the frame
    // before.
    card.last = std::exchange(card.counting, {});
    if (!card.session)
        return;
    // Without a screen to wait for we would run ahead of the card until memory ends.
    constexpr GLuint64 longest = 1'000'000'000;                    // nanoseconds
    if (card.pictureBefore)
    {
        // Waits for the fence set one BeginFrame ago, so the card is never left more than about a
        // frame behind unless the second runs out. The flush bit sends the fence off; without it
        // the wait could be for something the card never received.
        glClientWaitSync(card.pictureBefore, GL_SYNC_FLUSH_COMMANDS_BIT, longest);
        glDeleteSync(card.pictureBefore);
    }
    card.pictureBefore = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

const FrameStatistics& LastFrame()
{
    return card.last;
}

unsigned Graphics::WhiteTexture()
{
    // Needs a running session; without one there is no texture to ask.
    return card.white->handle();
}

// State

void Graphics::ForgetState()
{
    // An empty state equals no other, and `nothing` is no handle in use, so the next call of each
    // kind reaches OpenGL again.
    card.state.reset();
    card.program = card.vertexArray = nothing;
    std::fill(std::begin(card.textures), std::end(card.textures), nothing);
    card.activeUnit = -1;
}

void Graphics::BindTexture(int unit, unsigned handle)
{
    // The two tests are separate: if unit 2 already has the handle but unit 0 is active, only the
    // active unit changes.
    if (std::exchange(card.activeUnit, unit) != unit)              // also when it is bound: the caller may go on to change it
        glActiveTexture(GL_TEXTURE0 + GLenum(unit));
    if (std::exchange(card.textures[unit], handle) != handle)
        glBindTexture(GL_TEXTURE_2D, handle);
}

void Graphics::BindVertexArray(unsigned handle)
{
    if (std::exchange(card.vertexArray, handle) != handle)
        glBindVertexArray(handle);
}

void Graphics::UseProgram(unsigned handle)
{
    if (std::exchange(card.program, handle) != handle)
        glUseProgram(handle);
}

namespace
{
void Switch(GLenum what, bool on)
{
    on ? glEnable(what) : glDisable(what);
}

void SetBlend(Blend blend)
{
    // With Alpha, coverage adds up as new + old * (1 - new): 0.5 over 0.5 gives 0.75. Add,
    // Multiply and Light leave the target's alpha untouched. With Off the factors do not matter
    // and stay as they were.
    Switch(GL_BLEND, blend != Blend::Off);
    // The target's alpha collects coverage, so that a picture of a car can be laid over anything.
    if (blend == Blend::Alpha)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    else if (blend == Blend::Add)
        glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE, GL_ZERO, GL_ONE);
    else if (blend == Blend::Multiply)
        glBlendFuncSeparate(GL_DST_COLOR, GL_ZERO, GL_ZERO, GL_ONE);
    else if (blend == Blend::Light)                // what is bright already gets more of it
        glBlendFuncSeparate(GL_DST_COLOR, GL_ONE, GL_ZERO, GL_ONE);
    else if (blend == Blend::Premultiplied)
        glBlendFunc(GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
}
}

void Graphics::Set(const DrawState& state)
{
    if (card.state == state)
        return;
    card.state = state;
    SetBlend(state.blend);
    Switch(GL_CULL_FACE, state.cull != Cull::Off);
    if (state.cull != Cull::Off)
        glCullFace(state.cull == Cull::Back ? GL_BACK : GL_FRONT);
    // With the test off OpenGL writes no depth either. LEQUAL lets a surface be drawn again at the
    // very same depth.
    Switch(GL_DEPTH_TEST, state.depth != DepthUse::Off);
    glDepthFunc(GL_LEQUAL);
    // The mask holds for glClear as well, so whoever clears the depth must set Write first.
    glDepthMask(state.depth == DepthUse::Write);
    Switch(GL_POLYGON_OFFSET_FILL, state.offset != 0);
    glPolygonOffset(state.offset, state.offset);
}

void Graphics::SetFrame(const FrameValues& values)
{
    // Kept so that DrawingInto can save the values and upload them again when an inner drawing
    // ends.
    card.frame = values;
    glFrontFace(values.projection[0][0] * values.projection[1][1] < 0 ? GL_CCW : GL_CW);   // a mirror turns triangles over
    glBindBuffer(GL_UNIFORM_BUFFER, card.frameBuffer);
    glBufferData(GL_UNIFORM_BUFFER, sizeof values, &values, GL_STREAM_DRAW);
}

void Graphics::SetInstances(std::span<const Instance> instances)
{
    glBindBuffer(GL_ARRAY_BUFFER, card.instanceBuffer);
    // Replaces all instances of the call before; the firstInstance of Draw counts from the start
    // of this span.
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(instances.size_bytes()), instances.data(), GL_STREAM_DRAW);
}

void Graphics::ReadInstancesFrom(size_t first)
{
    // The pointers go into the vertex array that is bound, so Draw binds the mesh's own first. An
    // instance is read as four vectors in a row, the last one being the colour.
    glBindBuffer(GL_ARRAY_BUFFER, card.instanceBuffer);
    for (unsigned i = 0; i < 4; ++i)
    {
        const size_t offset = first * sizeof(Instance) + i * sizeof(Vector4);
        glVertexAttribPointer(InstancePlace + i, 4, GL_FLOAT, GL_FALSE, sizeof(Instance), reinterpret_cast<const void*>(offset));
    }
}

void Graphics::Draw(const Mesh& mesh, int subMesh, size_t firstInstance, int count)
{
    // A part that is missing or empty is passed over. A negative number becomes a huge size_t and
    // is caught by the same test.
    if (size_t(subMesh) >= mesh.m_parts.size() || mesh.m_parts[size_t(subMesh)].second == 0)
        return;
    const auto [first, indices] = mesh.m_parts[size_t(subMesh)];
    BindVertexArray(mesh.m_vertexArray);
    const auto* start = reinterpret_cast<const void*>(size_t(first) * sizeof(uint32_t));
    // Mesa compiles a vertex shader once more for arrays that change between draws, so ours only do where there is no other way.
    if (card.drawFromInstance)
        card.drawFromInstance(GL_TRIANGLES, GLsizei(indices), GL_UNSIGNED_INT, start, count, GLuint(firstInstance));
    else
    {
        ReadInstancesFrom(firstInstance);
        glDrawElementsInstanced(GL_TRIANGLES, GLsizei(indices), GL_UNSIGNED_INT, start, count);
    }
    ++card.counting.draws;
    card.counting.instances += count;
    // 36 indices and 10 instances count as 120 triangles.
    card.counting.triangles += int(indices) / 3 * count;
    if (afterDraw)
        afterDraw();
}

// Targets

Vector2 Graphics::SizeOf(const RenderTexture* target)
{
    // At least one pixel each way for the window, since callers divide by the size.
    return target ? Vector2(float(target->width()), float(target->height())) : glm::max(WindowSize(), Vector2(1, 1));
}

unsigned Graphics::FrameOf(const RenderTexture* target)
{
    if (!target)
        return 0;
    // A target with several samples per pixel is drawn into their own frame, and ResolveSamples
    // brings the result into the texture.
    return target->m_samplesFrame ? target->m_samplesFrame : target->m_frame;
}

void Graphics::ResolveSamples(const RenderTexture& from, unsigned toFrame)
{
    if (!from.m_samplesFrame)
        return;
    glBindFramebuffer(GL_READ_FRAMEBUFFER, from.m_samplesFrame);
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, toFrame);
    // Samples can only be merged between areas of equal size, hence the same corners twice. The
    // scissor box cuts this copy too, so it must be off here.
    glBlitFramebuffer(0, 0, from.m_width, from.m_height, 0, 0, from.m_width, from.m_height, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

void Graphics::Finish(RenderTexture& target)
{
    // A target that finishes late is not resolved here. Mipmaps come second because they are made
    // from the resolved texture.
    if (!target.m_finishesLate)
        ResolveSamples(target, target.m_frame);
    if (target.m_options.mipmaps)
    {
        BindTexture(0, target.m_handle);
        glGenerateMipmap(GL_TEXTURE_2D);
    }
}

// Objects have to end in the reverse order of their making, as local variables do, because each
// hands the chain back to the one it found.
DrawingInto::DrawingInto(RenderTexture* target, const Rect& part)
    : m_target(target), m_part(part), m_before(card.drawingInto), m_valuesBefore(card.frame)
{
    card.drawingInto = this;
    if (m_target)
        ++textureChanges;
    Bind();
}

DrawingInto::~DrawingInto()
{
    // First of all, or resolving in Finish would only copy the piece inside the box.
    glDisable(GL_SCISSOR_TEST);
    if (m_target)
        Graphics::Finish(*m_target);
    card.drawingInto = m_before;
    // The outer drawing goes on as if nothing had happened: its frame, viewport, scissor and
    // uniform values are set again.
    if (m_before)
    {
        m_before->Bind();
        Graphics::SetFrame(m_valuesBefore);
    }
    else
        glBindFramebuffer(GL_FRAMEBUFFER, 0);
}

void DrawingInto::Bind() const
{
    const Vector2 size = Graphics::SizeOf(m_target), from = glm::round(Vector2(m_part.x, m_part.y) * size);
    // The far edge is rounded by itself, not the width, so two parts that share an edge at 0.5
    // meet at the same pixel even when the target is 1001 wide. The floor of zero is needed
    // because OpenGL refuses negative sizes.
    const Vector2 extent = glm::max(glm::round(Vector2(m_part.XMax(), m_part.YMax()) * size) - from, Vector2());
    glBindFramebuffer(GL_FRAMEBUFFER, Graphics::FrameOf(m_target));
    glViewport(GLint(from.x), GLint(from.y), GLsizei(extent.x), GLsizei(extent.y));
    glScissor(GLint(from.x), GLint(from.y), GLsizei(extent.x), GLsizei(extent.y));
    // The viewport does not hold back glClear, so a part needs the scissor box as well.
    Switch(GL_SCISSOR_TEST, m_part != Rect{0, 0, 1, 1});
}

Picture ReadScreen()
{
    const Vector2 size = Graphics::SizeOf(nullptr);
    // Without a session the caller still gets a picture of the right size, only with nothing read
    // into it.
    Picture picture{int(size.x), int(size.y), std::vector<Color32>(size_t(size.x) * size_t(size.y))};
    if (!Graphics::Session())
        return picture;
    const DrawingInto screen(nullptr);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    // Rows come from the bottom up.
    glReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, picture.pixels.data());
    for (Color32& pixel : picture.pixels)
        pixel.a = 255;                             // the screen has none
    return picture;
}

void CopyPicture(const Texture& from, RenderTexture* to, Material* through)
{
    static const std::shared_ptr<Mesh> whole = []
    {
        auto mesh = std::make_shared<Mesh>();      // one triangle that covers the picture
        // The triangle reaches out to 3, with uv 2 there, so that uv is exactly 1 at the picture's
        // edge; what sticks out is cut off. One triangle has no diagonal seam as two would.
        mesh->positions = {{-1, -1, 0}, {-1, 3, 0}, {3, -1, 0}};
        mesh->uvs[0] = {{0, 0}, {0, 2}, {2, 0}};
        mesh->subMeshes = {{0, 1, 2}};
        mesh->Changed();
        return mesh;
    }();
    static Material& plain = *new Material("Copy");
    if (!Graphics::Session())
        return;
    const Material& material = through ? *through : plain;
    const Instance instance({}, Color());
    // Starts from the values in force, so `through` sees the same light and camera; only size and
    // time are new.
    FrameValues frame = card.frame;
    const Vector2 size = Graphics::SizeOf(to);
    frame.screen = {size.x, size.y, float(Time::UnscaledNow()), 0};
    Graphics::Upload(*whole);
    const DrawingInto target(to);
    Graphics::SetFrame(frame);
    Graphics::SetInstances({&instance, 1});
    Program& program = Program::For(material);
    program.Use(material);
    // After Use, so that `from` wins over a "_MainTex" of the material.
    program.SetNow("_MainTex", &from);
    Graphics::Set(program.state());
    Graphics::Draw(*whole, 0, 0, 1);
}
