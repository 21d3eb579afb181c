/*
 * Takes sub-meshes out of the renderers below an object and joins those whose materials match a
 * config entry into one mesh per entry. Batch runs Do once; Do cuts out each matching sub-mesh
 * with ExtractSubmeshData, trims it with KeepOnly and appends it in the object's own axes.
 * Sub-meshes without a match stay with their renderer in a cleaned mesh. Each group remembers the
 * renderer that founded it, and LateUpdate passes that one's later changes on to the merged one.
 */
#include "render/BatchMesh.h"
#include "engine/Describe.h"

DESCRIBE(BatchMeshInfo, FIELD(materialSubnameVariants), FIELD(keepMeshNormals), FIELD(keepMeshColors), FIELD(keepMeshTangents),
         FIELD(keepMeshUV), FIELD(keepMeshUV2), FIELD(keepMeshUV3), FIELD(keepMeshUV4));
DESCRIBE(BatchMeshConfig, FIELD(batchInfos), FIELD(ignoreObjectNames), FIELD(layerIndex));

namespace
{
std::optional<size_t> BatchOf(const Material* material, const BatchMeshConfig& config)
{
    std::optional<size_t> last;
    for (size_t i = 0; material && i < config.batchInfos.size(); ++i)
        for (const std::string& word : config.batchInfos[i].materialSubnameVariants)
            if (material->name.find(word) != std::string::npos)
                last = i;
    return last;
}

// What is kept and missing is filled with zeros, so that all lists of a batch stay equally long.
void KeepOnly(Mesh& mesh, const BatchMeshInfo& info)
{
    const auto keep = [&](auto& list, bool isKept, auto zero) { list.resize(isKept ? mesh.positions.size() : 0, zero); };
    keep(mesh.normals, info.keepMeshNormals, Vector3());
    keep(mesh.colors, info.keepMeshColors, Color32(0, 0, 0, 0));
    keep(mesh.tangents, info.keepMeshTangents, Vector4());
    const bool keepsUvs[] = {info.keepMeshUV, info.keepMeshUV2, info.keepMeshUV3, info.keepMeshUV4};
    for (size_t i = 0; i < std::size(keepsUvs); ++i)
        keep(mesh.uvs[i], keepsUvs[i], Vector2());
}

BatchMesh::Group NewGroup(SceneObject& object, MeshRenderer& first, size_t slot, const std::shared_ptr<const Mesh>& mesh)
{
    const std::shared_ptr<const Material>& material = first.materials[slot];
    MeshRenderer& merged = NewObject("batch_" + material->name, &object).Add<MeshRenderer>();
    // The mesh is still empty at this point; Do fills it later through its own pointer to the same
    // mesh.
    merged.mesh = mesh;
    merged.materials = {material};
    merged.castsShadow = first.castsShadow;
    merged.Properties() = first.Properties(int(slot));
    return {merged, first, int(slot)};
}

// They keep their slots, and so their materials and values.
std::shared_ptr<const Mesh> WithOnlySubMeshes(const std::vector<size_t>& kept, const Mesh& source)
{
    const auto cleaned = std::make_shared<Mesh>();
    cleaned->name = source.name + "_cleaned";
    // If 0 and 2 are kept, the second is appended with slot 2, not 1.
    for (const size_t k : kept)
        cleaned->Append(BatchMesh::ExtractSubmeshData(source, k), {}, int(k));
    cleaned->Changed();
    return cleaned;
}
}

Mesh BatchMesh::ExtractSubmeshData(const Mesh& mesh, size_t subMesh)
{
    Mesh part;
    std::vector<uint32_t>& corners = part.subMeshes.emplace_back();
    // From old vertex number to new, -1 while not yet taken. Corners 7, 9, 7 copy two vertices and
    // become 0, 1, 0.
    std::vector<int> newNumbers(mesh.positions.size(), -1);
    // A sub-mesh that doesn't exist makes at() throw.
    for (const uint32_t old : mesh.subMeshes.at(subMesh))
    {
        const auto take = [old](auto& to, const auto& from)
        {
            // A list that the mesh lacks is empty and stays so; reading it would run out of range.
            if (!from.empty())
                to.push_back(from[old]);
        };
        if (newNumbers[old] < 0)
        {
            // Counted before the position is added below, so it is the index that this vertex
            // gets.
            newNumbers[old] = int(part.positions.size());
            take(part.positions, mesh.positions);
            take(part.normals, mesh.normals);
            take(part.colors, mesh.colors);
            take(part.tangents, mesh.tangents);
            for (size_t i = 0; i < std::size(mesh.uvs); ++i)
                take(part.uvs[i], mesh.uvs[i]);
        }
        corners.push_back(uint32_t(newNumbers[old]));
    }
    return part;
}

std::vector<BatchMesh::Group> BatchMesh::Do(SceneObject& object, const BatchMeshConfig& config)
{
    // Groups, meshes and the config's entries share one index until the unused groups are erased
    // at the end.
    std::vector<Group> groups(config.batchInfos.size());
    std::vector<std::shared_ptr<Mesh>> meshes(groups.size());
    const Matrix4 toObject = InverseOf(object.transform().ToWorld());
    for (MeshRenderer* renderer : object.GetAllInChildren<MeshRenderer>())
    {
        const std::shared_ptr<const Mesh> source = renderer->mesh;
        if (!source || renderer->materials.empty() || std::ranges::count(config.ignoreObjectNames, renderer->object().name) > 0)
            continue;
        std::vector<size_t> kept;
        for (size_t k = 0; k < source->subMeshes.size(); ++k)
        {
            // With more sub-meshes than materials, the surplus ones use the last: of two
            // materials, sub-mesh 3 takes slot 1.
            const size_t slot = std::min(k, renderer->materials.size() - 1);
            const std::optional<size_t> batch = BatchOf(renderer->materials[slot].get(), config);
            if (!batch)
            {
                kept.push_back(k);
                continue;
            }
            // The first sub-mesh that matches founds the group, and its material, shadow setting
            // and properties then hold for all that follow.
            if (!meshes[*batch])
            {
                meshes[*batch] = std::make_shared<Mesh>();
                groups[*batch] = NewGroup(object, *renderer, slot, meshes[*batch]);
                groups[*batch].merged->object().SetLayer(config.layerIndex);
            }
            Mesh part = ExtractSubmeshData(*source, k);
            KeepOnly(part, config.batchInfos[*batch]);
            // Goes through the world into the object's axes, because the merged renderer hangs
            // directly below the object.
            meshes[*batch]->Append(part, toObject * renderer->transform().ToWorld());
        }
        if (kept.size() < source->subMeshes.size())    // else its mesh stays shared with its like
            renderer->mesh = WithOnlySubMeshes(kept, *source);
    }
    for (const std::shared_ptr<Mesh>& mesh : meshes)
        if (mesh)
            mesh->Changed();
    // From here on a group's index no longer tells its config entry.
    std::erase_if(groups, [](const Group& group) { return !group.merged; });
    return groups;
}

void BatchMesh::Batch()
{
    // The flag is set even without a config, so the config has to be there before the first call.
    if (!std::exchange(m_isBatched, true) && config)
        m_groups = Do(object(), *config);
}

void BatchMesh::LateUpdate()
{
    // Comparing versions first means that only a change costs a copy. Either renderer may be gone
    // by now.
    for (const auto& [merged, first, slot] : m_groups)
        if (merged && first && merged->Properties().version() != first->Properties(slot).version())
        {
            merged->Properties() = first->Properties(slot);
            merged->materials = {first->materials.at(size_t(slot))};
        }
}
