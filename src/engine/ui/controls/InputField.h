#pragma once
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/text/Text.h"
#include <memory>

enum class InputKind : uint8_t { Any, Integer, Decimal, Password };

// One line that the player can edit. The layout has its texts "text" and "placeholder" below it.
class InputField : public Selectable, public IDraggable
{
public:
    InputKind kind = InputKind::Any;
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

    InputField() { answersPress = false; }
    void Awake() override;
    void Update() override;
    void OnDisable() override;
    void OnClick(const Touch& touch) override;
    void OnSubmit() override { StartEditing(); }
    void OnFocus(bool focused) override;
    bool TakesKeys() const override { return m_editing; }
    bool TakesDrag(Vector2 way) const override { return m_editing && std::abs(way.x) >= std::abs(way.y); }
    void OnBeginDrag(const Touch& touch) override;
    void OnDrag(const Touch& touch) override;

private:
    void Insert(std::string_view typed);
    void Erase(size_t from, size_t to);
    void MoveCursor(size_t to);
    void ReadKeys();
    void ReadClipboardKeys();
    void Enter();
    void Cancel();
    void Show();
    std::string Shown(size_t from, size_t to) const;       // as drawn: dots for a password
    size_t PlaceAt(const Touch& touch) const;

    std::string m_text, m_before;                          // the second as it was when editing began
    size_t m_cursor = 0, m_anchor = 0;                     // bytes; the selection lies between them
    Fresh<bool> m_editing;
    double m_cursorMoved = 0;                              // unscaled time; it blinks from there
    float m_shift = 0;                                     // units by which a long text has moved to the left
    Ref<Text> m_label{this, "text"}, m_placeholder{this, "placeholder"};
    Ref<Graphic> m_cursorMark, m_selectionMark;
    Fresh<std::unique_ptr<BackKey>> m_backKey;
};
