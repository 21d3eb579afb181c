#include "account/screens/ProfileNotice.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Career.h"

static bool CanTellPlayer()
{
    if (!IsOnWorldMap() || !ContextOwner::ofState() || LoadingScreen::isShown())
        return false;
    const BaseContext* top = ContextOwner::ofState()->GetTopContextItem(false);
    return !top || top->preferredDisplayOrder() != ContextPreferredOrder::ModalWindow;
}

void ProfileNotice::TellNext(ContextOwner* screens)
{
    const std::optional<StoreTrouble> trouble = ProfileStore().TakeTrouble();
    if (trouble == StoreTrouble::OutOfReach || trouble == StoreTrouble::DiskFails || trouble == StoreTrouble::OtherGame)
    {
        const bool isBack = trouble == StoreTrouble::OtherGame;
        const char* message = isBack ? "#profile_other_game_message" : trouble == StoreTrouble::DiskFails ? "#profile_disk_fails_message"
                                                                                                          : "#profile_out_of_reach_message";
        UIModalWindowContext::ShowFormat(isBack ? "#profile_other_game_title" : "#profile_out_of_reach_title", message, "#ui_quit",
                                         "#profile_play_on", GetFolders().data.string(), RequestQuit, {}, screens)->MustBeRead();
    }
    else if (trouble)
    {
        constexpr std::pair<const char*, const char*> texts[] = {      // by StoreTrouble
            {"#profile_repaired_title", "#profile_repaired_message"},
            {"#profile_lost_title", "#profile_lost_message"},
            {"#profile_not_saving_title", "#profile_not_saving_message"},
            {},
            {"#server_repaired_title", "#server_repaired_message"},
            {"#profile_not_saving_title", "#profile_swollen_message"},
            {"#profile_saves_again_title", "#profile_saves_again_message"},
            {},
            {},
            {"#profile_apart_title", "#profile_apart_message"},
        };
        const auto& [title, message] = texts[size_t(*trouble)];
        if (trouble == StoreTrouble::Apart)            // until he has pressed the button it comes again at each start
            UIModalWindowContext::Show(title, message, "#ui_ok", {}, Career::NoteTold, {}, screens)->MustBeRead().HideCrossCloseButton();
        else
            UIModalWindowContext::Show(title, message, "#ui_ok", screens)->MustBeRead();
    }
}

void ProfileNotice::Update()
{
    if (CanTellPlayer())
        TellNext();
}
