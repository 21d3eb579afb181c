/*
 * Checks that a garage hides its children once GarageEnvironment is added, shows them on request,
 * and is forgotten when destroyed.
 */
#include "track/scenery/SceneParts.h"
#include "engine/Scene.h"
#include "engine/render/Camera.h"
#include <doctest/doctest.h>

TEST_CASE("the garage is hidden until it is asked for")
{
    SceneObject& garage = NewObject("garage");
    SceneObject& body = NewObject("body", &garage);
    Component& orbit = NewObject("orbit").Add<Camera>();
    garage.Add<GarageEnvironment>().cameraRotation = orbit;
    CHECK(!body.activeSelf());
    GarageEnvironment::instance()->SetActive(true, false);
    CHECK(body.activeSelf());
    // The second argument, false, is what leaves the orbit switched off.
    CHECK(!orbit.enabled());
    DestroyNow(garage);
    CHECK(!GarageEnvironment::instance());
    UnloadAllScenes();
}
