#pragma once
// What the floors below may ask of the picture of the scene. Cameras and quality levels have headers of their own.

class SceneObject;

// While it is held the scene is not drawn anew, and its last picture stays: a screen covers it.
void HoldScenePicture(bool hold);

// A road piece that lies in its place is drawn only while the camera can see it.
void StartCullingTrackPiece(SceneObject& piece);
void StopCullingTrackPiece(SceneObject& piece);

// Tags of materials
constexpr const char* sceneryTag = "RenderType";               // it throws a baked shadow, and paint mirrors it
constexpr const char* drivenOnTag = "SpecialTag";              // the shadows on it also fall on the cars that drive there

constexpr const char* cameraPointTag = "camera point";         // of objects from which the trackside camera films
