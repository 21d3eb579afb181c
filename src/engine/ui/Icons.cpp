/*
 * Turns icon recipes into sprites that are drawn from curves. LoadIcon reads the JSON, has
 * PathReader turn each text into cubic curves, makes the areas turn one way and appends the shape
 * to a list that lives as long as the program. The sprite carries its index in that list, and
 * GetIconShape finds the shape by it. Only icons that were read whole enter the list; a missing or
 * damaged one is tried again at the next call.
 */
#include "engine/ui/Icons.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/ui/Painter.h"

DESCRIBE(IconRecipe, FIELD(color), FIELD(lines), FIELD(areas));

namespace
{

// Reads one text once: m_rest shrinks from the front, and Read moves the result out. Since it
// holds only a view, the text must outlive it.
class PathReader
{
public:
    explicit PathReader(std::string_view text) : m_rest(text) {}

    std::optional<std::vector<IconPath>> Read()
    {
        // NextCommand gives 0 at the end of the text, but also for a number that no command can
        // take, as in "M0 0Z5". The rest left over tells the two apart below.
        while (char command = NextCommand())
            if (!Run(command))
                return std::nullopt;
        if (!m_rest.empty() || m_paths.empty())
            return std::nullopt;
        return std::move(m_paths);
    }

private:
    void SkipSpace()
    {
        const size_t begin = m_rest.find_first_not_of(" ,\t\n");
        // When only separators are left, begin is npos and the whole rest goes.
        m_rest.remove_prefix(std::min(begin, m_rest.size()));
    }

    // A letter, or the one before again when more numbers follow.
    char NextCommand()
    {
        SkipSpace();
        if (m_rest.empty())
            return 0;
        // Numbers after M's first point are lines: "M0 0 5 5" draws to (5, 5). The cast is there
        // because isalpha is undefined for negative chars.
        if (std::isalpha(uint8_t(m_rest.front())))
        {
            m_command = m_rest.front();
            m_rest.remove_prefix(1);
        }
        else if (m_command == 'M')
            m_command = 'L';
        else if (m_command == 'Z')
            return 0;
        return m_command;
    }

    float Number()
    {
        SkipSpace();
        // strtof needs a terminated string, which a view is not. It stops where the number ends,
        // so "1.5-2" reads as 1.5 and then -2.
        const std::string text(m_rest.substr(0, 24));
        char* end = nullptr;
        const float value = std::strtof(text.c_str(), &end);
        // Once false, m_good stays false. NaN and infinity fail the range check too.
        m_good = m_good && end != text.c_str() && std::abs(value) < 1000;
        m_rest.remove_prefix(size_t(end - text.c_str()));
        return value;
    }

    Vector2 Point()
    {
        const float x = Number();
        return {x, Number()};
    }

    Vector2 At() const { return m_paths.back().points.back(); }

    // Small letters, which mean relative coordinates in SVG, end in the last branch and are
    // refused. Nothing but M may come first, because At() needs a path with a point.
    bool Run(char command)
    {
        if (command == 'M')
            m_paths.push_back({.points = {Point()}});
        else if (m_paths.empty())
            return false;
        else if (command == 'L')
            LineTo(Point());
        else if (command == 'H')
            LineTo({Number(), At().y});
        else if (command == 'V')
            LineTo({At().x, Number()});
        else if (command == 'C')
            CurveTo();
        else if (command == 'Q')
            QuadraticTo();
        else if (command == 'A')
            ArcTo();
        else if (command == 'Z')
            Close();
        else
            return false;
        return m_good;
    }

    void Add(Vector2 firstControl, Vector2 secondControl, Vector2 end)
    {
        auto& points = m_paths.back().points;
        points.insert(points.end(), {firstControl, secondControl, end});
    }

    // Controls at the thirds make the curve a straight line: from (0, 0) to (6, 0) they are (2, 0)
    // and (4, 0).
    void LineTo(Vector2 end) { Add(Lerp(At(), end, 1.0f / 3), Lerp(At(), end, 2.0f / 3), end); }

    void CurveTo()
    {
        // Separate declarators are evaluated from left to right, in the order of the text. Calls
        // to Point() as arguments of Add would have no fixed order.
        const Vector2 first = Point(), second = Point(), end = Point();
        Add(first, second, end);
    }

    // The same curve as a cubic: from (0, 0) over (3, 3) to (6, 0) the controls become (2, 2) and
    // (4, 2).
    void QuadraticTo()
    {
        const Vector2 control = Point(), end = Point();
        Add(Lerp(At(), control, 2.0f / 3), Lerp(end, control, 2.0f / 3), end);
    }

    void Close()
    {
        // A path that already ends where it began gets no extra curve without length.
        if (Distance(At(), m_paths.back().points.front()) > 1e-3f)
            LineTo(m_paths.back().points.front());
        m_paths.back().closed = true;
    }

    // Of a circle: radius twice, an angle that does not matter, the long way, clockwise, end.
    void ArcTo()
    {
        const Vector2 radii = Point();
        Number();
        const bool longWay = Number() != 0, clockwise = Number() != 0;
        const Vector2 begin = At(), end = Point(), half = (end - begin) * 0.5f;
        // Without a distance between its ends an arc has no direction to find the center in.
        m_good = m_good && Length(half) > 0 && radii.x > 0;
        if (!m_good)
            return;
        // A radius too short to span both ends grows to half their distance.
        const float radius = std::max(radii.x, Length(half));
        // How far the center lies from the middle of the chord, and on which side. From (4, 12) to
        // (12, 4) with radius 8, the short way and clockwise, the center is (12, 12).
        const float away = std::sqrt(std::max(0.0f, radius * radius - Dot(half, half))) * (longWay == clockwise ? 1.0f : -1.0f);
        const Vector2 center = begin + half + Normalize(Vector2(half.y, -half.x)) * away;
        const float from = std::atan2(begin.y - center.y, begin.x - center.x);
        // Repeat brings the angle into one positive turn, here a quarter. The other direction
        // takes what is left of the circle, minus three quarters.
        float sweep = Repeat(std::atan2(end.y - center.y, end.x - center.x) - from, 2 * Pi);
        if (!clockwise)
            sweep -= 2 * Pi;
        AddArc(center, radius, from, sweep);
    }

    void AddArc(Vector2 center, float radius, float from, float sweep)   // radians, clockwise on a grid with y down
    {
        // At most a quarter turn for each curve. The small subtraction keeps a half turn with a
        // rounding error at two pieces instead of three.
        const int pieces = std::max(1, int(std::ceil(std::abs(sweep) / (Pi / 2) - 1e-3f)));
        const float step = sweep / float(pieces);
        // The usual length of the controls for an arc, about 0.55 of the radius for a quarter
        // turn. It is negative with a negative step, so the controls still point along the way.
        const float reach = 4.0f / 3 * std::tan(step / 4) * radius;
        for (int i = 0; i < pieces; ++i)
        {
            const float a = from + step * float(i), b = a + step;
            const Vector2 first(std::cos(a), std::sin(a)), second(std::cos(b), std::sin(b));
            Add(center + first * radius + Vector2(-first.y, first.x) * reach, center + second * radius - Vector2(-second.y, second.x) * reach,
                center + second * radius);
        }
    }

    std::string_view m_rest;
    char m_command = 0;
    bool m_good = true;
    std::vector<IconPath> m_paths;
};

// Areas all turn the way that lines do when they are drawn, or they would cut holes into them.
void TurnClockwise(IconPath& area)
{
    // Twice the signed area of the polygon through all points, controls included. The square (0,
    // 0), (1, 0), (1, 1), (0, 1) gives 2: clockwise with y down, and kept.
    float doubled = 0;
    for (size_t i = 0; i < area.points.size(); ++i)
    {
        const Vector2 a = area.points[i], b = area.points[(i + 1) % area.points.size()];
        doubled += a.x * b.y - b.x * a.y;
    }
    if (doubled < 0)
        std::ranges::reverse(area.points);
}

bool ReadPaths(std::span<const std::string> texts, std::vector<IconPath>& paths)
{
    for (const std::string& text : texts)
    {
        const auto read = ParseIconPath(text);
        if (!read)
            return false;
        paths.insert(paths.end(), read->begin(), read->end());
    }
    return true;
}

struct Icon
{
    IconShape shape;
    std::shared_ptr<const Sprite> sprite;
};

std::vector<Icon>& Icons()                                   // never forgotten: they are small, and texts point to them
{
    static std::vector<Icon> icons;
    return icons;
}
}

std::optional<std::vector<IconPath>> ParseIconPath(std::string_view path)
{
    return PathReader(path).Read();
}

// The index must come from a loaded sprite, as it is not checked. Use the reference before the
// next LoadIcon, which may move the list's elements.
const IconShape& GetIconShape(int icon)
{
    return Icons()[size_t(icon)].shape;
}

std::optional<Color> ParseColor(std::string_view text)
{
    // Checked in full first, because stoi throws on text that is no number. "#ff8000" gives 1,
    // 0.502, 0 and alpha 1.
    if ((text.size() != 7 && text.size() != 9) || text[0] != '#' || text.find_first_not_of("0123456789abcdefABCDEF", 1) != text.npos)
        return std::nullopt;
    const auto part = [&](size_t i) { return float(std::stoi(std::string(text.substr(i, 2)), nullptr, 16)) / 255; };
    return Color{part(1), part(3), part(5), text.size() == 9 ? part(7) : 1};
}

std::shared_ptr<const Sprite> LoadIcon(std::string_view path)
{
    for (const Icon& icon : Icons())
        if (icon.sprite->name == path)
            return icon.sprite;
    const auto text = ReadResource(path, {".json"});
    if (!text)
        return nullptr;
    IconRecipe recipe;
    IconShape shape;
    // What the log says when a path fails, as ReadPaths gives no reason of its own.
    std::string error = "a path is not understood";
    if (!FromPlainJson(*text, recipe, &error) || !ReadPaths(recipe.lines, shape.lines) || !ReadPaths(recipe.areas, shape.areas))
    {
        LogOnce(LogLevel::Error, fmt::format("The icon {} is damaged: {}", path, error));
        return nullptr;
    }
    std::ranges::for_each(shape.areas, TurnClockwise);
    // The index is the place that push_back fills below, so nothing may enter the list in between.
    // A colour that cannot be parsed counts as none.
    auto sprite = std::make_shared<const Sprite>(Sprite{
        .name = std::string(path),
        .part = {0, 0, 2 * IconGrid, 2 * IconGrid},
        .icon = int(Icons().size()),
        .color = ParseColor(recipe.color).value_or(Color()),
    });
    Icons().push_back({std::move(shape), sprite});
    return sprite;
}
