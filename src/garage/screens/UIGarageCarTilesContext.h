#pragma once
// All cars that the garage offers. It fades in over the garage, which is not drawn while it is covered.
#include "flow/ContextOwner.h"
#include "garage/screens/UICarsViewer.h"

class UIGarageCarTilesContext : public BaseContext
{
public:
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }
    bool isAnimatedBack() const override { return true; }
    void AnimatedBack() override;
    bool IsBlockingGoingBack(bool) override { return true; }       // it closes itself, when it has faded
    bool TryGoBack() override;

private:
    enum class Phase { Appearing, Shown, Closing };

    void OnActivate() override;
    void OnDeactivate() override;
    void OnCarPicked(int carId);
    Tween FadeTo(float alpha, Phase phase);
    void SetGarageCovered(bool covered);

    Ref<UICarsViewer> m_carsViewer{this, "viewer"};
    Phase m_phase = Phase::Appearing;
    Subscriptions m_subscriptions;
};
