/*
 * Shows a number of won stars at once, or brings in the next one with an animation. The active
 * state of the star objects is the only record of how many are won, so AnimateNext carries on from
 * wherever Set or an earlier call left off.
 */
#include "flow/widgets/Gauges.h"
#include "data/tuning/GlobalParams.h"
#include "engine/Template.h"
#include "engine/Tween.h"

DESCRIBE(StarsBar, FIELD(stars));
TEMPLATE_COMPONENT(StarsBar);

void StarsBar::Set(int count)
{
    for (size_t i = 0; i < stars.size(); ++i)
        if (stars[i])
            stars[i]->SetActive(int(i) < count);
}

void StarsBar::AnimateNext()
{
    // Empty entries are passed over; when all stars are on, nothing happens.
    const auto next = std::ranges::find_if(stars, [](const Ref<SceneObject>& star) { return star && !star->activeSelf(); });
    if (next == stars.end())
        return;
    const float seconds = 0.9f * GlobalParams::instance().general.carUpgradesChangeInstalledStateDelay;
    SceneObject& star = **next;
    star.SetActive(true);
    KillTweens(star);
    Image* image = star.Get<Image>();
    // A star with an image shrinks from ten times its size while it fades in; one without grows
    // from nothing. Older tweens are killed first, or they would go on changing the scale set
    // here.
    star.transform().SetLocalScale(Vector3(image ? 10 : 0));
    TweenScale(star, 1, seconds).Ease(image ? Ease::InQuad : Ease::Linear);
    if (!image)
        return;
    KillTweens(*image);
    image->SetAlpha(0);
    TweenAlpha(*image, 1, seconds).Ease(Ease::InQuad);
}
