#pragma once
// The latest trick, and what all tricks have paid since the last pause between them.
#include "data/texts/LocalizedText.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/ui/text/Text.h"

// Comes up, stays while tricks follow each other, and fades.
class TrickTemplate : public Component
{
public:
    Signal<> FadedEvent;
    TrickType trickType = TrickType::None;             // that is shown
    float animationTime = 0.5f, lifetime = 2;          // seconds

    void UpdateState(std::string_view message, TrickType type);

    void Update() override;

private:
    void Pose();

    Ref<LocalizedText> m_trickTypeText{this, "trickTypeText"};
    Ref<Text> m_trickMessageText{this, "trickMessageText"};
    Ref<SceneObject> m_doubleBg{this, "trickGround"};
    float m_age = 0;                                   // seconds since it came up
    float m_currentLifetime = 0;                       // seconds until it fades; below 0 it does
};

class UIRaceTricks : public Component
{
public:
    static bool IsLongTrickType(TrickType type) { return IsLongTrick(type); }
    void ShowTrick(float value, const TrickInfo& trick);
    int GetSumTrickValues() const;

    void Awake() override;

private:
    void RememberTrick(const TrickInfo& trick, int value);

    Ref<TrickTemplate> m_itemTrick{this, "itemTrick"};
    int m_baseTricksValue = 0;                         // of short tricks before the latest of their kind
    std::array<int, size_t(TrickType::Count)> m_tricksValues{};
    Subscription m_slipStream, m_drift, m_combo, m_faded;
};
