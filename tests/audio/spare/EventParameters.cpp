/*
 * Checks that an event started by its path alone is heard, ends by itself, and yields nothing when
 * its path is unknown.
 */
#include "audio/spare/EventParameters.h"
#include "audio/SoundTrack.h"

TEST_CASE_FIXTURE(SoundTrack, "an event plays once without a script, and an unknown one is no error")
{
    const auto event = FMODSoundManager::PlayOneShot("event:/UI/Tab", car.transform().position());
    REQUIRE(event);
    Hear();
    CHECK(Sounds("UI/Tab"));
    Hear(5);
    CHECK_FALSE(event->IsPlaying());
    CHECK_FALSE(FMODSoundManager::PlayOneShot("event:/UI/NoSuchEvent", {}));
}
