#pragma once
// After a won special race, for a short time: its coins and gold once more, for a video.
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

class UIRaceResultsDetailed;

class UIFinishAdButton : public Component
{
public:
    void Link(UIRaceResultsDetailed& screen, int soft, int hard);      // what the race has paid
    void OnClick();

private:
    void Update() override;
    void OnPaid();

    Ref<Text> m_doubledText{this, "doubled"}, m_timerText{this, "timeLeft"};
    Ref<UIRaceResultsDetailed> m_screen;
    int m_softToDouble = 0, m_hardToDouble = 0;
    float m_timeLeft = 0;                              // seconds
};
