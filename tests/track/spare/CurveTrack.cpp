/*
 * Lays a road from one segment used twice, the second time turned by 30 degrees, and checks its
 * curves, its end and what follows it.
 */
#include "engine/Scene.h"
#include "track/course/RacingLine.h"
#include "track/road/CurveTrack.h"
#include "track/road/TrackSegmentList.h"
#include <doctest/doctest.h>

TEST_CASE("a road laid by hand is as it was laid, and a racing line runs along it")
{
    const auto plain = TrackSegmentList::LoadSeason("Texas")->LoadSegment("texas_plain");
    Track& track = NewObject("road").Add<Track>();
    track.WrapCurves({{plain, {}}, {plain, {.angles = {0, 30, 0}}, true}});
    REQUIRE(track.curves().size() == 2);
    // A copy, because the next WrapCurves lays the road anew and its end is compared with this
    // one.
    const CurveEnd end = track.curves().back().end;
    CHECK(end.direction.y == doctest::Approx(30).epsilon(0.01));
    CHECK(track.GetFirstTrackItem()->next == track.GetLastTrackItem());

    // With a null segment in second place the road must still end where it did.
    track.WrapCurves({{plain, {}}, {nullptr, {}}});
    CHECK(track.curves().back().end.position == end.position);

    TrackPosition place;
    place.Update(track, end.position - Vector3(1, 0, 1));
    CHECK(place.curve == track.GetLastTrackItem());

    RacingLine& line = NewObject("line").Add<RacingLine>();
    line.GenerateFromScene();
    CHECK(Distance(line.spline->worldPoints().back(), end.position) < 50);
    UnloadAllScenes();
}
