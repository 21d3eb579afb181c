/*
 * Gives a developer buttons, sliders and a map to use over a running race. The button handlers
 * reach their car through two helpers, CarOfPlayer for the player's own and ForFilmedCar for the
 * one the camera follows, and do nothing when there is none. The upside-down panel listens for an
 * event to fill its progress bar, and can itself throw the car over. For the map, the preview
 * context pauses the game, builds a TrackMinimapBuilder from the race's track and hands it to
 * StageMapView, which turns it into points and paints them whenever it is drawn.
 */
#include "devtools/RaceDebugScreens.h"
#include "core/Service.h"
#include "data/records/StageRecords.h"
#include "devtools/DebugDraw.h"
#include "devtools/DebugRender.h"
#include "driving/CarResetToTrack.h"
#include "driving/CarUtils.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/RacerCar.h"
#include "driving/ai/RezoAICarAgent.h"
#include "engine/Random.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/physics/Physics.h"
#include "flow/ContextOwner.h"
#include "flow/GameManager.h"
#include "foundation/TransformUtils.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"
#include "race/RaceScores.h"
#include "raceui/SampleRace.h"
#include "render/CameraSwitch.h"
#include "rezoai/RezoAI.h"
#include "track/Track.h"

HANDLERS(UIRaceDebugPanelContext, HANDLER(OnSwitchTopButtonsPanel), HANDLER(OnSwitchCCTMenu), HANDLER(SpentNitro), HANDLER(OnResetToTrack),
         HANDLER(OnToggleAI), HANDLER(OnResetAI), HANDLER(OnToggleAIDisplay), HANDLER(OnToggleTrafficDisplay), HANDLER(OnDollyZoom),
         HANDLER(OnSetTrafficPhysicsMode), HANDLER(OnSetSimplePhysicsMode), HANDLER(OnSetAdvancedPhysicsMode), HANDLER(OnCameraShake),
         HANDLER(Render_Normal), HANDLER(Render_RoadCollision));
HANDLERS(DebugUpsideDownPanel, HANDLER(OnUpsideDownCarForward), HANDLER(OnUpsideDownCarSide), HANDLER(OnCarRotateForward));
DESCRIBE(DebugUpsideDownPanel, BASE(Component));
TEMPLATE_COMPONENT(DebugUpsideDownPanel);
DESCRIBE(StageMapView, FIELD(padding), FIELD(lineHalfThickness));
TEMPLATE_COMPONENT(StageMapView);

static BaseCar* CarOfPlayer()                          // null outside a race
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    return player ? &*player->baseCar : nullptr;
}

// The camera's target need not be the player's car, so the physics buttons can change whichever
// car is in view. The action is a plain function pointer, which lets the CarUtils functions be
// passed as they are.
static void ForFilmedCar(void (*act)(BaseCar&))
{
    if (CameraSwitch::instance && CameraSwitch::instance->target())
        act(*CameraSwitch::instance->target());
}

static void ShowColliders(DebugRender::ColViewLayer layer)
{
    // The renderer exists only where the developer's tools were added, so the buttons must do
    // without it elsewhere.
    if (DebugRender::Instance)
        DebugRender::Instance->SetVisibleColliders(layer);
}

// The panel

void UIRaceDebugPanelContext::OnActivate()
{
    // The widgets take over the current values quietly, before anyone listens, so that opening the
    // panel does not write the settings or the time scale back.
    m_customScalingToggle->SetOnQuietly(UserSettings::userCustomBoxScaling);
    m_customScalingSlider->SetValueQuietly(UserSettings::customBoxScalingValue);
    m_timeScaleSlider->SetValueQuietly(Time::GetTimeScale());
    // The subscriptions are collected in m_listeners, which OnDeactivate clears. Opening the panel
    // again therefore does not leave two listeners on one widget.
    m_listeners += m_customScalingToggle->changed.Subscribe([](bool isOn) { UserSettings::userCustomBoxScaling = isOn; });
    m_listeners += m_customScalingSlider->changed.Subscribe([](float value) { UserSettings::customBoxScalingValue = value; });
    m_listeners += m_timeScaleSlider->changed.Subscribe([](float value) { Time::SetTimeScale(value); });
    m_topButtonsParent->SetActive(true);
}

// The setting is followed every frame, so switching it in the debug menu shows or hides an open
// panel at once. Preload calls this too, which makes the visibility right before the panel first
// appears.
void UIRaceDebugPanelContext::Update()
{
    m_commonParent->SetActive(UserSettings::showDebugInfo);
    if (UserSettings::showDebugInfo)
        m_scoreBreakdown->SetText(DynamicModelManager::Get<RaceScores>() ? "RaceScores" : "");
}

void UIRaceDebugPanelContext::OnSwitchCCTMenu()
{
    m_customizationTool->SetActive(!m_customizationTool->activeSelf());
    // While the customization tool is open the AI drives the car. The agent is set from the tool's
    // new state, not toggled, so closing the tool also ends an AI that OnToggleAI had switched on.
    if (BaseCar* car = CarOfPlayer())
        car->aiAgent->SetEnabled(m_customizationTool->activeSelf());
}

void UIRaceDebugPanelContext::SpentNitro()
{
    if (BaseCar* car = CarOfPlayer())
        car->cachedRacerCar->nitro->SetActivated(true);
}

void UIRaceDebugPanelContext::OnResetToTrack()
{
    if (BaseCar* car = CarOfPlayer())
        car->Get<CarResetToTrack>()->DoReset();
}

void UIRaceDebugPanelContext::OnToggleAI()
{
    if (BaseCar* car = CarOfPlayer())
        car->aiAgent->SetEnabled(!car->aiAgent->enabled());
}

// This resets the AI as a whole and needs no car, unlike the handlers around it.
void UIRaceDebugPanelContext::OnResetAI() { RezoAI_Reset(); }
void UIRaceDebugPanelContext::OnSetTrafficPhysicsMode() { ForFilmedCar(CarUtils::SetTrafficPhysicsMode); }
void UIRaceDebugPanelContext::OnSetSimplePhysicsMode() { ForFilmedCar(CarUtils::SetSimplePhysicsMode); }
void UIRaceDebugPanelContext::OnSetAdvancedPhysicsMode() { ForFilmedCar(CarUtils::SetAdvancedPhysicsMode); }
void UIRaceDebugPanelContext::OnCameraShake() { GlobalEventSystem<CameraShakeCauseHappenedEvent>::Raise({0}); }
void UIRaceDebugPanelContext::Render_Normal() { ShowColliders(DebugRender::None); }
void UIRaceDebugPanelContext::Render_RoadCollision() { ShowColliders(DebugRender::Road); }

// On the roof

void DebugUpsideDownPanel::OnEnable()
{
    // The subscription lasts only while the panel is enabled, as OnDisable drops it. The zero that
    // follows hides the bar until the first event reports some progress.
    m_upsideDown = GlobalEventSystem<PlayerCarUpsideDownEvent>::Subscribe([this](auto& event) { SetProgress(event.resetProgress); });
    SetProgress(0);
}

void DebugUpsideDownPanel::SetProgress(float progress)
{
    m_progressContainer->SetActive(progress > 0);
    m_progressImage->SetFillAmount(progress);
}

// Adds a random turn to the car's present angles: the axis picks pitch or roll, and the heading is
// kept as it was. A level car overturned about z by 120 degrees ends up with a roll of 120 or
// -120.
void DebugUpsideDownPanel::Overturn(Vector3 axis)
{
    BaseCar* car = CarOfPlayer();
    if (!car)
        return;
    const float degrees = float(Random::RangeInt(80, 180));
    // An even chance decides the direction.
    const Vector3 angles = EulerAngles(car->transform().rotation()) + axis * (Random::RangeFloat(0, 1) < 0.5f ? degrees : -degrees);
    // The car is raised by 1 m along with the turn, so that its roof or side has room above the
    // road.
    car->transform().SetPose(car->transform().position() + Vector3(0, 1, 0), Euler(angles.x, angles.y, angles.z));
}

void DebugUpsideDownPanel::OnCarRotateForward()
{
    // Unlike Overturn, this leaves the pose alone and adds to the spin the car already has, so the
    // turning itself is left to the physics.
    if (BaseCar* car = CarOfPlayer())
        car->cachedRigidbody->SetAngularVelocity(car->cachedRigidbody->angularVelocity() + Vector3(5000, 0, 0));
}

// The map

static Vector2 OnMap(Vector3 point)
{
    // Seen from above, the world's x and z become the map's x and y. The height is dropped here
    // and comes back only as a colour.
    return {point.x, point.z};
}

// The length is half the width of what is drawn, because callers go this far to both sides of the
// middle.
static Vector2 AcrossOnMap(Vector3 from, Vector3 to, float length)
{
    return OnMap(LinearTransformUtils::PerpVectorXZ(from, to, length));
}

// An empty map is allowed and clears the view, since Draw then paints nothing.
void StageMapView::Show(std::optional<TrackMinimapBuilder> map)
{
    m_minimapBuilder = std::move(map);
    Changed();
}

void StageMapView::Draw(Painter& painter)
{
    if (!m_minimapBuilder)
        return;
    // The points are fitted to the present rectangle at every drawing, so the map follows a change
    // of size.
    const std::vector<Vector3> points = m_minimapBuilder->Build(rectTransform().rect(), padding);
    // The order sets what lies on top: the road covers the middle of both lines, and only their
    // ends stick out beside it.
    RenderStartAndFinishLines(painter, points);
    RenderMinimapRoad(painter, points);
    RenderLegend(painter);
}

void StageMapView::RenderStartAndFinishLines(Painter& painter, const std::vector<Vector3>& points) const
{
    const int start = m_minimapBuilder->startPointIndex, finish = m_minimapBuilder->finishPointIndex, count = int(points.size());
    // The start needs a point after it and the finish one before it. With 10 points the start may
    // be 0 to 8 and the finish 1 to 9; anything else, an empty list included, draws neither line.
    if (start < 0 || start + 1 >= count || finish < 1 || finish >= count)
        return;
    const auto line = [&](int at, int segment, Color color)
    {
        // The line reaches 20 units further out than the road on each side, which is 26 with the
        // default half thickness of 6.
        const Vector2 across = AcrossOnMap(points[size_t(segment)], points[size_t(segment) + 1], lineHalfThickness + 20);
        // Turning the cross vector by 90 degrees gives the direction along the road. At 0.06 of
        // its length, 26 units yield 1.56 to each side, a line about 3 units thick.
        const Vector2 middle = OnMap(points[size_t(at)]), thick = Vector2(-across.y, across.x) * 0.06f;
        PaintQuad(painter, {middle + across - thick, middle + across + thick, middle - across + thick, middle - across - thick}, color, color);
    };
    line(start, start, {1, 1, 1, 1});
    // The finish may be the last point, with no segment after it, so its direction comes from the
    // segment before.
    line(finish, finish - 1, {0, 1, 0, 1});
}

void StageMapView::RenderMinimapRoad(Painter& painter, const std::vector<Vector3>& points) const
{
    // Each step paints the stretch between two neighbouring points, so a list with fewer than two
    // paints nothing.
    for (size_t i = 1; i < points.size(); ++i)
    {
        const Vector2 from = OnMap(points[i - 1]), to = OnMap(points[i]), across = AcrossOnMap(points[i - 1], points[i], lineHalfThickness);
        // The first two corners lie at the earlier point and the last two at the later one, in the
        // same order as the two colours. Neighbouring stretches share the colour at their common
        // point.
        PaintQuad(painter, {from - across, from + across, to + across, to - across}, m_minimapBuilder->HeightColor(points[i - 1].y),
                  m_minimapBuilder->HeightColor(points[i].y));
    }
}

void StageMapView::RenderLegend(Painter& painter) const
{
    // The legend is placed from the corner with the smallest coordinates, whatever the pivot of
    // the view.
    const Vector2 corner = rectTransform().rect().Center() - rectTransform().size() / 2.0f;
    const auto box = [&](Vector2 from, Vector2 to, Color color)
    {
        PaintQuad(painter, {corner + from, corner + Vector2(to.x, from.y), corner + to, corner + Vector2(from.x, to.y)}, color, color);
    };
    box({5, 5}, {35, 215}, {1, 1, 1, 0.25f});
    // A hundred strips, each 2 units high, fill the frame from 10 to 210, and their colours run
    // from -1 at the lowest height upwards. Strip 0 has the value -1, strip 50 lies at 110 and has
    // 0, and strip 99 has 0.98.
    for (float i = 0; i < 100; ++i)
        box({10, 10 + 2 * i}, {30, 12 + 2 * i}, m_minimapBuilder->HeightColor(2 * i / 100 - 1));
}

void UIStageMapPreviewContext::OnActivate()
{
    // The pause comes before the early return below, so the race also stands still when there is
    // no map to show.
    Service<GameManager>().SetGamePause(true, 0);
    // Whatever map an earlier visit left is cleared first, or it would stay on view after the
    // early return.
    m_viewport->Show({});
    const RaceGameCtx* race = RaceGameCtx::instance;
    if (!race || !race->track || !race->track->length())               // an endless road has no shape to show
        return;
    TrackMinimapBuilder map(*race->track, race->finishDistance);
    m_stageLengthInfo->SetText(fmt::format("{} / {:.0f}", race->finishDistance, map.trackLength));
    m_stagePath->SetText(race->stageMeta->levelResourcePath);
    m_minHeight->SetText(fmt::format("Lowest {:.1f} m", map.minHeight));
    m_maxHeight->SetText(fmt::format("Highest {:.1f} m", map.maxHeight));
    m_finishHeight->SetText(fmt::format("Finish {:.1f} m", map.finishHeight));
    m_avgHeight->SetText(fmt::format("Average {:.1f} ± {:.1f} m", map.avgHeight, map.heightVariance));
    // The view takes the builder over, so this has to come after all the texts that read from it.
    m_viewport->Show(std::move(map));
}

void UIStageMapPreviewContext::OnDeactivate()
{
    // The manager is looked up and tested here, so the screen can still close when there is none
    // left to unpause.
    if (GameManager* game = DependencyInjector::Resolve<GameManager>())
        game->SetGamePause(false);
}

SCREEN_SAMPLE_TASK(UIRaceDebugPanelContext, Race)
{
    // Without this setting the panel's Update would hide its widgets, and the sample would show
    // only the race.
    UserSettings::showDebugInfo = true;
    co_await DriveSampleRace(sample, StageType::Race, 1);
    sample.Screens().Push<UIRaceDebugPanelContext>();
}

SCREEN_SAMPLE_TASK(UIStageMapPreviewContext, Canyon)
{
    // The race must be under way before the screen is pushed, because OnActivate reads its track
    // and finish distance.
    co_await DriveSampleRace(sample, StageType::Duel);
    sample.Screens().Push<UIStageMapPreviewContext>();
}
