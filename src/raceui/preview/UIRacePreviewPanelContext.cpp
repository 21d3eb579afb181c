/*
 * Fills the screen shown before a race and starts the race from it. Link stores the race and the
 * campaign, then refreshes heading, stage, reward and car in turn; focus and warning come last
 * because both read m_choice, which the car step sets. An installed part, a bought car and a pick
 * from the list all end in UpdateCarInfo, which chooses the car anew. OnStartRace then either
 * restarts the race that is on or loads the chosen one.
 */
#include "raceui/preview/UIRacePreviewPanelContext.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/screens/sidemodes/FreeRaceScreens.h"
#include "campaign/sidemodes/FreeRaceInfo.h"
#include "core/Service.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/Economy.h"
#include "economy/EconomyEvents.h"
#include "economy/RewardManager.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "flow/UIModalWindowContext.h"
#include "flow/UIUtils.h"
#include "garage/Garage.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "guidance/Guidance.h"
#include "race/RacePreparation.h"
#include "race/RivalSelection.h"
#include "raceui/RaceFlow.h"
#include "raceui/RaceTexts.h"
#include "raceui/RaceUI.h"
#include "raceui/preview/UIRaceCarSelectionPanelContext.h"
#include "services/Statistics.h"

HANDLERS(UIRacePreviewPanelContext, HANDLER(OnSelectCar), HANDLER(OnHelpRating));

// Opening and closing

void RacePreview::Show(ContextOwner& screens, std::shared_ptr<StageMetaWrapper> race, int campaignId)
{
    screens.SubstituteTopAndPush<UIRacePreviewPanelContext>().Link(std::move(race), campaignId);
}

void RacePreview::ShowAgain(ContextOwner& screens, bool fromMenu)
{
    // Asked before anything is pushed: afterwards the row is there in either case, and nobody
    // could tell whether the preview has to take it away again.
    const bool needsTopRow = !screens.IsActive<UITopGarageRowContext>();
    if (needsTopRow)
        screens.SubstituteTopAndPush<UITopGarageRowContext>();
    UIRacePreviewPanelContext& preview = screens.Push<UIRacePreviewPanelContext>();
    preview.LinkRestart(RaceContextData::raceMetaWrapper, RaceContextData::lastCampaignId, fromMenu);
    // Set after LinkRestart, since Link clears the flag; set any earlier, the row would stay
    // behind when the player goes back.
    preview.m_broughtTopRow = needsTopRow;
    screens.Get<UITopGarageRowContext>()->SetRestartMode();
}

void UIRacePreviewPanelContext::OnActivate()
{
    UITopGarageRowContext::TryBringForwardByDepth();
    // The two events need not hand over the same arguments, so the handler takes whatever comes
    // and ignores it.
    const auto updateCar = [this](auto&&...) { UpdateCarInfo(); };     // a part or a car may arrive at any time
    m_subscriptions += Service<UpgradeService>().UpgradeInstalledEvent.Subscribe(updateCar);
    m_subscriptions += GlobalEventSystem<CarPurchasedChangeEvent>::Subscribe(updateCar);
    // Race and car are read when the fuel is spent, not when this is subscribed, so a car changed
    // in between is the one prepared.
    m_subscriptions += m_stageFuelButton->FuelSpentEvent.Subscribe([this] { PrepareRace(*this, m_race->GetMeta(), m_choice.carId); });
}

void UIRacePreviewPanelContext::Link(std::shared_ptr<StageMetaWrapper> race, int campaignId)
{
    m_race = std::move(race);
    m_campaignId = campaignId;
    // Both flags start from false on each link; LinkRestart and ShowAgain raise them afterwards
    // where they apply.
    m_reloadFromMenuMode = m_broughtTopRow = false;
    m_stageFuelButton->Set(m_race->raceType(), [this] { OnStartRace(); }, *owner);
    RaceContextData::RememberRace(m_race, campaignId);
    UpdateHeading();
    UpdateStageInfo();
    UpdateRewardInfo();
    UpdateCarInfo();
    FocusWayForward();
    WarnOfLowRating();
}

// The flag follows Link, which resets it. In the other order OnStartRace would load a new race
// instead of restarting the one that is on.
void UIRacePreviewPanelContext::LinkRestart(std::shared_ptr<StageMetaWrapper> race, int campaignId, bool reloadFromMenuMode)
{
    Link(std::move(race), campaignId);
    m_reloadFromMenuMode = reloadFromMenuMode;
}

// The preview itself is hidden by now.
bool UIRacePreviewPanelContext::TryGoBack()
{
    // Going back without a race returns the selected boosters if the player has bought any. A
    // story race is left out, for UpdateStageInfo hides the booster frame there and does not link
    // it.
    if (!CampaignsIds::IsStoryCampaign(m_campaignId) && m_boostersFrame->HasPlayerBoughtAnyBoosters())
        m_boostersFrame->ReturnAllSelectedBoosters();
    // The flag is cleared in the same step as it is read, so the row is hidden once at most, and
    // only if ShowAgain had pushed it.
    if (std::exchange(m_broughtTopRow, false))
        owner->Hide<UITopGarageRowContext>();
    return false;
}

// The race

// A chain without a picture of its own takes that of the story's newest chapter.
static SpriteRef BackdropOf(const RaceChainMetaVask* chain)
{
    if (!chain || chain->mapFoneName.empty())
        chain = BaseModel::GetById<RaceChainMetaVask>(ChapterManager::GetLastUnlockedChapterId(CampaignsIds::STORY));
    // The fallback chapter may be missing or lack a picture as well, so the same test is made
    // again. The null sprite then makes UpdateHeading switch the backdrop off.
    return chain && !chain->mapFoneName.empty() ? ResourcesUtils::GetChapterFone(chain->mapFoneName) : nullptr;
}

void UIRacePreviewPanelContext::UpdateHeading()
{
    const int chainId = m_race->raceChainId();
    std::string caption = LocDB::Get(CampaignsIds::GetTag(m_campaignId));
    // Only a story race names its chapter and its place there: the second of eight races in
    // chapter 3 adds "3" after the word for chapter and "2/8" after the word for race.
    if (CampaignsIds::IsStoryCampaign(m_campaignId))
        caption += fmt::format("  ·  {} {}  ·  {} {}/{}", LocDB::Get("#ui_chapter"), CampaignsIds::ChapterIdToOrderInCampaign(chainId),
                               LocDB::Get("#ui_raceOf"), m_race->orderInView, ChapterManager::GetChainStageList(chainId).size());
    m_heading->Set(caption, RaceName());
    m_xRacePanel->SetActive(m_race->raceType() == RaceType::XRace);

    const RaceChainMetaVask* chain = BaseModel::GetById<RaceChainMetaVask>(chainId);
    m_backdrop->sprite = BackdropOf(chain);
    // The later assignment wins: a free race's cover replaces the chain's picture, and a free
    // ride's cover replaces either. So the backdrop is switched on or off only after all three.
    if (m_race->freeRaceInfo)
        m_backdrop->sprite = FreeRaceUIUtils::GetIcon(FreeRaceCoverIconType::First, m_race->freeRaceInfo->stringId());
    if (m_race->freeRideInfo)
        m_backdrop->sprite = ResourcesUtils::GetFreeRideTrackCover(m_race->freeRideInfo->stringId);
    m_backdrop->SetEnabled(m_backdrop->sprite != nullptr);
    m_racePreviewPanel->Link(chain && chain->bossId != m_race->GetMeta().bossId ? chain : nullptr);    // nobody is shown twice
}

void UIRacePreviewPanelContext::UpdateStageInfo()
{
    const StageMetaVask& stage = m_race->GetMeta();
    const bool isStory = CampaignsIds::IsStoryCampaign(m_campaignId);
    const bool isFree = CampaignsIds::IsFreeRace(m_campaignId) || CampaignsIds::IsFreeRide(m_campaignId);
    m_stagePanel->SetActive(!isFree);
    m_stageKind->Set(stage.stageType);
    m_stageDetails->Set(stage.stageType);
    m_stageBoss->LinkBoss(stage.bossId);
    m_raceTargetPreviewPanel->Link(stage);
    m_freeRidePanel->object().SetActive(CampaignsIds::IsFreeRide(m_campaignId));
    if (CampaignsIds::IsFreeRide(m_campaignId))
        m_freeRidePanel->Link(*m_race, *owner);

    // The story, boosters and checkpoints panels exclude one another, and a free ride shows none
    // of them. The conditions here must match the branches below, which link only the panel that
    // is shown.
    m_storyPanel->object().SetActive(isStory);
    m_boostersFrame->object().SetActive(!isStory && !isFree);
    m_checkPointsPanel->object().SetActive(CampaignsIds::IsFreeRace(m_campaignId));
    if (isStory)
        m_storyPanel->Link(*m_race);
    else if (CampaignsIds::IsFreeRace(m_campaignId))
        m_checkPointsPanel->Link(m_race->orderInView);
    else if (!isFree)
        m_boostersFrame->LinkBoostersInfo(*owner, stage);
}

static DropReward RewardForWin(const StageMetaWrapper& race, int campaignId)
{
    const RaceType type = race.raceType();
    if (type == RaceType::FreeRide)
        return {};
    // A free race with no further reward to reach falls through to the general reward by result.
    if (type == RaceType::FreeRace)
        if (const std::optional<DropReward> next = RewardManager::GetFreeRaceNextRewardOrNull(race.GetMeta().order))
            return *next;
    // These two types count every win as a first one, whatever the statistics say; for the others
    // it is the first as long as the stage has no successful try.
    const bool isAlwaysFirstWin = type == RaceType::XRace || type == RaceType::Multiplayer;
    const bool isFirstWin = isAlwaysFirstWin || Statistics::GetNumberOfStageSuccessfulTries(race.id()) == 0;
    return RewardManager::GetRewardByResult(true, type, isFirstWin, campaignId);
}

void UIRacePreviewPanelContext::UpdateRewardInfo()
{
    UIUtils::SetTextLocTag(*m_rewardTitleText, CampaignsIds::IsFreeRace(m_campaignId) ? "#ui_reward_next" : "#ui_reward");
    m_rewardPanel->Link(RewardForWin(*m_race, m_campaignId));
    m_rewardPanel->object().SetActive(!CampaignsIds::IsFreeRide(m_campaignId));
}

// The car

void UIRacePreviewPanelContext::UpdateCarInfo()
{
    // A carId of -1 means that no car can start. The permitted cars are then listed instead of the
    // car's facts, and the start is dimmed and does not respond.
    m_choice = ChooseRaceCar(*m_race, m_campaignId);
    const bool hasCar = m_choice.carId != -1;
    m_carPanel->Link(m_choice.carId, m_race->policeVisual());
    m_carFacts->SetActive(hasCar);
    // There is nothing to change when the race dictates the car or allows none, so the button goes
    // in both cases.
    m_changeCarButton->SetActive(!m_choice.isFixed && !m_choice.allowedCars.empty());
    if (hasCar)
        m_permittedCarsPanel->Hide();
    else
        m_permittedCarsPanel->Link(m_choice.allowedCars);
    m_raceButtonParent->interactable = hasCar;
    m_raceButtonParent->alpha = hasCar ? 1 : 0.5f;
    UpdateRatingInfo();

    constexpr float wholeHeight = 268, nameHeight = 144;               // units
    RectTransform& panel = RectOf(*m_carFacts->parent());
    // The panel shrinks to 144 units only with a car and without a rating; otherwise it keeps 268.
    // It looks at whether the rating is active, so UpdateRatingInfo has to run before.
    panel.SetSize({panel.size().x, hasCar && !m_ratingComparision->object().activeSelf() ? nameHeight : wholeHeight});
}

void UIRacePreviewPanelContext::UpdateRatingInfo()
{
    if (m_choice.carId == -1)
        return m_ratingComparision->SetView(RatingComparasionViewType::None);
    m_ratingComparision->Link(m_choice.carId, m_race->requiredRating(), m_race->ratingComparasionViewType());
    m_helpRatingButton->SetActive(!RatingUtility::IsRatingIgnoredForRaceType(m_race->raceType()));
}

bool UIRacePreviewPanelContext::IsCarTooSlow() const
{
    // In a pursuit he can win with any car: whom he hunts has a weaker engine of the same kind.
    if (m_choice.carId == -1 || m_race->withViolators() || RatingUtility::IsRatingIgnoredForRaceType(m_race->raceType()))
        return false;
    // Negative for a car stronger than required, so such a car passes. With a threshold of 50 and
    // 400 required, a rating of 350 is too slow and 351 is not.
    const int missing = m_race->requiredRating() - Service<UpgradeService>().GetOveralCarRating(m_choice.carId);
    return missing >= GlobalParams::instance().rating.minHelpStageDifference;
}

void UIRacePreviewPanelContext::WarnOfLowRating()
{
    // The pair is stored only if the car is too slow, as && stops before emplace otherwise. Its
    // second is true just the first time, so each car is warned of once per stage, while another
    // car on the same stage warns again.
    if (IsCarTooSlow() && s_lowRatingCarAndStages.emplace(m_choice.carId, m_race->id()).second)
        UIModalWindowContext::Show("#help_rating_low_title", m_choice.isFixed ? "#help_rating_low_own_car" : "#help_rating_low_message",
                                   "#ui_ok", owner)->HideCrossCloseButton();
}

// Whoever comes from the league, say, may still sit in a slow car while a faster one waits.
void UIRacePreviewPanelContext::FocusWayForward()
{
    const auto isFaster = [this](const PlayerCarMetaVask* car)
    {
        UpgradeService& upgrades = Service<UpgradeService>();
        return CarServiceManager::IsCarOwned(car->id()) && upgrades.GetOveralCarRating(car->id()) > upgrades.GetOveralCarRating(m_choice.carId);
    };
    // Without a car the first test settles it, and no rating is asked for -1. A slow car moves the
    // focus only if it may be changed and an owned, allowed car is rated higher; else the focus
    // goes to the start.
    const bool shouldChange = m_choice.carId == -1 || (IsCarTooSlow() && !m_choice.isFixed && std::ranges::any_of(m_choice.allowedCars, isFaster));
    Focus::Set(shouldChange ? m_changeCarButton.get() : &m_stageFuelButton->object());
}

void UIRacePreviewPanelContext::OnSelectCar()
{
    UIRaceCarSelectionPanelContext& selection = owner->Push<UIRaceCarSelectionPanelContext>();
    selection.Link(m_race, m_choice.allowedCars, m_campaignId);
    // Replaces what a pick does in the list. The car handed over is not used: UpdateCarInfo asks
    // ChooseRaceCar again, and focus and warning follow it in the same order as in Link.
    selection.OverrideSelectCarAction([this](const PlayerCarMetaVask*)
    {
        owner->Hide<UIRaceCarSelectionPanelContext>();
        UpdateCarInfo();
        FocusWayForward();
        WarnOfLowRating();
    });
}

void UIRacePreviewPanelContext::OnHelpRating()
{
    UIModalWindowContext::Show("#help_rating_title", "#help_rating_message", "#ui_ok", owner)->HideCrossCloseButton();
}

// The start

void UIRacePreviewPanelContext::OnStartRace()
{
    const bool isHisChoice = m_choice.carId == Economy::lastSelectedCarId();           // else it is his for this race alone
    // The second argument is true when the race dictates or prefers another car than the one
    // selected last.
    CarSelection::SetRaceSelectedCarId(m_choice.carId, !isHisChoice);
    if (m_reloadFromMenuMode)
    {
        const std::shared_ptr<StageMetaWrapper> race = m_race;         // the screen goes with the race that is on
        const int carId = m_choice.carId;
        TutorialHelper::ProcessRaceRestart(owner);
        RestartRace();
        // No member may be touched after RestartRace, so the race is told of its start through the
        // local copies.
        return race->OnStartRace(carId);
    }
    RaceContextData::RememberRace(m_race, m_campaignId);
    m_race->OnStartRace(m_choice.carId);
    LoadChosenRace();
}
