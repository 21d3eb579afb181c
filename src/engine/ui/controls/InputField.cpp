/*
 * Edits one string by byte places that lie on the borders of UTF-8 characters. Keys, touches and
 * the screen keyboard end in Select, Insert or Erase, which change the text or the cursor and then
 * call Show. Show breaks the text into lines first, because the marks, the cursor's point and the
 * search for a touched place all read those lines. Update reads the keyboard while editing is on
 * and no screen keyboard is open. StartEditing keeps the old text for Cancel, and StopEditing ends
 * each way of editing.
 */
#include "engine/ui/controls/InputField.h"
#include "engine/Time.h"
#include "engine/Utf8.h"
#include "engine/device/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"
#include "engine/ui/controls/ScreenKeyboard.h"
#include "engine/ui/controls/Tell.h"

DESCRIBE_ENUM(InputKind, Any, Integer, Decimal, Password);
DESCRIBE(InputField, BASE(Selectable), FIELD(kind), FIELD(multiLine), FIELD(characterLimit), FIELD(onSubmit),
         PROPERTY("text", text, SetText));

namespace
{
constexpr size_t longestPaste = 10'000;                    // bytes
constexpr float cursorRoom = 8;                            // units kept free at the end of a line

// Steps over a whole character: from 0 in "é", which has two bytes, to 2. At the end it stays, so
// callers need no check of their own.
size_t Next(std::string_view text, size_t place)
{
    if (place < text.size())
        ++place;
    while (place < text.size() && IsInsideCharacter(text[place]))
        ++place;
    return place;
}

size_t Previous(std::string_view text, size_t place)
{
    if (place > 0)
        --place;
    while (place > 0 && IsInsideCharacter(text[place]))
        --place;
    return place;
}

// With Ctrl the cursor goes from word to word.
template<class Step>
size_t Jump(std::string_view text, size_t place, Step step, size_t end)
{
    // Looks at the character that the step would pass, whichever way it goes. In "ab cd" a jump
    // right from 0 stops at 2, and one left from 3 passes the space and stops at 0. The end is
    // asked for first in both loops, since there is no character to read beyond it.
    const auto isSpace = [&](size_t from) { return text[std::min(from, step(text, from))] == ' '; };
    while (place != end && isSpace(place))
        place = step(text, place);
    while (place != end && !isSpace(place))
        place = step(text, place);
    return place;
}

bool IsHeld(const char* key)
{
    return Input::Value(fmt::format("<Keyboard>/left{}", key)) > 0 || Input::Value(fmt::format("<Keyboard>/right{}", key)) > 0;
}

// Anchor and pivot share the left edge, at the top or in the middle, so a point from PointOf with
// y turned round is directly the mark's position.
Image& MakeMark(Text& text, const char* name, Color color, bool fromTop)
{
    SceneObject& mark = NewObject(name, &text.object());
    Image& image = mark.Add<Image>();
    image.SetColor(color);
    image.takesTouches = false;
    RectTransform& rect = RectOf(mark);
    const Vector2 corner(0, fromTop ? 1 : 0.5f);
    rect.SetAnchors(corner, corner);
    rect.SetPivot(corner);
    mark.SetActive(false);
    return image;
}
}

void InputField::Awake()
{
    if (m_label)
    {
        // Lines are broken by BreakLines and typed signs must show as they are. If the label
        // wrapped or read markup by itself, the marks would no longer lie on the letters.
        m_label->richText = m_label->wraps = false;
        if (multiLine)
            m_label->verticalAlign = TextVerticalAlign::Top;
        m_cursorMark = MakeMark(*m_label, "cursor", {1, 0.69f, 0.13f, 1}, multiLine);
    }
    Show();
}

void InputField::OnDisable()
{
    StopEditing();
    Selectable::OnDisable();
}

void InputField::SetText(std::string_view text)
{
    m_text = text;
    m_isHis = false;
    m_cursor = m_anchor = m_text.size();
    Show();
}

void InputField::StartEditing()
{
    // A field that cannot be used stays as it is, which is why callers look at m_editing
    // afterwards.
    if (m_editing || !CanBeUsed())
        return;
    m_editing = true;
    m_before = m_text;
    m_backKey = std::make_unique<BackKey>([this] { Cancel(); });
    // What the player did not write is selected whole, so that the first key replaces it; a text
    // of several lines is spared that.
    Select(multiLine || m_isHis ? m_text.size() : 0, m_text.size());
}

void InputField::OnSubmit()
{
    StartEditing();
    // Update skips the keys once for this. Otherwise the Enter that opened the field could close
    // it again in the same frame.
    m_beganByKey = m_editing;
    if (!m_editing || Focus::LastDevice() != MenuDevice::Gamepad)
        return;
    Select(m_text.size(), m_text.size());
    m_keyboard = Ref<SceneObject>(ScreenKeyboard::Open(*this).object());
}

// Who sees the frame around a field types, and need not press Enter first. A space does the same as Enter.
bool InputField::BeginsToWrite()
{
    const std::string& typed = Input::TypedText();
    const bool isNumber = kind == InputKind::Integer || kind == InputKind::Decimal;    // other keys may have a meaning beside it
    const bool fits = isNumber ? typed.find_first_of("-0123456789") == 0 : !typed.empty() && typed != " ";
    if (m_editing || !(fits || Input::WasTyped("<Keyboard>/backspace")))
        return false;
    // Unlike in OnSubmit the key is not skipped here, since it is already part of the text.
    StartEditing();
    return m_editing;
}

void InputField::StopEditing()
{
    // A second call finds false and does nothing, so the many ways to end may overlap.
    if (!std::exchange(m_editing.value, false))
        return;
    m_backKey.reset();
    if (m_keyboard)
    {
        m_keyboard->SetActive(false);
        Destroy(*m_keyboard);
        m_keyboard = Ref<SceneObject>();
    }
    // The selection is given up, and Show hides the marks and may bring back the placeholder, both
    // of which depend on m_editing.
    m_anchor = m_cursor;
    Show();
}

// What took long to write is kept.
void InputField::Cancel()
{
    if (m_text != m_before && !multiLine && !m_keyboard)
    {
        SetText(m_before);
        // SetText is silent, but listeners have heard of each change since editing began and must
        // hear that it was taken back.
        changed.Raise(m_text);
    }
    StopEditing();
}

void InputField::Enter()
{
    // Editing ends before anyone is told, so a handler that starts it again is not undone.
    StopEditing();
    Tell(*this, onSubmit, submitted, m_text);
}

void InputField::OnFocus(bool focused)
{
    // While the screen keyboard is open the field may lose the focus and still be edited.
    if (!focused && !m_keyboard)
        StopEditing();
}

void InputField::OnClick(const Touch& touch)
{
    // Must be asked before StartEditing sets m_editing. A first click on a text that is not the
    // player's leaves the selection made there; later clicks place the cursor.
    const bool picksPlace = m_editing || m_isHis;
    StartEditing();
    if (picksPlace)
        Select(PlaceAt(touch), PlaceAt(touch));
}

void InputField::OnBeginDrag(const Touch& touch)
{
    Touch start = touch;
    // The selection begins where the finger came down, not where the movement was first taken for
    // a drag.
    start.position = touch.start;
    Select(PlaceAt(start), PlaceAt(touch));
}

void InputField::OnDrag(const Touch& touch)
{
    Select(m_anchor, PlaceAt(touch));
}

// Editing

void InputField::Select(size_t from, size_t to)
{
    // Places past the end are cut to it, but one inside a character is not moved, so callers must
    // pass borders.
    m_anchor = std::min(from, m_text.size());
    m_cursor = std::min(to, m_text.size());
    // The blinking starts anew, so the cursor can be seen while it moves.
    m_cursorMoved = Time::UnscaledNow();
    Show();
}

std::string InputField::SelectedText() const
{
    const auto [from, to] = std::minmax(m_cursor, m_anchor);
    return m_text.substr(from, to - from);
}

void InputField::MoveCursor(size_t to)
{
    // With Shift the anchor stays and the selection grows or shrinks; without it both ends meet at
    // the new place.
    Select(IsHeld("Shift") ? m_anchor : to, to);
}

void InputField::StepCursor(int step)
{
    MoveCursor(step < 0 ? Previous(m_text, m_cursor) : Next(m_text, m_cursor));
}

void InputField::EraseBack()
{
    if (m_cursor > 0)
        Erase(Previous(m_text, m_cursor), m_cursor);
}

void InputField::Erase(size_t from, size_t to)
{
    // Expects from <= to and from within the text: the difference is unsigned, and std::string
    // throws for a start past its end.
    m_text.erase(from, to - from);
    Select(from, from);
    changed.Raise(m_text);
}

void InputField::Insert(std::string_view typed)
{
    const auto [from, to] = std::minmax(m_cursor, m_anchor);
    std::string text = m_text.substr(0, from);
    const std::string rest = m_text.substr(to);
    // Each character is judged against what has already been taken plus what follows the
    // selection. Bytes that form no character have length 0; they are dropped one at a time, so
    // the loop still comes to its end.
    for (size_t length; !typed.empty(); typed.remove_prefix(std::max<size_t>(length, 1)))
    {
        length = FirstCharacter(typed).bytes;
        const char c = typed[0];
        const bool isControl = length == 0 || (uint8_t(c) < 32 && !(multiLine && c == '\n')) || c == 127;
        const bool isDigit = c >= '0' && c <= '9';
        // A point is refused when there is one on either side of the cursor, so "1.5" takes no
        // second. A minus needs an empty front.
        const bool isNumber = isDigit || (c == '-' && text.empty()) || (c == '.' && kind == InputKind::Decimal && (text + rest).find('.') == text.npos);
        // Counts characters, not bytes, and leaves out the selection that is being replaced: with
        // a limit of 5 and "ll" selected in "hello", two more fit.
        const bool isFull = characterLimit > 0 && CountCharacters(text) + CountCharacters(rest) >= size_t(characterLimit);
        if (!isControl && !isFull && (isNumber || kind == InputKind::Any || kind == InputKind::Password))
            text += typed.substr(0, length);
    }
    const size_t cursor = text.size();
    text += rest;
    if (text == m_text)
        return;
    m_text = text;
    m_isHis = true;
    Select(cursor, cursor);
    changed.Raise(m_text);
}

void InputField::ReadClipboardKeys()
{
    if (Input::WasPressed("<Keyboard>/a"))
        Select(0, m_text.size());
    // Copying comes before the erasing below, as Ctrl+X needs both. A password is not copied,
    // though it can be cut away.
    if ((Input::WasPressed("<Keyboard>/c") || Input::WasPressed("<Keyboard>/x")) && m_cursor != m_anchor && kind != InputKind::Password)
        SetClipboardText(SelectedText());
    if (Input::WasPressed("<Keyboard>/x") && m_cursor != m_anchor)
        Erase(std::min(m_cursor, m_anchor), std::max(m_cursor, m_anchor));
    if (Input::WasPressed("<Keyboard>/v"))
        Insert(ClipboardText().substr(0, longestPaste));
}

void InputField::ReadKeys()
{
    const bool byWord = IsHeld("Ctrl");
    const size_t left = byWord ? Jump(m_text, m_cursor, Previous, 0) : Previous(m_text, m_cursor);
    const size_t right = byWord ? Jump(m_text, m_cursor, Next, m_text.size()) : Next(m_text, m_cursor);
    const auto [from, to] = std::minmax(m_cursor, m_anchor);
    const bool isSelected = from != to;
    const Span line = m_lines[LineOf(m_cursor)];
    const int lineStep = Input::WasTyped("<Keyboard>/downArrow") - Input::WasTyped("<Keyboard>/upArrow");
    // With Ctrl held typed text is ignored, or the letter of a shortcut would land in the field.
    if (byWord)
        ReadClipboardKeys();
    else if (!Input::TypedText().empty())
        Insert(Input::TypedText());
    // The sum is 0 when both ends stand at the start. A selection whose cursor is at 0 can thus
    // still be erased.
    if (Input::WasTyped("<Keyboard>/backspace") && m_cursor + m_anchor > 0)
        isSelected ? Erase(from, to) : Erase(left, m_cursor);
    else if (Input::WasTyped("<Keyboard>/delete"))
        isSelected ? Erase(from, to) : Erase(m_cursor, right);
    else if (Input::WasTyped("<Keyboard>/leftArrow"))
        MoveCursor(isSelected && !IsHeld("Shift") ? from : left);
    else if (Input::WasTyped("<Keyboard>/rightArrow"))
        MoveCursor(isSelected && !IsHeld("Shift") ? to : right);
    else if (Input::WasTyped("<Keyboard>/home"))
        MoveCursor(line.from);
    else if (Input::WasTyped("<Keyboard>/end"))
        MoveCursor(line.to);
    else if (multiLine && lineStep != 0)
        MoveCursor(PlaceAt(PointOf(m_cursor) + Vector2(0, (float(lineStep) + 0.5f) * LineHeight())));
    else if (Input::WasPressed("<Gamepad>/buttonSouth"))
        StopEditing();
    else if (Input::WasPressed("<Keyboard>/tab"))
    {
        StopEditing();
        Focus::MoveDown();
    }
    else if (Input::WasPressed("<Keyboard>/enter") || Input::WasPressed("<Keyboard>/numpadEnter"))
        multiLine && !byWord ? Insert("\n") : Enter();
}

void InputField::Update()
{
    // The layout may give the label its width later or change it. BreakLines notes the new width,
    // so this happens once for each change.
    if (multiLine && m_label->rectTransform().size().x != m_brokenWidth)
        Show();
    if (!m_editing)
        return;
    // The exchange stands first so that the flag is cleared whatever the other conditions say.
    if (!std::exchange(m_beganByKey, false) && !m_keyboard && !InterfaceLock::IsLocked())
        ReadKeys();
    // Asked again because ReadKeys may have ended the editing. The cursor shows for 0.6 seconds
    // and hides for 0.4.
    if (m_editing && m_cursorMark)
        m_cursorMark->object().SetActive(std::fmod(Time::UnscaledNow() - m_cursorMoved, 1.0) < 0.6);
}

// Drawing

std::string InputField::Shown(size_t from, size_t to) const
{
    const std::string part = m_text.substr(from, to - from);
    if (kind != InputKind::Password)
        return part;
    std::string dots;
    // One dot for each character, not each byte. Width measures this same string, so cursor and
    // selection fit the dots.
    for (size_t i = 0; i < CountCharacters(part); ++i)
        dots += "•";
    return dots;
}

std::string InputField::AroundCursor() const
{
    // Up to 24 characters on either side; at the ends of the text the steps stay where they are.
    size_t from = m_cursor, to = m_cursor;
    for (int i = 0; i < 24; ++i)
    {
        from = Previous(m_text, from);
        to = Next(m_text, to);
    }
    std::string line = Shown(from, m_cursor) + "|" + Shown(m_cursor, to);
    std::ranges::replace(line, '\n', ' ');
    return line;
}

float InputField::Width(size_t from, size_t to) const
{
    return MeasureText(Shown(from, to), m_label->fontSize, m_label->bold).x;
}

float InputField::LineHeight() const
{
    return MeasureText("", m_label->fontSize).y * m_label->lineSpacing;
}

// After a space where there is one, else within the word.
void InputField::BreakLines()
{
    m_brokenWidth = m_label->rectTransform().size().x;
    // There is at least one line, even for an empty text, and LineOf and PlaceAt rely on that.
    // Without multiLine the loop does not run and this line holds everything.
    m_lines.assign(1, {});
    float x = 0;
    for (size_t place = 0, wordStart = 0, next; multiLine && place < m_text.size(); place = next)
    {
        next = Next(m_text, place);
        const bool isBreak = m_text[place] == '\n', isSpace = m_text[place] == ' ';
        x += isBreak ? 0 : Width(place, next);
        // A space may hang over the edge, since it is not drawn at a break. The last condition
        // leaves each line at least one character, however narrow the field is.
        if (isBreak || (x > m_brokenWidth - cursorRoom && !isSpace && place > m_lines.back().from))
        {
            // With room for four letters, "ab cd" overflows at the d: the word began at 3, so the
            // lines are 0 to 2 and 3 to 5. In "abcdef" no word began on this line, so it breaks at
            // 4 and no byte is left out.
            const bool hasSpace = wordStart > m_lines.back().from;
            const size_t start = isBreak ? next : hasSpace ? wordStart : place;
            m_lines.back().to = isBreak || hasSpace ? start - 1 : start;
            m_lines.push_back({start});
            // Part of the word may have moved down with the break, so the new line is measured
            // from its start.
            x = Width(start, next);
        }
        if (isSpace)
            wordStart = next;
    }
    m_lines.back().to = m_text.size();
}

size_t InputField::LineOf(size_t place) const
{
    // Lines are sorted by their start and the first starts at 0, so one is always found. A place
    // where a word was split counts to the lower line.
    return size_t(std::ranges::upper_bound(m_lines, place, {}, &Span::from) - m_lines.begin()) - 1;
}

Vector2 InputField::PointOf(size_t place) const
{
    const size_t line = LineOf(place);
    return {Width(m_lines[line].from, place), float(line) * LineHeight()};
}

size_t InputField::PlaceAt(Vector2 point) const
{
    // A point above or below the text falls to the first or last line.
    const Span line = m_lines[size_t(std::clamp(int(point.y / LineHeight()), 0, int(m_lines.size()) - 1))];
    size_t left = line.from, right = line.to;              // of the point; halved, since to measure a long text takes long
    while (Next(m_text, left) < right)
    {
        // At least one character past left and still before right, so the range shrinks each time
        // and both ends stay on borders. With 0 and 8 in plain letters it is 4.
        const size_t middle = std::max(Next(m_text, left), Previous(m_text, left + (right - left) / 2 + 1));
        (Width(line.from, middle) > point.x ? right : left) = middle;
    }
    // The two neighbours remain, and the nearer one wins: a touch on the right half of a letter
    // puts the cursor behind it.
    return point.x - Width(line.from, left) > Width(line.from, right) - point.x ? right : left;
}

size_t InputField::PlaceAt(const Touch& touch) const
{
    const RectTransform& rect = m_label->rectTransform();
    const Vector2 point = touch.In(rect);
    // From the rectangle's own coordinates, with y upwards, to a distance from its top left corner
    // with y downwards.
    return PlaceAt(Vector2(point.x - rect.rect().x, rect.rect().YMax() - point.y));
}

void InputField::Show()
{
    // Must come first: after a change of the text the old lines may point past its end.
    BreakLines();
    std::string shown;
    // The space or line feed at a break lies between two spans, and a single line feed is drawn in
    // its place.
    for (const Span& line : m_lines)
        shown += (line.from > 0 ? "\n" : "") + Shown(line.from, line.to);
    m_label->SetText(shown);
    m_placeholder->object().SetActive(m_text.empty() && !m_editing);
    if (!m_cursorMark)
        return;
    ShowMarks();

    RectTransform& rect = m_label->rectTransform();        // the cursor stays in sight
    const int axis = multiLine ? 1 : 0;
    const float room = rect.size()[axis] - (multiLine ? LineHeight() : cursorRoom), cursor = PointOf(m_cursor)[axis];
    Vector2 shift;
    // Moves no further than needed. With a room of 100 and the cursor at 130 the shift becomes 30;
    // back at 60 it stays 30, and at 20 it becomes 20. Outside editing it is 0 and the text shows
    // its start. A positive room also keeps the lower limit below the upper, which std::clamp
    // demands.
    if (m_editing && room > 0)
        shift[axis] = std::clamp(m_shift[axis], cursor - room, cursor);
    // Just the difference is added, so the position that the layout gave the label is kept.
    rect.SetAnchoredPosition(rect.anchoredPosition() + (m_shift - shift) * Vector2(1, -1));
    m_shift = shift;
}

void InputField::ShowMarks()
{
    const auto show = [&](Graphic& mark, size_t place, float width)
    {
        mark.object().SetActive(m_editing);
        mark.rectTransform().SetAnchoredPosition(PointOf(place) * Vector2(1, -1));
        mark.rectTransform().SetSizeDelta({width, LineHeight()});
    };
    show(*m_cursorMark, m_cursor, 3);
    // All are hidden and then used again from the first, so marks are made only when a selection
    // covers more lines than any before.
    for (const Ref<Graphic>& mark : m_selectionMarks)
        mark->object().SetActive(false);
    size_t used = 0;
    for (const Span& line : m_lines)
    {
        const size_t from = std::max(line.from, std::min(m_cursor, m_anchor)), to = std::min(line.to, std::max(m_cursor, m_anchor));
        if (from >= to)
            continue;
        if (used == m_selectionMarks.size())
            m_selectionMarks.emplace_back(MakeMark(*m_label, "selection", {1, 0.69f, 0.13f, 0.35f}, multiLine));
        show(*m_selectionMarks[used++], from, Width(from, to));
    }
}
