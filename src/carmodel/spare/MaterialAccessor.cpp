/*
 * Hands out a renderer's materials as its own copies, by slot or all in turn.
 */
#include "carmodel/spare/MaterialAccessor.h"

int MaterialAccessor::Count() const
{
    const MeshRenderer* renderer = object().Get<MeshRenderer>();
    return renderer ? int(renderer->materials.size()) : 0;
}

Material* MaterialAccessor::Get(int index)
{
    if (index < 0 || index >= Count())
        throw std::out_of_range(object().name + " has no material " + std::to_string(index));
    // Without a renderer Count is 0, so the range check has already thrown.
    MeshRenderer& renderer = *object().Get<MeshRenderer>();
    return renderer.materials[size_t(index)] ? &renderer.OwnMaterial(index) : nullptr;
}

void MaterialAccessor::ForEach(const std::function<void(Material&)>& action)
{
    // Going through Get gives every filled slot its own copy, even when there is no action.
    for (int i = 0; i < Count(); ++i)
        if (Material* material = Get(i); material && action)
            action(*material);
}
