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
    static constexpr const char* seasonNames[] = {"Texas", "Canada", "Paris", "NewYork", "Russia",
                                                  "Australia", "AustraliaRanges", "AustraliaCoast",
                                                  "TexasOilfields", "TexasBreaks", "TexasBadlands"};

    static std::shared_ptr<const SeasonSegmentList> LoadSeason(std::string_view seasonName);   // null when there is none
    static std::shared_ptr<const SeasonSegmentList> LoadSeasonByPrefab(std::string_view segmentName);
};
