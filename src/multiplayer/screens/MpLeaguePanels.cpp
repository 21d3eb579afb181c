/*
 * Fills the card of one sub-league and the panel that shows how far the player has come between
 * two of them. The progress panel gives both cards the same projection, then works out its own
 * bar. A card compares its index with those in the projection to decide whether it is highlighted
 * and whether its reward counts as received.
 */
#include "multiplayer/screens/MpLeaguePanels.h"
#include "data/records/RewardRecords.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Numbers.h"

DESCRIBE(MpLeagueInfoPanel, FIELD(showRatingRange), FIELD(selectedWidth), FIELD(rewardReceivedAlpha));
TEMPLATE_COMPONENT(MpLeagueInfoPanel);
DESCRIBE(MpLeaguesProgressPanel, STORED_AS("MpLeaguesProgressPanel"));
TEMPLATE_COMPONENT(MpLeaguesProgressPanel);

void MpLeagueInfoPanel::Link(const MpSubLeague& config, const RestMpLobbyProjection& player)
{
    m_index = config ? std::optional(config->subLeagueIndex()) : std::nullopt;
    object().SetActive(config.has_value());
    if (!config)
        return;
    const int index = *m_index;
    m_iconImage->sprite = MultiplayerUtils::GetLeagueBigSprite(index);
    m_nameText->SetText(MultiplayerUtils::GetLeagueName(index));
    m_description->SetText(MultiplayerUtils::GetLeagueDescription(index));
    m_ratingText->object().SetActive(config->minRating > 0);
    m_ratingText->SetText(config->GetRatingAsString(showRatingRange));
    // A league at or below the highest rewarded one counts as paid, even if the player has since
    // dropped: rewarded 3 and playing in 2 marks cards 1 to 3.
    ShowReward(*config, player.rewardedSubLeagueIndex >= index);

    const bool isOwn = index == player.playerSubLeagueIndex;
    m_selectedPanel->SetActive(isOwn);
    // Measured on the first call only and kept, because a later call may find the card already
    // widened and would take that for its normal width.
    m_width = m_width.value_or(RectOf(*this).size().x);
    if (selectedWidth > 0)
        RectTransformExtensions::SetWidth(RectOf(*this), isOwn ? selectedWidth : *m_width);
    m_progressStateImage->object().SetActive(index > 0);
    m_progressStateImage->Link(index, player.playerSubLeagueIndex);
}

// Everybody starts in the first one, so it pays nothing.
void MpLeagueInfoPanel::ShowReward(const RestMpSubLeagueConfig& config, bool isReceived)
{
    const bool pays = m_index != 0;
    m_rewardReceivedPanel->SetActive(pays && isReceived);
    m_rewardReceivedCanvasGroup->alpha = isReceived ? rewardReceivedAlpha : 1;
    m_rewardPanel->SetActive(pays);
    if (m_rewardPanel && pays)
        m_rewardPanel->Get<DropRewardPanel>()->Link(config.GetDropReward());
}

void MpLeaguesProgressPanel::Link(const RestMpLobbyProjection& projection, const MpSubLeague& current, const MpSubLeague& next,
                                  int ratingChange)
{
    m_currLeaguePanel->Link(current, projection);
    m_nextLeaguePanel->Link(next, projection);
    m_ratingText->SetText(FormatCash(projection.playerRating));
    // Also keeps the division below from a zero or negative span.
    if (!current || !next || next->minRating <= current->minRating)
    {
        m_goal->SetText(LocDB::Get("#mp_highest_league"));
        return m_bar->Set(1);
    }
    const float points = float(projection.playerRating), from = float(current->minRating), to = float(next->minRating);
    m_goal->SetText(FormatText(LocDB::Get("#mp_points_to_go"), int64_t(std::max(to - points, 0.0f))));
    // The bar starts where he stood before the race. With leagues at 100 and 250, a rating of 160
    // and a change of 30, that is (160 - 30 - 100) / 150 = 0.2. The end comes from the projection,
    // unless nothing changed.
    const float before = Clamp01((points - float(ratingChange) - from) / (to - from));
    m_bar->Set(before, ratingChange == 0 ? before : Clamp01(projection.progressBar));
}
