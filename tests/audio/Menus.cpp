// What controls sound like under the pointer and under keys.
#include "audio/Hearing.h"
#include "audio/SoundFxPlayer.h"
#include "audio/screens/InterfaceSounds.h"
#include "engine/sound/Events.h"
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/Player.h"

namespace
{
// A player whose loop also runs the sound engine. UpdateSound comes after the other updates, so it
// meets what they asked for in the same frame, and before destroyed objects are freed.
struct HeardMenu : Player
{
    HeardMenu()
    {
        EndAllVoices();
        SetLoop({}, {OtherUpdates(), {"sound", UpdateSound}, {"destruction", FreeDestroyed}});
        NewObject("sounds").Add<SoundFxPlayer>().object().Add<MenuSounds>();
    }
    ~HeardMenu() { SetLoop({}, {}); }

    // The kinds that sound, but for the tick of the focus; then it waits for silence.
    std::string Heard()
    {
        std::string heard;
        // Each voice adds its kind once, so a control that sounds twice gives "ToggleToggle" and
        // fails the comparison.
        for (const std::string kind : {"Default", "Toggle", "Refused", "ToGoRace", "UI"})
            for (size_t i = 0; i < VoicesOf("UI/" + kind).size(); ++i)
                heard += kind;
        // Clips that still ran would be counted again by the next call.
        Frames(60);
        return heard;
    }
};
}

TEST_CASE_FIXTURE(HeardMenu, "a control sounds once, by the pointer as by keys")
{
    // A soundFxType replaces the sound of the style, while an interactionType alone keeps it: the
    // last row still expects "Toggle".
    const struct { const char* layout; const char* heard; } cases[] = {
        {R"({"style": "button"})", "Default"},
        {R"({"style": "toggle"})", "Toggle"},
        {R"({"style": "button", "ButtonSoundFx": {"soundFxType": "ToGoRace"}})", "ToGoRace"},
        {R"({"style": "button", "ButtonSoundFx": {"soundFxType": "ToGoRace", "interactionType": "FingerUp"}})", "ToGoRace"},
        {R"({"style": "toggle", "ToggleSoundFx": {"interactionType": "FingerUp"}})", "Toggle"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.layout));
        SceneObject& control = Show(c.layout);
        Tap(control);
        CHECK(Heard() == c.heard);
        Type("enter");
        CHECK(Heard() == c.heard);
        control.Get<Selectable>()->SetInteractable(false);
        Tap(control);
        CHECK(Heard() == "Refused");
        DestroyNow(control);
    }
    CHECK(log == "");
}

TEST_CASE_FIXTURE(HeardMenu, "a slider ticks as it moves, or loops while it is held")
{
    SceneObject& slider = Show(R"({"style": "slider", "size": [400, 60], "SliderSoundFx": {}})");
    Press(PlaceOf(slider));
    SoundFxManager::PlayUISoundLooped(SoundFxType::UI);
    // Longer than the 60 frames in which Heard lets a clip run out, so what still sounds is
    // looping.
    Frames(100);
    CHECK(Heard() == "UI");
    Release(PlaceOf(slider));
    CHECK(Heard() == "");

    Type("rightArrow");
    CHECK(Sounds("UI/FocusMoved"));
    Press(PlaceOf(slider));
    // No release comes before the check, so switching the slider off has to be enough for silence.
    slider.SetActive(false);                           // its screen closes under the finger
    Frame();
    CHECK(Heard() == "");
    Release({});
}
