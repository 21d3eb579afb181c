#include "account/screens/ProfileNotice.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Resources.h"
#include "engine/Time.h"
#include "engine/device/Desktop.h"
#include "engine/device/Window.h"
#include "flow/Flow.h"
#include "flow/GameUI.h"
#include "flow/LoadSceneState.h"
#include "flow/ScreenSample.h"
#include "flow/UIModalWindowContext.h"
#include "guidance/Guidance.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "raceui/RaceStates.h"
#include "raceui/RaceUI.h"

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

class UIQuitContext : public UIModalWindowContext       // over any other dialog, which stays as it is
{
public:
    void Ask()
    {
        Initialize(LocDB::Get("#exit_game_title"), LocDB::Get("#exit_are_you_sure"), TextOf("#ui_yes"), TextOf("#ui_no"), RequestQuit, Stay);
        ShowDescription([isSaved = true]() mutable
        {
            isSaved = ProfileStore().WasWritten().value_or(isSaved);   // while it is being written, the last answer stands
            return isSaved ? std::nullopt : TextOf("#exit_unsaved");
        });
    }

private:
    static void Stay() { Service<ProfileNotice>().Stay(); }

    bool TryGoBack() override
    {
        Stay();
        return true;
    }
};

void ProfileNotice::AskToQuit()
{
    m_leavesSince = m_leavesSince.value_or(Time::RealTime());
    ContextOwner::ofState()->Push<UIQuitContext>().Ask();
}

void ProfileNotice::Awake()
{
    m_windowCloses = WindowCloses().Subscribe([this](bool& ends)
    {
        constexpr double toRead = 2;                   // seconds. Who closes it again after them means it
        const bool insists = m_leavesSince && Time::RealTime() - *m_leavesSince > toRead;
        const bool isLearning = !TutorialHelper::IsFullyCompleted();   // little is at stake, and lessons wait for no answer
        ends = insists || isLearning || Service<SaveDataProxy>().WriteAndWait();
        if (!ends)
            m_leavesSince = m_leavesSince.value_or(Time::RealTime());
    });
}

// A screen that leaves takes the question along. Then it comes again, like the notices.
void ProfileNotice::Update()
{
    const ContextOwner* screens = ContextOwner::ofState();
    if (!screens || LoadingScreen::isShown() || GameUI::IsLocked())
        return;
    const auto pauseRace = [] { return States::IsCurrent<RacePlayState>() && UIRaceWindowContext::instance->SafePause(); };
    if (m_leavesSince && !screens->IsActive<UIQuitContext>() && (AllowsSlowWork() || pauseRace()))
        AskToQuit();
    else if (IsOnWorldMap() && !IsWindowOpen())
        TellNext();
}

SCREEN_SAMPLE(UIQuitContext, Question)
{
    Service<ProfileNotice>().AskToQuit();
}
