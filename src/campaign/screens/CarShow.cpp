/*
 * Places one car beside a road and lets a camera swing slowly in front of it. Init must succeed
 * first: it lays the track and fixes the place, direction and camera that Show and LateUpdate use.
 * Show replaces the car, and LateUpdate works out the camera's pose afresh from the clock.
 */
#include "campaign/screens/CarShow.h"
#include "carmodel/CarLook.h"
#include "carmodel/CarResourceProvider.h"
#include "carmodel/CarShape.h"
#include "data/records/CarRecords.h"
#include "data/records/StageRecords.h"
#include "driving/CarUtils.h"
#include "engine/Time.h"
#include "engine/render/Camera.h"
#include "engine/render/MeshRenderer.h"
#include "track/road/CurveTrack.h"

bool CarShow::Init()
{
    constexpr int stageId = 500001;                    // whose road it stands on
    constexpr float along = 60;                        // metres from the road's start
    const StageMetaVask* stage = BaseModel::GetById<StageMetaVask>(stageId);
    Track* track = Track::instance();
    if (!stage || !track || !track->Init(*stage, {}))
        return false;
    SetCurrentTrack(track);
    const TrackItem& item = *BaseTrackExtensions::GetNearestTrackItem(*track, along);
    TrackSpline::SampleCache cache;
    // The item expects a distance from its own start: if it begins at 50, the 60 along the road
    // becomes 10.
    const RoadFrame road = item.GetBasisVectors(along - item.distanceFromStart, cache);
    m_place = road.origin + road.right * 4.0f;
    m_direction = LookRotation(road.front, road.normal);
    m_camera = NewObject("camera", &object());
    m_camera->Add<Camera>().farPlane = 1200;
    return true;
}

void CarShow::Show(const PlayerCarMetaVask& car)
{
    // The old car goes before the new shape is loaded, so if that fails the place stays empty.
    if (m_car)
        DestroyNow(*m_car);
    const std::shared_ptr<const CarShape> shape = LoadCarShape(car.prefabName);
    if (!shape)
        return;
    m_car = NewObject(car.name, &object());
    AddCarLook(*m_car, car.prefabName, *shape);
    CarResourceProvider::PreparePlayerCars();
    if (const CarColorMetaVask* paint = BaseModel::GetById<CarColorMetaVask>(CarUtils::GetColorIdForSavedCar(car.id())))
        CarUtils::SetBodyColor(*m_car, paint->color);
    m_car->transform().SetPose(m_place, m_direction);
}

void CarShow::LateUpdate()
{
    // The camera is created at the end of Init, so a missing one means that there is no place to
    // look at yet.
    if (!m_camera)
        return;
    constexpr float distance = 6.8f, height = 1.5f, swing = 14;    // metres, metres, degrees
    // Swings between 134 and 162 degrees, and one full swing takes about 52 seconds. Unscaled time
    // keeps it going while the game's time is paused.
    const float yaw = 148 + swing * std::sin(float(Time::UnscaledNow()) * 0.12f);
    const Quaternion view = m_direction * Euler(0, yaw, 0);
    const Vector3 eye = m_place + view * Vector3(0, height, -distance);
    // Aiming to the left of the car and low moves it to the right and up in the picture.
    const Vector3 middle = m_place + Up * 0.15f - view * Right * 1.7f;             // panels cover the left and the foot
    m_camera->transform().SetPose(eye, LookRotation(middle - eye));
}
