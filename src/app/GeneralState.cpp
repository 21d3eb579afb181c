#include "app/GeneralState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "engine/device/Device.h"
#include "guidance/Guidance.h"

Task GeneralState::Begin()
{
    KeepScreenAwake(true);
    co_await NextFrame();
    if (!TutorialHelper::StartFSM())
        States::Change<WorldMapRootState>();
}
