#include "raceui/UIStartCountdownPanelContext.h"
#include "data/StageRecords.h"
#include "engine/Tween.h"
#include "engine/ui/Binding.h"
#include "race/Race.h"
#include "raceui/RaceTexts.h"
#include "raceui/UIRaceWindowContext.h"

void UIStartCountdownPanelContext::OnActivate()
{
    owner->Preload<UIRaceWindowContext>();             // nothing is made when the race starts
    if (!std::exchange(m_isOneTimeActivated, true))
        AnimateBadge();
}

void UIStartCountdownPanelContext::AnimateBadge()
{
    constexpr float time = 0.25f, stay = 2.6f;         // seconds
    const StageType type = RaceContextData::lastStageType();
    m_caption->SetText(StageTypeText(type, "caption"));
    m_target->SetText(StageTypeText(type, "target"));
    RectTransform& place = RectOf(*m_badge);
    const float x = place.anchoredPosition().x;
    place.SetAnchoredPosition({x - 160, place.anchoredPosition().y});
    m_badge->alpha = 0;
    TweenAnchoredX(place, x, time).Ease(Ease::OutCubic);
    TweenAlpha(*m_badge, 1, time).OnEnd([this] { TweenAlpha(*m_badge, 0, time).Delay(stay); });
}
