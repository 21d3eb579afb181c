#pragma once
// The arches over the road of a race: the models of content/Prefabs/Race/Gates.json. Cars drive through them unharmed.

class SceneObject;
class TrackItem;

enum class GateArch : int { Start, Checkpoint, Finish };

// It speaks the language of that road piece. What stands beside the road where it has its legs goes.
void AddGateArch(GateArch arch, const TrackItem& piece, SceneObject& gate);
