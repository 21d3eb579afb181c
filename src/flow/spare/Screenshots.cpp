/*
 * Takes a picture of one widget from the finished screen, and recognises short taps on the scene.
 * The picture passes through a coroutine: read and cut, shrink if it is too high, hand over to the
 * callback. The tap checker carries one number from frame to frame, the time held so far, and
 * judges it in the frame in which the finger is up.
 */
#include "flow/spare/Screenshots.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "engine/render/Graphics.h"
#include "engine/render/TextureHelper.h"
#include "flow/widgets/Scrolling.h"

// The whole pixels that the area touches, without what lies outside the picture.
static Picture CutOut(const Picture& picture, const Rect& area)
{
    // Edges are rounded outwards: an area from 10.4 to 20.2 gives columns 10 to 20, so 11 pixels.
    // Since right is at least left, and top at least bottom, an area outside the picture gives an
    // empty one, not a negative size.
    const int left = std::clamp(int(std::floor(area.x)), 0, picture.width);
    const int bottom = std::clamp(int(std::floor(area.y)), 0, picture.height);
    const int right = std::clamp(int(std::ceil(area.XMax())), left, picture.width);
    const int top = std::clamp(int(std::ceil(area.YMax())), bottom, picture.height);
    Picture part{right - left, top - bottom, {}};
    for (int y = bottom; y < top; ++y)
    {
        const auto row = picture.pixels.begin() + y * picture.width;
        part.pixels.insert(part.pixels.end(), row + left, row + right);
    }
    return part;
}

Task GUIComponentScreenshotUtility::TakeComponentScreenshot(TaskOwner&, Ref<RectTransform> component,
                                                            std::function<void(Picture)> onComplete, std::optional<int> desiredHeight)
{
    // The screen can be read only when the frame is drawn. The widget may be destroyed during this
    // wait, so it is checked afterwards.
    co_await EndOfFrame();
    if (!component)
        co_return;
    Picture picture = CutOut(ReadScreen(), RectTransformExtensions::GetScreenRect(*component));
    co_await NextFrame();                              // each of the steps is enough for one frame
    if (desiredHeight && picture.height > *desiredHeight)
    {
        TextureHelper::ResizeByHeightAndApply(picture, *desiredHeight);
        co_await NextFrame();
    }
    onComplete(std::move(picture));
}

bool ScreenshotClickChecker::IsClickHappenedThisFrame()
{
    constexpr float longestTap = 0.15f;                // seconds
    const bool isOnScene = !GraphicAt(Input::PointerPosition());
    const bool isDown = std::ranges::any_of(Input::Fingers(), [](const Finger& finger) { return finger.phase < FingerPhase::Ended; });
    // The exchange stores the new time and returns the old one, which is still needed in the frame
    // of the release, when the new one is already 0. Three frames of 0.04 s give 0.12 and count as
    // a tap; five give 0.2 and do not. Moving onto a widget resets the time.
    const float lasted = std::exchange(m_clicktime, isDown && isOnScene ? m_clicktime + Time::Delta() : 0);
    return !isDown && isOnScene && lasted > 0 && lasted <= longestTap;
}
