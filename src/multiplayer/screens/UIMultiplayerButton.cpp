// The league's card on the world map. It shows the season, and a press waits for the server if that has not been reached yet.
#include "account/SocialManager.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIModalWindowContext.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/MpReply.h"
#include "multiplayer/screens/MpSeasonPanels.h"
#include "persistence/Protocol.h"

// Two coroutines run here. One starts on enabling and keeps the card in step with the season; the
// other starts on a press and is kept in a field, so that a new press or the cancel button can
// stop it.
class UIMultiplayerButton : public Component
{
    DESCRIBED;
    void OnEnable() override { UpdateState(); }

    Task UpdateState()
    {
        MultiplayerManager& manager = Service<MultiplayerManager>();
        if (!manager.inited)
            co_return;
        // What is known already is shown at once, ahead of the server's answer.
        ShowSeason();
        co_await NextFrame();                          // a screen that is being made is enabled twice
        const MpReply<RestMpStateResult> reply;
        manager.GetState(reply.OnSuccess(), reply.OnFailed());
        // The reply itself is not looked at: the loop below watches the manager's season, whether
        // the request succeeded or failed.
        co_await reply.Arrival();
        // -1 differs from the pre-season's 0 as well, so that one is drawn too. After season 4 is
        // shown, the wait lasts until the manager holds another number, such as 5.
        for (int shown = -1;;)                         // the map may be open when the next one begins
        {
            co_await Until([&manager, &shown] { return manager.season && manager.season->seasonId != shown; });
            shown = manager.season->seasonId;
            ShowSeason();
        }
    }

    void ShowSeason()
    {
        const std::optional<RestMpSeason>& season = Service<MultiplayerManager>().season;
        m_seasonInfoPanel->Link(season);
        m_note->SetActive(!season);
    }

    void OnEnterButton()
    {
        // The former wait is stopped first, so two of them never open the lobby or show windows
        // side by side.
        m_mpEnterCoroutine.Stop();
        if (Service<MultiplayerManager>().inited)
            m_mpEnterCoroutine = EnterWhenOnline();
    }

    Task EnterWhenOnline()
    {
        // Without a server no waiting would help, so he is told at once.
        if (!Protocol::GetProtocol().HasServer())
        {
            UIModalWindowContext::Show("#ui_connection_title", "#ui_mp_without_server", "#ui_ok");
            co_return;
        }
        const int limit = MultiplayerManager::multiplayerParams().connectAttempts;
        while (!Protocol::GetProtocol().IsOnline())
        {
            const int attempt = Service<SocialManager>().connectAttempt;
            // The counter belongs to SocialManager and is read again each second. With a limit of
            // 3, attempts 1 to 3 are shown and the 4th ends the wait with the reason.
            if (attempt > limit)
            {
                UIModalWindowContext::Show("#ui_connection_title", Protocol::GetProtocol().whyOffline(), "#ui_ok");
                co_return;
            }
            ShowAttempt(attempt, limit);
            co_await RealSeconds(1);
        }
        // Takes away the window that ShowAttempt may have left open.
        ContextOwner::current()->Hide<UIModalWindowContext>();
        WorldMapRootState::OpenMultiplayer();
    }

    void ShowAttempt(int attempt, int limit)
    {
        const auto cancel = [this]
        {
            // If the coroutine went on, its next round would bring the window back.
            m_mpEnterCoroutine.Stop();
            ContextOwner::current()->Hide<UIModalWindowContext>();
        };
        std::string message = FormatText(LocDB::Get("#ui_connection_attempts_message"), attempt, limit);
        // From the second attempt on, the reason for being offline is put above the count.
        if (attempt > 1)
            message = LocDB::Get(Protocol::GetProtocol().whyOffline()) + "\n" + message;
        UIModalWindowContext::ShowPreformattedMessage("#ui_connection_title", message, "#ui_cancel", {}, cancel)
            ->SetCancelableByButtonOnly(true).ShowWaitingSign();
    }

    Ref<MpSeasonInfoPanel> m_seasonInfoPanel{this, "season"};
    Ref<SceneObject> m_note{this, "note"};             // stands where the season does
    Task m_mpEnterCoroutine;
};

DESCRIBE(UIMultiplayerButton, STORED_AS("UIMultiplayerButton"));
TEMPLATE_COMPONENT(UIMultiplayerButton);
HANDLERS(UIMultiplayerButton, HANDLER(OnEnterButton));
