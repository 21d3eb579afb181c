#pragma once
// What the floors below may ask of the picture of the scene. Cameras and quality levels have headers of their own.

class SceneObject;

// While it is held the scene is not drawn anew, and its last picture stays: a screen covers it.
void HoldScenePicture(bool hold);

// A road piece that lies in its place is drawn only while the camera can see it.
void StartCullingTrackPiece(SceneObject& piece);
void StopCullingTrackPiece(SceneObject& piece);

constexpr const char* roadsideCasterTag = "Roadside";      // of materials that throw a shadow into RoadsideShadows
