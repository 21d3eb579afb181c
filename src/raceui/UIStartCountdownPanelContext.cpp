#include "raceui/UIStartCountdownPanelContext.h"
#include "data/LocDB.h"
#include "data/StageRecords.h"
#include "engine/Tween.h"
#include "engine/ui/Binding.h"
#include "race/Race.h"
#include "raceui/UIRaceWindowContext.h"

static std::string TextOf(StageType type, const char* what)
{
    std::string name = ToString(type);
    std::ranges::transform(name, name.begin(), [](unsigned char c) { return char(std::tolower(c)); });
    return LocDB::Get(fmt::format("#ui_race_{}_{}", what, name));
}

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
    m_caption->SetText(TextOf(type, "caption"));
    m_target->SetText(TextOf(type, "target"));
    RectTransform& place = RectOf(*m_badge);
    const float x = place.anchoredPosition().x;
    place.SetAnchoredPosition({x - 160, place.anchoredPosition().y});
    m_badge->alpha = 0;
    TweenAnchoredX(place, x, time).Ease(Ease::OutCubic);
    TweenAlpha(*m_badge, 1, time).OnEnd([this] { TweenAlpha(*m_badge, 0, time).Delay(stay); });
}
