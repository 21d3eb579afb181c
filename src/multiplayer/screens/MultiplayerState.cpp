/*
 * Entering shows the world map, then tries to enter the lobby over it; leaving removes the lobby's
 * screens.
 */
#include "multiplayer/screens/MultiplayerState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "multiplayer/screens/UIMultiplayerContext.h"

void MultiplayerState::OnEnter()
{
    WorldMapState::ShowMapUnlessOnTop();
    UIMultiplayerContext::TryEnterMp();
}

void MultiplayerState::OnExit()
{
    UIMultiplayerContext::ExitMp();
}
