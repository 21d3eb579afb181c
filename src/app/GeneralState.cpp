#include "app/GeneralState.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "engine/device/Device.h"
#include "flow/LoadSceneState.h"
#include "garage/workshop/Workshop.h"
#include "guidance/Guidance.h"
#include "services/PushNotificationsManager.h"
#include "services/UserPolicyService.h"
#include "services/WhatsNewManager.h"
#include "store/IAPManager.h"

Task GeneralState::Begin()
{
    KeepScreenAwake(true);
    LoadingScreen::SetProgress(0.45f);
    Service<IAPManager>().Initialize();                // here, since a race from the command line has no use for these
    Service<UserPolicyService>().InitAfterTutorials();
    Service<PushNotificationsManager>().InitAfterTutorials();
    Service<WhatsNewManager>().InitAfterTutorials();
    co_await EndOfFrame();                             // the bar is seen to move before the long step
    co_await NextFrame();
    BuildWorkshop();                                   // behind the start-up picture, where nobody misses a frame
    if (!TutorialHelper::StartFSM())
        States::Change<WorldMapRootState>();
}
