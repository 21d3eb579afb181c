#pragma once
// The parts of the screen after a race. They only show: the race has paid already.
#include "data/texts/LocalizedText.h"
#include "economy/screens/items/ItemsViewer.h"
#include "engine/Tween.h"
#include "engine/ui/DrawnPose.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/text/Text.h"

// One thing that brought coins: "Drift   12 SEC   350   +35". Style "raceResultLine".
class RaceResultLine : public Component
{
public:
    // Unseen until it is brought in. `coinsAbove`: of the lines before it.
    void Set(std::string_view labelKey, int coins, int coinsAbove, std::string_view secondValue, bool isShaded);
    Tween BringIn(float timeScale);
    void Count(float share);                           // of its coins, 0 to 1
    void ShowAll();

    int counted() const { return m_counted; }          // coins so far, with what a VIP gets on top

private:
    Ref<Text> m_label{this, "lineLabel"}, m_value{this, "lineValue"}, m_secondValue{this, "lineCount"};
    Ref<Text> m_bonusAddValue{this, "lineBonus"};
    Ref<Image> m_shade{this, "lineShade"};
    Ref<DrawnPose> m_pose;
    int m_coins = 0, m_coinsAbove = 0, m_counted = 0;
};

// The player's level, and how far the race has brought him towards the next.
class ResultExperienceBar : public Component
{
public:
    void Show(int before, int experience);

private:
    Ref<Text> m_level{this, "expLevel"}, m_rewardExpValue{this, "expGained"}, m_currentExp{this, "expTotal"};
    Ref<Image> m_before{this, "barFill"}, m_gain{this, "barChange"};
};

class AnimatedGachaViewer : public ItemsViewer         // the loot
{
public:
    Task PlayAppearAnimation(Ref<CanvasGroup> gachaGroup, float duration);     // without cards the group stays unseen
    void Hide();
};

// The words and the buttons of one outcome.
class ResultPanel : public Component
{
public:
    void Prepare(std::string_view race, std::string_view remark, SpriteRef cup);
    void SetVerdict(std::string_view key) { m_verdict->SetTag(key); }
    void ShowHeading() { m_heading->SetActive(true); }
    void ShowButtons() { m_buttonsPanel->SetActive(true); }
    Button& leave() const { return *m_leave; }

private:
    Ref<SceneObject> m_heading{this, "heading"}, m_buttonsPanel{this, "buttons"};
    Ref<Text> m_race{this, "race"}, m_remark{this, "remark"};
    Ref<LocalizedText> m_verdict{this, "verdict"};
    Ref<Image> m_image{this, "cup"};
    Ref<Button> m_leave{this, "leave"};
};
