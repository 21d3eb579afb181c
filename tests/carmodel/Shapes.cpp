#include "carmodel/CarShape.h"
#include "data/CarRecords.h"
#include <doctest/doctest.h>

namespace
{
const char* const traffic[] = {"Hatchback", "Saloon", "Police", "Van", "Truck", "Bus"};

std::vector<std::string> AllCars()
{
    LoadTables();
    std::vector<std::string> names(std::begin(traffic), std::end(traffic));
    for (const PlayerCarMetaVask& car : BaseModel::QueryAll<PlayerCarMetaVask>())
        names.push_back(car.prefabName);
    for (const RivalCarMetaVask& car : BaseModel::QueryAll<RivalCarMetaVask>())
        names.push_back(car.prefabName);
    return names;
}
}

TEST_CASE("every car of the tables has a body that stands on its wheels and costs little")
{
    for (const std::string& name : AllCars())
    {
        INFO(name);
        const std::shared_ptr<const CarShape> shape = LoadCarShape(name);
        REQUIRE(shape);
        const std::shared_ptr<Mesh> near = BuildCarBody(*shape, CarDetail::Near), far = BuildCarBody(*shape, CarDetail::Far);
        CHECK(near->TriangleCount() + 4 * BuildWheel(*shape, CarDetail::Near)->TriangleCount() < 2000);
        CHECK(far->TriangleCount() + 4 * BuildWheel(*shape, CarDetail::Far)->TriangleCount() < 400);
        for (const Mesh* body : {near.get(), far.get()})
        {
            CHECK(body->bounds().Min().y > 0.08f);                                    // clear of the road
            CHECK(body->bounds().Max().z < shape->Front() + 0.12f);
            for (const std::vector<uint32_t>& part : body->subMeshes)
                CHECK_FALSE(part.empty());
        }
        for (const Vector3& normal : near->normals)
            REQUIRE(std::abs(Length(normal) - 1) < 0.01f);

        // The wheels turn freely: nothing of the outer skin stands where a tyre is.
        const float wheelX = shape->width / 2 - 0.02f;
        for (const uint32_t index : near->subMeshes[PaintPart])
        {
            const Vector3 p = near->positions[index];
            const float z = std::abs(p.z) - shape->wheelbase / 2, y = p.y - shape->wheelRadius;
            if (std::abs(p.x) > wheelX - shape->wheelWidth && std::abs(p.x) < wheelX)
                CHECK(z * z + y * y > shape->wheelRadius * shape->wheelRadius * 0.98f);
        }
    }
}
