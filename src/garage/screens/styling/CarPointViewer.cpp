/*
 * Places a button over the garage car for each slot that has a choice, and turns the garage camera
 * to a slot on request. Link collects the points of the current car, CreateButtons fits the pool
 * of buttons to them, and LateUpdate then moves, scales and fades the buttons from where the car
 * and the camera stand. A click just raises SelectTypeEvent with the slot, and the listener
 * decides what follows. SetChosen and TurnCameraTo work on the points of the last Link.
 */
#include "garage/screens/styling/CarPointViewer.h"
#include "carmodel/CarKits.h"
#include "carmodel/CarShape.h"
#include "core/Layers.h"
#include "data/records/CarRecords.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/device/Window.h"
#include "engine/physics/Physics.h"
#include "engine/render/Camera.h"
#include "engine/ui/controls/Button.h"
#include "garage/Garage.h"
#include "garage/workshop/CameraRotation.h"

DESCRIBE(CarPointViewer, STORED_AS("CarPointViewer"));
TEMPLATE_COMPONENT(CarPointViewer);

// Null when there is no main camera, so both callers test the result.
static CameraRotation* GarageOrbit()
{
    return Camera::Main() ? Camera::Main()->Get<CameraRotation>() : nullptr;
}

// Metres of car between the eye and the point.
static float DepthInCar(Vector3 eye, Vector3 point)
{
    // The ray ends at the point and stops at the first car surface, so the rest of the way is the
    // depth: a point 5 m off with a hit at 4.7 m gives 0.3. No hit gives 0, which counts as plain
    // view.
    const float distance = Length(point - eye);
    const RayHit hit = CastRay({eye, (point - eye) / distance, distance, MaskOf(LayerCars)});
    return hit.collider ? distance - hit.distance : 0;
}

void UICustomizationPointTemplate::SetShown(bool shown)
{
    m_isShown = Get<CanvasGroup>()->blocksTouches = shown;
}

void UICustomizationPointTemplate::Update()
{
    constexpr float fadeTime = 0.2f;                   // seconds
    float& alpha = Get<CanvasGroup>()->alpha;
    // The step is the frame's share of the fade: 0.02 s of 0.2 s moves alpha by 0.1. The clamp
    // lets this run each frame and come to rest at 0 or 1.
    alpha = std::clamp(alpha + (m_isShown ? 1 : -1) * Time::Delta() / fadeTime, 0.0f, 1.0f);
}

void CarPointViewer::Link(const std::vector<BodyPartType>& emptyTypes)
{
    const PlayerCarMetaVask* car = CarSelection::Get().GetCurrentCarMeta();
    const std::shared_ptr<const CarShape> shape = car ? LoadCarShape(car->prefabName) : nullptr;
    // Without a shape there is no m_carPoints, and without that no points. LateUpdate relies on
    // it, as it reads m_carPoints inside its loop without a test.
    m_carPoints = shape ? CarPartPoints::GetCarPoints(car->prefabName) : nullptr;
    m_points = m_carPoints ? m_carPoints->GetValidPoints(emptyTypes) : std::vector<CustomizationPoint>();
    // LateUpdate and the header count on each point having a position, so one that brings none
    // gets it from the car's shape.
    for (CustomizationPoint& point : m_points)
        if (!point.position)
            point.position = PartPointOf(*shape, point.partType);
    CreateButtons();
}

void CarPointViewer::CreateButtons()
{
    // The pool only grows: going from 6 points to 8 makes two more buttons, and going from 8 to 5
    // hides the last three below. The click looks up its slot by index when it happens, so a
    // button kept from another car raises the slot that now has its place.
    for (size_t i = m_buttons.size(); i < m_points.size(); ++i)
    {
        SceneObject& made = Instantiate(*m_buttonTemplate, &object());
        made.Get<Button>()->clicked.Add([this, i] { SelectTypeEvent.Raise(m_points[i].partType); });
        m_buttons.emplace_back(made.Add<UICustomizationPointTemplate>());
    }
    for (size_t i = 0; i < m_buttons.size(); ++i)
    {
        m_buttons[i]->object().SetActive(i < m_points.size());
        if (i < m_points.size())
            m_buttons[i]->object().name = "point-" + ToString(m_points[i].partType);
    }
}

void CarPointViewer::SetChosen(std::optional<BodyPartType> type)
{
    for (size_t i = 0; i < m_points.size(); ++i)
        m_buttons[i]->SetOn(m_points[i].partType == type);
}

void CarPointViewer::TurnCameraTo(BodyPartType type)
{
    constexpr float journey = 0.4f;                    // seconds
    const auto point = std::ranges::find(m_points, type, &CustomizationPoint::partType);
    const PlayerCar* car = CarSelection::Get().visibleCar.get();
    CameraRotation* orbit = GarageOrbit();
    if (point == m_points.end() || !car || !orbit)
        return;
    // The view's angle is measured from the car's nose, so the car's heading is added: a nose at
    // 90 degrees and a view of 30 give 120.
    const Vector3 nose = car->transform().rotation() * Forward;
    const float wanted = std::atan2(nose.x, nose.z) * RadToDeg + point->view.x;
    const float now = std::remainder(orbit->GetCurrentDirectionAndElevation().direction, 360.0f);
    // The inner remainder picks the shorter way round: from 170 to -170 the difference of -340
    // becomes 20, so the target is 190.
    orbit->RotateToPosition({now + std::remainder(wanted - now, 360.0f), point->view.y}, journey);
}

void CarPointViewer::OnDisable()
{
    if (CameraRotation* orbit = GarageOrbit())
        orbit->SetState(CameraRotation::State::Idle);
}

void CarPointViewer::LateUpdate()
{
    const PlayerCar* car = CarSelection::Get().visibleCar.get();
    const Camera* camera = Camera::Main();
    for (size_t i = 0; i < m_points.size(); ++i)
    {
        UICustomizationPointTemplate& button = *m_buttons[i];
        if (!car || !camera)
        {
            button.SetShown(false);
            continue;
        }
        const Vector3 eye = camera->transform().position();
        Vector3 local = *m_points[i].position;
        // With a local x of 0.8 and the eye at x of -3, the point moves to -0.8.
        local.x = std::copysign(local.x, car->transform().PointFromWorld(eye).x);       // of two mirrors, the nearer
        const Vector3 point = car->transform().PointToWorld(local);
        const Vector2 pixels = Vector2(camera->WorldToViewport(point)) * Vector2(WindowSize());
        // A point may lie a little inside the body, so some car before it is allowed, up to
        // viewDistance; beyond that the button fades.
        button.SetShown(DepthInCar(eye, point) <= m_carPoints->viewDistance);
        button.transform().SetPosition(object().GetInParents<Canvas>()->FromPixels(pixels));
        button.transform().SetLocalScale(Vector3(m_carPoints->MarkerScaleAt(Length(point - eye))));
    }
}
