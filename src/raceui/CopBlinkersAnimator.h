#pragma once
#include "flow/widgets/Panels.h"

class CopCar;

// Red and blue light from both sides of the screen while a police car that chases the player is near.
class CopBlinkersAnimator : public Component
{
public:
    Color redColor{1, 0.1f, 0.1f, 1}, blueColor{0.1f, 0.3f, 1, 1};

    void Awake() override;
    void Update() override;

private:
    bool IsCopNear() const;

    Ref<Gradient> m_leftBlinker{this, "leftBlinker"}, m_rightBlinker{this, "rightBlinker"};
    std::vector<Ref<CopCar>> m_cops;                   // who chase somebody
    float m_untilCheck = 0;                            // seconds
    bool m_active = false;
    float m_light = 0;                                 // 0 to 1
    Subscription m_activated, m_allDeactivated;
};
