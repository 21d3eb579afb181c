#pragma once
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/text/Text.h"

// One of several texts. The layout's text "label" below it shows which; a press opens the list in front of everything.
class Dropdown : public Selectable
{
public:
    std::vector<std::string> options;
    std::vector<LayoutHandler> onChange;                   // from the layout
    Signal<int> changed;

    int value() const { return m_value; }
    void SetValue(int value) { Set(value, true); }
    void SetValueQuietly(int value) { Set(value, false); }
    void SetOptions(std::vector<std::string> texts);

    bool IsOpen() const { return bool(m_list); }
    void Open();
    void Close();

    Dropdown() { answersPress = false; }                   // the list lines up with it at once
    void Awake() override { Show(); }
    void OnDisable() override;
    void OnClick(const Touch&) override;
    void OnSubmit() override;

private:
    void Set(int value, bool tell);
    void Show();
    void Choose(int value);
    void AddRows(SceneObject& content);

    int m_value = 0;
    Ref<Text> m_label{this, "label"};
    Fresh<Ref<SceneObject>> m_list;
    Fresh<std::unique_ptr<BackKey>> m_backKey;
};
