#pragma once
// Widgets that fade together, also in a pause, and numbers that count up.
#include "engine/ui/text/Text.h"
#include <functional>

struct UIFadeCoroutines
{
    // All images and texts that are shown on and below the root, from nothing to whole or back. Seconds of real time.
    static Task SetVisible(TaskOwner& runner, const SceneObject& root, bool visible, float duration, float step);
    static Task Fade(TaskOwner& runner, float fromAlpha, float toAlpha, float duration, float step,
                     std::vector<Ref<Graphic>> items);
};

// On a button that fades: it cannot be pressed from the moment it begins to go.
class UIFader : public Component
{
public:
    void SetButtonVisible(bool visible, float duration);
};

struct UIFaderExt
{
    static void SetVisibleWithFade(const SceneObject& object, bool visible, float duration);   // nothing without a UIFader
};

struct UIAnimationExt
{
    // Counts the coins up from 0, beside a bonus that is there at once (format: "+{0} %"). Each text plays its clip "Activate"
    // when its number stands. Without time to count only the coins are written, and `next` is not called.
    static Task CreateCountUpCoroutine(TaskOwner& runner, Ref<Text> coinsText, Ref<Text> bonusText, float coins, float bonus,
                                       std::string bonusFormat, std::function<void()> next, float countUpTime);
};
