#pragma once
// The part of the loading screen that tells which race comes, with a hint to read meanwhile.
#include "flow/widgets/Badges.h"
#include "multiplayer/screens/MpPlayerRows.h"
#include "raceui/RoadPoster.h"

class UIRaceLoadingScreen : public Component
{
public:
    static void ShowCommon();                          // after LoadingScreen::Show; goes with it
    static void ShowMultiplayer();                     // and who takes part

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    void Fill();

    static inline Ref<UIRaceLoadingScreen> s_instance;
    Ref<SceneObject> m_body{this, "body"};
    Ref<TextBadge> m_raceType{this, "raceType"}, m_raceName{this, "raceName"}, m_raceDescription{this, "raceDescription"};
    Ref<TextBadge> m_rules{this, "rules"}, m_hintBadge{this, "hintBadge"};
    Ref<ImageBadge> m_screenImage{this, "screenImage"};
    Ref<RoadPoster> m_poster{this, "poster"};
    Ref<MpPlayersPanel> m_playersPanel{this, "playersPanel"};
};
