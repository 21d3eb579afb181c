#include "campaign/screens/WorldMapRootState.h"
#include "campaign/screens/UIRaceChoiceContext.h"
#include "engine/Resources.h"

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
