#include "carmodel/CarFaces.h"

Vector3 CarFace::Normal() const
{
    return Cross(corners[1].position - corners[0].position, corners[2].position - corners[0].position);
}

void CarFaces::AddTriangle(CarCorner a, CarCorner b, CarCorner c, CarCover cover)
{
    CarFace face{{a, b, c}, cover};
    if (Length(face.Normal()) < 1e-5f)
        return;
    if (Dot(face.Normal(), a.normal + b.normal + c.normal) < 0)
        std::swap(face.corners[1], face.corners[2]);
    all.push_back(face);
}

void CarFaces::AddQuad(CarCorner a, CarCorner b, CarCorner c, CarCorner d, CarCover cover)
{
    AddTriangle(a, b, c, cover);
    AddTriangle(a, c, d, cover);
}

void CarFaces::AddFlat(std::span<const Vector3> outline, Vector3 outwards, CarCover cover, float light)
{
    for (size_t i = 2; i < outline.size(); ++i)
    {
        Vector3 normal = Normalize(Cross(outline[i - 1] - outline[0], outline[i] - outline[0]) * 1e4f);
        normal *= Sign(Dot(normal, outwards));
        AddTriangle({outline[0], normal, {}, light}, {outline[i - 1], normal, {}, light}, {outline[i], normal, {}, light}, cover);
    }
}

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

void CarFaces::Append(const CarFaces& other, const Matrix4& place)
{
    for (CarFace face : other.all)
    {
        for (CarCorner& corner : face.corners)
        {
            corner.position = TransformPoint(place, corner.position);
            corner.normal = Normalize(TransformDirection(place, corner.normal));
        }
        AddTriangle(face.corners[0], face.corners[1], face.corners[2], face.cover);
    }
}

void CarFaces::AddMirrorImage()
{
    Append(CarFaces(*this), Pose({}, {}, {-1, 1, 1}));
}
