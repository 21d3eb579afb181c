/*
 * Keeps an upside-down copy of the shown car under this component's object. LateUpdate hands the
 * visible car to Mirror, which rebuilds the copies when the list of parts has changed and
 * otherwise just brings them up to date with their originals.
 */
#include "garage/workshop/FloorMirror.h"
#include "driving/PlayerCar.h"
#include "engine/render/MeshRenderer.h"
#include "garage/Garage.h"

// What is solid and seen from near
static std::vector<MeshRenderer*> MirroredPartsOf(const SceneObject* car)
{
    std::vector<MeshRenderer*> parts;
    if (const LodGroup* detail = car ? car->GetInChildren<LodGroup>() : nullptr)
        for (const Ref<MeshRenderer>& part : detail->levels.front().renderers)
            if (part && part->isActiveAndEnabled() && part->materials[0]->renderQueue < int(RenderQueue::Decal))
                parts.push_back(part.get());
    return parts;
}

void FloorMirror::Mirror(SceneObject* car)
{
    const std::vector<MeshRenderer*> parts = MirroredPartsOf(car);
    // Compared by renderer and order, so another car or a part switched off rebuilds the lot. A
    // null car gives an empty list, which clears the twins; OnDisable relies on that.
    if (!std::ranges::equal(parts, m_twins, {}, {}, [](const Twin& twin) { return twin.real.get(); }))
    {
        for (const Twin& twin : std::exchange(m_twins, {}))
            if (twin.image)
                DestroyNow(twin.image->object());
        transform().SetLocalScale({1, -1, 1});
        for (MeshRenderer* part : parts)
        {
            MeshRenderer& image = NewObject(part->object().name, &object()).Add<MeshRenderer>();
            image.materials = part->materials;
            image.OwnMaterial().SetShader("FloorMirror");
            image.OwnMaterial().SetKeyword("CAR", true);
            m_twins.push_back({*part, image});
        }
    }
    for (const Twin& twin : m_twins)
    {
        const Transform& real = twin.real->transform();
        const Matrix4& place = real.ToWorld();
        twin.image->mesh = twin.real->mesh;
        // The world pose becomes a local pose under this object, whose y scale of -1 turns it
        // over: a part at height 0.5 hangs at -0.5. The scale comes from the column lengths of the
        // world matrix, so that of the parents is included.
        twin.image->transform().SetLocalPose(real.position(), real.rotation());
        twin.image->transform().SetLocalScale({Length(Vector3(place[0])), Length(Vector3(place[1])), Length(Vector3(place[2]))});
        if (const ShaderValues& paint = twin.real->Properties(); paint.Find("_Color"))
            twin.image->Properties().SetColor("_Color", paint.GetColor("_Color"));
    }
}

void FloorMirror::LateUpdate()
{
    const Ref<PlayerCar>& shown = CarSelection::Get().visibleCar;
    Mirror(shown ? &shown->object() : nullptr);
}
