#pragma once
// What stands beside the road and does not stop a car: posts and cactuses lie down under it, animals run out of its way. Only for
// the eye, so it changes no race. Where a piece of road is laid anew, all stands in its place again.
#include "engine/Object.h"
#include "engine/Task.h"
#include "foundation/FastList.h"
#include <optional>

class TrackItem;
struct CarDimensions;
struct CarState;

class GivesWay : public Component
{
public:
    bool runs = false;                         // else it falls
    Bounds foot{{}, {0.3f, 0, 0.3f}};          // as much of it as a car could touch
    float height = 1;                          // metres

    // Whatever on this piece of road is in the way of a car that has left its lanes.
    static void Touch(const TrackItem& piece, const CarState& car, const CarDimensions& size);

    void OnEnable() override;
    void OnDisable() override;

private:
    struct Place
    {
        Vector3 position;
        Quaternion rotation;
    };

    static FastList<GivesWay*>& Live();
    Vector3 NearestTo(Vector3 point) const;
    Task Fall(Vector3 way, float speed);
    Task Run(Vector3 way);

    Fresh<const TrackItem*> m_piece;
    Fresh<std::optional<Place>> m_before;      // where it stood, once it has given way
    Fresh<Task> m_moving;
};
