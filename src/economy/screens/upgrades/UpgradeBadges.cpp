/*
 * Drives the small marks that tell about parts and mechanics. The notifiers share one contract:
 * UpdateState asks the upgrade service, switches the marks and returns whether the badge claims
 * its place. They differ in what wakes them: CarUpgradesNotifier polls, CarUpgradesProcessPanel
 * listens to events, and CarUpgradesAvailablePanel looks when it is enabled or linked. The
 * mechanics' chip stands apart from that contract and follows the event that carries its numbers.
 */
#include "economy/screens/upgrades/UpgradeBadges.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "economy/EconomyEvents.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/money/MoneyManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "economy/upgrades/UpgradeUtils.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "flow/UIUtils.h"

DESCRIBE(CarUpgradesNotifier, FIELD(usePriority));
TEMPLATE_COMPONENT(CarUpgradesNotifier);
DESCRIBE(CarUpgradesProcessPanel, FIELD(usePriority), FIELD(inProcessPrefixTag), FIELD(processedPrefixTag));
TEMPLATE_COMPONENT(CarUpgradesProcessPanel);
DESCRIBE(CarUpgradesAvailablePanel, STORED_AS("CarUpgradesAvailablePanel"));
TEMPLATE_COMPONENT(CarUpgradesAvailablePanel);
DESCRIBE(UIMechanics, STORED_AS("UIMechanics"));
TEMPLATE_COMPONENT(UIMechanics);

void PollingNotifier::OnEnable()
{
    m_poll.Reset(0);
    Hide();
}

void PollingNotifier::Update()
{
    // In MANUAL mode the poll is not even asked, so the time spent there does not count towards
    // the next look.
    if (m_mode == GarageNotifierUpdateStateMode::AUTO && m_poll.IsReady(Time::Delta()))
        UpdateState();
}

// Ready, under way, within reach

static bool HasPartWithinReach(int carId)
{
    return std::ranges::any_of(CarServiceManager::GetOwnedCarIds(), [carId](int owned)
    {
        // Only owned cars are walked through, so the id of a car the player does not own gives
        // false.
        return (carId == UpgradeService::ALL_CARS || carId == owned) && UpgradeUtils::HasNewUpgrades(owned);
    });
}

void CarUpgradesNotifier::SetCarId(int carId)
{
    m_carId = carId;
    UpdateState();
}

void CarUpgradesNotifier::Hide()
{
    m_available->SetActive(false);
    m_processed->SetActive(false);
}

bool CarUpgradesNotifier::UpdateState()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const bool processed = upgrades.HasAnyUpgradesProcessed(m_carId);
    // With usePriority each mark shuts out the later ones: if one part is ready and another under
    // way, only the ready mark shows. Without it the three are judged separately.
    const bool inProcess = !(usePriority && processed) && upgrades.HasAnyUpgradesInProcess(m_carId);
    const bool isTaken = usePriority && (processed || inProcess);
    const bool available = !isTaken && HasPartWithinReach(m_carId);
    m_processed->SetActive(processed);
    m_inProcess->SetActive(inProcess);
    m_available->SetActive(available);
    // A part that is merely under way claims the place only with usePriority; otherwise its mark
    // may show while the result is false.
    return isTaken || processed || available;
}

// The next part's clock

static std::string BadgePrefix(const std::string& key)
{
    return key.empty() ? "" : LocDB::Get(key) + ": ";
}

void CarUpgradesProcessPanel::OnEnable()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const auto update = [this](auto&&...) { UpdateState(); };
    // These events can change which part is nearest or how many are ready, so they need a full
    // update. The timer event only rewrites the clock of the part already chosen.
    for (auto* event : {&upgrades.UpgradeStartedEvent, &upgrades.UpgradeProcessedEvent, &upgrades.UpgradeInstalledEvent})
        m_subscriptions += event->Subscribe(update);
    m_subscriptions += LocDB::Instance().LanguageChangedEvent.Subscribe(update);
    m_subscriptions += upgrades.UpgradeTimerChangeEvent.Subscribe([this](float) { ShowTimer(); });
    UpdateState();
}

void CarUpgradesProcessPanel::Link(int carId, UpgradeName kind)
{
    m_carId = carId;
    m_upgradeType = kind;
    UpdateState();
}

void CarUpgradesProcessPanel::Hide()
{
    m_inProcess->SetActive(false);
    m_processed->SetActive(false);
}

bool CarUpgradesProcessPanel::UpdateState()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    m_nearest = upgrades.GetNearestUpgradeInProcess(m_carId, m_upgradeType);
    // Ready parts count only if the layout has somewhere to show them. Without the count and the
    // mark, ready stays 0, so the clock is not hidden in favour of something unseen.
    const bool showsReady = m_count || m_processed;
    const int ready = showsReady ? upgrades.GetCarUpgradesCount(CarUpgradeState::Processed, m_carId, m_upgradeType) : 0;
    m_inProcess->SetActive(m_nearest && !(usePriority && ready > 0));
    m_processed->SetActive(ready > 0);
    m_count->SetText(ready > 0 ? BadgePrefix(processedPrefixTag) + std::to_string(ready) : "");
    ShowTimer();
    // Where ready parts can be shown, a clock alone claims the place only with usePriority. With
    // none ready, one under way and usePriority off, the clock runs but the result is false.
    return ready > 0 || (m_nearest && (usePriority || !showsReady));
}

void CarUpgradesProcessPanel::ShowTimer()
{
    if (m_nearest)
        UIUtils::SetTimerText(*m_timer, std::max(UpgradeService::GetEstimateTime(*m_nearest), 0.0f), true,
                              BadgePrefix(inProcessPrefixTag));
    else
        m_timer->SetText({});
}

// One part

void CarUpgradesAvailablePanel::Link(int carId, UpgradeName kind, int level)
{
    m_carId = carId;
    m_upgradeType = kind;
    m_upgradeLevel = level;
    UpdateState();
}

void CarUpgradesAvailablePanel::Hide()
{
    m_available->SetActive(false);
    m_notAvailable->SetActive(false);
}

bool CarUpgradesAvailablePanel::UpdateState()
{
    UpgradeService& upgrades = Service<UpgradeService>();
    const IUpgrade* part = m_carId == -1 ? nullptr : UpgradeService::GetUpgradeByLevel(m_upgradeType, m_upgradeLevel);
    // Without a car, a matching part or the Unlocked state it claims nothing and leaves both marks
    // as they are; clearing them is the task of Hide.
    if (!part || !upgrades.IsUpgradeState(m_carId, m_upgradeType, m_upgradeLevel, CarUpgradeState::Unlocked))
        return false;
    // Having exactly the price is enough. The mark for too little money may show, but it does not
    // claim the place.
    const bool available = MoneyManager::current().totalSoft() >= upgrades.GetUpgradeCost(part, m_carId);
    m_available->SetActive(available);
    m_notAvailable->SetActive(!available);
    return available;
}

// Mechanics

void UIMechanics::OnEnable()
{
    // The event tells only of changes, so the present numbers are fetched once below.
    m_countChanged = GlobalEventSystem<MechanicsCountChangedEvent>::Subscribe([this](const MechanicsCountChangedEvent& now)
    {
        Set(now.freeCount, now.maxCount);
    });
    const MechanicsUsage usage = Service<UpgradeService>().GetMechanicsUsageInfo();
    Set(usage.free, usage.total());
}

void UIMechanics::Set(int free, int max)
{
    m_count->SetText(FormatText("{0}/{1}", free, max));
    // With 1 of 2 free the text is "1/2" and the mark is on; with 2 of 2 it is off.
    m_inProcess->SetActive(free < max);
}
