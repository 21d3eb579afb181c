/*
 * Builds a slider from a small layout of its own, feeds it steps and reads the number that it
 * writes. From 1.00 two steps of -0.25 lead to 0.75 and 0.50; -2 stops at 0.05.
 */
#include "settings/spare/ResolutionSlider.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "settings/SettingsPlayer.h"

TEST_CASE_FIXTURE(SettingsPlayer, "the ratio of the resolution adds up, within its limits")
{
    const auto layout = ReadLayout(R"({"ResolutionSlider": {}, "children": [{"name": "factorValue", "style": "value"}]})", "slider");
    ResolutionSlider& slider = *Instantiate(*layout, &ContextOwner::current()->canvas->object()).Get<ResolutionSlider>();
    for (const auto& [step, shown] : {std::pair{0.5f, "1.00"}, {-0.25f, "0.75"}, {-0.25f, "0.50"}, {-2, "0.05"}})
    {
        slider.SliderValueChanged(step);
        CHECK(Words("factorValue") == shown);
    }
}
