// Pictures of a settings screen with every kind of widget, as a player meets it: at rest, under a finger, by keys,
// disabled, with an open list, and a screen that has no layout yet.
//     pictures_widgets <folder>
#include "engine/Log.h"
#include "engine/Loop.h"
#include "engine/Resources.h"
#include "engine/Scene.h"
#include "engine/device/Window.h"
#include "engine/input/Input.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/layout/LayoutFile.h"
#include "engine/ui/layout/LayoutGroups.h"
#include <fmt/format.h>

namespace
{
// The names are more than labels: the pictures below find "apply", "quality", "driver" and
// "bindings" by them, and the root's name comes back in "settings(Clone)". Whoever renames a
// widget here must change it there too. The list of bindings is left empty and gets its rows from
// FillBindings.
constexpr std::string_view settings = R"json({
    "name": "settings", "anchor": "fill", "children": [
        {"name": "sky", "anchor": "fill", "Image": {"color": "#B88C60"}},
        {"name": "ground", "anchor": [0, 0, 1, 0.45], "Image": {"color": "#58524B"}},
        {"name": "panel", "style": "panel", "anchor": "fill", "margin": [96, 64, 96, 64], "children": [
            {"name": "title", "style": "title", "anchor": "top left", "position": [56, -40], "Text": {"text": "Settings"}},
            {"name": "tabs", "style": "tabBar", "anchor": "top right", "position": [-56, -44],
             "TabBar": {"tabs": ["Controls", "Picture", "Sound"]}},

            {"name": "left", "anchor": "tall left", "position": [56, 0], "size": [760, 0], "margin": [0, 160, 0, 152],
             "VerticalLayout": {"spacing": 8, "stretchAcross": false, "alignAcross": "Start"}, "children": [
                {"name": "volumeName", "style": "fieldName", "Text": {"text": "MUSIC"}},
                {"name": "volume", "style": "slider", "size": [760, 56], "Slider": {"value": 0.7}},
                {"name": "steeringName", "style": "fieldName", "Text": {"text": "STEERING SENSITIVITY"}},
                {"name": "steering", "style": "slider", "size": [760, 56], "Slider": {"value": 0.35}},
                {"name": "nameName", "style": "fieldName", "Text": {"text": "DRIVER"}},
                {"name": "driver", "style": "inputField", "size": [760, 72], "area/placeholder/Text": {"text": "Your name"}},
                {"name": "qualityName", "style": "fieldName", "Text": {"text": "QUALITY"}},
                {"name": "quality", "style": "dropdown", "size": [760, 72], "Dropdown": {"options": ["Low", "Middle", "High", "Highest"], "value": 2}},
                {"name": "vibration", "style": "toggle", "size": [760, 64], "label/Text": {"text": "Vibration"}, "Toggle": {"isOn": true}},
                {"name": "mirror", "style": "toggle", "size": [760, 64], "label/Text": {"text": "Rear-view mirror"}}]},

            {"name": "right", "anchor": "tall right", "position": [-56, 0], "size": [720, 0], "margin": [0, 160, 0, 152], "style": "card", "children": [
                {"name": "listName", "style": "caption", "anchor": "top left", "position": [32, -24], "Text": {"text": "BUTTONS"}},
                {"name": "bindings", "style": "list", "anchor": "fill", "margin": [24, 24, 24, 72]}]},

            {"name": "back", "style": "button", "anchor": "bottom left", "position": [56, 40], "label/Text": {"text": "Back"}},
            {"name": "reset", "style": "button", "anchor": "bottom right", "position": [-400, 40], "label/Text": {"text": "Reset"}},
            {"name": "apply", "style": "mainButton", "anchor": "bottom right", "position": [-56, 40], "label/Text": {"text": "Apply"}}]}]
})json";

// Gives only the kind and the name of each widget, with no places, sizes or styles. That is all
// NewScreen has to go by for the last picture.
class UnfinishedSettings : public Component
{
    Ref<Text> m_title{this, "title"};
    Ref<Slider> m_volume{this, "volume"};
    Ref<Toggle> m_vibration{this, "vibration"};
    Ref<Dropdown> m_quality{this, "quality"};
    Ref<InputField> m_driver{this, "driver"};
    Ref<Image> m_badge{this, "badge"};
    Ref<Button> m_apply{this, "apply"};
};

constexpr Vector2 windowSize{1280, 720};

// Keeps one canvas for all the pictures and plays the user in front of it. The graphics must have
// started before it is made. It does not own the canvas, which belongs to the scene, so it must
// not be used once the scenes are unloaded.
class Photographer
{
public:
    explicit Photographer(std::filesystem::path folder) : m_folder(std::move(folder))
    {
        m_canvas = &NewObject("canvas").Add<Canvas>();
    }

    SceneObject& Show(std::string_view layout) { return Instantiate(*ReadLayout(layout, "settings"), &m_canvas->object()); }
    SceneObject& Screen() const { return m_canvas->object(); }
    // The widget must exist somewhere under the canvas. The result is used at once, with no way to
    // say that nothing was found.
    SceneObject& Find(const char* name) const { return *m_canvas->object().FindInChildren(name); }

    // The order within a frame matters: input is taken in first, then touches, then the
    // components, then the layouts, and the drawing comes last. So what a finger or a key changes
    // is laid out and drawn in the same frame.
    void Frames(int count)
    {
        for (int i = 0; i < count; ++i)
        {
            BeginInputFrame();
            RunTouches();
            RunFrame();
            UpdateLayouts();
            RenderCanvases();
        }
    }

    // The finger or key that is down stays down during these frames, which is how a held state
    // gets into a picture. Input that was fed without a frame of its own is handled here too.
    void Save(const char* name)
    {
        Frames(60);                                        // until everything stands
        if (!WriteFileWhole(m_folder / fmt::format("widgets-{}.png", name), EncodePng(ReadScreen())))
            LogError(fmt::format("Cannot write to {}", m_folder.string()));
    }

    // Aims at the middle of the widget, taken from its own rectangle to the world and from there
    // to window pixels. The widget must have been laid out by then, or the finger lands elsewhere.
    // The frame at the end keeps a press and its release apart, so that Tap is seen as two events.
    void Finger(InputEvent::Kind kind, const char* widget)
    {
        const RectTransform& rect = RectOf(Find(widget));
        const Vector2 place = m_canvas->ToPixels(rect.transform().PointToWorld({rect.rect().Center(), 0}));
        FeedInput({.kind = kind, .device = 0, .value = place});
        Frames(1);
    }
    void Tap(const char* widget)
    {
        Finger(InputEvent::Kind::FingerDown, widget);
        Finger(InputEvent::Kind::FingerUp, widget);
    }
    // A value of 1 means down and the default value means up. Each gets a frame, since both in one
    // frame could pass unnoticed.
    void Type(const char* key)
    {
        FeedInput({.kind = InputEvent::Kind::Key, .control = key, .value = {1, 0}});
        Frames(1);
        FeedInput({.kind = InputEvent::Kind::Key, .control = key});
        Frames(1);
    }

private:
    std::filesystem::path m_folder;
    Canvas* m_canvas;
};

// Borrows the rows of a dropdown and hides their checkmarks, as nothing is chosen here. A name and
// its key share an index, so both arrays must stay equally long: "Nitro" and "Shift" are both at
// 4.
void FillBindings(SceneObject& list)
{
    const char* names[] = {"Throttle", "Brake", "Steer left", "Steer right", "Nitro", "Look back", "Camera", "Reset the car", "Pause"};
    const char* keys[] = {"W", "S", "A", "D", "Shift", "B", "C", "R", "Esc"};
    for (size_t i = 0; i < std::size(names); ++i)
    {
        SceneObject& row = NewWidget("dropdownRow", *list.FindInChildren("content"), names[i]);
        row.Find("label")->Get<Text>()->SetText(fmt::format("{}   <color=#FFB021><b>{}</b></color>", names[i], keys[i]));
        row.Find("checkmark")->SetActive(false);
    }
}

void TakePictures(Photographer& photographer)
{
    photographer.Show(settings);
    FillBindings(photographer.Find("bindings"));
    // The rows are new, so the layouts need a chance to place everything before a finger aims at
    // it.
    photographer.Frames(2);
    photographer.Save("normal");

    photographer.Finger(InputEvent::Kind::FingerDown, "apply");
    photographer.Save("pressed");
    // The finger lets go before the keys begin, so that the next picture shows the focus alone and
    // not a pressed button.
    photographer.Finger(InputEvent::Kind::FingerUp, "apply");
    photographer.Type("leftArrow");
    photographer.Type("leftArrow");
    photographer.Save("focused");

    photographer.Tap("quality");
    photographer.Save("list");
    // The open list has to close first, so that the tap on "driver" meets the field and not the
    // list.
    photographer.Type("escape");
    photographer.Tap("driver");
    FeedInput({.kind = InputEvent::Kind::Text, .control = "Jürgen Шумахер"});
    photographer.Frames(1);
    // Fed directly and not through Type, which would let go of the key at once. Shift must stay
    // down while the arrow goes seven letters to the left, so that the second word, seven letters
    // long, ends up selected.
    FeedInput({.kind = InputEvent::Kind::Key, .control = "leftShift", .value = {1, 0}});
    for (int i = 0; i < 7; ++i)
        photographer.Type("leftArrow");
    FeedInput({.kind = InputEvent::Kind::Key, .control = "leftShift"});
    photographer.Save("editing");

    photographer.Type("escape");
    // The gamepad is announced before its first button, and under the number 10, apart from the
    // keyboard and the finger on device 0. The button is not released, so it is still down in the
    // picture.
    FeedInput({.kind = InputEvent::Kind::DeviceAdded, .device = 10, .control = "gamepad"});
    FeedInput({.kind = InputEvent::Kind::Key, .device = 10, .control = "buttonSouth", .value = {1, 0}});
    photographer.Save("keys");

    photographer.Type("escape");
    // Everything that can be selected under the canvas, the rows of the list included, whatever
    // its kind.
    for (Selectable* widget : photographer.Screen().GetAllInChildren<Selectable>())
        widget->SetInteractable(false);
    photographer.Save("disabled");
    // The old screen goes at once and not at some later frame, so that it does not show through
    // the plain one or answer to the names both have, such as "title" and "apply".
    DestroyNow(photographer.Find("settings(Clone)"));
    NewScreen<UnfinishedSettings>(photographer.Screen());
    photographer.Save("plain");
}
}

int main(int argc, char** argv)
{
    if (!OpenWindow({.width = int(windowSize.x), .height = int(windowSize.y), .offscreen = true}))
        return 1;
    StartGraphics(GraphicsBackend::OpenGL);
    {
        Photographer photographer(argc > 1 ? argv[1] : ".");
        TakePictures(photographer);
    }
    UnloadAllScenes();
    StopGraphics();
    CloseWindow();
}
