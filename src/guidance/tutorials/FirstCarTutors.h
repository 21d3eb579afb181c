#pragma once
// The last two tutorials: a car of one's own, and the way to the story. They open the places; the story's hints do the talking.
#include "guidance/tutorials/BasicTutorsFSM.h"

void PutFirstCarsOnSale();     // every profile begins with one, so that it can race without lessons

class BuyCarTutorFSM : public BasicTutorsFSM
{
    void Start() override;
    void Free() override;
    bool CanBack() const override;

    Task OfferCars();
    Task HideTopRow();
    Task ShowCars();
    void OnPlayerCarPurchased();

    Subscription m_purchased;
};

class StoryFirstRaceTutorFSM : public BasicTutorsFSM
{
    bool IsTeaching() const override { return !IsShown(TutorialKeys::StoryFirstRace); }
    void Start() override;

    Task LeadToStory();
};
