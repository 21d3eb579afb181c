/*
 * Raises changes of the race time as events and checks what the timer writes into its child
 * bonusTime: a signed number with one decimal, which is gone 2.5 seconds later.
 */
#include "engine/ui/text/Text.h"
#include "flow/widgets/Stage.h"
#include "race/RaceTimer.h"

TEST_CASE_FIXTURE(WidgetStage, "time that is won or lost is called out")
{
    Open(R"({"TrackCountdownTimer": {}, "children": [{"name": "bonusTime", "Text": {}}]})");
    for (const auto& [seconds, word] : {std::pair{5.0f, "+5.0"}, {-2.5f, "-2.5"}})
    {
        GlobalEventSystem<GameTimeChangedEvent>::Raise({seconds, {}});
        CHECK(The<Text>("bonusTime").text() == word);
    }
    Pass(2.5f);
    CHECK(The<Text>("bonusTime").text() == "");
}
