#pragma once
// Carries the camera of a film about the car that the race cameras follow. Films are made for a car of middling size with
// room on its left; the crane fits them to the real one, and keeps the camera over the road and out of other cars and hills.
// A film that lets go at its end glides into the rear view. Stands last on the rig.
#include "engine/Object.h"

class BaseCar;
class CameraTrackPlayer;

class FilmCrane : public Component
{
public:
    float filmedLength = 4.3f;                         // metres: the car that films are made for
    float handOverTime = 1.1f;                         // seconds

    void LateUpdate() override;

private:
    void Carry(const CameraTrackPlayer& film, const BaseCar& car);

    const void* m_running = nullptr;                   // the track, to notice a new one
    float m_way = 1;                                   // -1: the car looks back along the road
    float m_side = 1;                                  // -1: mirrored
};
