#include "account/screens/ProfileNotice.h"
#include "engine/Resources.h"
#include "engine/device/Window.h"
#include "flow/Flow.h"
#include "flow/GameUI.h"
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

// Another question may take the window's place, and a screen that leaves takes it along: then it comes again.
void ProfileNotice::TellNext(ContextOwner* screens)
{
    if (m_unanswered)
        ProfileStore().PutBack(*m_unanswered);
    m_unanswered = ProfileStore().TakeTrouble();
    const auto notice = std::ranges::find_if(notices, [this](const Notice& row) { return row.trouble == m_unanswered; });
    if (notice == std::end(notices))
        return;
    const auto& [_, title, message, isAboutFolder] = *notice;
    const auto onAnswer = [this]
    {
        if (m_unanswered == StoreTrouble::Apart)       // else he is told at the next start
            Career::NoteTold();
        m_unanswered.reset();
    };
    if (isAboutFolder)
        UIModalWindowContext::ShowFormat(title, message, "#ui_quit", "#profile_play_on", GetFolders().data.string(), RequestQuit, onAnswer,
                                         screens)->MustBeRead();
    else
        UIModalWindowContext::Show(title, message, "#ui_ok", {}, onAnswer, onAnswer, screens)->MustBeRead();
}

bool IsWindowOpen()
{
    const BaseContext* top = ContextOwner::ofState() ? ContextOwner::ofState()->GetTopContextItem(false) : nullptr;
    return top && top->preferredDisplayOrder() == ContextPreferredOrder::ModalWindow;
}

void ProfileNotice::Update()
{
    if (IsOnWorldMap() && ContextOwner::ofState() && !LoadingScreen::isShown() && !IsWindowOpen() && !GameUI::IsLocked())
        TellNext();
}
