#include "track/road/TrackSegmentList.h"
#include "foundation/Console.h"
#include "track/seasons/Pieces.h"

static std::string PathOf(std::string_view seasonName) { return fmt::format("Prefabs/TrackSegments/{}", seasonName); }

std::shared_ptr<const SceneObject> SeasonSegmentList::LoadSegment(std::string_view segmentName) const
{
    for (const auto& segment : segments)
        if (segment->name == segmentName)
            return segment;
    Trace::LogErrorFormat("Cannot find segment params for prefab {}", segmentName);
    return nullptr;
}

template<>
std::shared_ptr<const SeasonSegmentList> LoadResource<SeasonSegmentList>(std::string_view path)
{
    return LoadOnce<SeasonSegmentList>(path, [](std::string_view name) -> std::shared_ptr<const SeasonSegmentList>
    {
        const auto recipe = LoadResource<SeasonRecipe>(name);
        if (!recipe)
            return nullptr;
        const SeasonParts parts = MakeSeasonParts(*recipe);
        auto season = std::make_shared<SeasonSegmentList>();
        season->name = name.substr(name.rfind('/') + 1);
        for (const PieceRecipe& piece : recipe->pieces)
            season->segments.emplace_back(MakePiece(*recipe, piece, parts));
        return season;
    });
}

std::shared_ptr<const SeasonSegmentList> TrackSegmentList::LoadSeason(std::string_view seasonName)
{
    return LoadResource<SeasonSegmentList>(PathOf(seasonName));
}

std::shared_ptr<const SeasonSegmentList> TrackSegmentList::LoadSeasonByPrefab(std::string_view segmentName)
{
    for (const char* name : seasonNames)               // only the right one is built
        if (const auto recipe = LoadResource<SeasonRecipe>(PathOf(name)))
            if (std::ranges::any_of(recipe->pieces, [&](const PieceRecipe& piece) { return piece.name == segmentName; }))
                return LoadSeason(name);
    Trace::LogErrorFormat("Cannot find season for prefab {}", segmentName);
    return nullptr;
}
