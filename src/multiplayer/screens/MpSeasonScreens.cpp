/*
 * Fills the screens for ratings, rewards and past seasons, which share a base that links the
 * current season when they are activated. In the two screens with tabs, ShowTab takes 0 for the
 * leagues and 1 for the top and refills the content at each choice. Ratings are requested from the
 * server in a coroutine, rewards come from what the manager already holds, and past seasons are
 * handed in by whoever opens the screen.
 */
#include "multiplayer/screens/MpSeasonScreens.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/GameUI.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/MpReply.h"

HANDLERS(MpSeasonScreen, HANDLER(OnBackButton));
HANDLERS(UIMultiplayerRatingsContext, HANDLER(ShowTab), HANDLER(Reload));
HANDLERS(UIMultiplayerRewardsContext, HANDLER(ShowTab));
DESCRIBE(MpTopRewardInfoPanel, STORED_AS("MpTopRewardInfoPanel"));
TEMPLATE_COMPONENT(MpTopRewardInfoPanel);
DESCRIBE(MpSeasonHistoryInfoPanel, STORED_AS("MpSeasonHistoryInfoPanel"));
TEMPLATE_COMPONENT(MpSeasonHistoryInfoPanel);

static RestMpLobbyProjection PlayerInLeague()
{
    // A default projection stands in when there is none, so callers need no check of their own.
    return Service<MultiplayerManager>().projection.value_or(RestMpLobbyProjection());
}

void MpSeasonScreen::OnActivate()
{
    m_seasonInfoPanel->Link(Service<MultiplayerManager>().season);
}

// Ratings

void UIMultiplayerRatingsContext::ShowTab(int index)
{
    const bool top = index == 1;
    m_tabs->Select(index);
    m_topCard->SetActive(top);
    // On the top tab the league panel is linked to no league at all.
    m_leagueInfoPanel->Link(top ? std::nullopt : Service<MultiplayerManager>().leagueConfig, PlayerInLeague());
    Load(top);
}

Task UIMultiplayerRatingsContext::Load(bool top)
{
    MultiplayerManager& manager = Service<MultiplayerManager>();
    const InterfaceLock lock = GameUI::Lock();         // the list has a waiting sign of its own
    // Emptied before the request, so the rows of the former tab do not stand under the new one
    // while the answer is on its way.
    m_leaderboardPanel->Clear();
    const MpReply<RestMpRatingsBaseResult> reply;
    if (top)
        manager.LoadRatingsTop(reply.OnSuccess(), reply.OnFailed());
    else
        manager.LoadRatingsCurrent(reply.OnSuccess(), reply.OnFailed());
    co_await reply.Arrival();

    if (reply.result())
        co_return m_leaderboardPanel->Link(*reply.result()->players);
    LogWarning("[MP] Load Ratings Top Error: " + GameErrors::ForLog(reply.error().message));
    // The list itself is marked too, so it still tells of the failure once the message is gone.
    m_leaderboardPanel->ShowOffline();
    ShowMpFailure(reply.error());
}

// Rewards

void MpTopRewardInfoPanel::Link(const RestMpTopRewardConfig& config)
{
    const int last = config.positionMax;
    m_nameText->SetText(fmt::format("{}-{}", LocDB::Get("#mp_top"), last));
    // The first test that holds decides: 1 gets cup_1, 2 and 3 get cup_2, 4 to 10 get cup_3, and
    // anything beyond gets the race emblem.
    m_cup->sprite = ResourcesUtils::LoadSprite(last <= 1    ? "Art/Finish/cup_1"
                                               : last <= 3  ? "Art/Finish/cup_2"
                                               : last <= 10 ? "Art/Finish/cup_3" : "Art/Emblems/Race");
    m_rewardPanel->Link(config.GetDropReward());
}

void UIMultiplayerRewardsContext::ShowTab(int index)
{
    const bool top = index == 1;
    m_tabs->Select(index);
    m_contentLeagues->object().SetActive(!top);
    m_contentTop->object().SetActive(top);
    m_explanation->SetText(LocDB::Get(top ? "#mp_rewards_top_note" : "#mp_rewards_leagues_note"));
    if (top)
        FillTop();
    else
        FillLeagues();
}

// One line runs under all cards, and each card draws its two halves of it. It is lit as far as the player has come.
static void DrawLineOfLeagues(const ItemList& cards, int reached)
{
    // With four cards and reached at 2, card 0 is lit on its way out, card 1 on both sides, card 2
    // on its way in, and card 3 is unlit. The outer ends of the first and last cards are clear, as
    // the line does not go on there.
    for (int i = 0; i < cards.count(); ++i)
    {
        Image& wayIn = *cards.row(i).FindInChildren("wayIn")->Get<Image>();
        Image& wayOut = *cards.row(i).FindInChildren("wayOut")->Get<Image>();
        wayIn.SetColor(StyleColor(i == 0 ? "clear" : i <= reached ? "accent" : "buttonTop"));
        wayOut.SetColor(StyleColor(i + 1 == cards.count() ? "clear" : i < reached ? "accent" : "buttonTop"));
    }
}

void UIMultiplayerRewardsContext::FillLeagues()
{
    const RestMpLobbyProjection player = PlayerInLeague();
    const auto show = [&player](MpLeagueInfoPanel& card, const auto& config) { card.Link(config, player); };
    m_contentLeagues->Fill<MpLeagueInfoPanel>(Service<MultiplayerManager>().leaguesMeta(), show);
    // The player's sub-league index is compared with card positions, so the cards must stand in
    // the order of that index.
    DrawLineOfLeagues(*m_contentLeagues, player.playerSubLeagueIndex);
}

void UIMultiplayerRewardsContext::FillTop()
{
    const std::span<const RestMpTopRewardConfig> listed = Service<MultiplayerManager>().topRewardsMeta();
    // Copied because the order changes below, while the manager's list is a read-only view.
    std::vector<RestMpTopRewardConfig> rewards(listed.begin(), listed.end());
    std::ranges::sort(rewards, {}, &RestMpTopRewardConfig::positionMax);
    // Sorted by positionMax the list runs 1, 3, 10, and reversed it runs 10, 3, 1.
    if (ratingAscending)
        std::ranges::reverse(rewards);
    m_contentTop->Fill<MpTopRewardInfoPanel>(rewards, [](MpTopRewardInfoPanel& card, const auto& config) { card.Link(config); });
    // No card has an index of -1 or less, so this line stays unlit.
    DrawLineOfLeagues(*m_contentTop, -1);
}

// Past seasons

void MpSeasonHistoryInfoPanel::Link(const RestMpSeasonHistory& past)
{
    const size_t most = size_t(MultiplayerManager::multiplayerParams().chronologyMaxTopPlayersCount);
    m_seasonInfoPanel->Link(past);
    // The smaller count is taken because first() must not ask for more than the span has: three
    // players under a limit of five give three rows.
    m_leaderboardPanel->Link(std::span(past.topPlayers).first(std::min(past.topPlayers.size(), most)));
}

void UIMultiplayerChronologyContext::Link(std::span<const RestMpSeasonHistory> seasons)
{
    m_seasons->Fill<MpSeasonHistoryInfoPanel>(seasons, [](MpSeasonHistoryInfoPanel& block, const auto& past) { block.Link(past); });
}
