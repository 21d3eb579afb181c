#pragma once
// What lies over the film at the end of the story: for each road its name, the player's races there and what has become of its keeper;
// at last his whole career.
#include "engine/Tween.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class UIEndingContext : public BaseContext
{
public:
    void AllowSkip() { m_skip->SetActive(true); }
    Tween Darken() { return TweenAlpha(*m_curtain, 1, 0.5f); }
    Tween Lighten() { return TweenAlpha(*m_curtain, 0, 0.8f); }
    void ShowRoad(int chapterId, const std::string& line);
    void ShowCareer();

    bool TryGoBack() override;

private:
    DESCRIBED;
    void Leave();

    Ref<CanvasGroup> m_curtain{this, "curtain"};
    Ref<SceneObject> m_road{this, "road"}, m_career{this, "career"}, m_skip{this, "skip"};
    Ref<Text> m_place{this, "place"}, m_races{this, "races"}, m_line{this, "line"};
    Ref<Text> m_allRaces{this, "allRaces"}, m_allWins{this, "allWins"}, m_distance{this, "distance"}, m_cars{this, "cars"};
};
