/*
 * Leads from the button on the world map through the list of roads to the panel on the preview.
 * The button opens with a story stage, the list starts open roads and sells locked ones, and the
 * panel shows results and edits track settings. Results are looked up by the road's order, track
 * settings by the stage id. The sliders write straight into the TrackSaveData record, and
 * OnDisable hands the values to the profile. Both the list and the panel compare their locks again
 * in Update, so they follow a purchase without being told.
 */
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "campaign/SideModesSaveData.h"
#include "campaign/StageMetaWrapper.h"
#include "campaign/StageUtils.h"
#include "campaign/screens/MapSamples.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/WorldMapRootState.h"
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "data/records/SideModeRecords.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "economy/money/MoneyManager.h"
#include "economy/screens/NotEnoughMoney.h"
#include "economy/screens/items/UIModalBuyForCashContext.h"
#include "engine/Template.h"
#include "flow/ScreenSample.h"
#include "foundation/Numbers.h"
#include "persistence/Persistence.h"
#include "persistence/UserSettings.h"
#include "store/Store.h"

DESCRIBE(UIFreeRideButton, STORED_AS("UIFreeRideButton"));
TEMPLATE_COMPONENT(UIFreeRideButton);
HANDLERS(UIFreeRideContext, HANDLER(OnClick));
DESCRIBE(UIFreeRidePanel, STORED_AS("UIFreeRidePanel"));
TEMPLATE_COMPONENT(UIFreeRidePanel);
HANDLERS(UIFreeRidePanel, HANDLER(OnCornerHintClick), HANDLER(OnHeightHintClick), HANDLER(OnBankingHintClick),
         HANDLER(OnTrafficHintClick), HANDLER(OnLockPanelButtonPressed));

// Kilometres, or km/h, in the player's unit: "6.2 mi", "180 km/h".
static std::string InPlayersUnit(float metric, const char* metricUnit, const char* imperialUnit)
{
    const bool inMiles = UserSettings::isSpeedMph();
    // Rounds to tenths before formatting. In miles, 10 km give 10 * 0.621 * 10 = 62.1, rounded to
    // 62 and shown as 6.2; in kilometres the factor is 1, and 12.34 becomes 12.3.
    const double tenths = std::nearbyint(double(metric) * (inMiles ? 0.621 : 1) * 10);
    const std::string number = FormatNumber(tenths / 10, 15, ".#", SpacingFormatProvider::GetCurrentLocalizedNumberFormat());
    return fmt::format("{} {}", number, LocDB::Get(inMiles ? imperialUnit : metricUnit));
}

static std::string DistanceRidden(const FreeRidePrefs& prefs)
{
    return InPlayersUnit(prefs.distance, "#units_kilometers", "#units_miles");
}

// On the world map

void UIFreeRideButton::UpdateState()
{
    const int gate = GlobalParams::instance().freeRideParams.unlockStageId;
    const bool isOpen = StageUtils::IsStageCompleted(gate);
    Get<Button>()->SetInteractable(isOpen);
    m_lockBadge->SetActive(!isOpen);
    m_picture->SetGreyed(!isOpen);
    // The note of a locked button names the chapter's order and the last two digits of the gate's
    // id: 1203 would give 3.
    m_note->SetText(isOpen ? LocDB::Get("#map_free_ride_note")
                           : FormatText(LocDB::Get("#locked_by_story_chapter"), CampaignsIds::StageIdToOrderInCampaign(gate), gate % 100));
}

void FreeRideState::OnEnter()
{
    WorldMapState::ShowMapUnlessOnTop().SubstitutePush<UIMapContext, UIFreeRideContext>();
}

// The roads

static bool HasMoneyFor(const FreeRideMetaVask& road)
{
    const IGameMoney& wallet = MoneyManager::main();
    // A price of 500 soft against 400 in the wallet gives false, while a price in real money gives
    // true whatever the wallet holds.
    if (road.costType == CostType::Soft)
        return wallet.IsEnoughSoft(road.costValue);
    return road.costType != CostType::Gold || wallet.IsEnoughHard(road.costValue);     // the store knows the rest
}

void FreeRideCardTemplate::Link(const FreeRideInfo& road)
{
    const bool isLocked = FreeRideManager::IsLocked(road.order);
    const FreeRidePrefs& prefs = FreeRideManager::GetPrefs(road.order);
    m_nameText->SetText(LocDB::Get("#ui_freeRide_" + road.stringId));
    m_coverImage->sprite = ResourcesUtils::GetFreeRideTrackCover(road.stringId);
    m_coverImage->SetEnabled(m_coverImage->sprite != nullptr);
    m_record->object().SetActive(!isLocked);
    m_record->SetText(prefs.distance > 0 ? FormatText(LocDB::Get("#ui_freeRide_record"), DistanceRidden(prefs), prefs.totalWins)
                                         : LocDB::Get("#ui_freeRide_never_ridden"));
    m_locked->SetActive(isLocked);
    if (!isLocked)
        return;
    const FreeRideMetaVask& record = *road.raceMeta;
    m_lockedCostPanel->Set(record.costType, record.costValue, record.storeItemId);
    m_lockedCostPanel->UseAvailabilityColors(HasMoneyFor(record));
}

static int LockedRoadsCount()
{
    // The projection hands the order of each road to IsLocked, which takes an order and not a
    // road.
    return int(std::ranges::count_if(FreeRideManager::GetFreeRideInfos(), FreeRideManager::IsLocked, &FreeRideInfo::order));
}

void UIFreeRideContext::ShowRoads()
{
    // The count is kept with the filling, so that Update can tell when the cards are out of date.
    // OnDialogBuyClick relies on this, as it does not fill the list itself.
    m_shownLocks = LockedRoadsCount();
    m_roads->Fill<FreeRideCardTemplate>(FreeRideManager::GetFreeRideInfos(), [](auto& card, auto& road) { card.Link(road); });
}

void UIFreeRideContext::Update()
{
    if (m_shownLocks != LockedRoadsCount())            // the store or a profile from the server may bring one at any time
        ShowRoads();
}

bool UIFreeRideContext::TryGoBack()
{
    // False means that the step back is not handled here. Under FreeRideState the way back is a
    // change of state, which OpenWorldMap carries out as soon as it may.
    if (!States::IsCurrent<FreeRideState>())
        return false;
    WorldMapRootState::OpenWorldMap();
    return true;
}

void UIFreeRideContext::OnClick(int index)
{
    const FreeRideInfo& road = FreeRideManager::GetFreeRideInfos().at(size_t(index));
    const FreeRideMetaVask& record = *road.raceMeta;
    const auto isItsProduct = [&](const StoreItemMetaVask& item)
    {
        return item.itemType == StoreItemType::FreeRideStages && item.storeItemId == record.storeItemId;
    };
    // An open road may still yield no race, and then nothing happens. For a locked one the cost
    // type decides: real money goes to the store if the product is found, any other price to the
    // dialog.
    if (!FreeRideManager::IsLocked(road.order))
    {
        if (const auto race = FreeRideManager::CreateRace(road))
            race->Select();
    }
    else if (record.costType != CostType::RealMoney)
        UIModalBuyForCashContext::Show(record.costType, record.costValue, *owner, "#ui_free_race_buy_title", "#ui_free_race_buy_message",
                                       "#ui_ok", "#ui_cancel", [this, &road] { OnDialogBuyClick(road); });
    else if (const StoreItemMetaVask* product = BaseModel::Get<StoreItemMetaVask>(isItsProduct))
        ShopManager::Buy(*product);
}

void UIFreeRideContext::OnDialogBuyClick(const FreeRideInfo& road)
{
    const FreeRideMetaVask& record = *road.raceMeta;
    // The road may have been bought while the dialog was open; without this check the money would
    // be taken a second time.
    if (road.isPurchased)
        return;
    // Sub takes the money and tells whether it could, so the road is handed over only once it is
    // paid for.
    if (MoneyManager::main().Sub(record.costType, record.costValue))
        FreeRideManager::Purchase(&road);
    else
        OfferTheShop(record.costType == CostType::Soft ? StoreItemType::Soft : StoreItemType::Hard, ShopEnteredReasonType::None);
}

// On the preview

static bool AreTrackSettingsLocked()
{
    return !FreeRideManager::isTrackSettingsAvailable() && !SubscriptionManager::IsSubscribed();
}

void UIFreeRidePanel::Awake()
{
    m_settings = {{m_cornerSettingsSlider, &TrackCustomData::scaleTurn}, {m_heightSettingsSlider, &TrackCustomData::scaleSlope},
                  {m_bankingSettingsSlider, &TrackCustomData::scaleBanking}, {m_trafficSettingsSlider, &TrackCustomData::scaleTraffic}};
    // Each handler keeps a reference to an element of m_settings, so the vector must not be
    // refilled or grow after this loop.
    for (const Setting& setting : m_settings)
        m_subscriptions += setting.slider->changed.Subscribe([this, &setting](float value) { customData().*setting.scale = value; });
    m_subscriptions += UserSettings::OnSpeedUnitChangedEvent.Subscribe([this](SpeedUnit)
    {
        if (m_stageId != -1)
            SetStatisticValues();
    });
}

void UIFreeRidePanel::Link(const StageMetaWrapper& race, ContextOwner& screens)
{
    // The ids come first: SetStatisticValues reads m_order, and UpdateLockPanel reaches the
    // settings through m_stageId.
    m_stageId = race.id();
    m_order = race.orderInView;
    m_screens = &screens;
    m_wins->SetActive(GlobalParams::instance().freeRideParams.isRivalsAvailable);
    SetStatisticValues();
    UpdateLockPanel();
}

void UIFreeRidePanel::Update()
{
    if (m_stageId != -1 && m_isLocked != AreTrackSettingsLocked())     // bought, or a subscription has begun or ended
        UpdateLockPanel();
}

void UIFreeRidePanel::OnDisable()
{
    // The profile may not resolve, and then nothing is handed over. The check for -1 keeps a panel
    // that was never linked from saving settings under a stage that does not exist.
    if (SaveDataProxy* profile = DependencyInjector::Resolve<SaveDataProxy>(); profile && m_stageId != -1)
        profile->Get<TrackSaveData>().SetTrackDataForStage(customData(), m_stageId);
}

TrackCustomData& UIFreeRidePanel::customData() const
{
    // Makes the entry if the stage has none, so Link must have set the stage before this is
    // called. Writing through the reference changes the record itself.
    return Record<TrackSaveData>().GetOrCreateTrackData(m_stageId);
}

void UIFreeRidePanel::SetStatisticValues()
{
    const FreeRidePrefs& prefs = FreeRideManager::GetPrefs(m_order);
    m_totalWins->SetText(std::to_string(prefs.totalWins));
    m_currentWinStreak->SetText(std::to_string(prefs.currentWinStreak));
    m_bestWinStreak->SetText(std::to_string(prefs.bestWinStreak));
    m_totalDistance->SetText(DistanceRidden(prefs));
    m_maxSpeed->SetText(InPlayersUnit(prefs.maxSpeed, "#ui_setSpeedUnitKMH", "#ui_setSpeedUnitMPH"));
}

void UIFreeRidePanel::UpdateLockPanel()
{
    m_isLocked = AreTrackSettingsLocked();
    // Locked settings go back to their defaults, overwriting what the stage had. This must come
    // before the loop below, because the sliders read the same record.
    if (m_isLocked)
        Record<TrackSaveData>().SetTrackDataForStage({}, m_stageId);
    const bool showsLock = m_isLocked && GlobalParams::instance().subscription.advantageFreeRideTrackSettings;
    m_lockPanel->SetActive(showsLock);
    m_unlock->SetActive(UIShopContext::IsAvailable() && FreeRideManager::GetTrackSettingsStoreItem());
    for (const Setting& setting : m_settings)
    {
        // Set quietly, as the value comes from the very record that the handlers of Awake write
        // to.
        setting.slider->SetValueQuietly(customData().*setting.scale);
        setting.slider->SetInteractable(!showsLock);
    }
}

void UIFreeRidePanel::ShowHint(const std::string& setting)
{
    // For "turn" the title is #ui_freeRide_track_settings_turn, and the message is the same key
    // with _description behind it.
    const std::string title = "#ui_freeRide_track_settings_" + setting;
    UIModalWindowContext::Show(title, title + "_description", "#ui_ok", m_screens);
}

void UIFreeRidePanel::OnLockPanelButtonPressed()
{
    // There has to be such an item; UpdateLockPanel activates m_unlock only when there is one.
    ShopManager::Buy(*FreeRideManager::GetTrackSettingsStoreItem());
}

SCREEN_SAMPLE(UIFreeRideContext, Roads)
{
    RideSampleRoad();
    WorldMapRootState::OpenFreeRide();
}
