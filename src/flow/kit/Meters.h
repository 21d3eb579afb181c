#pragma once
// What shows an amount: bars, a car's figures, the time that is left, how much is new.
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

// Fills to each new value. Shares are 0 to 1.
class ProgressBar : public Component
{
public:
    void Set(float share) { Set(share, share); }
    void Set(float share, float shareAfter);           // the difference is green for a gain, red for a loss

private:
    Ref<Image> m_fill{this, "barFill"}, m_change{this, "barChange"};
};

class StatRow : public Component
{
public:
    std::string caption;                               // a key, for layouts

    void SetCaption(std::string_view text) { m_caption->SetText(text); }
    void Set(std::string_view value, float share) { Set(value, share, {}, share); }
    // With what a part would change. A longer bar is always better, so "-0.2" seconds can be a gain.
    void Set(std::string_view value, float share, std::string_view change, float shareAfter);

    void Awake() override;

private:
    Ref<Text> m_caption{this, "statCaption"}, m_value{this, "statValue"}, m_change{this, "statChange"};
    Ref<ProgressBar> m_bar{this, "statBar"};
};

// Counts down by itself, in real time: "2d 14h", "04:12", red in its last seconds, then a tick and a word.
class CountdownChip : public Component
{
public:
    float urgentBelow = 10;                            // seconds
    std::string endText = "#kit_ready";                // a key; empty: it stays at 00:00
    Signal<> ended;                                    // once, when it is seen to reach 0

    void SetSecondsLeft(double seconds);

    void Update() override;

private:
    int64_t SecondsLeft() const;                       // rounded up
    void Show(int64_t seconds);

    Ref<Text> m_text{this, "countdownText"};
    double m_end = 0;                                  // on the real clock
    int64_t m_shown = 0;
};

// The red mark on the corner of a button behind which something is new. Hidden until it is told otherwise.
class NoticeBadge : public Component
{
public:
    void SetCount(int count);                          // 0 hides it
    void SetDot(bool shown);                           // without a number

private:
    Ref<Text> m_count{this, "badgeCount"};
};
