#include "app/GeneralState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "engine/device/Device.h"
#include "garage/workshop/Workshop.h"
#include "guidance/Guidance.h"

Task GeneralState::Begin()
{
    KeepScreenAwake(true);
    co_await NextFrame();
    BuildWorkshop();                                   // behind the start-up picture, where nobody misses a frame
    if (!TutorialHelper::StartFSM())
        States::Change<WorldMapRootState>();
}
