/*
 * Builds the list of road pieces for a season by putting a road recipe into the season's recipe
 * and making each piece from the result. Finished lists are requested through LoadOnce under a key
 * of season and road, so one land can exist with several roads. A failed lookup gives null, which
 * callers must check.
 */
#include "track/road/TrackSegmentList.h"
#include "engine/Log.h"
#include "track/seasons/Pieces.h"

static std::string PathOf(std::string_view seasonName) { return fmt::format("Prefabs/TrackSegments/{}", seasonName); }

std::shared_ptr<const SceneObject> SeasonSegmentList::LoadSegment(std::string_view segmentName) const
{
    for (const auto& segment : segments)
        if (segment->name == segmentName)
            return segment;
    LogError(fmt::format("Cannot find segment params for prefab {}", segmentName));
    return nullptr;
}

static std::optional<RoadRecipe> FindRoad(std::string_view name)
{
    // No name means the default recipe, without reading the resource; an unknown name gives no
    // value, so the two cases stay distinct.
    if (name.empty())
        return RoadRecipe();
    if (const auto all = LoadResource<RoadRecipes>("Roads"))
        if (const auto found = all->roads.find(std::string(name)); found != all->roads.end())
            return found->second;
    LogError(fmt::format("There is no road '{}'", name));
    return {};
}

static std::shared_ptr<const SeasonSegmentList> MakeSeason(std::string_view seasonName, std::string_view roadName)
{
    const auto land = LoadResource<SeasonRecipe>(PathOf(seasonName));
    const std::optional<RoadRecipe> road = land ? FindRoad(roadName) : std::nullopt;
    if (!road)
        return nullptr;
    // A copy, because the road is written into it and the same land may be used with another road.
    SeasonRecipe recipe = *land;
    recipe.road = *road;
    // Made after the road is set and once for all pieces, which share these parts.
    const SeasonParts parts = MakeSeasonParts(recipe);
    auto season = std::make_shared<SeasonSegmentList>();
    season->name = seasonName;
    for (const PieceRecipe& piece : recipe.pieces)
        season->segments.emplace_back(MakePiece(recipe, piece, parts));
    return season;
}

std::shared_ptr<const SeasonSegmentList> TrackSegmentList::LoadSeason(std::string_view seasonName, std::string_view roadName)
{
    // The key is no resource path, so the builder ignores it and uses the two names.
    return LoadOnce<SeasonSegmentList>(fmt::format("{} with {}", seasonName, roadName),
                                       [&](std::string_view) { return MakeSeason(seasonName, roadName); });
}

std::shared_ptr<const SeasonSegmentList> TrackSegmentList::LoadSeasonByPrefab(std::string_view segmentName,
                                                                              std::string_view roadName)
{
    // The first season in the list that has the piece wins. If its road is missing, the null is
    // returned without trying further seasons.
    for (const char* name : seasonNames)               // only the right one is built
        if (const auto recipe = LoadResource<SeasonRecipe>(PathOf(name)))
            if (std::ranges::any_of(recipe->pieces, [&](const PieceRecipe& piece) { return piece.name == segmentName; }))
                return LoadSeason(name, roadName);
    LogError(fmt::format("Cannot find season for prefab {}", segmentName));
    return nullptr;
}
