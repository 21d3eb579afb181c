/*
 * Builds the whole game, starts it and takes it down again. StartGame sets up the clock and the
 * server link, fetches new content, chooses the career, calls MakeGame for tables, services and
 * states, and then enters LoadSyncState. EndGame uploads what is left, unloads the scenes and
 * resets the static race data, so that another run can begin in the same process. The order of the
 * steps matters almost everywhere, since later ones look up what earlier ones have made.
 */
#include "app/StartGame.h"
#include "account/ProfileChecks.h"
#include "account/SocialManager.h"
#include "account/SyncManager.h"
#include "account/screens/LoadSyncState.h"
#include "account/screens/OtherProgressNotice.h"
#include "account/screens/ProfileNotice.h"
#include "app/GeneralState.h"
#include "app/ProgramOptions.h"
#include "app/PushNotes.h"
#include "app/ServerLink.h"
#include "app/SlowPictureHelp.h"
#include "audio/MusicPlayer.h"
#include "audio/PauseSilence.h"
#include "audio/SoundFxPlayer.h"
#include "audio/screens/InterfaceSounds.h"
#include "campaign/Campaign.h"
#include "campaign/model/XRace.h"
#include "campaign/screens/WorldMapRootState.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "campaign/sidemodes/TimedSpecialRaces.h"
#include "carmodel/CarModel.h"
#include "carmodel/CarStudio.h"
#include "carmodel/CustomizeCar.h"
#include "carmodel/looks/CarCustomization.h"
#include "core/DynamicModel.h"
#include "core/GameClock.h"
#include "core/Service.h"
#include "core/Singletons.h"
#include "core/TimeSyncer.h"
#include "core/TimeTracker.h"
#include "data/Database.h"
#include "data/texts/LocDB.h"
#include "data/tuning/Tuning.h"
#include "data/updates/ContentCache.h"
#include "data/updates/ContentUpdate.h"
#include "devtools/Devtools.h"
#include "driving/input/InputControlManager.h"
#include "driving/input/InputControllerBadges.h"
#include "driving/input/PlayerCarControl.h"
#include "economy/RewardManager.h"
#include "economy/boosters/BoostersManager.h"
#include "economy/cars/CarDelivery.h"
#include "economy/cars/CarServiceManager.h"
#include "economy/fuel/FuelService.h"
#include "economy/items/Inventory.h"
#include "economy/money/MoneyManager.h"
#include "economy/player/PlayerManager.h"
#include "economy/upgrades/UpgradeService.h"
#include "engine/Loop.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/device/Desktop.h"
#include "engine/device/Device.h"
#include "engine/device/Window.h"
#include "engine/stores/Preferences.h"
#include "flow/GameManager.h"
#include "flow/LoadSceneState.h"
#include "flow/NavigationHistoryManager.h"
#include "flow/widgets/DeviceAids.h"
#include "flow/widgets/TexturePreloader.h"
#include "garage/Garage.h"
#include "garage/GarageEvents.h"
#include "garage/GarageState.h"
#include "guidance/Guidance.h"
#include "guidance/story/EndingState.h"
#include "guidance/tutorials/MovieState.h"
#include "multiplayer/MultiplayerAvatars.h"
#include "multiplayer/MultiplayerManager.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "persistence/Career.h"
#include "persistence/Persistence.h"
#include "persistence/Protocol.h"
#include "persistence/UserSettings.h"
#include "race/CurrentLevelData.h"
#include "race/DifficultyCompensator.h"
#include "race/Race.h"
#include "race/RaceEvents.h"
#include "race/RaceManager.h"
#include "race/RaceScores.h"
#include "race/RaceTimer.h"
#include "race/RaceSummary.h"
#include "raceui/RaceStates.h"
#include "raceui/preview/UIRacePreviewPanelContext.h"
#include "raceui/results/UIRaceResultsDetailed.h"
#include "render/MainRender.h"
#include "render/QualityManager.h"
#include "services/AdsManager.h"
#include "services/Analytics.h"
#include "services/AppRatingManager.h"
#include "services/BugReports.h"
#include "services/CrashReporting.h"
#include "services/DeviceHelpers.h"
#include "services/PlatformServices.h"
#include "services/Statistics.h"
#include "services/UserPolicyService.h"
#include "services/WhatsNewManager.h"
#include "services/analytics/AnalyticsListener.h"
#include "services/analytics/RezoAnalytics.h"
#include "services/screens/PlatformWindows.h"
#include "store/GameStorePrivilegesManager.h"
#include "store/IAPManager.h"
#include "timedevents/TimedEventManager.h"
#include "timedevents/screens/TimedEventStates.h"

static void AddStates()
{
    // The references map and race are used after more states have been added, so AddState has to
    // return references that stay valid.
    States& states = NewObject("States").Add<States>();
    // The right side of an assignment is evaluated first, so GeneralState is added before
    // LoadSyncState, which gets it as its nextState.
    states.AddState<LoadSyncState>().nextState = states.AddState<GeneralState>();
    WorldMapRootState& map = states.AddState<WorldMapRootState>(nullptr, WorldMapRootState::sceneName);
    states.AddState<WorldMapState>(&map);
    states.AddState<StoryState>(&map);
    states.AddState<FreeRideState>(&map);
    states.AddState<GarageState>(&map);
    states.AddState<MultiplayerState>(&map);
    states.AddState<TimedEventState>(&map);
    states.AddState<TimedEventEntryState>(&map);
    states.AddState<TimedEventGarageState>(&map);
    states.AddState<TimedEventEndedState>(&map);
    states.AddState<WorldMapReloadState>();
    states.AddState<LoadRaceState>();
    states.AddState<MovieState>(nullptr, MovieState::sceneName);
    states.AddState<EndingState>(nullptr, EndingState::sceneName);
    states.AddState<LoadTutorialRaceState>();
    states.AddState<RaceReloadState>();
    states.AddState<RaceRestartState>();
    RaceRootState& race = states.AddState<RaceRootState>();
    // Set for the root, the start and the race itself. The end and the results, which follow under
    // the same root, keep the default.
    race.disableAllocActions = true;
    for (BaseState* state : std::initializer_list<BaseState*>{&states.AddState<RaceStartState>(&race), &states.AddState<RacePlayState>(&race)})
        state->disableAllocActions = true;
    states.AddState<RaceEndState>(&race);
    states.AddState<RaceResultState>(&race);
    states.AddPopupState<LoadSceneState>();
}

// Sorts the models by how long they live: global ones, those of a garage visit and those of a
// race. The last two kinds are bounded by the pairs of events named at the end, so a model must
// not be used outside its pair.
void AddModels(DynamicModelManager& models)
{
    models.AddGlobalModel<CurrentLevelData>();
    models.AddGlobalModel<CarDelivery>();
    models.AddGarageModel<CarSelection>();
    models.AddRaceModel<RaceScores>();
    models.AddRaceModel<RaceTimer>();
    models.RaceLastsFrom<BeforeRaceStartedEvent, AfterRaceFinishedEvent>();
    models.GarageLastsFrom<GarageLoadedEvent, GarageExitEvent>();
}

// Without its files the game has no texts and no font of its own, so the desktop tells it.
static void TellFilesAreMissing()
{
    ShowMessageBox(DeviceLanguage() == "Russian" ? "Файлы игры отсутствуют или повреждены. Установите её заново."
                                                 : "The game's files are missing or damaged. Please install it again.");
}

// Needs the clock and the protocol that StartGame has set up. It reads the tables first, then adds
// the services in order of need and the states last. If the tables or the tuning cannot be read it
// tells the player and throws, before any service is added.
void MakeGame(bool guided, bool hasServerToldTuning, const std::function<void()>& editTables)
{
    SceneObject& services = NewObject("services");
    KeepAcrossLoads(services);
    AnyComponentSingleton::isQuitting = false;         // of a run before this one

    if (!LoadTables() || !LoadTuning())
    {
        TellFilesAreMissing();
        throw std::runtime_error("the game's own tables are missing or damaged; install it again");
    }
    // Laid over the built-in tables, so these have to be loaded by now.
    ApplyDownloadedContent(hasServerToldTuning);
    // Comes after the download, so that the caller's edits have the last word, and before the
    // services, which may read the tables as they start. The function may be empty.
    if (editTables)
        editTables();
    RegisterScene(WorldMapRootState::sceneName, WorldMapRootState::BuildScene);
    // The order from here on counts: whatever a service looks up while it starts has to be added
    // above it.
    services.Add<SaveDataProxy>();
    services.Add<TimeTracker>();
    services.Add<TimeSyncer>();
    services.Add<ProfileChecks>();
    services.Add<SyncManager>();
    services.Add<SocialManager>();
    services.Add<UserSettings>();
    LocDB::Instance().SetInitLang();
    services.Add<CarCustomization>();
    services.Add<PlayerManager>();
    services.Add<CarServiceManager>();
    services.Add<UpgradeService>();
    services.Add<MoneyManager>();
    services.Add<Inventory>();
    services.Add<FuelService>();
    services.Add<BoostersManager>();
    services.Add<RewardManager>();
    services.Add<Statistics>();
    // Without guidance these two do not exist, so code that also runs in unguided games must not
    // take them for granted.
    if (guided)
    {
        services.Add<TutorialHelper>();
        services.Add<GameStoryManager>();
    }
    services.Add<GameNotifyManager>();                 // before all who queue something as they start
    services.Add<XRace>();
    services.Add<ChapterManager>();
    services.Add<TimedSpecialRaces>();
    services.Add<FreeRaceManager>();
    services.Add<MultiplayerAvatars>();
    services.Add<MultiplayerManager>();
    services.Add<PlatformServices>();
    // The same set of answers gets its showNotification later, in StartGame, if the desktop may be
    // used.
    AnswerWithWindows(PlatformServices::answers(), services);
    services.Add<PurchaseDeliveries>();
    services.Add<IAPManager>();
    services.Add<VIPService>();
    services.Add<SubscriptionManager>();
    services.Add<SpecialOffersManager>();
    services.Add<SalesService>();
    services.Add<GameStorePrivilegesManager>();
    services.Add<TimedEventManager>();
    services.Add<TimedEventTicketsService>();
    services.Add<UserPolicyService>();
    // AdsManager is added inside this statement, as the target of the handler, so removing the
    // line would remove the service too. FuelService has to exist already.
    Service<FuelService>().CountChangedEvent.Add(Bind<&AdsManager::ProcessFuelStateChange>(&services.Add<AdsManager>()));
    services.Add<DifficultyCompensatorProxy>();
    services.Add<FreeRideManager>();
    services.Add<PauseSilence>();
    services.Add<SoundFxPlayer>();
    services.Add<MenuSounds>();
    services.Add<MoneyManagerSoundPlayer>();
    services.Add<UpgradeInstalledSoundPlayer>();
    services.Add<QualityManager>();
    services.Add<MainRender>();
    services.Add<CarStudio>();
    services.Add<CarPreviews>();
    services.Add<CarSyncRepainter>();
    services.Add<TexturePreloader>();
    services.Add<MusicPlayer>();
    services.Add<DPIDragThresholdFixer>();
    // Add returns the new manager, which gets its models before GameManager and the states are
    // added.
    AddModels(services.Add<DynamicModelManager>());
    services.Add<GameManager>();
    services.Add<NavigationHistoryManager>();
    services.Add<HardwareManager>();
    services.Add<InputControlManager>();
    services.Add<PlayerCarControl>();
    services.Add<ProfileNotice>();
    services.Add<OtherProgressNotice>();
    UIHardwareStatus::Create();
    FPSCounter::Create();
    if (OnlyDevBuildBase::isDevBuild)
        AddDeveloperTools(services);
    // Last, so that states find all the services above in place.
    AddStates();
}

// What speaks to the world around the game. A race from the command line has none of it.
static void AddOutsideServices(const std::filesystem::path& folder)
{
    // This is the object on which MakeGame put its services, so MakeGame has to run first, and
    // what is added here goes away together with the rest.
    SceneObject& services = Service<PlatformServices>().object();
    Service<PlatformServices>().folder = folder / "platform";
    services.Add<CrashReporting>();
    services.Add<RezoAnalytics>();
    services.Add<AnalyticsListener>();
    // The kind of bonus is dropped, and just the way it was paid for is passed on.
    Service<FuelService>().GettingFuelBonusesEvent.Add([](FuelBonusType, CostType paid) { RezoAnalyticsEventHandler::OnFuelBonus(paid); });
    services.Add<BugReports>().folder = folder / "reports";
    // Gets the function and not a finished list, so the manager itself makes the notes.
    services.Add<PushNotificationsManager>().makeNotes = MakePushNotes;
    services.Add<AppRatingManager>();
    services.Add<WhatsNewManager>();
    services.Add<MemoryWarningReceiver>();
}

// It reminds him of his career at home. On a server with another one, the host writes the words.
static bool MayUseDesktop(const ProgramOptions& options)
{
    // StartGame and EndGame both ask this. It depends on the career, so at the start the question
    // has to wait until Career::Choose has run.
    return options.IsForPlayer() && !Career::IsAway();
}

void StartGame(const ProgramOptions& options)
{
    // Asked before any object is made, so there is nothing to undo when this throws.
    if (!ContentCheck::IsContentAvailable())
    {
        TellFilesAreMissing();
        throw std::runtime_error("the game's own files are missing; install it again");
    }
    SceneObject& clock = NewObject("clock");
    KeepAcrossLoads(clock);
    // The clock precedes the server link, because a server of the game's own may set it to the
    // time of its last copy. GoOn gets true when the command line names servers.
    clock.Add<GameClock>().GoOn(!options.servers.empty());
    // With a given seed the attempts repeat. ForgetLastRace switches this off again after the run.
    CurrentLevelData::attemptsRepeat = options.seed.has_value();
    UseCopyOfProfile({});                              // until it is known whom he plays with
    // Installs the protocol that GetProtocol returns below, and gives the folder used for signing
    // in, reports and platform data.
    const ServerLink& server = ServerLink::Open(options);
    constexpr float shareOfUpdate = 0.25f;             // of the bar
    // The time from here to the end of Career::Choose is handed to LoadSyncState as waited
    // already.
    const double begin = Time::RealTime();
    LoadingScreen::ShowStartup();
    const Protocol& protocol = Protocol::GetProtocol();
    // Set before UpdateContent, so that the update already works with the cache of the right host.
    // Without a server the built-in content is all there is.
    ContentCache::host = protocol.HasServer() ? Career::HostOf(protocol) : ContentCache::onlyBuiltIn;
    bool hasServerToldTuning = false;
    // The download fills the first quarter of the bar: when half of it is done the bar stands at
    // 0.125. Other runs skip it unless their driver asks for it, and then hasServerToldTuning
    // stays false.
    if (options.IsForPlayer() || (options.driven && options.driven->updatesContent))
        hasServerToldTuning = UpdateContent([](float share) { LoadingScreen::SetProgress(share * shareOfUpdate); });
    // Settles whose progress is played before MakeGame adds the services that work with it.
    Career::Choose(protocol);
    const double waited = Time::RealTime() - begin;
    // Moves the bar to a quarter even if nothing was downloaded.
    LoadingScreen::SetProgress(shareOfUpdate);
    if (options.IsForPlayer())
        RunFrame();                                    // the window shows it while the tables are read
    MakeGame(options.guided, hasServerToldTuning, options.driven ? options.driven->editTables : nullptr);
    // Needs the SocialManager from MakeGame. A run in a scratch folder signs in with a key of its
    // own there, not with the player's.
    Service<SocialManager>().UseSignInOfDevice(server.folder() / "signin");
    AddOutsideServices(server.folder());
    // On an object of its own, which the component itself keeps across loads.
    if (options.IsForPlayer())
        NewObject("slow picture help").Add<SlowPictureHelp>();
    if (MayUseDesktop(options))
    {
        // While the game runs it shows due reminders itself. TakeBackFromDesktop is the
        // counterpart of LeaveToDesktop in EndGame.
        PlatformServices::answers().showNotification = [](const Notification& due) { ShowOnDesktop(due.title, due.body); };
        TakeBackFromDesktop();
    }
    // Has to be set before the change, which enters the state.
    States::State<LoadSyncState>()->secondsWaitedBefore = float(waited);
    States::Change<LoadSyncState>();
}

// These values are static and outlast the scenes, so a second run in the same process would start
// with the last race of the first. A new static that describes a race belongs here too.
static void ForgetLastRace()
{
    RaceContextData::lastCampaignId = CampaignsIds::STORY;
    RaceContextData::lastRaceType = {};
    RaceContextData::lastStage = nullptr;
    RaceContextData::lastTrackCustomData.reset();
    RaceContextData::raceMetaWrapper = nullptr;
    RaceSummary::current = nullptr;
    CurrentLevelData::attemptsRepeat = false;
    CurrentLevelData::attempt.reset();
    UIRaceResultsDetailed::s_skipAnimationsOnActivate = false;
    UIRacePreviewPanelContext::s_lowRatingCarAndStages.clear();
    CampaignsManager::forceAnimateCampaignRaceChainNextTime = false;
}

// So that the player's other computer goes on from here. Whoever quits waits for it no longer than a moment.
static void UploadTheRest()
{
    // Null if the game never got as far as adding its services.
    SyncManager* sync = DependencyInjector::Resolve<SyncManager>();
    // The game's own server runs inside this program, so the player's other computer could not
    // fetch anything from it.
    if (!sync || !sync->HasToUpload() || Protocol::GetProtocol().isOwnServer)
        return;
    // Real time and not the game's clock, so the limit holds whatever pace the frames have.
    const auto end = std::chrono::steady_clock::now() + std::chrono::milliseconds(1500);
    const Task upload = sync->SendLocalDataToServer({}, {});
    // The upload goes on while frames run, so waiting without them would not let it finish. The
    // limit is checked between frames, so a long last frame can exceed the 1.5 seconds.
    while (upload.IsRunning() && std::chrono::steady_clock::now() < end)
        RunFrame();
}

int EndGame(const ProgramOptions& options)
{
    // Reads the scheduled reminders while PlatformServices still exists, which UnloadAllScenes
    // ends.
    if (MayUseDesktop(options))
        LeaveToDesktop(PlatformServices::Get().notifications->Scheduled());
    // Needs the services, the protocol and running frames, so it comes before anything is taken
    // down.
    UploadTheRest();
    // Leaves the current state while the services that it may use on its way out are still there.
    States::Change<RootState>();
    UnloadAllScenes();                                 // the services go, and save as they do
    // After the unloading, since services that save as they go may still read these values.
    ForgetLastRace();
    return 0;
}
