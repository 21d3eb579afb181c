/*
 * Gathers screens into sheets of three by four. Each added screen is read as last drawn, gets a
 * strip with its name, is halved and goes into the next cell, and the twelfth saves the sheet. The
 * caller must call Finish after the last screen, or a sheet that is not full is never written.
 */
#include "playtester/ContactSheets.h"
#include "app/Program.h"
#include "engine/Log.h"
#include "engine/device/Window.h"
#include "engine/render/Graphics.h"
#include "engine/ui/text/Text.h"

namespace
{
constexpr int sheetColumns = 3, sheetRows = 4, sheetGap = 8;       // the gap in pixels

// The screen, with its name in a strip below it.
Picture ScreenWithName(std::string_view name)
{
    constexpr int size = 28, strip = size + 8;         // pixels
    const Picture screen = ReadScreen();
    Painter painter;
    painter.PushClip({0, 0, WindowSize().x, WindowSize().y});
    painter.SetPlace(Pose({}, {}, {1, 1, 1}));
    painter.AddQuad(nullptr, {0, 0, WindowSize().x, strip}, {}, {0, 0, 0, 1});
    DrawText(painter, name, {8, 2}, size, {1, 1, 1, 1});
    painter.PopClip();
    painter.Flush();
    Picture both = ReadScreen();
    // Rows run upwards, so the strip is the first 36 rows of this second reading. The first
    // reading, taken before the strip covered anything, goes whole on top of it.
    both.pixels.resize(size_t(strip * both.width));
    both.pixels.insert(both.pixels.end(), screen.pixels.begin(), screen.pixels.end());
    both.height += strip;
    return both;
}

Color32 MeanOfFour(const Picture& picture, int x, int y)
{
    const Color32 *a = &picture.pixels[size_t(y * picture.width + x)], *b = a + picture.width;
    const auto mean = [&](uint8_t Color32::*part) { return uint8_t((a[0].*part + a[1].*part + b[0].*part + b[1].*part) / 4); };
    return {mean(&Color32::r), mean(&Color32::g), mean(&Color32::b), 255};
}
}

void ContactSheets::AddScreen(std::string_view name)
{
    const Picture screen = ScreenWithName(name);
    const int width = screen.width / 2 + sheetGap, height = screen.height / 2 + sheetGap;
    // The first screen fixes the size of the cells, so the window must keep its size until the
    // sheet is finished.
    if (m_screens == 0)
        m_sheet = {width * sheetColumns, height * sheetRows,
                   std::vector<Color32>(size_t(width * sheetColumns * height * sheetRows), {60, 60, 60, 255})};
    const int left = m_screens % sheetColumns * width + sheetGap / 2;
    // The fifth screen finds m_screens at 4: middle column, and row 1 from the top, which is 2
    // from the bottom.
    const int bottom = (sheetRows - 1 - m_screens / sheetColumns) * height + sheetGap / 2;     // a picture's rows run upwards
    for (int y = 0; y < screen.height / 2; ++y)
        for (int x = 0; x < screen.width / 2; ++x)
            m_sheet.pixels[size_t((bottom + y) * m_sheet.width + left + x)] = MeanOfFour(screen, 2 * x, 2 * y);
    if (++m_screens == sheetColumns * sheetRows)
        Finish();
}

void ContactSheets::Finish()
{
    if (std::exchange(m_screens, 0) == 0)
        return;
    const std::filesystem::path file = m_folder / fmt::format("sheet-{}.png", ++m_sheets);
    if (!WriteOutput(file, EncodePng(m_sheet)))
        LogError("Cannot write the picture " + file.string());
}
