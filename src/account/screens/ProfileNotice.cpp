#include "account/screens/ProfileNotice.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
#include "flow/Flow.h"
#include "flow/LoadSceneState.h"
#include "flow/UIModalWindowContext.h"
#include "persistence/Career.h"

namespace
{
constexpr struct Notice
{
    StoreTrouble trouble;
    const char *title, *message;
    bool isAboutFolder = false;                        // which is named, and he may rather quit
} notices[] = {
    {StoreTrouble::Repaired,       "#profile_repaired_title",     "#profile_repaired_message"},
    {StoreTrouble::Lost,           "#profile_lost_title",         "#profile_lost_message"},
    {StoreTrouble::NotSaving,      "#profile_not_saving_title",   "#profile_not_saving_message"},
    {StoreTrouble::OutOfReach,     "#profile_out_of_reach_title", "#profile_out_of_reach_message", true},
    {StoreTrouble::ServerRepaired, "#server_repaired_title",      "#server_repaired_message"},
    {StoreTrouble::SavesAgain,     "#profile_saves_again_title",  "#profile_saves_again_message"},
    {StoreTrouble::OtherGame,      "#profile_other_game_title",   "#profile_other_game_message", true},
    {StoreTrouble::Apart,          "#profile_apart_title",        "#profile_apart_message"},
};
}

void ProfileNotice::TellNext(ContextOwner* screens)
{
    const std::optional<StoreTrouble> trouble = ProfileStore().TakeTrouble();
    const auto notice = std::ranges::find_if(notices, [&trouble](const Notice& row) { return row.trouble == trouble; });
    if (notice == std::end(notices))
        return;
    const auto& [_, title, message, isAboutFolder] = *notice;
    if (isAboutFolder)
        UIModalWindowContext::ShowFormat(title, message, "#ui_quit", "#profile_play_on", GetFolders().data.string(), RequestQuit, {},
                                         screens)->MustBeRead();
    else if (trouble == StoreTrouble::Apart)           // until he has pressed the button it comes again at each start
        UIModalWindowContext::Show(title, message, "#ui_ok", {}, Career::NoteTold, {}, screens)->MustBeRead().HideCrossCloseButton();
    else
        UIModalWindowContext::Show(title, message, "#ui_ok", screens)->MustBeRead();
}

bool IsWindowOpen()
{
    const BaseContext* top = ContextOwner::ofState() ? ContextOwner::ofState()->GetTopContextItem(false) : nullptr;
    return top && top->preferredDisplayOrder() == ContextPreferredOrder::ModalWindow;
}

void ProfileNotice::Update()
{
    if (IsOnWorldMap() && ContextOwner::ofState() && !LoadingScreen::isShown() && !IsWindowOpen())
        TellNext();
}
