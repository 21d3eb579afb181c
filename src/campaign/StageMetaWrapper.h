#pragma once
// A race as it is offered to the player: its stage, and what goes with the way he came to it. A card is drawn from it, the
// preview and the choice of cars read it, and RaceContextData keeps it through the race.
//
//     CampaignsManager::CreateRaceMetaWrapper(campaignId, stage)->Select();       // opens the preview
#include "campaign/Campaign.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/tuning/GeneralTuning.h"

// All that differs between the kinds of races. Screens ask this and test no campaign ids.
struct RaceKindInfo
{
    enum class List : uint8_t { ChapterMap, FreeRaces, FreeRides, TimedEventMap, Multiplayer };
    enum class Rating : uint8_t { OfChapter, OfStage, None };          // OfChapter: unless the stage has one of its own
    enum class Result : uint8_t { Detailed, TimedEvent, Multiplayer };
    enum class Leaving : uint8_t
    {
        ToChapter,                                     // back to where it was chosen
        ToWorldMap,
        ToResult,                                      // even a race that is left has its result
        Finishes,                                      // it has no other end, and what was reached counts
    };

    RaceType type;
    const char* tag;                                   // the key of its name
    List list;                                         // the screen on which it is chosen
    Rating rating;                                     // that it asks of the car
    bool GeneralTuning::GeneralParams::*easyDrive;     // the switch that allows it
    bool mayRestart;
    Leaving leaving;
    Result result;
};

const RaceKindInfo& Info(RaceType type);
RaceType RaceTypeOfCampaign(int campaignId);           // Race for the story, the tutorial and unknown ones

// Always in a shared_ptr.
class StageMetaWrapper : public std::enable_shared_from_this<StageMetaWrapper>
{
public:
    // A plain race points to its stage, which must outlive it; the others keep a copy, since a draw may change meanwhile.
    // A one-make race, an X race or one of a timed event is driven with `carId`; -1: with the stage's own.
    explicit StageMetaWrapper(const StageMetaVask& stage, RaceType type = RaceType::Race, int carId = -1);
    explicit StageMetaWrapper(std::shared_ptr<StageMetaVask> drawn);   // a special race, which shares its stage with the draw

    // For whoever offers it to fill in
    int orderInView;                                   // the number on its card; at first the stage's order
    CarClass maxCarClass = CarClass::None;             // None allows every class
    bool isSecondRace = false;                         // of a timed event: its stage is won already
    std::optional<TrackCustomData> eventTrackData;     // the kind of roads that the event has
    const FreeRaceInfo* freeRaceInfo = nullptr;
    const FreeRideInfo* freeRideInfo = nullptr;
    Signal<> RefreshEvent;                             // he has changed one of them

    const StageMetaVask& GetMeta() const { return *m_meta; }
    const RaceKindInfo& kind() const { return Info(m_type); }
    int id() const { return m_meta->id(); }
    int raceChainId() const { return m_meta->raceChainId; }
    int campaignId() const;
    RaceType raceType() const { return m_type; }
    StageType stageType() const { return m_meta->stageType; }

    int hardcodedCarId() const;                        // -1: the player chooses
    int lentCarId() const;                             // the same, but for a one-make race, which takes a car of his own
    int requiredRating() const;
    RatingComparasionViewType ratingComparasionViewType() const;
    std::optional<TrackCustomData> trackCustomData() const;

    bool policeVisual() const { return Info(stageType()).isPolice; }
    bool withViolators() const { return Info(stageType()).isPursuit; }     // they are to be rammed
    bool easyDriveAllowedByStageType() const;          // the AI rams nobody
    bool showEasyDrive() const;                        // the player may hand the wheel to the AI

    bool IsNew() const;
    bool IsLocked() const;

    void Select();                                     // the player has chosen it: opens its preview, and announces it
    void SendSelectEvent();
    void OnStartRace(int carId) const;
    void StartRace();                                  // at once, without a preview or fuel

    // Spare: spare/Stages.cpp
    static constexpr int UNLIMITED_ATTEMPTS = INT_MAX;
    int attemptsLeft = UNLIMITED_ATTEMPTS;
    float timeLeft = 0;                                // seconds for which it is still on offer; 0: for good
    bool showRivalRadars = true;
    int GetPlayerCarID() const;                        // -1 unless the stage says which car drives it

private:
    std::shared_ptr<StageMetaVask> m_copy;
    const StageMetaVask* m_meta;
    RaceType m_type;
};
