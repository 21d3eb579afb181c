/*
 * Moves the player between the world map, the story, the garage and the side modes. A request from
 * elsewhere is stored in the root and the root is entered; GoOn then makes the same request again
 * from inside, where the change goes straight to the state that StateOfMap gives. The world map
 * lays down the stack of screens, and the story puts its own screen in the map's place. Building
 * the map anew leads through WorldMapReloadState back into the root.
 */
#include "campaign/screens/WorldMapRootState.h"
#include "account/Account.h"
#include "campaign/CampaignEvents.h"
#include "campaign/screens/UICampaignMapContext.h"
#include "campaign/screens/UIMapContext.h"
#include "campaign/screens/sidemodes/FreeRideScreens.h"
#include "core/GameSpace.h"
#include "economy/Economy.h"
#include "economy/cars/CarServiceManager.h"
#include "engine/ui/controls/MultiTouch.h"
#include "flow/Flow.h"
#include "flow/FlowEvents.h"
#include "flow/ScreenChange.h"
#include "garage/Garage.h"
#include "garage/GarageState.h"
#include "garage/screens/UITopGarageRowContext.h"
#include "multiplayer/screens/MultiplayerState.h"
#include "persistence/PersistenceEvents.h"
#include "timedevents/screens/TimedEventStates.h"
#include "track/level/LevelTrack.h"

// None and LongRide have no state here and give null. HasSubState and ToSubState both rest on
// that, so a new sub-state opens only once it has a case.
static BaseState* StateOfMap(WorldMapRootState::WorldMapSubState subState)
{
    using SubState = WorldMapRootState::WorldMapSubState;
    switch (subState)
    {
    case SubState::WorldMap: return States::State<WorldMapState>();
    case SubState::Garage: return States::State<GarageState>();
    case SubState::Story: return States::State<StoryState>();
    case SubState::FreeRide: return States::State<FreeRideState>();
    case SubState::Multiplayer: return States::State<MultiplayerState>();
    case SubState::TimedEvent: return States::State<TimedEventState>();
    case SubState::TimedEventFirstEntry: return States::State<TimedEventEntryState>();
    case SubState::TimedEventGarage: return States::State<TimedEventGarageState>();
    case SubState::TimedEventEnded: return States::State<TimedEventEndedState>();
    default: return nullptr;
    }
}

// The ways in

void WorldMapRootState::OpenSubState(WorldMapSubState subState, Action after, Action before)
{
    ToSubState(*States::instance, subState, std::move(after), std::move(before));
}

bool WorldMapRootState::HasSubState(WorldMapSubState subState)
{
    return StateOfMap(subState) != nullptr;
}

void WorldMapRootState::TryOpenWorldMap(Action after, Action before)
{
    if (States::canChangeState())
        OpenWorldMap(std::move(after), std::move(before));
}

void WorldMapRootState::OpenGarageCarViewSubState(std::optional<int> carId, Action before)
{
    // The work goes in as `before`, so it is done ahead of entering the garage. The lambda copies
    // carId and the callback because it may run after this method has returned.
    OpenGarage({}, [=]
    {
        if (before)
            before();
        if (carId && ::Garage::IsOpen())
            GarageState::ToCarViewSubState(*carId);
        else if (carId)
            CarSelection::PreferStartWithCar(carId);
    });
}

void WorldMapRootState::OpenGarageCarUpgradeView(std::optional<int> carId)
{
    if (!carId)
        return OpenGarage();
    // The view needs the garage state to be entered, so it is asked for in `after`, while the
    // preferred car is set in `before`.
    OpenGarage([=] { States::State<GarageState>()->ToUpgradeViewSubstateCoroutine(*carId); },
               [=] { if (!::Garage::IsOpen()) CarSelection::PreferStartWithCar(carId); });
}

// It belongs to the tree of states, so that it outlasts the changes that it causes.
Task WorldMapRootState::ToSubState(States& states, WorldMapSubState subState, Action after, Action before)
{
    // Where the player is gets read only after this wait, since the state may be another one by
    // then.
    while (!States::canChangeState() || ScreenChange::isUnderWay())
        co_await EndOfFrame();
    if (before)
        before();

    WorldMapRootState& root = *States::State<WorldMapRootState>();
    const bool isInside = IsOnWorldMap();
    // From outside, the request is kept for GoOn. From inside it is wiped, so that a later
    // OnResume falls back to the map instead of opening the same sub-state again. GoOn hands its
    // callback over by value, so `after` survives the wiping.
    root.m_openSubState = isInside ? None : subState;
    root.m_subStateAfterCallback = root.m_openSubState == None ? Action() : after;
    if (!isInside)
        States::Change<WorldMapRootState>();
    else if (subState == None)
        States::Change<WorldMapReloadState>();
    else if (subState == TimedEvent || subState == TimedEventFirstEntry || subState == TimedEventEnded)
        static_cast<TimedEventBaseState*>(StateOfMap(subState))->Enter(after);         // they ask the server first
    else if (BaseState* target = StateOfMap(subState))
    {
        States::Change(*target);
        if (after)
            after();
    }
}

// The root

void WorldMapRootState::BuildScene()
{
    NewRootCanvas();
}

void WorldMapRootState::OnEnter()
{
    GameSpace::SetSpace(GameSpaceType::Main);
    SetMultiTouchEnabled(false);
    BaseGameState::OnEnter();
    if (!GameClientValidator::TryValidate(*contextOwner))
        return;                                        // its dialog leaves only the way out
    GlobalEventSystem<EnterToWorldMapRootEvent>::Raise({});
    GoOn();
}

void WorldMapRootState::OnExit()
{
    BaseGameState::OnExit();
    SetMultiTouchEnabled(true);
}

void WorldMapRootState::OnResume()
{
    BaseGameState::OnResume();
    GoOn();
}

// The root has no screens of its own, so the player never stays in it.
Task WorldMapRootState::GoOn()
{
    while (!States::canChangeState())
        co_await EndOfFrame();
    // Another state may have been entered during the wait, and opening a sub-state now would pull
    // the player out of it.
    if (!isCurrent())
        co_return;
    if (HasSubState(m_openSubState))
        OpenSubState(m_openSubState, m_subStateAfterCallback);
    else
        OpenWorldMap();
}

// The states below it

static void PushInitialWorldMapContexts(ContextOwner& screens)
{
    // The car selected last need not be an owned one; then the best owned car takes its place for
    // the race.
    const int chosenInGarage = Economy::lastSelectedCarId();
    CarSelection::SetRaceSelectedCarId(CarServiceManager::IsCarOwned(chosenInGarage) ? chosenInGarage
                                                                                     : CarServiceManager::GetBestOwnedCarId());
    screens.UnsafeRemoveAll();
    screens.Push<UIMapBackground>();
    screens.Push<UITopGarageRowContext>();
    screens.Push<UIMapContext>();
    screens.MakeCurrentSetupUnescapable();
}

void WorldMapState::ClearAndPushInitialWorldMapContexts()
{
    ContextOwner::ofState()->ClearAll();
    PushInitialWorldMapContexts(*ContextOwner::ofState());
}

void WorldMapState::OnEnter()
{
    GameSpace::SetSpace(GameSpaceType::Main);
    m_forceReloadWorldMapState = false;
    ContextOwner& screens = *ContextOwner::ofState();
    screens.Preload<UICampaignMapContext>();
    PushInitialWorldMapContexts(screens);
    // The handler only sets a flag. The reload waits for a call of ForceReloadIfNeeded, so an
    // arriving profile does not take the screens away by itself.
    m_profileReceived = GlobalEventSystem<OtherUserProfileRecievedEvent>::Subscribe([this](auto&) { m_forceReloadWorldMapState = true; });
    GlobalEventSystem<GameStateViewReadyEvent>::Raise({&typeid(*this)});
    LimitedTrack::TrackBuilder::verticalAngleScale = 1;
}

void WorldMapState::OnExit()
{
    m_forceReloadWorldMapState = false;
    m_profileReceived.End();
    GlobalEventSystem<ExitFromWorldMapEvent>::Raise({});
}

void WorldMapState::ForceReloadIfNeeded()
{
    // The flag is cleared as it is read, so a second call does not reload again.
    if (std::exchange(m_forceReloadWorldMapState, false))
        States::Change<WorldMapReloadState>();
}

Task WorldMapReloadState::Return()
{
    // Return is called from OnEnter, when the change to this state may not be finished, so the
    // next change waits a frame. With no request stored, the root then opens the map.
    co_await NextFrame();
    States::Change<WorldMapRootState>();
}

ContextOwner& WorldMapState::ShowMapUnlessOnTop()
{
    ContextOwner& screens = *ContextOwner::ofState();
    // A null top fails the cast as well, so the screens are built in that case too. Callers can
    // then replace UIMapContext with their own screen.
    if (!dynamic_cast<UIMapContext*>(screens.GetTopContextItem(false)))        // he comes from a race or the garage
        PushInitialWorldMapContexts(screens);
    return screens;
}

void StoryState::OnEnter()
{
    WorldMapState::ShowMapUnlessOnTop().SubstitutePush<UIMapContext, UICampaignMapContext>().AwaitLink();
}
