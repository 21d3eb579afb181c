#include "multiplayer/screens/MultiplayerState.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "multiplayer/screens/UIMultiplayerContext.h"

void MultiplayerState::OnEnter()
{
    if (!ContextOwner::ofState()->IsActive<UIMapContext>())            // he comes from a race or the garage
        WorldMapState::ClearAndPushInitialWorldMapContexts();
    UIMultiplayerContext::TryEnterMp();
}

void MultiplayerState::OnExit()
{
    UIMultiplayerContext::ExitMp();
}
