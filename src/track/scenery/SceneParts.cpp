/*
 * Keeps the one garage of the scene within reach of other code and shows or hides its body.
 */
#include "track/scenery/SceneParts.h"
#include "engine/Log.h"
#include "engine/Template.h"

DESCRIBE(GarageEnvironment, FIELD(body), FIELD(cameraRotation));
TEMPLATE_COMPONENT(GarageEnvironment);
DESCRIBE(ttGizmoView, FIELD(wireframe), FIELD(size), FIELD(text));
TEMPLATE_COMPONENT(ttGizmoView);

static Ref<GarageEnvironment>& TheGarage()
{
    static Ref<GarageEnvironment>& garage = *new Ref<GarageEnvironment>;
    return garage;
}

GarageEnvironment* GarageEnvironment::instance()
{
    return TheGarage().get();
}

void GarageEnvironment::Awake()
{
    // Done before the check, so a second garage is hidden too, though it never becomes the
    // instance.
    SetActive(false, true);
    if (instance())
        LogError(fmt::format("{}: there is a garage already", object().name));
    else
        TheGarage() = this;
}

void GarageEnvironment::SetActive(bool value, bool allowCameraRotation)
{
    // Without a body set, the first child becomes it and stays so.
    if (!body && !object().children().empty())
        body = object().children().front();
    if (body)
        body->SetActive(value);
    if (value && cameraRotation)
        cameraRotation->SetEnabled(allowCameraRotation);
}
