#pragma once
// The part of the loading screen that tells which race comes, with a hint to read meanwhile.
#include "engine/Object.h"
#include "flow/Badges.h"

class UIRaceLoadingScreen : public Component
{
public:
    static void ShowCommon();                          // after LoadingScreen::Show; goes with it

    void Awake() override;
    void OnDisable() override;

private:
    void Fill();

    static inline Ref<UIRaceLoadingScreen> s_instance;
    Ref<SceneObject> m_body{this, "body"};
    Ref<TextBadge> m_raceType{this, "raceType"}, m_raceDescription{this, "raceDescription"}, m_hintBadge{this, "hintBadge"};
};
