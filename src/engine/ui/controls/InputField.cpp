#include "engine/ui/controls/InputField.h"
#include "engine/Time.h"
#include "engine/device/Clipboard.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"

DESCRIBE_ENUM(InputKind, Any, Integer, Decimal, Password);
DESCRIBE(InputField, BASE(Selectable), FIELD(kind), FIELD(characterLimit), FIELD(onSubmit), PROPERTY("text", text, SetText));

namespace
{
constexpr size_t longestPaste = 10'000;                    // bytes

bool IsInside(char c)                                      // not the first byte of a character
{
    return (uint8_t(c) & 0xC0) == 0x80;
}

size_t Next(std::string_view text, size_t place)
{
    if (place < text.size())
        ++place;
    while (place < text.size() && IsInside(text[place]))
        ++place;
    return place;
}

size_t Previous(std::string_view text, size_t place)
{
    if (place > 0)
        --place;
    while (place > 0 && IsInside(text[place]))
        --place;
    return place;
}

// With Ctrl the cursor goes from word to word.
template<class Step>
size_t Jump(std::string_view text, size_t place, Step step, size_t end)
{
    const auto isSpace = [&](size_t from) { return text[std::min(from, step(text, from))] == ' '; };
    while (place != end && isSpace(place))
        place = step(text, place);
    while (place != end && !isSpace(place))
        place = step(text, place);
    return place;
}

size_t CountCharacters(std::string_view text)
{
    return size_t(std::ranges::count_if(text, [](char c) { return !IsInside(c); }));
}

// The length of the well-formed character at the start, 0 when there is none.
size_t CharacterLength(std::string_view text)
{
    const uint8_t first = uint8_t(text[0]);
    const size_t length = first < 0x80 ? 1 : first >= 0xC2 && first < 0xE0 ? 2 : first >= 0xE0 && first < 0xF0 ? 3 : first >= 0xF0 && first < 0xF5 ? 4 : 0;
    if (length > text.size())
        return 0;
    for (size_t i = 1; i < length; ++i)
        if (!IsInside(text[i]))
            return 0;
    return length;
}

bool IsHeld(const char* key)
{
    return Input::Value(fmt::format("<Keyboard>/left{}", key)) > 0 || Input::Value(fmt::format("<Keyboard>/right{}", key)) > 0;
}

Image& MakeMark(Text& text, const char* name, Color color)
{
    SceneObject& mark = NewObject(name, &text.object());
    Image& image = mark.Add<Image>();
    image.SetColor(color);
    image.takesTouches = false;
    RectTransform& rect = RectOf(mark);
    rect.SetAnchors({0, 0.5f}, {0, 0.5f});
    rect.SetPivot({0, 0.5f});
    mark.SetActive(false);
    return image;
}
}

void InputField::Awake()
{
    if (m_label)
    {
        m_label->richText = m_label->wraps = false;
        m_selectionMark = MakeMark(*m_label, "selection", {1, 0.69f, 0.13f, 0.35f});
        m_cursorMark = MakeMark(*m_label, "cursor", {1, 0.69f, 0.13f, 1});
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
    m_cursor = m_anchor = m_text.size();
    Show();
}

void InputField::StartEditing()
{
    if (m_editing || !CanBeUsed())
        return;
    m_editing = true;
    m_before = m_text;
    m_backKey = std::make_unique<BackKey>([this] { Cancel(); });
    Select(0, m_text.size());
}

void InputField::StopEditing()
{
    if (!std::exchange(m_editing.value, false))
        return;
    m_backKey.reset();
    m_anchor = m_cursor;
    Show();
}

void InputField::Cancel()
{
    if (m_text != m_before)
    {
        SetText(m_before);
        changed.Raise(m_text);
    }
    StopEditing();
}

void InputField::Enter()
{
    StopEditing();
    InvokeAll(onSubmit, object());
    if (!BelongsToDestroyedObject(this))
        submitted.Raise(m_text);
}

void InputField::OnFocus(bool focused)
{
    if (!focused)
        StopEditing();
}

void InputField::OnClick(const Touch& touch)
{
    const bool wasEditing = m_editing;
    StartEditing();
    if (wasEditing)
        Select(PlaceAt(touch), PlaceAt(touch));
}

void InputField::OnBeginDrag(const Touch& touch)
{
    Touch start = touch;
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
    m_anchor = std::min(from, m_text.size());
    m_cursor = std::min(to, m_text.size());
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
    Select(IsHeld("Shift") ? m_anchor : to, to);
}

void InputField::Erase(size_t from, size_t to)
{
    m_text.erase(from, to - from);
    Select(from, from);
    changed.Raise(m_text);
}

void InputField::Insert(std::string_view typed)
{
    const auto [from, to] = std::minmax(m_cursor, m_anchor);
    std::string text = m_text.substr(0, from);
    const std::string rest = m_text.substr(to);
    for (size_t length; !typed.empty(); typed.remove_prefix(std::max<size_t>(length, 1)))
    {
        length = CharacterLength(typed);
        const char c = typed[0];
        const bool isControl = length == 0 || uint8_t(c) < 32 || c == 127;
        const bool isDigit = c >= '0' && c <= '9';
        const bool isNumber = isDigit || (c == '-' && text.empty()) || (c == '.' && kind == InputKind::Decimal && (text + rest).find('.') == text.npos);
        const bool isFull = characterLimit > 0 && CountCharacters(text) + CountCharacters(rest) >= size_t(characterLimit);
        if (!isControl && !isFull && (isNumber || kind == InputKind::Any || kind == InputKind::Password))
            text += typed.substr(0, length);
    }
    const size_t cursor = text.size();
    text += rest;
    if (text == m_text)
        return;
    m_text = text;
    Select(cursor, cursor);
    changed.Raise(m_text);
}

void InputField::ReadClipboardKeys()
{
    if (Input::WasPressed("<Keyboard>/a"))
        Select(0, m_text.size());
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
    if (byWord)
        ReadClipboardKeys();
    else if (!Input::TypedText().empty())
        Insert(Input::TypedText());
    if (Input::WasTyped("<Keyboard>/backspace") && m_cursor + m_anchor > 0)
        isSelected ? Erase(from, to) : Erase(left, m_cursor);
    else if (Input::WasTyped("<Keyboard>/delete"))
        isSelected ? Erase(from, to) : Erase(m_cursor, right);
    else if (Input::WasTyped("<Keyboard>/leftArrow"))
        MoveCursor(isSelected && !IsHeld("Shift") ? from : left);
    else if (Input::WasTyped("<Keyboard>/rightArrow"))
        MoveCursor(isSelected && !IsHeld("Shift") ? to : right);
    else if (Input::WasTyped("<Keyboard>/home"))
        MoveCursor(0);
    else if (Input::WasTyped("<Keyboard>/end"))
        MoveCursor(m_text.size());
    else if (Input::WasPressed("<Keyboard>/enter") || Input::WasPressed("<Keyboard>/numpadEnter"))
        Enter();
}

void InputField::Update()
{
    if (!m_editing)
        return;
    ReadKeys();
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
    for (size_t i = 0; i < CountCharacters(part); ++i)
        dots += "•";
    return dots;
}

size_t InputField::PlaceAt(const Touch& touch) const
{
    const RectTransform& rect = m_label->rectTransform();
    const float x = touch.In(rect).x - rect.rect().x;
    size_t nearest = 0;
    float shortest = std::abs(x);
    for (size_t place = 0; place < m_text.size();)
    {
        place = Next(m_text, place);
        const float distance = std::abs(MeasureText(Shown(0, place), m_label->fontSize, m_label->bold).x - x);
        if (distance > shortest)
            break;
        shortest = distance;
        nearest = place;
    }
    return nearest;
}

void InputField::Show()
{
    m_label->SetText(Shown(0, m_text.size()));
    m_placeholder->object().SetActive(m_text.empty() && !m_editing);
    if (!m_cursorMark || !m_selectionMark)
        return;
    m_cursorMark->object().SetActive(m_editing);
    m_selectionMark->object().SetActive(m_editing && m_cursor != m_anchor);
    const auto x = [&](size_t place) { return MeasureText(Shown(0, place), m_label->fontSize, m_label->bold).x; };
    const float cursor = x(m_cursor), anchor = x(m_anchor), height = m_label->fontSize * 1.2f;
    m_cursorMark->rectTransform().SetAnchoredPosition({cursor, 0});
    m_cursorMark->rectTransform().SetSizeDelta({3, height});
    m_selectionMark->rectTransform().SetAnchoredPosition({std::min(cursor, anchor), 0});
    m_selectionMark->rectTransform().SetSizeDelta({std::abs(cursor - anchor), height});

    RectTransform& rect = m_label->rectTransform();        // the cursor stays in sight
    const float room = rect.size().x - 8;
    const float shift = m_editing && room > 0 ? std::clamp(m_shift, cursor - room, cursor) : 0;
    rect.SetAnchoredPosition(rect.anchoredPosition() + Vector2(m_shift - shift, 0));
    m_shift = shift;
}
