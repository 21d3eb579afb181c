#pragma once
#include "engine/ui/text/Text.h"

// Minutes, seconds and tenths, each digit in a place of its own: nothing moves and nothing is allocated as it runs.
class NonAllocCountdownTimer : public Component
{
public:
    Color urgentColor{1, 0, 0, 1};

    void SetUrgent(bool urgent);                       // all its digits take that colour
    void SetTime(float seconds);                       // less than 0 shows 0

    void Awake() override { SetTime(0); }

private:
    Ref<Text> m_minutes{this, "minutes"}, m_seconds1{this, "seconds1"}, m_seconds2{this, "seconds2"};
    Ref<Text> m_tenthsOfSecond{this, "tenthsOfSecond"};
};
