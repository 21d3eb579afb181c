/*
 * Skips null templates and gives each copy a default local pose and unit scale, whatever its
 * template had.
 */
#include "core/spare/SceneServices.h"

void ObjectLoader::Awake()
{
    for (const auto& prefab : prefabs)
    {
        if (!prefab)
            continue;
        Transform& transform = Instantiate(*prefab, &object()).transform();
        transform.SetLocalPose({}, {});
        transform.SetLocalScale({1, 1, 1});
    }
}
