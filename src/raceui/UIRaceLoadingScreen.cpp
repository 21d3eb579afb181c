/*
 * Fills the loading screen with the texts, picture and poster of the race that RaceContextData
 * remembers, so the race must be remembered first. The static calls reach the component through
 * s_instance and do nothing while there is none. ShowCommon has to come before ShowMultiplayer,
 * because Fill hides the players' panel that the latter shows. OnDisable hides both parts again,
 * so each loading must ask for them anew.
 */
#include "raceui/UIRaceLoadingScreen.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/rules/StageKinds.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "multiplayer/MultiplayerManager.h"
#include "race/Race.h"
#include "raceui/RaceTexts.h"
#include "raceui/SampleRace.h"

DESCRIBE(UIRaceLoadingScreen, STORED_AS("UIRaceLoadingScreen"));
TEMPLATE_COMPONENT(UIRaceLoadingScreen);

void UIRaceLoadingScreen::Awake()
{
    s_instance = this;
    m_body->SetActive(false);
    m_hintBadge->SetActive(false);
}

void UIRaceLoadingScreen::OnEnable()
{
    // A hint is drawn each time the screen appears; an empty one leaves the badge as it was.
    if (const std::string hint = UIUtils::GetRandomHint(); !hint.empty())
        m_hintBadge->Set(hint);
}

void UIRaceLoadingScreen::OnDisable()
{
    m_body->SetActive(false);                          // the next thing to load may be no race
    m_playersPanel->object().SetActive(false);
}

void UIRaceLoadingScreen::ShowCommon()
{
    if (s_instance)
        s_instance->Fill();
}

void UIRaceLoadingScreen::ShowMultiplayer()
{
    if (!s_instance)
        return;
    s_instance->m_playersPanel->object().SetActive(true);
    s_instance->m_playersPanel->Link(Service<MultiplayerManager>().GetRacePlayersSortedByRating());
}

void UIRaceLoadingScreen::Fill()
{
    const StageType type = RaceContextData::lastStageType();
    m_playersPanel->object().SetActive(false);
    m_body->SetActive(true);
    const int campaign = RaceContextData::IsTutorial() ? CampaignsIds::STORY : RaceContextData::lastCampaignId;    // lessons have no name
    m_raceType->Set(LocDB::Get(CampaignsIds::GetTag(campaign)));
    m_raceName->Set(RaceName());
    m_raceDescription->Set(StageUtils::GetStageCaption(type));
    m_raceDescription->SetActive(!Info(type).isModeOfItsOwn);
    m_rules->Set(StageUtils::GetStageDescription(type));
    const SpriteRef picture = ResourcesUtils::GetLoaderScreen(ToString(type));
    m_screenImage->Set(picture);
    // A kind of race without a picture hides the badge, so that no earlier picture stays.
    m_screenImage->SetActive(picture != nullptr);
    // Without a stage or a light preset the poster keeps the place it had.
    if (const StageMetaVask* stage = RaceContextData::lastStage; stage && !stage->lightPresets.empty())
        m_poster->ShowPlaceOf(stage->lightPresets.front());
}

SCREEN_SAMPLE(UIRaceLoadingScreen, Race)
{
    LoadSampleRace(StageType::Race);
    sample.settleSeconds = 0;
}
