/*
 * Plays the light in unscaled time, so it keeps moving when the game's time is slowed or stopped.
 * Shine blends the colour of rays and glow, Burst sends out the ring and the sparks, and Update
 * turns the rays. The sparks are cloned at the first burst and reused by later ones.
 */
#include "economy/screens/items/RewardLight.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"

DESCRIBE(RewardLight, STORED_AS("RewardLight"));
TEMPLATE_COMPONENT(RewardLight);

// From the middle, whole and opaque, to nothing.
static void FlareFromMiddle(Image& image, float scaleFrom, float scaleTo, Vector2 way, float seconds)
{
    // A flare may still be running on this image; its tweens would pull against the new ones and
    // its end would hide the image too early.
    KillTweens(image);
    KillTweens(image.object());
    image.object().SetActive(true);
    image.SetAlpha(1);
    image.transform().SetLocalScale({scaleFrom, scaleFrom, 1});
    image.transform().SetLocalPosition({});
    TweenLocalPosition(image, Vector3(way, 0), seconds).Ease(Ease::OutQuart).Unscaled();
    TweenScale(image, scaleTo, seconds).Ease(Ease::OutCubic).Unscaled();
    TweenAlpha(image, 0, seconds).Ease(Ease::InQuad).Unscaled().OnEnd([&image] { image.object().SetActive(false); });
}

void RewardLight::Shine(Color color, float strength)
{
    // The rays get 60% of the strength, the glow all of it; the alpha of the given colour is not
    // used.
    for (const auto& [image, alpha] : {std::pair(m_rays.get(), strength * 0.6f), std::pair(m_glow.get(), strength)})
    {
        KillTweens(*image);
        TweenColor(*image, {color.r, color.g, color.b, alpha}, 0.25f).Unscaled();
    }
}

void RewardLight::Burst()
{
    constexpr int sparkCount = 20;
    // The counter is the seed, so bursts differ from one another but run the same way for each new
    // light.
    RandomSequence random(++m_bursts);
    const auto between = [&random](float from, float to) { return std::lerp(from, to, float(random.NextDouble())); };
    FlareFromMiddle(*m_ring, 0.3f, 1.5f, {}, 0.55f);
    while (m_sparks.size() < sparkCount)
        m_sparks.emplace_back(Instantiate(m_spark->object(), &object()).Get<Image>());
    for (size_t i = 0; i < m_sparks.size(); ++i)
    {
        // Each spark has a sector of 18 degrees and uses at most 80% of it: spark 3 starts out
        // between 54 and 68.4 degrees, so neighbours never coincide.
        const float angle = 2 * Pi * (float(i) + between(0, 0.8f)) / sparkCount;
        const float reach = between(340, 720), size = between(0.7f, 1.8f), seconds = between(0.7f, 1.2f);
        FlareFromMiddle(*m_sparks[i], size, size / 2, Vector2(std::cos(angle), 0.7f * std::sin(angle)) * reach, seconds);
    }
}

void RewardLight::Update()
{
    constexpr double period = 30;                      // seconds for one turn
    // The remainder is taken in double before the cast, which keeps the turn smooth after a long
    // run. At 45 seconds it is 15, which gives -180 degrees.
    m_rays->transform().SetLocalRotation(Euler(0, 0, float(std::fmod(Time::UnscaledNow(), period) * -360 / period)));
}
