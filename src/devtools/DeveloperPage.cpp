// The one page of the debug menu.
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "data/updates/ContentUpdate.h"
#include "devtools/Cheats.h"
#include "devtools/DebugDraw.h"
#include "devtools/DebugRender.h"
#include "devtools/DebugTrafficViewer.h"
#include "devtools/Debugger.h"
#include "devtools/DevDisplays.h"
#include "devtools/DevScreens.h"
#include "devtools/Devtools.h"
#include "devtools/RaceDebugScreens.h"
#include "economy/Economy.h"
#include "economy/cars/PlayerCarsSaveData.h"
#include "economy/items/ContainerUtils.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Scene.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "garage/Garage.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"
#include "race/RivalSelection.h"
#include "race/RubberBanding.h"
#include "raceui/SampleRace.h"
#include "render/QualityManager.h"
#include "services/AdsManager.h"
#include "services/ScreenshotUtils.h"

namespace
{
// Creating the page, adding to it and finding it in the sample all go by this one name, so they
// must keep using the same constant.
constexpr const char* developerPage = "Developer";

// Awake builds the menu's entries once, and they hold this component's pointer or references to
// its fields. The component therefore has to live as long as the menu can call them.
class DeveloperPage : public Component
{
    void Awake() override;
    void Update() override;
    void ShowRivalPlots(bool show);
    Debugging::Entries Screens() const;
    Debugging::Entries Cheats();
    Debugging::Entries Views();

    // The menu's fields write straight into these. The cheat buttons read them when pressed, so a
    // change counts from the next press on.
    int m_carId = CarSelectionSaveData::STARTER_CAR_ID, m_level = 1;
    bool m_forFree = true, m_showsPlots = false;
    int m_qualityToolPort = 5555;
    Ref<SceneObject> m_overlays;
    Subscription m_rivalPlots;                         // while they are shown
    // A second value for the same key before the next Update replaces the first. The map's sorted
    // order keeps the lines of text from changing places.
    std::map<std::string, float> m_plotted;            // since the last frame that had any
    std::string m_plotText;
};

template<class T, class... Arguments>
Debugging::Entry NewEntry(Arguments&&... arguments)
{
    return std::make_shared<T>(std::forward<Arguments>(arguments)...);
}

// The entry keeps a reference to the place, which must outlive it: a member of the page or a
// static setting, never a local. The concrete type is returned instead of Debugging::Entry so that
// a caller can still set limits, as Cheats does for the level.
template<class T, class Place>
std::shared_ptr<Debugging::Field<T>> FieldFor(std::string name, Place& place)
{
    return std::make_shared<Debugging::Field<T>>(std::move(name), [&place] { return T(place); }, [&place](T value) { place = value; });
}

// The overlay's own active flag is the only state, so the switch also shows changes made
// elsewhere.
Debugging::Entry SwitchFor(std::string name, Ref<SceneObject> overlay)
{
    return NewEntry<Debugging::BoolField>(std::move(name), [overlay] { return overlay->activeSelf(); }, [overlay](bool on) { overlay->SetActive(on); });
}

// The conditions are tested at the press, not when the page is built, because the page is built
// once and races come and go. With needsRace the button does nothing while there is no player's
// car.
Debugging::Entry ScreenButton(std::string name, ScreenType screen, bool needsRace = false)
{
    return NewEntry<Debugging::Button>(std::move(name), [=]
    {
        ContextOwner* screens = ContextOwner::current();
        if (!screens || (needsRace && !RaceGameCtx::SafeGetPlayerCar()))
            return;
        Debugging::DebugManager& menu = Service<Debugger>().manager();
        menu.ChangePanelsActive(menu.mainCollection, false);
        // The race panel hides its widgets while this setting is off, so it would open empty
        // without this line.
        if (screen == screenOf<UIRaceDebugPanelContext>)
            UserSettings::showDebugInfo = true;
        screens->PushOrActivatFromStack(screen);
    });
}

Debugging::Entries DeveloperPage::Screens() const
{
    return {NewEntry<Debugging::Label>("Screens"),
            ScreenButton("Story hints", screenOf<UICheatStoryHintsTesterContext>),
            ScreenButton("Difficulty", screenOf<UICheatSetupDifficultyCompensatorContext>),
            NewEntry<Debugging::Label>("In a race"),
            ScreenButton("Race panel", screenOf<UIRaceDebugPanelContext>, true),
            ScreenButton("Stage map", screenOf<UIStageMapPreviewContext>, true)};
}

Debugging::Entries DeveloperPage::Cheats()
{
    const auto level = FieldFor<int>("Level", m_level);
    // Levels run from 1 to MAX_UPGRADE_LEVEL, the same value that is passed to the install
    // command.
    level->min = [] { return 1; };
    level->max = [] { return UpgradeService::MAX_UPGRADE_LEVEL; };
    const auto deliver = [this]
    {
        // The car's number is entered freely, so it may belong to no car. The button then does
        // nothing.
        if (CarSelection::GetCarMeta(m_carId))
            BuyAndDeliverCarCheatCommand::Execute(m_carId, m_forFree);
    };
    const auto install = [this]
    {
        // One press runs one command for each available kind of upgrade, all at the chosen level.
        for (const UpgradeName kind : availableUpgradeNames)
            if (CarSelection::GetCarMeta(m_carId))
                InstallUpgradeCheatCommand::Execute(m_carId, kind, m_level, m_forFree);
    };
    const auto showInterstitial = []
    {
        Service<AdsManager>().PrepareInterstitial();
        Service<AdsManager>().ShowInterstitialWhenReady();
    };
    return {NewEntry<Debugging::Label>("Cheats"), FieldFor<int>("Car", m_carId), level, FieldFor<bool>("For free", m_forFree),
            NewEntry<Debugging::Button>("Deliver the car", deliver), NewEntry<Debugging::Button>("Install all parts", install),
            NewEntry<Debugging::Button>("Rewarded video", [] { AdsManager::ShowRewardedVideoAd({}, true); }),
            NewEntry<Debugging::Button>("Interstitial", showInterstitial),
            NewEntry<Debugging::Button>("Forget downloads", CDNController::Reset)};
}

Debugging::Entries DeveloperPage::Views()
{
    // Both are looked up once, while the page awakes, and dereferenced at once. They must already
    // be among the services by then, and must stay there as long as the entries that captured
    // them.
    DebugTrafficViewer& traffic = *Get<DebugTrafficViewer>();
    DebugLogMail& mail = *Get<DebugLogMail>();
    return {NewEntry<Debugging::Label>("Show"),
            FieldFor<bool>("Frame counter", UserSettings::showDebugFPS),
            SwitchFor("Frame times", m_overlays->Find("frameTimes")),
            SwitchFor("Version", m_overlays->Find("version")),
            FieldFor<bool>("Race figures", UserSettings::showDebugInfo),
            NewEntry<Debugging::BoolField>("Traffic", [&traffic] { return traffic.enabled(); }, [&traffic](bool on) { traffic.SetEnabled(on); }),
            NewEntry<Debugging::BoolField>("Rivals' plans", [this] { return m_showsPlots; }, [this](bool on) { ShowRivalPlots(on); }),
            FieldFor<bool>("Cars in the next race", UserSettings::isTrafficEnabled),
            FieldFor<bool>("Language switch", UserSettings::showDebugLocalization),
            FieldFor<int>("Quality tool", m_qualityToolPort),
            NewEntry<Debugging::Button>("Connect to it", [this] { QualityManager::ConnectRemoteEditorClient("127.0.0.1", m_qualityToolPort); }),
            NewEntry<Debugging::Value>("Connected", [] { return QualityManager::remoteEditorClientIsConnected() ? "yes" : "no"; }, 1),
            NewEntry<Debugging::Button>("Rivals by rating", [] { RatingTestComponent().CheckRiavalRange(); }),
            NewEntry<Debugging::Button>("Check what is in containers", [] { GachaValidationTools::Validate(); }),
            NewEntry<Debugging::Button>("Mail the log", [&mail] { mail.SendLogs(); })};
}

void DeveloperPage::ShowRivalPlots(bool show)
{
    m_showsPlots = show;
    // The old subscription ends first in both cases, so switching on twice still leaves a single
    // listener.
    m_rivalPlots.End();
    if (show)
        m_rivalPlots = CurveBasedRubberBandingNeo::Plotted.Subscribe([this](const std::string& key, float value) { m_plotted[key] = value; });
}

void DeveloperPage::Update()
{
    // The text is thrown away only when new values have come. A frame without any keeps the last
    // text, which would otherwise flicker.
    if (!m_plotted.empty())
        m_plotText.clear();
    // The exchange empties the map and loops over what was in it, so each value is written once. A
    // key "gap" with 3.14 becomes the line "gap 3.1".
    for (const auto& [key, value] : std::exchange(m_plotted, {}))
        m_plotText += fmt::format("{} {:.1f}\n", key, value);
    if (m_showsPlots && RaceGameCtx::instance)
        DebugDraw::DrawText({64, 400}, m_plotText, {1, 1, 1, 1}, true);
}

void DeveloperPage::Awake()
{
    // The overlays must exist before Views runs below, since it looks up "frameTimes" and
    // "version" inside them to make its switches.
    m_overlays = Instantiate(*FindLayout("DeveloperOverlays"));
    KeepAcrossLoads(*m_overlays);

    Debugger& debugger = *Get<Debugger>();
    debugger.CreateCollection(developerPage, true);
    // The three lists become three columns side by side.
    debugger.Add(developerPage, NewEntry<Debugging::HBox>(Debugging::Entries{
        NewEntry<Debugging::VBox>(Screens()), NewEntry<Debugging::VBox>(Cheats()), NewEntry<Debugging::VBox>(Views())}));
    debugger.Add(developerPage, NewEntry<Debugging::LogValue>("Log", [this] { return Get<DebugLogMail>()->logs(); }, 2000, 1));
}
}

// The order matters: the page comes after the log mail, the traffic viewer and the debugger
// because its Awake fetches all three.
void AddDeveloperTools(SceneObject& services)
{
    const char* address = std::getenv("RACING_DEVELOPER_MAIL");
    // getenv gives null for a variable that is not set, and a string must not be made from null,
    // so the address becomes empty instead.
    services.Add<DebugLogMail>().email = address ? address : "";
    services.Add<DebugRender>();
    // The viewer starts switched off; the page's "Traffic" switch or the sample below turns it on.
    services.Add<DebugTrafficViewer>().SetEnabled(false);
    services.Add<Debugger>();
    services.Add<DeveloperPage>();
    services.Add<TakeScreenshot>();
}

SCREEN_SAMPLE_TASK(Debugger, OverARace)
{
    SceneObject& services = Service<QualityManager>().object();
    AddDeveloperTools(services);
    // The tools are in place before the drive starts, but the traffic view, the colliders and the
    // menu are turned on only after it has been awaited.
    co_await DriveSampleRace(sample, StageType::Race, 3);
    Service<DebugTrafficViewer>().SetEnabled(true);
    Service<DebugRender>().SetVisibleColliders(DebugRender::ALL);
    Service<Debugger>().manager().ToggleMenu();
    sample.hasWayBack = false;
}

SCREEN_SAMPLE(Debugger, Page)
{
    AddDeveloperTools(Service<QualityManager>().object());
    Debugging::DebugManager& menu = Service<Debugger>().manager();
    // This opens the one page directly by its name, where the sample above toggles the whole menu.
    // The collection is dereferenced unchecked, so the tools must have been added first.
    menu.ChangePanelsActive(*menu.GetCollection(developerPage), true);
    sample.hasWayBack = false;
}
