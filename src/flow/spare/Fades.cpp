/*
 * Fades groups of images and texts by a task in real time, and counts a number up frame by frame.
 * UIFaderExt finds the fader on an object, the fader switches the input and then starts
 * UIFadeCoroutines::SetVisible, which gathers the graphics and hands them to Fade. The count goes
 * by Time::Delta instead.
 */
#include "flow/spare/Fades.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include <fmt/format.h>

DESCRIBE(UIFader, STORED_AS("UIFader"));
TEMPLATE_COMPONENT(UIFader);

namespace
{
void ChangeAlpha(const std::vector<Ref<Graphic>>& items, float alpha)
{
    // The graphics were gathered when the fade began, and some may be gone by now.
    for (const Ref<Graphic>& item : items)
        if (item)
            item->SetAlpha(alpha);
}

void ShowWhole(Text& text, float number)
{
    text.SetText(std::to_string(std::lround(number)));
}

void Activate(const Text& text)
{
    if (ClipPlayer* clips = text.Get<ClipPlayer>())
        clips->Play("Activate");
}
}

Task UIFadeCoroutines::SetVisible(TaskOwner& runner, const SceneObject& root, bool visible, float duration, float step)
{
    std::vector<Ref<Graphic>> items;
    for (Image* image : root.GetAllInChildren<Image>())
        items.push_back(image);
    for (Text* text : root.GetAllInChildren<Text>())
        items.push_back(text);
    // The direction lies in the two alphas, so the sign of the step does not matter.
    return Fade(runner, visible ? 0 : 1, visible ? 1 : 0, duration, std::abs(step), std::move(items));
}

Task UIFadeCoroutines::Fade(TaskOwner&, float fromAlpha, float toAlpha, float duration, float step,
                            std::vector<Ref<Graphic>> items)
{
    constexpr float noTime = 1e-6f;                    // seconds
    // Added steps gather rounding errors, and the small margin prevents an extra one just before
    // the end. With 0.2 seconds and steps of 0.05 the shares are 0, 0.25, 0.5 and 0.75, then the
    // final alpha follows. A step or duration of 0 goes straight to that, without dividing by
    // zero.
    for (float time = 0; step > 0 && time < duration - noTime; time += step)
    {
        ChangeAlpha(items, Lerp(fromAlpha, toAlpha, time / duration));
        co_await RealSeconds(step);
    }
    ChangeAlpha(items, toAlpha);
}

void UIFader::SetButtonVisible(bool visible, float duration)
{
    if (Button* button = Get<Button>())
        button->SetInteractable(visible);
    if (Image* image = Get<Image>())
        image->takesTouches = visible;
    // An earlier fade must end first, or both would write the alpha in turn.
    StopTasks();
    UIFadeCoroutines::SetVisible(*this, object(), visible, duration, 0.05f);
}

void UIFaderExt::SetVisibleWithFade(const SceneObject& object, bool visible, float duration)
{
    if (UIFader* fader = object.Get<UIFader>())
        fader->SetButtonVisible(visible, duration);
}

Task UIAnimationExt::CreateCountUpCoroutine(TaskOwner&, Ref<Text> coinsText, Ref<Text> bonusText, float coins, float bonus,
                                            std::string bonusFormat, std::function<void()> next, float countUpTime)
{
    if (countUpTime <= 0)
    {
        ShowWhole(*coinsText, coins);
        co_return;
    }
    if (bonusText)
    {
        bonusText->SetText(FormatText(bonusFormat, fmt::format("{}", bonus)));
        Activate(*bonusText);
    }
    float current = 0;
    // The body runs at least once, so 0 coins are written too and the clip still plays.
    do
    {
        // 300 coins in 2 seconds rise by 150 a second. The minimum makes the count land on the
        // exact number, which ends the loop.
        current = std::min(current + coins / countUpTime * Time::Delta(), coins);
        ShowWhole(*coinsText, current);
        co_await NextFrame();
    } while (current < coins);
    Activate(*coinsText);
    if (next)
        next();
}
