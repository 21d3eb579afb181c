#pragma once
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/text/Text.h"
#include <memory>

enum class InputKind : uint8_t { Any, Integer, Decimal, Password };

// A text that the player can edit, with a gamepad on keys that come up on the screen.
// The layout has its texts "text" and "placeholder" below it.
class InputField : public Selectable, public IDraggable
{
public:
    InputKind kind = InputKind::Any;
    bool multiLine = false;                                // Enter begins a line; Ctrl+Enter, Tab and Escape end the editing
    int characterLimit = 0;                                // 0: none
    std::vector<LayoutHandler> onSubmit;                   // from the layout: Enter was pressed
    Signal<const std::string&> changed, submitted;

    const std::string& text() const { return m_text; }
    void SetText(std::string_view text);                   // tells nobody
    bool IsEditing() const { return m_editing; }
    void StartEditing();
    void StopEditing();
    void Select(size_t from, size_t to);                   // bytes; the cursor stands at the second
    std::string SelectedText() const;

    // For the keys on the screen.
    void Insert(std::string_view typed);
    void EraseBack();
    void StepCursor(int step);
    void Enter();
    std::string AroundCursor() const;                      // one short line, with a stroke for the cursor

    InputField() { answersPress = false; }
    void Awake() override;
    void Update() override;
    void OnDisable() override;
    void OnClick(const Touch& touch) override;
    void OnSubmit() override;
    void OnFocus(bool focused) override;
    bool TakesKeys() const override { return m_editing && !m_keyboard; }
    bool BeginsToWrite() override;
    bool TakesDrag(Vector2 way) const override { return m_editing && (multiLine || std::abs(way.x) >= std::abs(way.y)); }
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;

private:
    struct Span { size_t from = 0, to = 0; };              // bytes

    void Erase(size_t from, size_t to);
    void MoveCursor(size_t to);
    void ReadKeys();
    void ReadClipboardKeys();
    void Cancel();
    void Show();
    void ShowMarks();
    void BreakLines();
    size_t LineOf(size_t place) const;
    float Width(size_t from, size_t to) const;             // units
    float LineHeight() const;
    Vector2 PointOf(size_t place) const;                   // units from the start of the text, y downwards
    size_t PlaceAt(Vector2 point) const;
    std::string Shown(size_t from, size_t to) const;       // as drawn: dots for a password
    size_t PlaceAt(const Touch& touch) const;

    std::string m_text, m_before;                          // the second as it was when editing began
    size_t m_cursor = 0, m_anchor = 0;                     // bytes; the selection lies between them
    Fresh<bool> m_editing;
    double m_cursorMoved = 0;                              // unscaled time; it blinks from there
    bool m_isHis = false;                                  // typed by the player: he goes on at its end. Else he replaces it
    bool m_beganByKey = false;                             // in this frame: that key is not part of the text
    std::vector<Span> m_lines{1};
    float m_brokenWidth = 0;                               // units that the lines were made for
    Vector2 m_shift;                                       // units by which a long text has moved to the left and up
    Ref<Text> m_label{this, "text"}, m_placeholder{this, "placeholder"};
    Ref<Graphic> m_cursorMark;
    std::vector<Ref<Graphic>> m_selectionMarks;            // one for each line
    Fresh<Ref<SceneObject>> m_keyboard;
    Fresh<std::unique_ptr<BackKey>> m_backKey;
};
