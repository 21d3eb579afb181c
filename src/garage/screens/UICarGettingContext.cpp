/*
 * Plays the scene in which a finished car is presented, and leads the player on to the garage once
 * he takes it. Link stores the car, sets its picture and starts the animator, which walks from
 * Entering through Receiving to Received; each timed step moves to the next when its tween ends.
 * Steps change only through SetStep, which clears the stage first, so each playing step shows its
 * own parts anew.
 */
#include "garage/screens/UICarGettingContext.h"
#include "audio/Audio.h"
#include "campaign/screens/WorldMapRootState.h"
#include "economy/cars/CarDelivery.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"
#include "flow/UIModalWindowContext.h"
#include "garage/screens/GarageSamples.h"

DESCRIBE(CarGettingAnimator, FIELD(enteringDuration), FIELD(receivingDuration));
TEMPLATE_COMPONENT(CarGettingAnimator);
HANDLERS(UICarGettingContext, HANDLER(OnReceiveClick));

namespace
{
constexpr float outOfSight = 1300;                     // units from the middle of the screen, like the next three
constexpr float nameHeight = 100, raisedNameHeight = 250, newsHeight = -60;
constexpr float raisedNameScale = 0.5f;
constexpr float dimLight = 0.3f;                       // until the car comes
}

// Going through None first makes a second call play from the start: from Entering itself,
// SetStep(Entering) would return at once, and from Received it would only clear the stage.
void CarGettingAnimator::Animate()
{
    SetStep(CarGettingStep::None);
    SetStep(CarGettingStep::Entering);
}

// Leaves the light alone, because its brightness carries on from step to step: 0 to 0.3, then to
// 1.
void CarGettingAnimator::ResetAnimation()
{
    m_animationReceiving.Kill();
    for (SceneObject* part : {&m_carImage->object(), &m_carNameBadge->object(), &m_completeBadge->object(),
                              &*m_receiveButton, &*m_confetti})
        part->SetActive(false);
}

void CarGettingAnimator::SetStep(CarGettingStep step)
{
    // m_step already holds the new value while the rest runs. The old one decides whether a timed
    // step may play: Entering only out of None, Receiving only out of Entering.
    const CarGettingStep before = std::exchange(m_step, step);
    if (step == before)
        return;
    ResetAnimation();
    if (step == CarGettingStep::Entering && before == CarGettingStep::None)
        Enter();
    if (step == CarGettingStep::Receiving && before == CarGettingStep::Entering)
        Receive();
    // Has no condition on the step before, so a jump straight to the end shows the finished
    // picture; ShowReceived therefore sets all the end values itself.
    if (step == CarGettingStep::Received)
        ShowReceived();
}

void CarGettingAnimator::Show(RectTransform& badge, Vector2 place, float scale)
{
    badge.object().SetActive(true);
    badge.SetAnchoredPosition(place);
    badge.transform().SetLocalScale({scale, scale, 1});
}

void CarGettingAnimator::Enter()
{
    Show(*m_carNameBadge, {-outOfSight, nameHeight}, 1);
    Show(*m_completeBadge, {outOfSight, newsHeight}, 1);
    m_light->alpha = 0;
    SoundFxManager::PlayUI(SoundFxType::Whoosh);
    m_animationReceiving = TweenSequence()
        .Append(TweenAnchoredX(*m_carNameBadge, 0, enteringDuration).Ease(Ease::OutBack))
        .Join(TweenAnchoredX(*m_completeBadge, 0, enteringDuration).Ease(Ease::OutBack))
        .Join(TweenAlpha(*m_light, dimLight, enteringDuration))
        .Unscaled().BelongsTo(*this).OnEnd([this] { SetStep(CarGettingStep::Receiving); });
}

// With the default durations this is 1 s of rest and 1 s of movement, and the news leaves to the
// left in the first 0.5 s of the movement.
void CarGettingAnimator::Receive()
{
    Show(*m_carNameBadge, {0, nameHeight}, 1);
    Show(*m_completeBadge, {0, newsHeight}, 1);
    m_carImage->object().SetActive(true);
    m_carImage->SetAlpha(0);
    m_carImage->transform().SetLocalScale({0.7f, 0.7f, 1});
    m_animationReceiving = TweenSequence()
        .Wait(1)
        .Append(TweenAnchoredY(*m_carNameBadge, raisedNameHeight, receivingDuration))
        .Join(TweenScale(*m_carNameBadge, raisedNameScale, receivingDuration))
        .Join(TweenAnchoredX(*m_completeBadge, -outOfSight, receivingDuration / 2).Ease(Ease::InBack))
        .Join(TweenAlpha(*m_carImage, 1, receivingDuration))
        .Join(TweenScale(*m_carImage, 1, receivingDuration).Ease(Ease::OutCubic))
        .Join(TweenAlpha(*m_light, 1, receivingDuration))
        .Unscaled().BelongsTo(*this).OnEnd([this] { SetStep(CarGettingStep::Received); });
}

void CarGettingAnimator::ShowReceived()
{
    Show(*m_carNameBadge, {0, raisedNameHeight}, raisedNameScale);
    m_carImage->object().SetActive(true);
    m_carImage->SetAlpha(1);
    m_carImage->transform().SetLocalScale({1, 1, 1});
    m_light->alpha = 1;
    m_confetti->SetActive(true);
    m_receiveButton->SetActive(true);
    SoundFxManager::PlayUI(SoundFxType::LevelUP);
}

void UICarGettingContext::Link(int carId)
{
    m_carId = carId;
    owner->UnsafeRemove<UIModalWindowContext>();
    CarDelivery::Get().ReceiveDeliveryNotification(carId);             // it is celebrated here, not in the garage
    m_carHardcodedImage->Set(carId);
    m_carGettingAnimator->Animate();
}

// The garage builds its screens anew, and this one goes with all others.
void UICarGettingContext::OnReceiveClick()
{
    WorldMapRootState::OpenGarageCarViewSubState(m_carId);
}

SCREEN_SAMPLE(UICarGettingContext, Entering)
{
    sample.Screens().Push<UICarGettingContext>().Link(SampleCars::FOR_DRAWINGS);
    // Entering lasts 2 s by default and Receiving waits 1 s more, so at 2.5 s both badges stand
    // still and the car is not yet seen.
    sample.settleSeconds = 2.5f;
    // The receive button comes only with the last step, and the screen blocks going back.
    sample.hasWayBack = false;
}

SCREEN_SAMPLE(UICarGettingContext, Received)
{
    sample.Screens().Push<UICarGettingContext>().Link(SampleCars::FOR_DRAWINGS);
    sample.settleSeconds = 5;
}
