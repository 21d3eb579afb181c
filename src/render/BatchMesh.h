#pragma once
// Merges what stands still on a car into one mesh for each kind of material: a draw call in place of a dozen.
#include "engine/render/MeshRenderer.h"

struct BatchMeshInfo
{
    std::vector<std::string> materialSubnameVariants;  // a material belongs here when its name contains one of them
    bool keepMeshNormals = false, keepMeshColors = false, keepMeshTangents = false;
    bool keepMeshUV = false, keepMeshUV2 = false, keepMeshUV3 = false, keepMeshUV4 = false;
};

struct BatchMeshConfig
{
    std::vector<BatchMeshInfo> batchInfos;             // the last that matches holds
    std::vector<std::string> ignoreObjectNames;
    int layerIndex = 0;
};

class BatchMesh : public Component
{
public:
    struct Group
    {
        Ref<MeshRenderer> merged;                      // "batch_" and its material's name, below the object
        Ref<MeshRenderer> first;                       // of those that went into it; the whole goes on taking its values
        int firstSlot = 0;
    };

    std::shared_ptr<const BatchMeshConfig> config;

    void Batch();                                      // once; later calls do nothing
    const std::vector<Group>& groups() const { return m_groups; }

    // Those that gave sub-meshes away keep the rest, in a mesh named "..._cleaned". A group that got nothing is left out.
    static std::vector<Group> Do(SceneObject& object, const BatchMeshConfig& config);
    static Mesh ExtractSubmeshData(const Mesh& mesh, size_t subMesh);          // with only the vertices that it uses

    void LateUpdate() override;

private:
    std::vector<Group> m_groups;
    bool m_isBatched = false;
};
