#pragma once
// Small components for whoever writes a scene or the template of a thing.
#include "engine/Object.h"

// What stands around the car in the garage. Hidden until a state of the garage shows it.
class GarageEnvironment : public Component
{
public:
    Ref<SceneObject> body;                     // none: the first child
    Ref<Component> cameraRotation;             // lets the player walk around the car

    static GarageEnvironment* instance();      // null where the scene has none
    void SetActive(bool value, bool allowCameraRotation);

    void Awake() override;
};

// Marks a place on a road piece, which is moved as a whole when the piece is bent. Its values are notes for the author.
class ttGizmoView : public Component
{
public:
    bool wireframe = true;
    float size = 1;
    std::string text;
};
