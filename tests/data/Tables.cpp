#include "data/StageRecords.h"
#include <doctest/doctest.h>

TEST_CASE("every table is read")
{
    CHECK(LoadTables());
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(500001);
    REQUIRE(stage);
    CHECK(stage->stageType == StageType::Race);
    CHECK(stage->rivalsData.size() == 3);
    CHECK(stage->rivalsData[0].GetMeta());
    CHECK(stage->trafficSectors[1].oppositeSide.trafficDensity > 0);
    CHECK(!BaseModel::GetById<StageMetaVask>(1));
}
