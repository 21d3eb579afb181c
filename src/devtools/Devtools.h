#pragma once
// What the game knows of the developer's tools (docs/devtools.md). A player's build makes none of them.

class SceneObject;

void AddDeveloperTools(SceneObject& services);         // the debug menu with its one page
