/*
 * Fades the list of cars in over the garage and out again, and makes the picked car the current
 * one. While the list fades, the bottom row is locked and picks are ignored; once it is fully
 * shown, the garage counts as covered and the main render is paused. Closing goes in reverse: the
 * garage is uncovered first, then the list fades and is hidden. m_phase keeps picks and second
 * closings out in between.
 */
#include "garage/screens/UIGarageCarTilesContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "economy/player/PlayerManager.h"
#include "flow/widgets/Panels.h"
#include "garage/Garage.h"
#include "garage/screens/GaragePanels.h"
#include "garage/screens/GarageSamples.h"
#include "garage/screens/UIBottomGarageRowContext.h"
#include "render/MainRender.h"
#include "store/StoreEvents.h"

static void SetBottomRowInteractable(ContextOwner& screens, bool on)
{
    if (UIBottomGarageRowContext* row = screens.Get<UIBottomGarageRowContext>())
        row->SetInteractable(on);
}

void UIGarageCarTilesContext::OnActivate()
{
    const auto refill = [this](auto&&) { m_carsViewer->FillGarageCar(); };
    m_subscriptions += Service<PlayerManager>().PlayerLevelChangedEvent.Subscribe(refill);
    m_subscriptions += GlobalEventSystem<PurchaseSuccessfulEvent>::Subscribe(refill);
    m_subscriptions += m_carsViewer->SelectCarEvent.Subscribe([this](auto& car) { OnCarPicked(car.id()); });
    m_carsViewer->FillGarageCar();
    // Needs the cards from the filling above; for a car without a card it would set no focus.
    m_carsViewer->UpdateGarageCarSelection(CarSelection::Get().GetCurrentCarId());

    Get<CanvasGroup>()->alpha = 0;
    FadeTo(1, Phase::Appearing).OnEnd([this]
    {
        m_phase = Phase::Shown;
        SetBottomRowInteractable(*owner, true);
        SetGarageCovered(true);
    });
}

void UIGarageCarTilesContext::OnDeactivate()
{
    m_subscriptions.clear();
    KillTweens(*Get<CanvasGroup>());
    // FadeTo has locked the row, and the end of the closing fade only hides this screen, so the
    // lock is undone here, whichever way the screen goes.
    SetBottomRowInteractable(*owner, true);
    // Repeats what AnimatedBack does, for a screen taken away without it; otherwise the render
    // would stay paused.
    SetGarageCovered(false);
    m_carsViewer->Clear();
}

void UIGarageCarTilesContext::OnCarPicked(int carId)
{
    if (m_phase != Phase::Shown)
        return;
    CarSelection::Get().SetCurrentCar(carId);
    if (UIBottomGarageRowContext* row = owner->Get<UIBottomGarageRowContext>())
        row->Get<FocusScope>()->Open();                // what to do with this car comes next, not the list again
    AnimatedBack();
}

void UIGarageCarTilesContext::AnimatedBack()
{
    if (m_phase == Phase::Closing)
        return;
    // The garage must be drawn again before the list turns transparent.
    SetGarageCovered(false);
    FadeTo(0, Phase::Closing).OnEnd([this] { owner->Hide(*this); });
}

bool UIGarageCarTilesContext::TryGoBack()
{
    AnimatedBack();
    return true;
}

Tween UIGarageCarTilesContext::FadeTo(float alpha, Phase phase)
{
    m_phase = phase;
    SetBottomRowInteractable(*owner, false);
    // A closing may start while the list still appears, and two tweens on one alpha would work
    // against each other.
    KillTweens(*Get<CanvasGroup>());
    return TweenAlpha(*Get<CanvasGroup>(), alpha, 0.2f).Ease(Ease::InQuad).Unscaled();
}

void UIGarageCarTilesContext::SetGarageCovered(bool covered)
{
    for (const ScreenType screen : {screenOf<UIGradientPanelContext>, screenOf<UIGarageCarLockPanelContext>,
                                    screenOf<UISelectCarContext>, screenOf<UIBottomGarageRowContext>})
        if (const BaseContext* context = owner->GetContextByType(screen); context && context->isActive())
            owner->UnsafeSetActive(screen, !covered);
    if (covered)
        MainRender::Pause(true);
    else
        MainRender::Continue();
}

SCREEN_SAMPLE_TASK(UIGarageCarTilesContext, Cars)
{
    co_await VisitSampleGarage(sample, SampleCars::OWNED);
    sample.Screens().Push<UIGarageCarTilesContext>();
}

SCREEN_SAMPLE_TASK(UIGarageCarTilesContext, NewPlayer)
{
    WorldMapRootState::OpenGarage();
    co_await Until(Garage::IsOpen);
    sample.Screens().Push<UIGarageCarTilesContext>();
}
