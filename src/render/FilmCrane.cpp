#include "render/FilmCrane.h"
#include "core/Layers.h"
#include "driving/PlayerCar.h"
#include "engine/cameratracks/CameraTrack.h"
#include "engine/physics/Physics.h"
#include "race/Race.h"
#include "render/CameraSwitch.h"
#include "render/RearCamera.h"
#include "track/road/TrackItem.h"

namespace
{
constexpr float clearance = 0.4f;                      // metres; more than the near plane needs

float Across(const PositionOnTrack& road, Vector3 place)
{
    return Dot(place - road.basisOrigin, road.basisRight);
}

// Rails, posts and trees stand beside the road, and on some a hedge between its directions.
RangeF RoomOf(const BaseCar& car)                      // metres across the road
{
    const TrackItem& piece = *car.positionOnTrack->trackItem;
    const auto edge = [](const Ref<TrackSpline>& border) { return border->GetLocalPoint(0).x; };
    const float place = Across(*car.positionOnTrack, car.transform().position()), end = piece.GetRoadWidth() / 2;
    if (piece.hasSoftMiddle && place > edge(piece.fwdLeftBorder))
        return {edge(piece.fwdLeftBorder), end};
    return {-end, piece.hasSoftMiddle && place < edge(piece.invRightBorder) ? edge(piece.invRightBorder) : end};
}

// Where the car itself is, there is room too.
Vector3 OverRoad(Vector3 eye, const BaseCar& car)
{
    const PositionOnTrack& road = *car.positionOnTrack;
    const RangeF room = RoomOf(car);
    const float carAcross = Across(road, car.transform().position());
    const float across = Across(road, eye), height = Dot(eye - road.basisOrigin, road.basisNormal);
    eye += road.basisRight * (std::clamp(across, std::min(room.min, carAcross), std::max(room.max, carAcross)) - across);
    return eye + road.basisNormal * std::max(clearance - height, 0.0f);
}

// Beside the road the ground may rise far above the plane of the road.
Vector3 OverGround(Vector3 eye)
{
    constexpr float highest = 10;                      // metres by which it may stand above the camera
    const RayHit ground = CastRay({eye + Up * highest, -Up, highest + clearance, MaskOf(LayerRoad)});
    return ground.collider ? ground.point + Up * clearance : eye;
}

// Metres to rise above a car. It begins early for one that comes fast, so the camera swings over it and never jumps.
float LiftOver(const BaseCar& other, Vector3 eye, Vector3 eyeVelocity)
{
    constexpr float warning = 0.6f;                    // seconds
    const Vector3 place = other.transform().PointFromWorld(eye) - other.bounds.center;
    const Vector3 outside = glm::max(glm::abs(place) - other.bounds.extents - clearance, Vector3());
    const Vector3 reach = 0.7f + glm::abs(other.transform().DirectionFromWorld(other.state.velocity - eyeVelocity)) * warning;
    const float nearness = SmoothStep(1, 0, Length(Vector2(outside.x / reach.x, outside.z / reach.z)));
    return std::max(other.bounds.extents.y + clearance - place.y, 0.0f) * nearness;
}

Vector3 OverCars(Vector3 eye, const BaseCar& filmed)
{
    float lift = 0;
    for (int i = 0; i < RaceGameCtx::allCarsCount(); ++i)
        if (const BaseCar* other = RaceGameCtx::GetBaseCar(i))
            lift = std::max(lift, LiftOver(*other, eye, filmed.state.velocity));
    return eye + Up * lift;
}
}

void FilmCrane::LateUpdate()
{
    const CameraTrackPlayer* film = Camera::Main() ? Camera::Main()->Get<CameraTrackPlayer>() : nullptr;
    const BaseCar* car = Get<CameraSwitch>()->target();
    if (!film || !film->track || !car || film->target != &car->object() || !car->positionOnTrack->trackItem)
    {
        m_running = nullptr;
        return;
    }
    const PositionOnTrack& road = *car->positionOnTrack;
    if (std::exchange(m_running, film->track.get()) != film->track.get())
    {
        m_way = Dot(car->transform().forward(), road.basisFront) < 0 ? -1 : 1;
        const RangeF room = RoomOf(*car);              // the wider side of the car has enough for the film
        m_side = (Across(road, car->transform().position()) - (room.min + room.max) / 2) * m_way < 0 ? -1 : 1;
    }
    Carry(*film, *car);
}

void FilmCrane::Carry(const CameraTrackPlayer& film, const BaseCar& car)
{
    // Along the road however the car stands on it, rolls and dives: from the side of a narrow one there would be no room.
    const Vector3 up = car.positionOnTrack->basisNormal;
    const Matrix4 toWorld = Pose(car.transform().position(), LookRotation(car.positionOnTrack->basisFront * m_way, up),
                                 Vector3(m_side, 1, 1) * std::max(car.length() / filmedLength, 0.95f));
    const CameraKey key = film.track->At(film.time());
    const Vector3 eye = OverCars(OverGround(OverRoad(TransformPoint(toWorld, key.position), car)), car);
    Vector3 gaze = TransformPoint(toWorld, key.lookAt) - eye;
    if (m_side < 0)                                    // the car keeps its side of the picture, for the results stand on the other
        gaze = glm::reflect(gaze, Normalize(Cross(up, car.transform().position() - eye)));
    const Quaternion rotation = LookRotation(gaze);

    const CameraSwitch& cameras = *Get<CameraSwitch>();
    const Camera& next = *cameras.camera();
    const bool handsOver = film.track->wrap == TrackWrap::None && dynamic_cast<const RearCamera*>(cameras.currentCamera());
    const float share = handsOver ? SmoothStep(1, 0, (film.Duration() - film.time()) / handOverTime) : 0;
    film.transform().SetPose(Lerp(eye, next.transform().position(), share), Slerp(rotation, next.transform().rotation(), share));
    film.Get<Camera>()->fieldOfView = Lerp(key.fieldOfView, next.fieldOfView, share);
}
