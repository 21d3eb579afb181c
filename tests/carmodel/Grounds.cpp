// What happens to cars that leave the road.
#include "RoadTest.h"
#include "driving/TestRace.h"
#include "app/StartGame.h"
#include "vehicle/Surfaces.h"
#include <doctest/doctest.h>

TEST_CASE("leaving the road costs speed, more the softer the ground is, and traps nobody")
{
    TestRace world;
    LoadTables();
    const struct { std::string ground; float least, most; } cases[] = {    // km/h in three seconds from 160, against asphalt
        {"cobbles", 18, 45}, {"hedge", 40, 90}, {"gravel", 18, 45}, {"earth", 18, 45}, {"grass", 25, 55}, {"snow", 28, 60}, {"sand", 32, 70}};
    for (const PlayerCarMetaVask* record : CarsOfThePriceList())
    {
        RoadTest test(record->id());
        test.Fit(0);
        // The yardstick is taken before any soft ground is set, with the same car and the same
        // starting speed.
        const float onRoad = test.GoAstray(160 / 3.6f).speed;
        for (const auto& c : cases)
        {
            INFO(record->prefabName, " on ", c.ground);
            test.ground = test.verge = RezoSurfaceManager::Get(c.ground)->native;
            // Speeds are in m/s, the limits in km/h. On gravel, a car that still does 150 km/h on
            // asphalt has to come out between 105 and 132.
            const float lost = (onRoad - test.GoAstray(160 / 3.6f).speed) * 3.6f;
            CHECK(lost > c.least);
            CHECK(lost < c.most);
            // From a standstill the car must still reach 10 km/h, so it can drive out again.
            CHECK(test.GoAstray(0).speed > 10 / 3.6f);

            test.ground = nullptr;                                         // two wheels on the verge
            const RoadTest::Excursion verge = test.GoAstray(160 / 3.6f);
            // With half the car on asphalt, three tenths of the least loss are enough: on gravel
            // 0.3 * 18 = 5.4 km/h.
            CHECK(verge.speed < onRoad - 0.3f * c.least / 3.6f);
            CHECK(verge.aside > 0.5f);
        }
    }
}
