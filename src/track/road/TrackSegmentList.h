#pragma once
// The road pieces that there are, season by season. Each season is a file in content/Prefabs/TrackSegments.
#include "engine/Resources.h"

struct SeasonSegmentList
{
    std::string name;
    std::vector<std::shared_ptr<const SceneObject>> segments;  // templates with TrackItemGenParams

    std::shared_ptr<const SceneObject> LoadSegment(std::string_view segmentName) const;   // null when there is none
};

struct TrackSegmentList
{
    static constexpr const char* seasonNames[] = {"Texas", "Canada", "Paris", "ParisRiver", "NewYork", "Russia",
                                                  "Australia", "AustraliaRanges", "AustraliaCoast",
                                                  "TexasOilfields", "TexasBreaks", "TexasBadlands", "TexasHills"};

    // With one of the roads of content/Roads.json through it; without a name it is the usual motorway. Null when one is missing.
    static std::shared_ptr<const SeasonSegmentList> LoadSeason(std::string_view seasonName, std::string_view roadName = {});
    static std::shared_ptr<const SeasonSegmentList> LoadSeasonByPrefab(std::string_view segmentName,
                                                                       std::string_view roadName = {});
};
