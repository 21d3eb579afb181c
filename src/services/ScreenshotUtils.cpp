/*
 * Reads the finished frame, shrinks it if a side is too long and hands it to the caller's
 * function; a key saves such a picture as PNG.
 */
#include "services/ScreenshotUtils.h"
#include "engine/Resources.h"
#include "engine/input/Input.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Graphics.h"
#include "engine/render/TextureHelper.h"
#include <climits>
#include <fmt/format.h>

Task ScreenshotUtils::TakeScreenshot(TaskOwner&, int largestSide, std::function<void(Picture)> onTaken)
{
    co_await EndOfFrame();
    Picture picture = ReadScreen();
    // 1920 x 1080 with a limit of 512 gives the height 1080 * 512 / 1920 = 288. A very flat
    // picture keeps at least one row.
    if (const int side = std::max(picture.width, picture.height); side > largestSide)
        TextureHelper::ResizeByHeightAndApply(picture, std::max(picture.height * largestSide / side, 1));
    onTaken(std::move(picture));
}

void TakeScreenshot::Update()
{
    if (!Input::WasPressed("<Keyboard>/k"))
        return;
    std::filesystem::path file;
    // The counter starts at 0 in each run, so it must step over the files of earlier ones.
    do
        file = GetFolders().data / fmt::format("screenshot{}.png", ++m_screenshotCount);
    while (exists(file));
    // INT_MAX rules out any shrinking. The path is captured by value, as the callback runs after
    // Update has returned.
    ScreenshotUtils::TakeScreenshot(*this, INT_MAX, [file](Picture picture)
    {
        RunJob([file, picture = std::move(picture)] { WriteFileWhole(file, EncodePng(picture)); });
    });
}
