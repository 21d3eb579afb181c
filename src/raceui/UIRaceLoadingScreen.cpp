#include "raceui/UIRaceLoadingScreen.h"
#include "campaign/Campaign.h"
#include "data/LocDB.h"
#include "data/StageRecords.h"
#include "engine/Template.h"
#include "engine/ui/Binding.h"
#include "flow/UIUtils.h"
#include "race/Race.h"
#include "raceui/RaceTexts.h"

DESCRIBE(UIRaceLoadingScreen, STORED_AS("UIRaceLoadingScreen"));
TEMPLATE_COMPONENT(UIRaceLoadingScreen);

void UIRaceLoadingScreen::Awake()
{
    s_instance = this;
    m_body->SetActive(false);
}

void UIRaceLoadingScreen::OnDisable()
{
    m_body->SetActive(false);                          // the next thing to load may be no race
}

void UIRaceLoadingScreen::ShowCommon()
{
    if (s_instance)
        s_instance->Fill();
}

void UIRaceLoadingScreen::Fill()
{
    const StageType type = RaceContextData::lastStageType();
    m_body->SetActive(true);
    m_raceType->Set(LocDB::Get(CampaignsIds::GetTag(RaceContextData::lastCampaignId)));
    m_raceDescription->Set(StageTypeText(type, "caption"));
    m_raceDescription->SetActive(type != StageType::Multiplayer && type != StageType::FreeRide && type != StageType::Free);
    m_hintBadge->Set(UIUtils::GetRandomHint());
}
