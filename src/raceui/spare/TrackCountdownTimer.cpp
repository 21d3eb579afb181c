// Calls out the time that is won or lost.
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "flow/UIUtils.h"
#include "race/RaceTimer.h"

class TrackCountdownTimer : public Component
{
    void Awake() override
    {
        m_timeChanged = GlobalEventSystem<GameTimeChangedEvent>::Subscribe([this](auto& event) { OnGameTimeChanged(event.amountSec); });
    }

    void OnGameTimeChanged(float seconds)
    {
        // 2.5 gives "+2.5". A loss brings its own minus, and zero shows as "0.0" in the fail
        // colour.
        m_bonusTime->SetText(fmt::format("{}{:.1f}", seconds > 0 ? "+" : "", seconds));
        m_bonusTime->SetColor(seconds > 0 ? UIUtils::successColor : UIUtils::failColor);
        // Tweens left from the previous change would go on scaling and fading the new text.
        KillTweens(*m_bonusTime);
        KillTweens(m_bonusTime->object());
        m_bonusTime->transform().SetLocalScale({1.5f, 1.5f, 1});
        TweenScale(*m_bonusTime, 1, 0.3f).Ease(Ease::OutBack);
        // It stays for 1.5 s and fades within another 0.5 s, so the text is emptied after 2 s.
        TweenAlpha(*m_bonusTime, 0, 0.5f).Delay(1.5f).OnEnd([this] { m_bonusTime->SetText(""); });
    }

    Ref<Text> m_bonusTime{this, "bonusTime"};
    Subscription m_timeChanged;
};

DESCRIBE(TrackCountdownTimer, STORED_AS("TrackCountdownTimer"));
TEMPLATE_COMPONENT(TrackCountdownTimer);
