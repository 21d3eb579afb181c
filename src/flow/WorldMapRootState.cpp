/*
 * Instantiates the scene resource, adds a root canvas and, on entering, pushes the race choice
 * screen.
 */
#include "flow/WorldMapRootState.h"
#include "engine/Resources.h"
#include "flow/UIRaceChoiceContext.h"

void WorldMapRootState::BuildScene()
{
    Instantiate(*LoadResource<SceneObject>("Scenes/TexasDusk"));
    NewRootCanvas();
}

void WorldMapRootState::OnEnter()
{
    BaseGameState::OnEnter();
    contextOwner->Push<UIRaceChoiceContext>();
}
