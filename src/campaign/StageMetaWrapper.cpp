/*
 * Turns a stage and the way it is offered into one object that answers for its kind, car, rating
 * and track. RaceTypeOfCampaign finds the kind from a campaign id, and Info gives the table row on
 * which the methods base rating and easy drive. The constructors settle who owns the stage: a
 * plain race only points to it, while other kinds hold it through m_copy, and m_meta is read in
 * both cases. Select then leads on to the preview or straight into a multiplayer race, and
 * OnStartRace runs once the car is known.
 */
#include "campaign/StageMetaWrapper.h"
#include "campaign/CampaignEvents.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageUtils.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "core/Service.h"
#include "data/rules/StageRules.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "multiplayer/Multiplayer.h"
#include "persistence/Persistence.h"
#include "race/Race.h"

// Returns a reference into a static table, so callers may keep it. A RaceType without a row
// throws, so a new kind needs its row here before any wrapper of that kind is asked for kind().
const RaceKindInfo& Info(RaceType type)
{
    using enum RaceType;
    using enum RaceKindInfo::Leaving;
    using List = RaceKindInfo::List;
    using Rating = RaceKindInfo::Rating;
    using Result = RaceKindInfo::Result;
    using General = GeneralTuning::GeneralParams;
    // Pointers to members rather than values: the table is fixed at compile time, while
    // showEasyDrive reads the switch from the current GlobalParams at each call.
    constexpr auto story = &General::easyDriveActiveForStory, special = &General::easyDriveActiveForSpecialRaces;
    constexpr auto freeRace = &General::easyDriveActiveForFreeRace, freeRide = &General::easyDriveActiveForFreeRide;
    constexpr auto event = &General::easyDriveActiveForTimedEvent, online = &General::easyDriveActiveForMultiplayer;
    static constexpr RaceKindInfo kinds[] = {
        {Race,        "#story_race",  List::ChapterMap,    Rating::OfChapter, story,    true,  ToChapter,  Result::Detailed},
        {XRace,       "#xrace",       List::ChapterMap,    Rating::OfStage,   special,  true,  ToWorldMap, Result::Detailed},
        {MonoRace,    "#mono_race",   List::ChapterMap,    Rating::OfStage,   special,  true,  ToWorldMap, Result::Detailed},
        {RandomRace,  "#random_race", List::ChapterMap,    Rating::OfStage,   special,  true,  ToWorldMap, Result::Detailed},
        {FreeRace,    "#free_race",   List::FreeRaces,     Rating::None,      freeRace, true,  Finishes,   Result::Detailed},
        {FreeRide,    "#free_ride",   List::FreeRides,     Rating::None,      freeRide, false, ToChapter,  Result::Detailed},
        {TimedEvent,  "#timed_event", List::TimedEventMap, Rating::OfStage,   event,    false, ToResult,   Result::TimedEvent},
        {Multiplayer, "#multiplayer", List::Multiplayer,   Rating::None,      online,   false, ToResult,   Result::Multiplayer},
    };
    for (const RaceKindInfo& kind : kinds)
        if (kind.type == type)
            return kind;
    throw std::logic_error(fmt::format("There is no kind of race {}", int(type)));
}

RaceType RaceTypeOfCampaign(int campaignId)
{
    // The first test that holds decides. A new kind needs its test ahead of the closing Race, or
    // its races would pass for story ones and point to their stage instead of copying it.
    return CampaignsIds::IsValidXId(campaignId)         ? RaceType::XRace
           : CampaignsIds::IsValidMonoId(campaignId)    ? RaceType::MonoRace
           : CampaignsIds::IsRandomCampaign(campaignId) ? RaceType::RandomRace
           : CampaignsIds::IsFreeRace(campaignId)       ? RaceType::FreeRace
           : CampaignsIds::IsFreeRide(campaignId)       ? RaceType::FreeRide
           : CampaignsIds::IsTimedEvent(campaignId)     ? RaceType::TimedEvent
           : CampaignsIds::IsMultiplayer(campaignId)    ? RaceType::Multiplayer : RaceType::Race;
}

static bool HasFixedCar(RaceType type)
{
    return RaceTypeTraits::IsRaceCarHardcoded(type) || type == RaceType::TimedEvent;
}

// For a plain race m_copy stays null and carId is ignored. For the rest the stage is copied before
// anything is written, so the caller's record keeps its own car.
StageMetaWrapper::StageMetaWrapper(const StageMetaVask& stage, RaceType type, int carId)
    : orderInView(stage.order), m_meta(&stage), m_type(type)
{
    if (type == RaceType::Race)
        return;
    m_copy = std::make_shared<StageMetaVask>(stage);
    m_meta = m_copy.get();
    if (!HasFixedCar(type))
        return;
    m_copy->carClassAcceptance = CarClassAcceptance::HardcodedCar;
    // With -1 the copy keeps the hardcodedCarId that came with the stage.
    if (carId != -1)
        m_copy->hardcodedCarId = carId;
}

// The members are initialised in the order of their declaration: orderInView reads drawn before it
// is moved away, and m_meta needs m_copy, as m_type needs m_meta. Reordering the fields in the
// class would break this.
StageMetaWrapper::StageMetaWrapper(std::shared_ptr<StageMetaVask> drawn)
    : orderInView(drawn->order), m_copy(std::move(drawn)), m_meta(m_copy.get()),
      m_type(RaceTypeOfCampaign(CampaignsIds::ChapterIdToCampaignIdFast(m_meta->raceChainId)))
{
    if (!HasFixedCar(m_type))
        return;
    // Written into the shared stage itself, so the holder of the draw sees the fixed car too. Its
    // id is the chain's relative id.
    m_copy->carClassAcceptance = CarClassAcceptance::HardcodedCar;
    m_copy->hardcodedCarId = CampaignsIds::GetRelativeChainId(m_meta->raceChainId);
}

int StageMetaWrapper::campaignId() const
{
    // X and one-make races have a campaign for each car, so their id is built from the car. Timed
    // events and the story fall to the default and take it from their chain.
    switch (m_type)
    {
    case RaceType::XRace: return CampaignsIds::X_ID(hardcodedCarId());
    case RaceType::MonoRace: return CampaignsIds::MONO_ID(hardcodedCarId());
    case RaceType::RandomRace: return CampaignsIds::RANDOM;
    case RaceType::FreeRace: return CampaignsIds::FREE;
    case RaceType::FreeRide: return CampaignsIds::FREE_RIDE;
    case RaceType::Multiplayer: return CampaignsIds::MULTIPLAYER;
    default: return CampaignsIds::ChapterIdToCampaignId(raceChainId());
    }
}

int StageMetaWrapper::hardcodedCarId() const
{
    // The stage may carry a car id that its kind does not use; -1 hides it then.
    return HasFixedCar(m_type) ? m_meta->hardcodedCarId : -1;
}

int StageMetaWrapper::lentCarId() const
{
    return m_type == RaceType::MonoRace ? -1 : hardcodedCarId();
}

int StageMetaWrapper::requiredRating() const
{
    if (kind().rating == RaceKindInfo::Rating::None)
        return 0;
    // Only a story race gets as far as GetValidRequiredRating; the special races and timed events
    // take the stage's number as it stands.
    return kind().rating == RaceKindInfo::Rating::OfStage ? m_meta->requiredRating : GetValidRequiredRating(m_meta, m_type);
}

RatingComparasionViewType StageMetaWrapper::ratingComparasionViewType() const
{
    using enum RatingComparasionViewType;
    // Must come first: multiplayer has Rating::None in the table and would otherwise end as None
    // below.
    if (m_type == RaceType::Multiplayer)
        return OnlyRating;
    // Whoever is hunted has a weaker engine of the hunter's kind: no car makes that hard or easy.
    const RatingComparasionViewType compared = withViolators() ? StaticNormal : Full;
    if (kind().rating != RaceKindInfo::Rating::OfStage)
        return kind().rating == RaceKindInfo::Rating::OfChapter ? compared : None;
    // A timed event takes its rating from the stage as special races do, but its view does not
    // depend on raceSubType.
    if (m_type == RaceType::TimedEvent)
        return compared;
    switch (m_meta->raceSubType)
    {
    case SpecialRaceSubType::RandomEasy: return StaticEasy;
    case SpecialRaceSubType::RandomNormal: return StaticNormal;
    case SpecialRaceSubType::RandomHard: return StaticHard;
    case SpecialRaceSubType::Mono: return compared;
    default: return None;
    }
}

std::optional<TrackCustomData> StageMetaWrapper::trackCustomData() const
{
    if (m_type != RaceType::FreeRide)
        return eventTrackData;
    // Free rides keep their track settings in the profile under the stage id, and asking may
    // create the entry. Other kinds return what the offerer put in eventTrackData, possibly
    // nothing.
    return Record<TrackSaveData>().GetOrCreateTrackData(id());
}

bool StageMetaWrapper::easyDriveAllowedByStageType() const
{
    // This is the Info for stage types, not the one for race types above.
    return !Info(stageType()).isPursuit;
}

bool StageMetaWrapper::showEasyDrive() const
{
    const auto& general = GlobalParams::instance().general;
    // A pursuit rules easy drive out whatever the switches say. For a second race its own switch
    // replaces that of the kind; it is not added to it.
    return easyDriveAllowedByStageType() && (isSecondRace ? general.easyDriveActiveForTimedEventSecondRaces : general.*kind().easyDrive);
}

bool StageMetaWrapper::IsNew() const
{
    return StagesAvailability::IsNew(*m_meta);
}

// The side campaigns offer only what may be raced.
bool StageMetaWrapper::IsLocked() const
{
    // Zero attempts lock a story stage even when the profile has it open. The default of INT_MAX
    // leaves the decision to the profile.
    return m_type == RaceType::Race && (attemptsLeft == 0 || StagesAvailability::IsLocked(*m_meta));
}

// A story race opens its preview only while the chapter map is on top; elsewhere it is merely
// announced. The event is raised in each case, after the preview or race has been asked for.
void StageMetaWrapper::Select()
{
    const std::shared_ptr<StageMetaWrapper> self = shared_from_this();     // its card may go with the list
    if (m_type == RaceType::FreeRace)
        FreeRaceManager::ClearNewRecord(m_meta->order);
    if (m_type == RaceType::Multiplayer)               // the lobby was its preview
        MultiplayerMetaWrapper::StartRace(*this);
    else if (m_type != RaceType::Race || MapScreens::IsChapterMapOnTop())
        MapScreens::ShowPreview(self, campaignId());
    SendSelectEvent();
}

void StageMetaWrapper::SendSelectEvent()
{
    // Listeners get a bare pointer. Within Select, self keeps the object alive for the call; a
    // direct caller must hold it himself.
    GlobalEventSystem<StageSelectedEvent>::Raise({this});
}

void StageMetaWrapper::OnStartRace(int carId) const
{
    // Only a plain race leaves m_copy null, so it can be dereferenced here. Although the method is
    // const, the stage behind m_copy may change, and with it the draw that shares it.
    if (m_type == RaceType::RandomRace)
        TimedSpecialRaces::UpdateRandomStageRating(*m_copy, carId, int(Economy::selectedBoosters().size()));
}
