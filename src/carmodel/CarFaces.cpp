/*
 * Builds a mesh from simple solids and sheets, which all end in AddTriangle, the one place that
 * adds to the list. It drops slivers and winds the corners to suit their normals, so the shapes
 * only have to get the normals right and may pass corners in either order. Parts are marked
 * afterwards: note the size of the list, add shapes, then Tag what came after, as Append does for
 * each face.
 */
#include "carmodel/CarFaces.h"

Vector3 CarFace::Normal() const
{
    return Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
}

void CarFaces::AddTriangle(CarCorner a, CarCorner b, CarCorner c, CarCover cover)
{
    CarFace face{{a, b, c}, cover};
    // This length is twice the area, so a right-angled triangle with legs of 0.003 gives 9e-6 and
    // is dropped. Collapsed quads and flat discs rely on it.
    if (Length(face.Normal()) < 1e-5f)
        return;
    if (Dot(face.Normal(), a.normal + b.normal + c.normal) < 0)
        std::swap(face.corners[1], face.corners[2]);
    all.push_back(face);
}

// Where a and d meet, as at the tip of a lathe, the second triangle has no area and drops out, and
// the first closes the gap.
void CarFaces::AddQuad(CarCorner a, CarCorner b, CarCorner c, CarCorner d, CarCover cover)
{
    AddTriangle(a, b, c, cover);
    AddTriangle(a, c, d, cover);
}

void CarFaces::AddFlat(std::span<const Vector3> outline, Vector3 outwards, CarCover cover, float light)
{
    for (size_t i = 2; i < outline.size(); ++i)
    {
        // For two edges of 0.01 at a right angle the cross product is only 0.0001 long; the factor
        // makes it 1 before it is normalized.
        Vector3 normal = Normalize(Cross(outline[i - 1] - outline[0], outline[i] - outline[0]) * 1e4f);
        normal *= Sign(Dot(normal, outwards));
        AddTriangle({outline[0], normal, {}, light}, {outline[i - 1], normal, {}, light}, {outline[i], normal, {}, light}, cover);
    }
}

// Looks against the place's Forward, so a depth above 0 sinks the middle. A flat disc fans out
// from its own rim, where the first and last triangles have no area: eight sides cost six
// triangles.
void CarFaces::AddDisc(const Matrix4& place, float radius, int sides, CarCover cover, float depth)
{
    const Vector3 normal = TransformDirection(place, -Forward);
    const auto rim = [&](int i)
    {
        const float turn = float(i) / float(sides) * 2 * Pi;
        const Vector2 at(std::sin(turn), std::cos(turn));
        return CarCorner{TransformPoint(place, Vector3(at * radius, 0)), normal, at};
    };
    const CarCorner first = depth != 0 ? CarCorner{TransformPoint(place, Forward * depth), normal} : rim(0);
    for (int i = 0; i < sides; ++i)
        AddTriangle(first, rim(i), rim(i + 1), cover);
}

// The outline's x runs along z, and the width along x. It has to be convex, as it is filled as a
// fan and its walls are turned away from the common middle.
void CarFaces::AddPrism(const Matrix4& place, std::span<const Vector2> outline, float width, CarCover cover)
{
    std::vector<Vector3> left, right;
    Vector3 middle;
    for (const Vector2& point : outline)
    {
        left.push_back(TransformPoint(place, {-width / 2, point.y, point.x}));
        right.push_back(TransformPoint(place, {width / 2, point.y, point.x}));
        middle += (left.back() + right.back()) / float(2 * outline.size());
    }
    AddFlat(left, left[0] - right[0], cover);
    AddFlat(right, right[0] - left[0], cover);
    for (size_t i = 0; i < outline.size(); ++i)
    {
        const size_t next = (i + 1) % outline.size();
        AddFlat(std::array{left[i], left[next], right[next], right[i]}, left[i] - middle, cover);
    }
}

void CarFaces::AddBox(const Matrix4& place, Vector3 size, CarCover cover)
{
    const Vector2 half(size.z / 2, size.y / 2);
    AddPrism(place, std::array{-half, Vector2(half.x, -half.y), half, Vector2(-half.x, half.y)}, size.x, cover);
}

void CarFaces::AddTube(Vector3 from, Vector3 to, Vector2 radii, int sides, CarCover cover)
{
    const Quaternion along = FromToRotation(Forward, to - from);
    const auto corner = [&](int i, Vector3 end, float radius)
    {
        const float turn = float(i) / float(sides) * 2 * Pi;
        const Vector3 normal = along * Vector3(std::sin(turn), std::cos(turn), 0);
        return CarCorner{end + normal * radius, normal};
    };
    for (int i = 0; i < sides; ++i)
        AddQuad(corner(i, from, radii.x), corner(i + 1, from, radii.x), corner(i + 1, to, radii.y), corner(i, to, radii.y),
                cover);
}

static Vector3 MiddleOf(std::span<const Vector3> points)
{
    Vector3 sum;
    for (const Vector3& point : points)
        sum += point;
    return sum / float(points.size());
}

// Rings need the same number of points but may run either way round, as one sign for the whole
// sheet turns the normals outwards. The last cover serves the remaining bands: two covers on four
// bands give 0, 1, 1, 1.
void CarFaces::AddLoft(const Sheet& rings, std::span<const CarCover> covers, float light)
{
    const size_t bands = rings[0].size() - 1;
    const auto area = [&](size_t r, size_t b) { return Cross(rings[r + 1][b] - rings[r][b + 1], rings[r + 1][b + 1] - rings[r][b]); };
    float outwards = 0;                        // most of it looks away from the rings' middles
    for (size_t r = 0; r + 1 < rings.size(); ++r)
        for (size_t b = 0; b < bands; ++b)
            outwards += Dot(area(r, b), rings[r + 1][b] + rings[r][b + 1] - MiddleOf(rings[r]) - MiddleOf(rings[r + 1]));
    const auto corner = [&](size_t r, size_t b, size_t end)
    {
        Vector3 normal;
        // Adds up the patches before and after this ring in one band, so the sheet is smooth from
        // ring to ring and creased between bands. The first and last rings have one patch.
        for (size_t beside = r - (r > 0); beside <= std::min(r, rings.size() - 2); ++beside)
            normal += Normalize(area(beside, b) * 1e4f) * Sign(outwards);
        const Vector3 at = rings[r][b + end];
        // Only an exact 0 counts as the mirror plane. A normal 30 degrees or more out of that
        // plane is kept, for a wall that really looks sideways.
        if (at.x == 0 && std::abs(normal.x) < 0.5f * Length(normal))
            normal.x = 0;                      // it goes on in its mirror image
        return CarCorner{at, Normalize(normal), {}, light};
    };
    for (size_t r = 0; r + 1 < rings.size(); ++r)
        for (size_t b = 0; b < bands; ++b)
            AddQuad(corner(r, b, 0), corner(r, b, 1), corner(r + 1, b, 1), corner(r + 1, b, 0), covers[std::min(b, covers.size() - 1)]);
}

void CarFaces::AddCap(std::span<const Vector3> ring, Vector3 inside, CarCover cover, float light)
{
    const Vector3 middle = MiddleOf(ring);
    for (size_t i = 0; i < ring.size(); ++i)
        AddFlat(std::array{middle, ring[i], ring[(i + 1) % ring.size()]}, middle - inside, cover, light);
}

// A profile point holds a place along x, a radius and a light. The profile's direction picks the
// side that shows: running right, the wall looks away from the axis; running outwards, it looks
// left.
void CarFaces::AddLathe(std::span<const Vector3> profile, int sides, CarCover cover, bool isSmooth)
{
    const auto corner = [&](int side, size_t band, size_t end)
    {
        const size_t i = band + end;
        const auto way = [&](size_t from) { return Normalize(Vector2(profile[from + 1] - profile[from])); };
        const Vector2 along = isSmooth && i > 0 && i + 1 < profile.size() ? Normalize(way(i - 1) + way(i)) : way(band);
        // The remainder brings the last corner back exactly onto the first, so the seam closes.
        const float turn = float(side % sides) / float(sides) * 2 * Pi;
        const Vector3 out(0, std::cos(turn), std::sin(turn));
        return CarCorner{Right * profile[i].x + out * profile[i].y, out * along.x - Right * along.y, {}, profile[i].z};
    };
    for (size_t band = 0; band + 1 < profile.size(); ++band)
        for (int side = 0; side < sides; ++side)
            AddQuad(corner(side, band, 0), corner(side, band, 1), corner(side + 1, band, 1), corner(side + 1, band, 0), cover);
}

void CarFaces::Tag(size_t first, BodyPartType part, bool isTrim)
{
    for (CarFace& face : std::span(all).subspan(first))
    {
        face.part = part;
        face.isTrim = isTrim;
    }
}

void CarFaces::Append(const CarFaces& other, const Matrix4& place)
{
    for (CarFace face : other.all)
    {
        for (CarCorner& corner : face.corners)
        {
            corner.position = TransformPoint(place, corner.position);
            corner.normal = Normalize(TransformDirection(place, corner.normal));
        }
        // Taken before adding: if the triangle is dropped, Tag finds nothing from here on and
        // leaves earlier faces alone.
        const size_t first = all.size();
        AddTriangle(face.corners[0], face.corners[1], face.corners[2], face.cover);
        Tag(first, face.part, face.isTrim);
    }
}

void CarFaces::AddMirrorImage()
{
    // Append must not walk the list that it adds to, hence the copy. Faces added later get no
    // image.
    Append(CarFaces(*this), Pose({}, {}, {-1, 1, 1}));
}
