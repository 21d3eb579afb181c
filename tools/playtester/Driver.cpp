/*
 * Plays the real game as a person would: it feeds keys, clicks and gamepad buttons into the input,
 * runs the frames itself and reads the answer from the widgets on the screen. The constructor
 * opens the program on a chosen or temporary profile and calls Start; Restart and StartAnew go
 * through End and Start again while the program stays open, and Close comes last. Time comes from
 * the driver's own clocks, which Step moves by one fixed step a frame, so waiting is counted in
 * game time. Press and its helpers run such frames while they wait, so any widget may vanish in
 * the middle of them.
 */
#include "playtester/Driver.h"
#include "app/Loop.h"
#include "app/Program.h"
#include "app/StartGame.h"
#include "app/StartRace.h"
#include "carmodel/CarStudio.h"
#include "core/Singletons.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CarUtils.h"
#include "driving/PlayerCar.h"
#include "driving/input/UIInputControl.h"
#include "engine/LogLimit.h"
#include "engine/Loop.h"
#include "engine/device/Restart.h"
#include "engine/input/Input.h"
#include "engine/jobs/Jobs.h"
#include "engine/render/Graphics.h"
#include "engine/stores/Preferences.h"
#include "engine/ui/controls/Touches.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Selectable.h"
#include "flow/BaseGameState.h"
#include "flow/LoadSceneState.h"
#include "foundation/ObjectExtensions.h"
#include "playtester/Widgets.h"
#include "race/Race.h"
#include "race/StandInDriver.h"
#include "raceui/RaceStates.h"
#include "services/AppRatingManager.h"
#include "services/PlatformServices.h"
#include "services/UserPolicyService.h"
#include "services/WhatsNewManager.h"
#include "store/Store.h"
#include <set>

namespace
{
// PlugGamepad announces the pad under this id and Hit sends its buttons under it, so both have to
// use the same one.
constexpr int driversGamepad = 90;
constexpr float patience = 3;                          // seconds that a person waits for a button

// mkdtemp writes the final name over the six X, so it needs the string's own buffer. Close removes
// the folder.
std::filesystem::path MakeScratchFolder()
{
    std::string name = (std::filesystem::temp_directory_path() / "racing-playtest-XXXXXX").string();
    if (!mkdtemp(name.data()))
        throw std::runtime_error("Cannot make the folder " + name);
    return name;
}

// Start calls this after StartGame, at each start that is to be without interruptions, so a
// restart sets it all again. A run that begins straight in a stage does not come here.
void SwitchOffInterruptions()
{
    Service<UserPolicyService>().SetAgePolicyStatus(ConsentStatus::NonPersonalized);
    Service<UserPolicyService>().SetConsentStatus(ConsentStatus::NonPersonalized);
    GlobalParams::current.ads.interstitialEnabled = false;
    GlobalParams::current.subscription.showBannerOnFirstLaunch = false;
    GlobalParams::current.specOffers.bannerFullscreenShowMinStageId = INT_MAX;         // no such stage is ever won
    Service<SalesService>().interrupts = false;
    Service<AppRatingManager>().SetEnabled(false);
    Service<WhatsNewManager>().SetEnabled(false);
    PlatformServices::answers().allowance.reset();     // he can pay for whatever is to be seen
}

// For frames that the game runs by itself.
Task MoveClocks(TaskOwner&, FakeClocks* clocks)
{
    // The loop has no end of its own; it depends on the TaskOwner that Start keeps for the length
    // of the StartGame call.
    while (true)
    {
        co_await NextFrame();
        clocks->Advance(0.001);                        // seconds; such frames come as fast as the machine allows
    }
}

// Of several with that name, the first that can be pressed.
SceneObject* ChooseWidget(std::string_view name)
{
    // When none is free the last one is returned, so that TryPress can name its obstacle. Null
    // means that no widget has this name.
    const std::vector<SceneObject*> widgets = FindWidgets(name);
    const auto free = std::ranges::find_if(widgets, [](SceneObject* widget) { return ObstacleTo(*widget).empty(); });
    return free != widgets.end() ? *free : widgets.empty() ? nullptr : widgets.back();
}

using FocusStep = std::pair<const Selectable*, const MenuArrow*>;

// The first arrow of the shortest way; null when there is none without the steps that have failed.
const MenuArrow* FirstArrow(const Selectable& from, const Selectable& to, const std::set<FocusStep>& failed)
{
    // A breadth-first search, in which this list is both the queue and the record of what has been
    // visited. Each entry carries the first arrow of its way, so no way has to be traced back: if
    // right leads to B and down from B to the goal, B is stored with right, and right is returned.
    std::vector<FocusStep> reached{{&from, nullptr}};
    for (size_t i = 0; i < reached.size(); ++i)
        for (const MenuArrow& arrow : menuArrows)
        {
            // Copied, not referenced, because emplace_back below may move the list.
            const auto [here, first] = reached[i];
            const Selectable* next = failed.contains({here, &arrow}) ? nullptr : Focus::Neighbour(*here, arrow.way);
            if (next == &to)
                return first ? first : &arrow;
            if (next && std::ranges::find(reached, next, &FocusStep::first) == reached.end())
                reached.emplace_back(next, first ? first : &arrow);
        }
    return nullptr;
}
}

// What restored a purchase is not told again after a restart, and the log has to say so.
bool IsFault(LogLevel level, std::string_view message)
{
    // Only the level Error itself counts, and the message is compared by its end, whatever stands
    // before it.
    return level == LogLevel::Error && !message.ends_with("event type: GameEvent_ShowPurchaseConfirm");
}

// Start and end

Driver::Driver(DriverOptions options) : m_options(std::move(options))
{
    m_program = {.window = {.width = m_options.width, .height = m_options.height, .offscreen = m_options.display != Display::Window,
                            .headless = m_options.display == Display::None},
                 .stage = m_options.stage, .seed = m_options.seed, .autopilot = m_options.autopilot, .fast = true,
                 .guided = m_options.guided, .offline = m_options.offline,
                 .driven = DrivenRun{std::bind_front(&Network::Carry, &network), m_options.updatesContent, m_options.editTables}};
    // Comes after the assignment to m_program, which would otherwise wipe the servers set here.
    SetServer(m_options.server);
    TellErrorsOfOtherThreads();                        // those from before are not this game's
    // Subscribed before the program opens, so that errors from the opening are counted too.
    m_log = Logged().Subscribe([this](LogLevel level, std::string_view message)
    {
        if (!IsFault(level, message))
            return;
        ++errors;
        lastError = message;
        errorLogged.Raise(message);
    });
    if (!OpenProgram(m_program))
        throw std::runtime_error("The game has no window");
    if (m_options.display == Display::Blank)
        StartGraphics(GraphicsBackend::None);
    // With Pictures the frames stay undrawn until Look asks for some.
    SetFramesDrawn(m_options.display != Display::Pictures);
    if (m_options.data.empty())
        m_scratch = MakeScratchFolder();
    SetFolders({m_foldersBefore.content, m_foldersBefore.made, m_options.data.empty() ? m_scratch : m_options.data});
    // Has to be asked before Start opens the stores. Start uses the answer to set the language
    // once.
    m_isNewProfile = m_options.data.empty() || !std::filesystem::exists(m_options.data / "profile.db");
    CloseStores();
    Time::UseClocks(&clocks);
    // Moved on before the start, so that the game finds this much time gone since its last run.
    clocks.Advance(m_options.secondsSinceLastRun);
    // A constructor that throws gets no destructor call, so the folders, clocks and loop have to
    // be put back here.
    try
    {
        Start();
    }
    catch (...)
    {
        Close();
        throw;
    }
}

// The game has to end while the program is still open, so End comes before Close.
Driver::~Driver()
{
    End();
    Close();
}

void Driver::Start()
{
    // End closes the stores only for a folder that was given, so only then are they opened again
    // here. Those of a scratch profile stay open over a restart.
    if (!m_options.data.empty())
        OpenStores(m_options.data);
    PlayerCar::isDrivenByAI = m_options.autopilot;
    if (m_options.stage)
        return StartRaceFromOptions(m_program);
    {
        // Lives only in this block, so that the clocks move by themselves just while StartGame
        // runs. Afterwards Step moves them, and a second mover would add its time to each frame.
        TaskOwner contentUpdate;
        MoveClocks(contentUpdate, &clocks);
        StartGame(m_program);
    }
    if (!m_options.interruptions)
        SwitchOffInterruptions();
    // The flag is used up at the first start, so a restart keeps the language that the profile has
    // by then; StartAnew sets it again.
    if (std::exchange(m_isNewProfile, false))
        LocDB::Instance().SetLang(m_options.language);
    // Once either panel is open the game waits for the player and not for the server, and that
    // counts as having arrived.
    const auto isWaitingForServer = []
    {
        return IsOpen("LoadSyncState") && !IsOpen("UISyncSelectProgressModalPanel") && !IsOpen("UIModalWindowContext");
    };
    if (!RunUntil([&] { return ContextOwner::ofState() && !LoadingScreen::isShown() && !isWaitingForServer(); }, 60))
        throw std::runtime_error("The game does not get to its first screen: " + Whereabouts());
    Run(0.1f);
}

// Also used between two starts. The gamepad is unplugged so that Pad plugs it in anew in the next
// game, and the request to quit is withdrawn last, or it would still stand when Start is called.
void Driver::End()
{
    PlugGamepad(false);
    RequestQuit();
    m_options.stage ? EndRaceFromOptions(m_program) : EndGame(m_program);
    network.StopTasks();
    if (!m_options.data.empty())
        CloseStores();
    ForgetQuit();
}

void Driver::Close()
{
    CloseProgram();
    TellErrorsOfOtherThreads();                        // the server may have failed at the very end
    AnyComponentSingleton::isQuitting = false;         // this and the rest leave all as it was, for whoever comes next
    BeginInputFrame();
    PlayerCar::isDrivenByAI = false;
    SetFramesDrawn(true);
    SetLoop({}, {});
    Time::UseClocks(nullptr);
    SetFolders(m_foldersBefore);
    // Takes the error instead of letting remove_all throw, since Close also runs in the destructor
    // and while another exception is being handled. The scratch folder's name is empty when the
    // profile has its own folder, which is therefore left alone.
    std::error_code error;
    if (!m_scratch.empty())
        std::filesystem::remove_all(m_scratch, error);
}

// Replaces the list, so there is one server or, for an empty address, none. Plain HTTP is allowed
// just for an address that ReadHomeAddress can read.
void Driver::SetServer(const std::string& address)
{
    m_program.servers.clear();
    if (!address.empty())
        m_program.servers = {address};
    if (const std::optional<HomeAddress> home = ReadHomeAddress(address))
        AllowPlainHttp(*home);
}

// The time passes and whileAway runs between the two games. With a folder of its own the profile's
// stores are closed then, so whileAway may work on its files.
void Driver::Restart(double secondsAway, const std::function<void()>& whileAway)
{
    End();
    clocks.Advance(secondsAway);
    if (whileAway)
        whileAway();
    Start();
}

void Driver::StartAnew()
{
    if (!m_options.data.empty())
        throw std::logic_error("A profile in a folder is never wiped");
    End();
    // End has left these stores open, as the profile is a scratch one; they must be closed before
    // their files are removed. The folder is made again under the same path, so SetFolders need
    // not be called again.
    CloseStores();
    WaitForJobs();                                     // one may still keep a car's picture there
    std::filesystem::remove_all(m_scratch);
    std::filesystem::create_directory(m_scratch);
    m_isNewProfile = true;
    Start();
}

// Time

void Driver::Step()
{
    // Before the frame, so that the frame already sees the new time.
    clocks.Advance(Time::FixedStep);
    RunFrame();
    ProfileStore().WaitForDisk();                      // it knows nothing of these clocks, and an upload waits for it
    SettingsStore().WaitForDisk();
    if (m_options.afterFrame)
        m_options.afterFrame();
}

// Rounds to the nearest number of frames. Were a step 0.02 seconds, 0.1 would give 5 frames even
// if the division came out as 4.9999; less than half a step gives none.
void Driver::Run(float seconds)
{
    for (int i = 0; i < int(seconds / Time::FixedStep + 0.5f); ++i)
        Step();
}

// The game sees this time pass in a single leap, whereas Run plays every step of it. The two
// frames let it react.
void Driver::Later(double seconds)
{
    clocks.Advance(seconds);
    Run(2 * Time::FixedStep);
}

// Asks before each step, so what is already there costs no frame. It asks once more at the end,
// and isThere must therefore bear being called twice in the same frame.
bool Driver::RunUntil(const std::function<bool()>& isThere, float mostSeconds)
{
    for (int i = 0; i < int(mostSeconds / Time::FixedStep + 0.5f) && !isThere(); ++i)
        Step();
    return isThere();
}

void Driver::ChooseStage(MenuDevice device)
{
    if (!IsOpen("StoryState"))
        Press("story", device);
    Run(0.1f);
    // The press itself happens inside this condition, and only if the map is open and something
    // has the focus.
    if (!IsOpen("UICampaignMapContext") || !Focus::Get() || !TryPress(*Focus::Get(), device).empty())
        throw std::runtime_error("The focus is on no stage in " + Whereabouts());
}

// Returns when the interface is free again or after 3 seconds, without checking which. The race
// may not be on yet; DriveToEnd waits for it.
void Driver::StartStage(MenuDevice device)
{
    ChooseStage(device);
    Press("start", device);
    RunUntil([] { return !InterfaceLock::IsLocked(); }, 3);            // the engine revs
}

void Driver::DriveToEnd(MenuDevice device)
{
    if (!RunUntil<RacePlayState>(30))
        throw std::runtime_error("No race is on: " + Whereabouts());
    // Kept so that the setting can be put back below, before the throw, whether or not the race
    // has ended.
    const bool before = std::exchange(PlayerCar::isDrivenByAI, true);
    PlayerCar& car = *RaceGameCtx::SafeGetPlayerCar();
    GetOrAddComponent<StandInDriver>(car.object());    // a race that began with the player at the wheel has none
    if (UIInputControl* hands = DependencyInjector::Resolve<UIInputControl>())
        hands->object().SetActive(false);              // or both would steer
    CarUtils::SetControlAsPlayer(*car.baseCar);
    // The state after the finish still belongs to the race, so both states must be over and the
    // guide must have nothing left to follow. The limit is 900 seconds of game time.
    const bool ended = RunUntil([&] { return !FollowGuide(device) && !States::IsCurrent<RacePlayState, RaceEndState>(); }, 900);
    PlayerCar::isDrivenByAI = before;
    if (!ended)
        throw std::runtime_error("The race does not end: " + Whereabouts());
}

// Hands

void Driver::AwaitControl(std::string_view widget)
{
    // Gives up quietly after the patience has run out; Press then learns the reason from TryPress.
    RunUntil([&] { return CanBePressed(widget); }, patience);
}

void Driver::Press(std::string_view widget, MenuDevice device)
{
    AwaitControl(widget);
    if (const std::string obstacle = TryPress(widget, device); !obstacle.empty())
        throw std::runtime_error(fmt::format("'{}' {} in {}", widget, obstacle, Whereabouts()));
}

// An empty result means success. Otherwise it is a phrase that goes on from the widget's name, so
// that Press can say "'start' is not there in ...".
std::string Driver::TryPress(std::string_view widget, MenuDevice device)
{
    SceneObject* found = ChooseWidget(widget);
    return found ? TryPress(*found, device) : "is not there";
}

std::string Driver::TryPress(SceneObject& widget, MenuDevice device)
{
    // Scrolling and walking run frames in which the widget may be destroyed. This reference then
    // becomes empty, while the plain one would dangle.
    const Ref<SceneObject> stays = widget;
    const std::string obstacle = ObstacleTo(widget);
    if (obstacle == "is greyed" && device == MenuDevice::Mouse && !IsScrolledAway(widget))
        ClickOn(stays);                                // a person may try, and be told why not
    if (!obstacle.empty())
        return obstacle;
    if (device != MenuDevice::Mouse)
    {
        if (!WalkTo(widget, device))
            return "is out of reach of the focus";
        device == MenuDevice::Keys ? Type("enter") : Pad("buttonSouth");
        return {};
    }
    ScrollTo(widget);
    // The order matters: stays is tested first, because the other two calls use the widget itself.
    if (!stays || IsScrolledAway(widget) || CoverOf(widget))
        return "cannot be scrolled to";
    ClickOn(stays);
    return {};
}

void Driver::ClickOn(const Ref<SceneObject>& widget)
{
    LookAt(widget.get());                              // first: while a screen is new, its parts still find their places
    // Tested and measured only after the wait, since the widget may have moved or gone in the
    // meantime.
    if (widget)
        Click(PixelsOf(*widget).Center());
}

// Turns the wheel one notch at a time and looks again after 0.3 seconds, so 500 turns take at most
// about 150 seconds of game time. Whether it has worked is for the caller to check.
void Driver::ScrollTo(SceneObject& widget)
{
    const Ref<SceneObject> stays = widget;
    for (int turns = 0; turns < 500 && stays && IsScrolledAway(widget); ++turns)
    {
        const ScrollView& list = *widget.GetInParents<ScrollView>();
        const Vector2 middle = PixelsOf(list.object()).Center(), way = PixelsOf(widget).Center() - middle;
        // The pointer goes to the middle of the list first, so that the wheel turns this list and
        // not one elsewhere.
        FeedInput({InputEvent::Kind::FingerMove, 0, {}, middle});
        // In a vertical list a widget with a greater y than the middle gets +1, in a horizontal
        // one a widget with a smaller x; otherwise it is -1.
        FeedInput({InputEvent::Kind::Scroll, MouseId, {}, {0, (list.vertical ? way.y > 0 : way.x < 0) ? 1 : -1}});
        Run(0.3f);
    }
}

// Plans the way anew after each key, since the focus may not land where Focus::Neighbour said. An
// arrow that did not move it is remembered in failed, and the next search goes round it.
bool Driver::WalkTo(SceneObject& widget, MenuDevice device)
{
    const Ref<Selectable> goal = widget.GetInChildren<Selectable>();
    std::set<FocusStep> failed;
    for (int lost = 0, steps = 0; goal && Focus::Get() != &goal->object() && lost < 3 && steps < 500; ++steps)
    {
        RunUntil([] { return !InterfaceLock::IsLocked() && !Focus::IsAwaitingRest(); }, patience); // a part that arrives locks it for a moment
        const Selectable* here = Focus::Get() ? Focus::Get()->Get<Selectable>() : nullptr;
        const MenuArrow* arrow = here ? FirstArrow(*here, *goal, failed) : menuArrows;
        // A round without a focus or without a way counts as lost, and the count is not set back:
        // after the third the walk gives up, long before the 500 steps.
        lost += !here || !arrow;
        const bool showsFocus = Focus::LastDevice() != MenuDevice::Mouse;      // else the first key may only show it
        if (!arrow)
            device == MenuDevice::Keys ? Type("tab") : Pad("select");
        else
            device == MenuDevice::Keys ? Type(arrow->key) : Pad(arrow->button);
        // Without a visible focus beforehand, a key that moves nothing proves nothing about the
        // arrow, so it is not held against it.
        if (arrow && showsFocus && Focus::Get() && Focus::Get()->Get<Selectable>() == here)
            failed.emplace(here, arrow);
    }
    return goal && Focus::Get() == &goal->object();
}

// Without a widget or a control around it the condition holds at once and no frame runs. The same
// goes when isHasty is set. After 2 seconds it goes on anyway.
void Driver::LookAt(const SceneObject* widget)
{
    const Ref<Selectable> control = widget ? widget->GetInParents<Selectable>() : nullptr;
    RunUntil([&] { return isHasty || !control || control->IsReady(); }, 2);
}

void Driver::LookAtFocus()
{
    LookAt(Focus::Get());
    RunUntil([this] { return isHasty || !Focus::IsAwaitingRest(); }, patience);
}

void Driver::Click(Vector2 pixels)
{
    const Graphic* graphic = GraphicAt(pixels);
    LookAt(graphic ? &graphic->object() : nullptr);
    // Down and up each get a frame of their own, and the mouse button changes in the same frame as
    // the finger, so that both kinds of listener see one click.
    for (const auto kind : {InputEvent::Kind::FingerDown, InputEvent::Kind::FingerUp})
    {
        FeedInput({InputEvent::Kind::Key, MouseId, "leftButton", {kind == InputEvent::Kind::FingerDown, 0}});
        FeedInput({kind, 0, {}, pixels});
        Step();
    }
}

void Driver::Hit(int device, std::string_view control)
{
    for (const float down : {1.0f, 0.0f})
    {
        FeedInput({InputEvent::Kind::Key, device, std::string(control), {down, 0}});
        Step();
    }
}

// Only these two keys press what has the focus, so only they wait until it is ready and at rest.
// The others go out at once.
void Driver::Type(std::string_view key)
{
    if (key == "enter" || key == "space")
        LookAtFocus();
    Hit(KeyboardId, key);
}

void Driver::Pad(std::string_view button)
{
    // Plugged in at its first use, with a moment for the game to take notice before the button
    // comes.
    if (!m_hasGamepad)
    {
        PlugGamepad(true);
        Run(0.1f);
    }
    if (button == "buttonSouth")
        LookAtFocus();
    Hit(driversGamepad, button);
}

// The whole text goes in as one event, without any keys being pressed.
void Driver::Write(std::string_view text)
{
    FeedInput({InputEvent::Kind::Text, KeyboardId, std::string(text)});
    Run(2 * Time::FixedStep);
}

void Driver::PlugGamepad(bool in)
{
    // Sends an event only if something changes, so End may unplug a pad that was never there.
    if (std::exchange(m_hasGamepad, in) != in)
        FeedInput({.kind = in ? InputEvent::Kind::DeviceAdded : InputEvent::Kind::DeviceRemoved, .device = driversGamepad,
                   .control = "Gamepad", .model = "Xbox"});
}

// Eyes

SceneObject* Driver::Shown(std::string_view widget)
{
    // Takes the first of that name, whether or not it can be pressed; ChooseWidget prefers one
    // that is free.
    const std::vector<SceneObject*> found = FindWidgets(widget);
    return found.empty() ? nullptr : found.front();
}

// A missing widget and one without words both give an empty string; Shown tells them apart.
std::string Driver::Words(std::string_view widget)
{
    const SceneObject* found = Shown(widget);
    return found ? WordsOn(*found) : "";
}

bool Driver::IsOpen(std::string_view screenOrState)
{
    // Compares the name of the object's real type, so the name of a base class does not match. The
    // null test comes first because typeid throws on a null pointer.
    const auto isIt = [&](const Component* component) { return component && ShortNameOf(typeid(*component)) == screenOrState; };
    return isIt(States::current) || std::ranges::any_of(OpenScreens(), isIt);
}

// Taking a picture moves the game on: by three steps during a race, otherwise by one.
Picture Driver::Look()
{
    if (GetGraphicsBackend() == GraphicsBackend::None)
        throw std::logic_error("This driver draws nothing: give it a display with pictures");
    if (CarStudio* studio = DependencyInjector::Resolve<CarStudio>())
        studio->DrawAllWaiting();                      // the seconds that it has had took no real time
    SetFramesDrawn(true);
    for (int frames = States::IsCurrent<RacePlayState>() ? 3 : 1; frames > 0; --frames)
        Step();                                        // the first switches on the road that the mirror shows in the third
    // Goes back to what the display needs, after the last frame is drawn and before it is read.
    // The comparison depends on the order in which Display lists its values.
    SetFramesDrawn(m_options.display >= Display::EveryFrame);
    return ReadScreen();
}

void Driver::SavePicture(const std::filesystem::path& file)
{
    if (!WriteOutput(file, EncodePng(Look())))
        throw std::runtime_error(fmt::format("Cannot write the picture {}: is its folder writable?", file.string()));
}
