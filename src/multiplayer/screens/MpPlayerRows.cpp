/*
 * Fills the rows of players and racers, and the ratings list built from them. A row's base Link
 * writes the texts, then keeps a copy of the player through which a late avatar can still reach
 * it. Racer rows add either the outcome of a finished race or a pointer to a live racer, which
 * UpdateRaceState reads again whenever it is called. The leaderboard joins two lists into one
 * column, places a separator between them and scrolls to the player's own row.
 */
#include "multiplayer/screens/MpPlayerRows.h"
#include "engine/Template.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/UIUtils.h"
#include "flow/widgets/Scrolling.h"
#include "foundation/Numbers.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"

DESCRIBE(MpPlayerPositionProgress, FIELD(usePrefix), FIELD(positiveColor), FIELD(neutralColor), FIELD(negativeColor),
         FIELD(positiveArrowAngle), FIELD(neutralArrowAngle), FIELD(negativeArrowAngle));
TEMPLATE_COMPONENT(MpPlayerPositionProgress);
DESCRIBE(MpPlayerInfoTemplate, STORED_AS("MpPlayerInfoTemplate"));
TEMPLATE_COMPONENT(MpPlayerInfoTemplate);
DESCRIBE(MpRacerInfoTemplate, STORED_AS("MpRacerInfoTemplate"));
TEMPLATE_COMPONENT(MpRacerInfoTemplate);
DESCRIBE(MpPlayersPanel, STORED_AS("MpPlayersPanel"));
TEMPLATE_COMPONENT(MpPlayersPanel);
DESCRIBE(MpRacersPanel, STORED_AS("MpRacersPanel"));
TEMPLATE_COMPONENT(MpRacersPanel);
DESCRIBE(MpLeaderboardPanel, STORED_AS("MpLeaderboardPanel"));
TEMPLATE_COMPONENT(MpLeaderboardPanel);

// A negative difference is the good one. For -3 the text is "-3" with the prefix and "3" without
// it, in the positive colour; for 0 the text is hidden and the arrow turns neutral.
void MpPlayerPositionProgress::Set(int diff)
{
    const Color color = diff < 0 ? positiveColor : diff > 0 ? negativeColor : neutralColor;
    const float angle = diff < 0 ? positiveArrowAngle : diff > 0 ? negativeArrowAngle : neutralArrowAngle;
    m_positionText->object().SetActive(diff != 0);
    m_positionText->SetText(usePrefix ? fmt::format("{:+}", diff) : std::to_string(std::abs(int64_t(diff))));
    m_positionText->SetColor(color);
    m_arrowImage->SetColor(color);
    m_arrowImage->transform().SetLocalRotation(Euler(0, 0, angle));
}

// A player

void MpPlayerInfoTemplate::Link(const MpPlayerInfoBase& player, bool shortName)
{
    // Position -1 stands for no place in the ratings; the race position is then dashed out too.
    const bool isRated = player.playerPosition != -1;
    m_nameText->richText = false;                      // the name is another player's own text
    m_nameText->SetText(shortName ? player.GetShortName() : player.name);
    m_carText->SetEnabled(player.carId() > 0);         // he has not raced yet
    m_carText->SetText(fmt::format("{} {}", player.carName(), UIUtils::GetRatingStarString(player.GetCarRatingString())));
    m_positionText->SetText(isRated ? std::to_string(player.playerPosition) : "--");
    m_racePositionText->SetText(isRated ? std::to_string(player.racePosition) : "--");
    m_ratingText->SetText(FormatCash(player.playerRating));
    if (m_positionProgress)
        m_positionProgress->Get<MpPlayerPositionProgress>()->Set(player.positionDiff());
    SetPlayerSelect(player.isPlayer);

    // The copy comes first because the subscription is made on its event, not on that of the
    // argument. Assigning the subscription replaces the one for the player this row showed before.
    m_playerInfo = player;
    m_avatarChanged = m_playerInfo.AvatarChangedEvent().Subscribe([this](SpriteRef sprite) { SetAvatar(std::move(sprite)); });
    SetAvatar(player.iconUrl.empty() ? MultiplayerAvatars::GetFakeAvatarSprite(player.playerId) : player.avatarSprite());
    // Asked for only after subscribing, so that a picture that arrives at once is not missed, and
    // only if the layout has somewhere to show it.
    if (m_avatarImage)
        m_playerInfo.LoadAvatar({});
}

void MpPlayerInfoTemplate::SetAvatar(SpriteRef sprite)
{
    m_avatarLoading->SetActive(!sprite);
    m_avatarImage->SetEnabled(sprite != nullptr);
    // Moved last, since both tests above need the pointer. A null sprite means that the picture is
    // still on its way.
    m_avatarImage->sprite = std::move(sprite);
}

// A racer

void MpRacerInfoTemplate::Link(const MpPlayerInfoBase& player, bool shortName)
{
    MpPlayerInfoTemplate::Link(player, shortName);
    // The cast is made on the argument: the copy kept by the base holds only the common part,
    // without the result.
    const auto* result = dynamic_cast<const RestMpFinishBattlePlayerInfo*>(&player);
    if (!result)
        return;
    m_addRatingTextBadge->Set(fmt::format("({:+})", result->playerRatingDif));
    m_addRatingTextBadge->SetColor(StyleColor(result->playerRatingDif > 0 ? "gain" : "loss"));
    m_addRatingTextBadge->SetActive(result->playerRatingDif != 0);
    SetTime(result->GetRaceTime());
}

void MpRacerInfoTemplate::LinkRacer(const MpRacerInfo& racer)
{
    m_racer = &racer;
    // Calls the base version directly, as a live racer has no result yet. UpdateRaceState then
    // overwrites the race position, including the dashes given to an unrated player.
    MpPlayerInfoTemplate::Link(racer, true);
    const bool drives = racer.isPlayer || racer.ghostData;
    m_activePanel->SetActive(drives);
    m_deactivePanel->SetActive(!drives);
    GetOrAddComponent<CanvasGroup>(object()).alpha = drives ? 1 : 0.7f;
    UpdateRaceState();
}

void MpRacerInfoTemplate::UpdateRaceState()
{
    // Rows filled through Link alone have no live racer to follow.
    if (!m_racer)
        return;
    m_racePositionText->SetText(UIUtils::IntToStringNonAlloc(m_racer->racePosition));
    SetTime(m_racer->lastTime);
}

void MpRacerInfoTemplate::SetTime(float seconds)
{
    m_timeText->SetText(seconds > 0 ? MultiplayerUtils::FormatRunTime(seconds) : "---");
}

// The ratings

void MpLeaderboardPanel::Clear()
{
    m_separator->SetActive(false);
    Get<ItemList>()->ShowLoading();
}

// The pointers lead into the caller's lists, which must last until the rows are filled. If both
// lists mark a row as the player's own, the later one is scrolled to.
void MpLeaderboardPanel::Link(Players top, Players near)
{
    constexpr size_t mostRows = 500;                   // whatever a server sends
    std::vector<const RestMpPlayerInfo*> players;
    int ownRow = -1;
    for (const Players list : {top, near})
        for (const RestMpPlayerInfo& player : list.first(std::min(list.size(), mostRows)))
        {
            ownRow = player.isPlayer ? int(players.size()) : ownRow;
            players.push_back(&player);
        }

    ItemList& rows = *Get<ItemList>();
    rows.Fill<MpPlayerInfoTemplate>(players, [](MpPlayerInfoTemplate& row, const auto* player) { row.Link(*player, true); });
    m_separator->SetActive(!top.empty() && !near.empty());
    if (m_separator && m_separator->activeSelf())
    {
        // Going to the end first makes the final index independent of where the separator stood.
        // With ten top rows the pattern is at 0, the rows at 1 to 10 and the separator at 11.
        m_separator->SetSiblingIndex(INT_MAX);
        m_separator->SetSiblingIndex(int(std::min(top.size(), mostRows)) + 1);         // the rows' pattern comes first
    }

    if (ScrollView* view = Get<ScrollView>(); view && !players.empty())
    {
        // The sum may fall outside the list: own row 1 with an offset of -3 gives -2, which the
        // clamp turns into row 0.
        const int first = ownRow < 0 ? 0 : ownRow + MultiplayerManager::multiplayerParams().ratingsCurrentPlayerFocusOffset;
        // New rows have no final positions until the layout has run, and the scrolling depends on
        // them.
        UpdateLayouts();
        UIScrollExtensions::ScrollTo(*view, &rows.row(std::clamp(first, 0, rows.count() - 1)), 0);
    }
}
