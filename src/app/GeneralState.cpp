#include "app/GeneralState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "engine/device/Device.h"
#include "flow/LoadSceneState.h"
#include "garage/workshop/Workshop.h"
#include "guidance/Guidance.h"

Task GeneralState::Begin()
{
    KeepScreenAwake(true);
    LoadingScreen::SetProgress(0.45f);
    co_await EndOfFrame();                             // the bar is seen to move before the long step
    co_await NextFrame();
    BuildWorkshop();                                   // behind the start-up picture, where nobody misses a frame
    if (!TutorialHelper::StartFSM())
        States::Change<WorldMapRootState>();
}
