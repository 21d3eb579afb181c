/*
 * Opens a message with a single button and no closing cross; `onOk` goes along to the window.
 */
#include "raceui/spare/RandomRaceResetMessage.h"
#include "flow/UIModalWindowContext.h"

void RandomRaceResetMessage::Show(ContextOwner* screens, std::function<void()> onOk)
{
    if (auto* dialog = UIModalWindowContext::Show("", "#ui_random_race_reset_msg", "#ui_ok", "", std::move(onOk), {}, screens))
        dialog->HideCrossCloseButton();
}
