#include "garage/workshop/FloorMirror.h"
#include "driving/PlayerCar.h"
#include "engine/render/MeshRenderer.h"
#include "garage/Garage.h"

void FloorMirror::Mirror(SceneObject* car)
{
    for (const Twin& twin : std::exchange(m_twins, {}))
        if (twin.image)
            Destroy(twin.image->object());
    m_car = car;
    const LodGroup* detail = car ? car->Get<LodGroup>() : nullptr;
    if (!detail)
        return;
    transform().SetLocalScale({1, -1, 1});
    for (const Ref<MeshRenderer>& part : detail->levels.front().renderers)
    {
        MeshRenderer& image = NewObject(part->object().name, &object()).Add<MeshRenderer>();
        image.mesh = part->mesh;
        image.materials = part->materials;
        image.OwnMaterial().SetShader("FloorMirror");
        m_twins.push_back({part, image});
    }
}

void FloorMirror::LateUpdate()
{
    const Ref<PlayerCar>& shown = CarSelection::Get().visibleCar;
    SceneObject* car = shown ? &shown->object() : nullptr;
    if (car != m_car.get() || !car)
        Mirror(car);
    for (const Twin& twin : m_twins)
    {
        if (!twin.real)
            continue;
        twin.image->transform().SetLocalPose(twin.real->transform().position(), twin.real->transform().rotation());
        if (const ShaderValues& paint = twin.real->Properties(); paint.Find("_Color"))
            twin.image->Properties().SetColor("_Color", paint.GetColor("_Color"));
    }
}
