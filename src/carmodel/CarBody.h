#pragma once
// The sheet metal of a car. The lower body and the cabin are each a wall that runs from the middle of the tail along the right
// side to the middle of the nose, with a lid on it. Lamps, windows and gaps cost no triangles: they are drawn on (CarSkin.h).
#include "carmodel/CarFaces.h"

enum class CarDetail
{
    Near,      // under 2,000 triangles with four wheels
    Far,       // under 300; its wheels are part of it and stand still
    Tiny,      // under 150, for a dozen pixels
};

CarFaces BuildCarBody(const CarShape& shape, CarDetail detail);
CarFaces BuildCabinWall(const CarShape& shape, CarDetail detail);  // its right half, without the roof
CarFaces BuildWheel(const CarShape& shape, CarDetail detail);      // its outside looks to the right

float DeckHeight(const CarShape& shape, float x, float z);         // of boot, belt and bonnet
float HalfWidth(const CarShape& shape, float z);                   // without the wheel arches
float HighestAxle(const CarShape& shape, bool inFront);            // where the tyre is still inside the wing
Vector3 ExhaustEnd(const CarShape& shape, Vector3 exhaust);
Vector3 LampPlace(const CarShape& shape, const CarEnd& end);

// The right half of what a kit has in another size.
void AddWheelArches(CarFaces& faces, const CarShape& shape, float widen);
void AddDoorMirror(CarFaces& faces, const CarShape& shape, Vector2 size, Coat coat);

// The wall of the lower body, for what hangs on it.
struct BodyWall
{
    enum Row { Floor, Sill, Hollow, Waist, Shoulder, Belt, Deck, BulgeFoot, BulgeTop, Spine };

    Sheet columns;                             // from the middle of the tail to the middle of the nose

    explicit BodyWall(const CarShape& shape);
    Sheet Nose() const;                        // these two from their middle to the wheel arch
    Sheet Tail() const;
    Sheet Sills() const;                       // from the rear arch to the front one
};

// The wall of the cabin, for what has to fit it: windows, pillars, the dashboard.
struct CabinWall
{
    enum Row { Belt, Middle, Eaves, Roof };
    static constexpr size_t GlassEdge = 2, SideBegins = 4;         // columns, counted from either end

    Sheet columns;

    explicit CabinWall(const CarShape& shape, CarDetail detail = CarDetail::Near);
    const std::vector<Vector3>& FromFront(size_t column) const { return columns[columns.size() - 1 - column]; }
};

Vector3 AtHeight(std::span<const Vector3> column, float y);        // of points that rise; its ends where y is beyond them
