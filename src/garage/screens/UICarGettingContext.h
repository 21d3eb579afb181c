#pragma once
// A car has been built from its drawings.
#include "engine/Tween.h"
#include "flow/ContextOwner.h"
#include "garage/screens/CarWidgets.h"

enum class CarGettingStep : int { None, Entering, Receiving, Received };

// The car's name and the news fly in; the name makes room and the car comes out of the light; then it can be taken.
class CarGettingAnimator : public Component
{
public:
    float enteringDuration = 2, receivingDuration = 1;                 // seconds

    void Animate();
    void SetStep(CarGettingStep step);
    void ResetAnimation();

    void OnDisable() override { SetStep(CarGettingStep::None); }

private:
    void Enter();
    void Receive();
    void ShowReceived();
    void Show(RectTransform& badge, Vector2 place, float scale);

    Ref<RectTransform> m_carNameBadge{this, "nameBadge"}, m_completeBadge{this, "completeBadge"};
    Ref<Image> m_carImage{this, "carImage"};
    Ref<CanvasGroup> m_light{this, "light"};
    Ref<SceneObject> m_receiveButton{this, "receive"}, m_confetti{this, "confetti"};
    Fresh<Tween> m_animationReceiving;
    CarGettingStep m_step = CarGettingStep::None;
};

class UICarGettingContext : public BaseContext
{
public:
    void Link(int carId);
    void OnReceiveClick();

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::AlwaysOnTop; }
    bool shouldPauseMainRender() const override { return true; }
    bool IsBlockingGoingBack(bool) override { return true; }

private:
    Ref<CarGettingAnimator> m_carGettingAnimator{this, "stage"};
    Ref<CarHardcodedImage> m_carHardcodedImage{this, "stage"};
    int m_carId = -1;
};
