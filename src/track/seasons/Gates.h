#pragma once
// The arches over the road of a race: the models of content/Prefabs/Race/Gates.json. Cars drive through them unharmed.

class SceneObject;

enum class GateArch : int { Start, Checkpoint, Finish };

void AddGateArch(GateArch arch, SceneObject& gate);
