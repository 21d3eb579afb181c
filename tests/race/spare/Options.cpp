/*
 * Builds RaceOptions from a stage and checks the flags: a new stage counts as elimination with
 * DriftScores and AI_CopyFromPlayer, a police stage gets PoliceMode.
 */
#include "data/records/StageRecords.h"
#include "race/spare/RaceOptions.h"
#include <doctest/doctest.h>

TEST_CASE("what a race counts and allows follows from its stage")
{
    using Options = RaceOptions;
    StageMetaVask stage;
    CHECK(Options(stage).HasFlag(Options::Option(Options::DriftScores | Options::AI_CopyFromPlayer)));
    CHECK(Options(stage).IsEliminationMode());
    CHECK_FALSE(Options(stage).HasFlag(Options::PoliceMode));
    stage.stageType = StageType::Police;
    CHECK(Options(stage).HasFlag(Options::PoliceMode));
    CHECK_FALSE(Options(stage).HasFlag(Options::Multiplayer));
}
