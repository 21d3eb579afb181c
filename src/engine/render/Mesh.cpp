/*
 * Holds a mesh as separate lists on the processor's side and copies them to the card when needed.
 * Edits end in Changed or Append, which set the dirty flag and keep the bounds; Upload later sees
 * the flag, checks the lists, packs them into one interleaved buffer and joins the submeshes'
 * indices into another. The names of the card's objects count only within the graphics session
 * that made them, so both the destructor and Upload compare sessions first.
 */
#include "engine/render/Mesh.h"
#include "engine/Log.h"
#include "engine/render/DrawList.h"

// The vertex array and buffers are not taken over: each mesh deletes its own, and shared names
// would be deleted twice.
Mesh::Mesh(const Mesh& other)
    : Object(other), name(other.name), positions(other.positions), normals(other.normals), tangents(other.tangents),
      colors(other.colors), subMeshes(other.subMeshes), m_bounds(other.m_bounds), m_changesOften(other.m_changesOften)
{
    std::copy(std::begin(other.uvs), std::end(other.uvs), std::begin(uvs));
}

Mesh::~Mesh()
{
    // After a change of session the old names may belong to other objects, so they are left alone.
    if (!m_vertexArray || m_session != Graphics::Session())
        return;
    const unsigned buffers[] = {m_vertices, m_indices};
    Graphics::BindVertexArray(0);
    glDeleteVertexArrays(1, &m_vertexArray);
    glDeleteBuffers(2, buffers);
}

// Must follow direct edits of the lists, or Upload keeps the card's old copy. Once a mesh counts
// as often changing, a later call with false does not undo it.
void Mesh::Changed(bool oftenFromNowOn)
{
    m_changesOften |= oftenFromNowOn;
    m_dirty = true;
    if (positions.empty())
    {
        m_bounds = {};
        return;
    }
    Vector3 low = positions.front(), high = low;
    for (const Vector3& position : positions)
    {
        low = glm::min(low, position);
        high = glm::max(high, position);
    }
    // Centre and half size: corners (0, 0, 0) and (4, 2, 0) give (2, 1, 0) for both.
    m_bounds = {(low + high) * 0.5f, (high - low) * 0.5f};
}

int Mesh::TriangleCount() const
{
    size_t count = 0;
    for (const auto& indices : subMeshes)
        count += indices.size() / 3;
    return int(count);
}

// One bit per optional list, normals highest: normals and the first uvs alone give 64 + 8 = 72.
// The result is never negative, which lets Upload use -1 for a layout not yet described.
int Mesh::Layout() const
{
    int layout = 0;
    for (const bool has : {!normals.empty(), !tangents.empty(), !colors.empty(), !uvs[0].empty(), !uvs[1].empty(), !uvs[2].empty(), !uvs[3].empty()})
        layout = layout * 2 + has;
    return layout;
}

// An empty list counts as absent and is fine. The text continues a sentence that begins with the
// mesh's name. Upload relies on this check: packing writes one entry per position, and the card
// must not read past the last vertex.
const char* Mesh::FindFault() const
{
    const auto fits = [this](const auto& list) { return list.empty() || list.size() == positions.size(); };
    if (!fits(normals) || !fits(tangents) || !fits(colors) || !std::all_of(std::begin(uvs), std::end(uvs), fits))
        return "has lists of different lengths";
    for (const auto& indices : subMeshes)
        for (const uint32_t index : indices)
            if (index >= positions.size())
                return "has triangles with vertices that do not exist";
    return nullptr;
}

// Sums the cross products of the triangles around each vertex, so large triangles weigh more, then
// scales to length 1. Vertices without a triangle point Up. Indices must be valid already, and the
// dirty flag is not touched, so Changed has to follow.
void Mesh::RecalculateNormals()
{
    normals.assign(positions.size(), {});
    for (const auto& indices : subMeshes)
        for (size_t i = 0; i + 2 < indices.size(); i += 3)
        {
            const uint32_t a = indices[i], b = indices[i + 1], c = indices[i + 2];
            const Vector3 weighted = Cross(positions[b] - positions[a], positions[c] - positions[a]);   // by the triangle's size
            normals[a] += weighted;
            normals[b] += weighted;
            normals[c] += weighted;
        }
    for (Vector3& normal : normals)
    {
        const float length = Length(normal);       // tiny triangles have short ones, so no Normalize()
        normal = length > 0 ? normal / length : Up;
    }
}

namespace
{
// Keeps a list either absent or as long as the positions. With 3 vertices before and 2 added, a
// list that only the other mesh has is first filled to 3 with the default, then gets its 2; one
// that only this mesh has is filled from 3 to 5.
template<class T>
void AppendList(std::vector<T>& list, const std::vector<T>& other, size_t before, size_t added, const T& missing)
{
    if (list.empty() && other.empty())
        return;
    list.resize(before, missing);
    list.insert(list.end(), other.begin(), other.end());
    list.resize(before + added, missing);
}
}

// The other mesh must be a different one, as its lists are read while these grow. All its
// submeshes end up in the one chosen here, which is created if need be.
void Mesh::Append(const Mesh& other, const Matrix4& place, int intoSubMesh)
{
    const size_t before = positions.size(), added = other.positions.size();
    AppendList(normals, other.normals, before, added, Up);
    AppendList(tangents, other.tangents, before, added, Vector4(1, 0, 0, 1));
    AppendList(colors, other.colors, before, added, Color32());
    for (int i = 0; i < 4; ++i)
        AppendList(uvs[i], other.uvs[i], before, added, Vector2());
    const glm::mat3 turn(place);
    // The inverse transpose keeps normals upright on their surface under uneven scaling; tangents
    // lie in the surface and turn with the plain matrix.
    const glm::mat3 turnNormals = glm::transpose(glm::inverse(turn));
    for (const Vector3& position : other.positions)
        positions.push_back(TransformPoint(place, position));
    for (size_t i = before; i < normals.size(); ++i)
        normals[i] = Normalize(turnNormals * normals[i]);
    for (size_t i = before; i < tangents.size(); ++i)
        tangents[i] = Vector4(Normalize(turn * Vector3(tangents[i])), tangents[i].w);
    if (subMeshes.size() <= size_t(intoSubMesh))
        subMeshes.resize(size_t(intoSubMesh) + 1);
    const bool mirrored = glm::determinant(turn) < 0;   // front faces would show their backs
    std::vector<uint32_t>& indices = subMeshes[size_t(intoSubMesh)];
    for (const auto& list : other.subMeshes)
        for (size_t i = 0; i + 2 < list.size(); i += 3)
            for (const size_t corner : {i, i + (mirrored ? 2 : 1), i + (mirrored ? 1 : 2)})
                indices.push_back(list[corner] + uint32_t(before));
    m_dirty = true;
    if (other.positions.empty())
        return;
    const Bounds joined = MoveBounds(other.bounds(), place);   // a merge of many must not measure all of them each time
    // The bounds of an empty mesh are no real box; joining with them would pull in the origin.
    if (before == 0)
        m_bounds = joined;
    else
        m_bounds.Add(joined);
}

// The card's copy

namespace
{
// All lists of a vertex lie side by side: the card then reads one stretch of memory.
struct Layout
{
    size_t stride = 0;
    std::vector<std::byte>& bytes;
    bool isNew = true;                             // to the vertex array

    // Writes one list into its slot of every vertex, a stride apart. The attribute call remembers
    // the buffer bound at that moment, and its last argument is a byte offset into it, not an
    // address.
    template<class T>
    void Add(unsigned place, const std::vector<T>& list, int numbers, GLenum type, bool normalized, size_t offset) const
    {
        if (isNew && list.empty())
            glDisableVertexAttribArray(place);
        if (list.empty())
            return;
        std::byte* to = bytes.data() + offset;
        for (const T& value : list)
        {
            std::memcpy(to, &value, sizeof value);
            to += stride;
        }
        if (!isNew)
            return;
        glEnableVertexAttribArray(place);
        glVertexAttribPointer(place, numbers, type, normalized, GLsizei(stride), reinterpret_cast<const void*>(offset));
    }
};

// Returns where the list starts within a vertex and moves the stride on. Positions and normals of
// 12 bytes and uvs of 8 start at 0, 12 and 24, with a stride of 32; an empty list takes no room.
template<class T>
size_t Place(size_t& stride, const std::vector<T>& list)
{
    return std::exchange(stride, stride + (list.empty() ? 0 : sizeof(T)));
}

// The vertices as the card reads them. Mesa treats an array that is described often as another kind, and compiles its shaders
// again, so the vertex array only hears how they lie when that is new.
std::span<const std::byte> PackVertices(const Mesh& mesh, bool isNewLayout)
{
    static std::vector<std::byte> bytes;           // kept: meshes that change every frame need no new memory
    size_t stride = 0;
    const size_t position = Place(stride, mesh.positions), normal = Place(stride, mesh.normals), tangent = Place(stride, mesh.tangents);
    const size_t color = Place(stride, mesh.colors);
    size_t uv[4];
    for (int i = 0; i < 4; ++i)
        uv[i] = Place(stride, mesh.uvs[i]);
    // Must come before the lists are added, as they are written through a raw pointer. The span
    // returned below stays valid only until the next call.
    bytes.resize(stride * mesh.positions.size());
    const Layout layout{stride, bytes, isNewLayout};
    layout.Add(PositionPlace, mesh.positions, 3, GL_FLOAT, false, position);
    layout.Add(NormalPlace, mesh.normals, 3, GL_FLOAT, false, normal);
    layout.Add(TangentPlace, mesh.tangents, 4, GL_FLOAT, false, tangent);
    layout.Add(ColorPlace, mesh.colors, 4, GL_UNSIGNED_BYTE, true, color);
    for (unsigned i = 0; i < 4; ++i)
        layout.Add(UvPlace + i, mesh.uvs[i], 2, GL_FLOAT, false, uv[i]);
    return bytes;
}
}

void Graphics::Upload(const Mesh& mesh)
{
    if (mesh.m_vertexArray && mesh.m_session == Session() && !mesh.m_dirty)
        return;
    if (const char* fault = mesh.FindFault())      // a damaged mesh must not take the whole picture with it
    {
        LogOnce(LogLevel::Error, fmt::format("Mesh '{}' {}; it is not drawn", mesh.name, fault));
        // Without parts nothing of the old copy remains listed. The dirty flag stays set, so the
        // lists are checked again next time.
        mesh.m_parts.clear();
        return;
    }
    if (mesh.positions.empty())                    // as smoke often is: the vertex array keeps its layout
    {
        mesh.m_parts.clear();
        return;
    }
    if (!mesh.m_vertexArray || mesh.m_session != Session())
    {
        unsigned buffers[2];
        glGenVertexArrays(1, &mesh.m_vertexArray);
        glGenBuffers(2, buffers);
        mesh.m_vertices = buffers[0];
        mesh.m_indices = buffers[1];
        mesh.m_session = Session();
        // Matches no real layout, so the attributes are described to the new vertex array below.
        mesh.m_layout = -1;
        BindVertexArray(mesh.m_vertexArray);
        for (unsigned place = InstancePlace; place <= InstanceColorPlace; ++place)
        {
            glEnableVertexAttribArray(place);
            // These advance once per instance instead of once per vertex.
            glVertexAttribDivisor(place, 1);
        }
        ReadInstancesFrom(0);
    }
    // Comes before the index buffer, whose binding is stored in the vertex array that is current.
    BindVertexArray(mesh.m_vertexArray);
    glBindBuffer(GL_ARRAY_BUFFER, mesh.m_vertices);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, mesh.m_indices);

    // Which lists exist settles all offsets and the stride, so an equal layout needs no new
    // description. The buffer keeps its name when refilled, and the attributes go on pointing to
    // it.
    const int before = std::exchange(mesh.m_layout, mesh.Layout());
    const std::span<const std::byte> vertices = PackVertices(mesh, mesh.m_layout != before);
    const GLenum usage = mesh.m_changesOften ? GL_STREAM_DRAW : GL_STATIC_DRAW;
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(vertices.size()), vertices.data(), usage);

    static std::vector<uint32_t> indices;
    indices.clear();
    mesh.m_parts.clear();
    for (const auto& part : mesh.subMeshes)
    {
        // First index and count within the joined list: submeshes of 6 and 3 indices become (0, 6)
        // and (6, 3).
        mesh.m_parts.emplace_back(uint32_t(indices.size()), uint32_t(part.size()));
        indices.insert(indices.end(), part.begin(), part.end());
    }
    glBufferData(GL_ELEMENT_ARRAY_BUFFER, GLsizeiptr(indices.size() * sizeof(uint32_t)), indices.data(), usage);
    mesh.m_dirty = false;
}
