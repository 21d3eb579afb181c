// Small texts over a race: time that was won or lost, and for developers where on the road the player is.
#include "core/TimeController.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"
#include "race/RaceEvents.h"

class TrackCountdownTimer : public Component
{
    void Awake() override
    {
        m_timeChanged = GlobalEventSystem<GameTimeChangedEvent>::Subscribe([this](auto& event) { OnGameTimeChanged(event.amountSec); });
    }

    void OnGameTimeChanged(float seconds)
    {
        m_bonusTime->SetText(fmt::format("{}{:.1f}", seconds > 0 ? "+" : "", seconds));
        m_bonusTime->SetColor(seconds > 0 ? UIUtils::successColor : UIUtils::failColor);
        KillTweens(*m_bonusTime);
        KillTweens(m_bonusTime->object());
        m_bonusTime->transform().SetLocalScale({1.5f, 1.5f, 1});
        TweenScale(*m_bonusTime, 1, 0.3f).Ease(Ease::OutBack);
        TweenAlpha(*m_bonusTime, 0, 0.5f).Delay(1.5f).OnEnd([this] { m_bonusTime->SetText(""); });
    }

    Ref<Text> m_bonusTime{this, "bonusTime"};
    Subscription m_timeChanged;
};

class RaceDebugRaceProgressHint : public Component     // while UserSettings::showDebugInfo is on
{
    void Update() override
    {
        if (!m_rareUpdate.IsReady(Time::Delta()))
            return;
        const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
        const bool isShown = UserSettings::showDebugInfo && player && player->baseCar->positionOnTrack->trackItem;
        m_placeText->object().SetActive(isShown);
        m_heightText->object().SetActive(isShown);
        if (!isShown)
            return;
        const PositionOnTrack& place = *player->baseCar->positionOnTrack;
        const int height = int(std::nearbyint(place.basisOrigin.y));
        m_placeText->SetText(fmt::format("Distance: {:.0f}\nname: {}", place.distanceFromStart, place.trackItem->object().name));
        m_heightText->SetText(fmt::format("{}{}", height > 0 ? "+" : "", height));
        m_heightText->SetColor(height < 0 ? Color{1, 0.64f, 0, 1} : height > 0 ? Color{0, 1, 0, 1} : Color{1, 1, 1, 1});
    }

    Ref<Text> m_placeText{this, "placeText"}, m_heightText{this, "heightText"};
    RareUpdate m_rareUpdate{0.1f};                     // seconds
};

class RaceDebugRacersSpecsPanel : public Component     // marks a text into which a developer may write about the racers
{
};

DESCRIBE(TrackCountdownTimer, STORED_AS("TrackCountdownTimer"));
TEMPLATE_COMPONENT(TrackCountdownTimer);
DESCRIBE(RaceDebugRaceProgressHint, STORED_AS("RaceDebugRaceProgressHint"));
TEMPLATE_COMPONENT(RaceDebugRaceProgressHint);
DESCRIBE(RaceDebugRacersSpecsPanel, STORED_AS("RaceDebugRacersSpecsPanel"));
TEMPLATE_COMPONENT(RaceDebugRacersSpecsPanel);
