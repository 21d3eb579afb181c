/*
 * Table tests for two plain helpers: the ordering of stage file names, and the mapping between
 * stage types and their places in saved data.
 */
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include <doctest/doctest.h>

TEST_CASE("files of stages in order")
{
    // 2-10 comes after 2-9 since numbers count as numbers, not text, and names without numbers
    // tie. The last two rows expect -1 both ways round.
    const struct { const char *a, *b; int sign; } cases[] = {
        {"Stage 2-10.json", "Old Stage  2-9", 1}, {"Stage 1-10", "Stage 2-9", -1}, {"Stage", "Lakes", 0},
        {"Stage 1-1", "Stage1-1", -1},            {"Stage1-1", "Stage 1-1", -1},
    };
    for (const auto& c : cases)
    {
        INFO(c.a, ", ", c.b);
        const int order = StageUtils::CompareStageFileNames(c.a, c.b);
        CHECK((order > 0) - (order < 0) == c.sign);
    }
}

TEST_CASE("places of stored difficulties")
{
    for (const StageType type : DifficultyCompensatorSaveData::stageTypes)
        CHECK(DifficultyCompensatorSaveData::IndexToStageType(DifficultyCompensatorSaveData::StageTypeToIndex(type)) == type);
    CHECK(DifficultyCompensatorSaveData::IndexToStageType(-1) == StageType::None);
}
