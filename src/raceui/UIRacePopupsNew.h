#pragma once
// What is called out during a race: the start, who has dropped out, the finish, the defeat.
#include "raceui/PopupAnimators.h"

enum class CarDroppedOutType : int;
enum class StageType : int;

class UIRacePopupsNew : public Component
{
public:
    void ShowFinishMessage(StageType type);
    void ShowFailedMessage();
    void ShowRivalDroppedOutMessage();
    void ShowViolatorDroppedOutMessage(CarDroppedOutType how, StageType type);
    void DeactivateFinishPopups();
    void DeactivateIntermediatePopups();
    void DeactivateAllPopups();

    void Awake() override;

private:
    void OnRaceEnded();

    Ref<RaceStartingAnimator> m_raceStarting{this, "raceStarting"};
    Ref<FailedMessageAnimator> m_failedMessage{this, "failedMessage"};
    Ref<FinishMessageAnimator> m_finishMessage{this, "finishMessage"}, m_policeFinishMessage{this, "policeFinishMessage"},
        m_eliminationFinishMessage{this, "eliminationFinishMessage"};
    Ref<RivalDroppedOutAnimator> m_rivalDroppedOut{this, "rivalDroppedOut"}, m_policeRivalDamaged{this, "policeRivalDamaged"},
        m_policeRivalNeutralized{this, "policeRivalNeutralized"}, m_eliminationRivalDamaged{this, "eliminationRivalDamaged"},
        m_eliminationRivalNeutralized{this, "eliminationRivalNeutralized"};
    bool m_withViolators = false;                      // where rivals are hunted, the hunt has its own words
    Subscription m_raceStarted, m_droppedOut, m_violatorDroppedOut, m_raceEnded;
};
