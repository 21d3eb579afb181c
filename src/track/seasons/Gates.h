#pragma once
// The arches over the road of a race: the models of content/Prefabs/Race/Gates.json. Cars drive through them unharmed.

class SceneObject;
class TrackItem;

enum class GateArch : int { Start, Checkpoint, Finish };

void AddGateArch(GateArch arch, const TrackItem& piece, SceneObject& gate);    // it speaks the language of that road piece
