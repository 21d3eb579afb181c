/*
 * Makes a copy of the wheel template below its own object when it awakes, and hands the shadow
 * casters to the camera switch above it.
 */
#include "carmodel/spare/WheelInstantiator.h"
#include "core/Layers.h"
#include "engine/Template.h"
#include "engine/render/MeshRenderer.h"
#include "render/CameraSwitch.h"

DESCRIBE(WheelInstantiator, FIELD(wheelPrefab));
TEMPLATE_COMPONENT(WheelInstantiator);

void WheelInstantiator::Awake()
{
    if (!wheelPrefab)
        return;
    SceneObject& wheel = Instantiate(*wheelPrefab, &object());
    // Drops whatever placement the template had, so that the wheel sits exactly on this object.
    wheel.transform().SetLocalPose({}, {});
    wheel.transform().SetLocalScale({1, 1, 1});
    wheel.SetActive(true);
    // Looked for after the copy is made, so that its meshes are among the children.
    if (CarCameraSwitchHandler* views = object().GetInParents<CarCameraSwitchHandler>())
        for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>())
            if (renderer->object().layer() == LayerShadowCasters)
                views->AddToOutsideViewObjects(renderer->object());
}
