/*
 * Checks geometry helpers for road pieces: the measures of a bent piece, the splitting of a line
 * so that it follows a bend, and the drawing order of trees. CurveOfKind supplies curves 100 m
 * long to the first two tests, while the third works on a small mesh made by hand. The last two
 * create scene objects and unload the scenes at their end.
 */
#include "track/level/CurveFunctions.h"
#include "data/records/StageRecords.h"
#include "engine/Scene.h"
#include "engine/render/MeshRenderer.h"
#include "track/road/SegmentTreeSorter.h"
#include <doctest/doctest.h>

static LimitedTrack::SegmentCurve CurveOfKind(LimitedTrack::SegmentType type)
{
    StageMetaVask stage;
    // The angle expected for L1 follows from this radius: atan(100 / 200) = 26.6 degrees.
    stage.turn1Radius = 200;
    return {type, {.length = 100, .fwdLanesWidth = 10, .revLanesWidth = 10}, stage, {}, 0};
}

TEST_CASE("bent pieces keep their length, and tell how sharp they are")
{
    using namespace LimitedTrack;
    const struct { SegmentType type; float angle, direction; bool isConstant; } cases[] = {
        {SegmentType::L1, 26.6f, -1, true}, {SegmentType::CR1, 90, 1, false}, {SegmentType::GL1, 84.7f, -1, false},
        {SegmentType::ER2, 60.6f, 1, false}, {SegmentType::IL1, 41.2f, -1, false},
    };
    for (const auto& c : cases)
    {
        INFO(int(c.type));
        const SegmentCurve curve = CurveOfKind(c.type);
        const CurveMeasures measures(curve);
        CHECK(measures.GetUnitLengthXZ() == doctest::Approx(1).epsilon(0.005));
        CHECK(measures.GetConnectionAngleXZ(0) == doctest::Approx(c.angle).epsilon(0.01));
        CHECK(measures.GetBendDirection() == c.direction);
        // Curvature has the opposite sign to the direction, so the product is negative for left
        // and right bends alike.
        CHECK(measures.GetNormalizedCurvatureXZ(70) * c.direction < -0.3f);
        CHECK(measures.IsConstantCurvature() == c.isConstant);
    }
    const SegmentCurve circle = CurveOfKind(SegmentType::CL1);
    // A quarter turn over 100 m of arc has the radius 100 / (Pi / 2) = 200 / Pi, about 63.7.
    CHECK(1 / CurveMeasures(circle).GetCurvatureXZ(50) == doctest::Approx(200 / Pi).epsilon(0.02));
}

TEST_CASE("a line of two points gets more where its piece bends, and keeps its direction")
{
    using namespace LimitedTrack;
    TrackSpline& line = NewObject("line").Add<TrackSpline>();
    line.SetLocalPoints(std::vector<Vector3>{{2, 0, 100}, {2, 0, 0}});
    SplinePointsTessellator::Tessellate(SegmentType::GL1, line, CurveOfKind(SegmentType::GL1));
    const std::vector<Vector3> points = line.localPoints();
    REQUIRE(points.size() > 6);
    CHECK(points.front() == Vector3(2, 0, 100));
    CHECK(points.back() == Vector3(2, 0, 0));
    // Points spread evenly from 0 to 100 would put no more than half of them beyond 50.
    CHECK(std::ranges::count_if(points, [](Vector3 point) { return point.z > 50; }) > std::ssize(points) / 2);
    UnloadAllScenes();
}

TEST_CASE("trees are drawn from the far end of their piece")
{
    const auto mesh = std::make_shared<Mesh>();
    for (const float z : {10.0f, 90.0f, 50.0f})
        mesh->positions.insert(mesh->positions.end(), {{0, 0, z}, {0, 1, z}, {1, 0, z}});
    mesh->subMeshes = {{0, 1, 2, 3, 4, 5, 6, 7, 8}};
    SceneObject& piece = NewObject("piece");
    MeshRenderer& trees = NewObject("trees", &piece).Add<MeshRenderer>();
    trees.mesh = mesh;
    SegmentTreeSorter::SortMeshForSegment(piece, trees.object());
    // The triangles at z 10, 90 and 50 own the indices 0-2, 3-5 and 6-8, so from far to near they
    // come as 90, 50, 10.
    CHECK(trees.mesh->subMeshes[0] == std::vector<uint32_t>{3, 4, 5, 6, 7, 8, 0, 1, 2});
    UnloadAllScenes();
}
