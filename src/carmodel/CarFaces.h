#pragma once
// Triangles of a car before they become a mesh, and the few solids that its parts are made of.
#include "carmodel/CarShape.h"
#include "engine/render/Texture.h"
#include <span>

struct CarCorner
{
    Vector3 position, normal;
    Vector2 onDisc;                            // -1 to 1, where the face shows a round thing
    float light = 1;                           // less where little light comes
};

// Where a face gets its colour: from one coat all over, from a round thing, or else from the marks on the body.
struct CarCover
{
    std::optional<Coat> coat;
    std::optional<CarView> disc;

    CarCover() = default;
    CarCover(Coat all) : coat(all) {}
    CarCover(CarView round) : disc(round) {}
};

struct CarFace
{
    CarCorner corners[3];                      // clockwise from outside
    CarCover cover;
    BodyPartType part{};                       // the slot that it belongs to, on a car of parts
    bool isTrim = false;                       // it stands on the panels, and a kit has something else in its place

    Vector3 Normal() const;                    // as long as twice its area
};

// A curved surface: columns of equally many points.
using Sheet = std::vector<std::vector<Vector3>>;

// Corners may come in either direction: their normals tell which side is outside.
class CarFaces
{
public:
    std::vector<CarFace> all;

    void AddTriangle(CarCorner a, CarCorner b, CarCorner c, CarCover cover);
    void AddQuad(CarCorner a, CarCorner b, CarCorner c, CarCorner d, CarCover cover);
    void AddFlat(std::span<const Vector3> outline, Vector3 outwards, CarCover cover, float light = 1);        // convex
    void AddDisc(const Matrix4& place, float radius, int sides, CarCover cover, float depth = 0);             // looks along -z
    void AddPrism(const Matrix4& place, std::span<const Vector2> outline, float width, CarCover cover);       // [z, y], convex
    void AddBox(const Matrix4& place, Vector3 size, CarCover cover);
    void AddTube(Vector3 from, Vector3 to, Vector2 radii, int sides, CarCover cover);                         // open at both ends

    // A skin over rings of equally many points, smooth from ring to ring. covers: for each band; the last one serves the rest.
    void AddLoft(const Sheet& rings, std::span<const CarCover> covers, float light = 1);
    void AddCap(std::span<const Vector3> ring, Vector3 inside, CarCover cover, float light = 1);
    // Turned about the x axis. Its points are [x, radius, light]; where the radius grows, it looks to the left.
    void AddLathe(std::span<const Vector3> profile, int sides, CarCover cover, bool isSmooth = false);

    void Tag(size_t first, BodyPartType part, bool isTrim);                                                   // from there on
    void Append(const CarFaces& other, const Matrix4& place);
    void AddMirrorImage();
};
