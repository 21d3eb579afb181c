/*
 * Puts stages of two chains into the shared table and checks their order, their last one and the
 * ids built from them.
 */
#include "data/spare/Records.h"
#include "support/Profile.h"
#include <doctest/doctest.h>

TEST_CASE("a chain knows its stages in their order, and which is its last")
{
    std::string error;
    REQUIRE_MESSAGE(TableOf<StageMetaVask>().Overwrite(R"({"m_database":[{"raceChainId":7,"order":2}, {"raceChainId":8,"order":5},
                                                                         {"raceChainId":7,"order":1}]})", error), error);
    // A stage's id is its chain's id times 100 plus its order: chain 7, order 1 gives 701.
    const StageMetaVask &first = *BaseModel::GetById<StageMetaVask>(701), &last = *BaseModel::GetById<StageMetaVask>(702);
    RaceChainMetaVask chain;
    chain.SetId(7);
    CHECK(chain.stages() == std::vector{&first, &last});
    CHECK(!IsLastStageInRaceChain(first));
    CHECK(IsLastStageInRaceChain(last));
    CHECK(StageIdToRaceChainId(3, 5203) == 52);
    CHECK(StageUnlockData::Create(52).ToString() == "[StageUnlockData: raceChainId = 52, stageId=5201]");
    // Puts back the table that Overwrite replaced.
    LoadTables();
}
