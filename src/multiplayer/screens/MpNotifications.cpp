/*
 * Decides when the league's events may appear, opens their screens and fills them. Both reward
 * events log themselves, push a screen, link it with their own data and then watch it as the top
 * screen, so nothing may be pushed between those steps. The car class event opens a dialog
 * instead, and only if the player's car is below his limit. The season's screen reveals itself in
 * stages each time it is activated.
 */
#include "multiplayer/screens/MpNotifications.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "engine/Log.h"
#include "engine/Tween.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIModalWindowContext.h"
#include "foundation/Numbers.h"
#include "foundation/RecordJson.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/UIMultiplayerContext.h"

HANDLERS(UIMultiplayerLeagueUpContext, HANDLER(OnOkButton));
HANDLERS(UIMultiplayerRewardingContext, HANDLER(OkButton));

// On the world map any screen may be on top; elsewhere it must be the lobby. With no screen on top
// the cast gives null, which means no.
bool MultiplayerNotifyEvent::IsCanShowNow(const Place& place)
{
    return place.state == State::WorldMap || dynamic_cast<const UIMultiplayerContext*>(place.topContext);
}

// A higher league

std::string GameEvent_MultiplayerLeagueUp::ToString() const
{
    return fmt::format("GameEvent_MultiplayerLeagueUp: subLeague: {}, reward: {}", m_subLeagueIndex, m_reward.ToString());
}

// The index goes into the common block and the reward into its first string as JSON, so whatever
// restores the event has to read them from the same places.
std::optional<GameEventSaveData> GameEvent_MultiplayerLeagueUp::GetSaveData() const
{
    GameEventSaveData block = SaveAs(m_subLeagueIndex);
    block.stringData1 = JSON::Serialize(m_reward);
    return block;
}

bool GameEvent_MultiplayerLeagueUp::StartShow(ContextOwner& screens)
{
    LogInfo(ToString());
    screens.Push<UIMultiplayerLeagueUpContext>().Link(m_reward, m_subLeagueIndex);
    return WatchTopScreen(screens);
}

void UIMultiplayerLeagueUpContext::Link(const DropReward& reward, int subLeagueIndex)
{
    m_leagueName->SetText(MultiplayerUtils::GetLeagueName(subLeagueIndex));
    m_description->SetText(MultiplayerUtils::GetLeagueDescription(subLeagueIndex));
    m_leagueBigIcon->sprite = MultiplayerUtils::GetLeagueBigSprite(subLeagueIndex);
    m_background->sprite = MultiplayerUtils::GetLeagueBackground(subLeagueIndex);
    m_rewardPanel->Link(reward);
    m_light->Shine(StyleColor("gold"), 0.7f);
    m_light->Burst();
}

bool GameEvent_MultiplayerCarClass::StartShow(ContextOwner& screens)
{
    const MpUserProfile& profile = Service<MultiplayerManager>().playerProfile();
    const PlayerCarMetaVask* car = CarUtils::GetCarMetaVask(profile.carId());
    // An unknown car ends here as well. With a limit of 3, a car of class 2 brings up the hint and
    // one of class 3 does not.
    if (!car || int(car->carClass) >= profile.maxCarClass)
        return false;                                  // he drives the best that he may
    return SetTargetView(&UIModalWindowContext::Show("#ui_warning", "#mp_car_class_hint", "#ui_yes", "#ui_cancel", m_okCallback, {}, &screens)
                              ->SuggestOk());
}

// The end of a season

std::string GameEvent_MultiplayerSeasonReward::ToString() const
{
    return "GameEvent_MultiplayerSeasonReward: " + JSON::Serialize(m_seasonRewardInfo.seasonReward.value_or(RestReward()));
}

std::optional<GameEventSaveData> GameEvent_MultiplayerSeasonReward::GetSaveData() const
{
    GameEventSaveData block = SaveAs();
    block.stringData1 = JSON::Serialize(m_seasonRewardInfo);
    return block;
}

bool GameEvent_MultiplayerSeasonReward::StartShow(ContextOwner& screens)
{
    LogInfo(ToString());
    screens.Push<UIMultiplayerRewardingContext>().Link(m_seasonRewardInfo);
    return WatchTopScreen(screens);
}

void UIMultiplayerRewardingContext::Link(const RestMpSeasonReward& reward)
{
    // Either part may be absent: a default player then fills the texts, and a null pointer stands
    // for the reward.
    const RestMpPlayerInfo player = reward.playerInfo.value_or(RestMpPlayerInfo());
    m_seasonInfoPanel->Link(reward.season);
    m_rewardPanel->Link(DropReward::Create(reward.seasonReward ? &*reward.seasonReward : nullptr, true));
    m_playerNicknameText->SetText(player.name);
    m_playerPositionText->SetText(std::to_string(player.playerPosition));
    m_playerRatingText->SetText(FormatCash(player.playerRating));
}

void UIMultiplayerRewardingContext::OnActivate()
{
    Animate();
}

// Fades in three groups one after another, a second each, so the button appears after about three
// seconds. Unscaled tweens keep going even if game time is slowed or stopped.
Task UIMultiplayerRewardingContext::Animate()
{
    constexpr float fadeTime = 1;                      // seconds
    const std::array groups{m_firstGroup, m_secondGroup, m_thirdGroup};
    for (const Ref<CanvasGroup>& group : groups)
    {
        // A fade left over from an earlier activation would otherwise go on changing the alpha
        // that is reset here.
        KillTweens(*group);
        group->alpha = 0;
    }
    m_buttonsPanel->SetActive(false);
    m_light->Shine(StyleColor("gold"), 0.5f);
    for (const Ref<CanvasGroup>& group : groups)
        co_await TweenAlpha(*group, 1, fadeTime).Unscaled();
    m_buttonsPanel->SetActive(true);
}
