/*
 * Plays one stage of a timed event twice, first leaving and then winning, and reads from the
 * service log and the saved service state what analytics, topics and notifications were told. The
 * loss of focus must come before the reading, since it brings the reminders.
 */
#include "app/PushNotes.h"
#include "services/PlatformServices.h"
#include "timedevents/EventPlayer.h"

TEST_CASE_FIXTURE(EventPlayer, "what the services hear of a timed event")
{
    Enter();
    for (const bool leaves : {true, false})
    {
        REQUIRE(StartRace(1) == "");
        REQUIRE(FinishRace({.isCompletionSuccessful = true, .forceExit = leaves}) == "");
    }
    Service<PushNotificationsManager>().SetFocus(false);

    const std::string log = ReadFile(GetFolders().data / "platform/services.log").value();
    const std::string stage = " Event_ID=1 StageId=1 Stage=" + std::to_string(StageOf(1).stageId);
    // Each search starts at the last match, so the lines must stand in this order, with others
    // allowed between them.
    size_t at = 0;
    for (const std::string& line : std::vector<std::string>{
             "topics: + EN_te_current_started", "TimedEvent_started Event_ID=1", "TimedEvent_stage_start_unique" + stage,
             "TimedEvent_stage_cancel" + stage, "TimedEvent_stage_retry" + stage, "TimedEvent_stage_won" + stage,
             "notifications: 302 in", "notifications: 303 in"})
    {
        at = log.find(line, at);
        REQUIRE_MESSAGE(at != log.npos, line);
    }
    const std::string kept = ReadFile(GetFolders().data / "platform/services.json").value();
    CHECK(kept.find("_te_") == kept.rfind("_te_"));    // one topic at a time
}
