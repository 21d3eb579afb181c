#include "track/seasons/Models.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "engine/render/Mesh.h"

namespace
{
constexpr float seenFromBelow = 1.5f;          // metres above the ground from which a body needs an underside

class Modeller
{
public:
    explicit Modeller(Mesh& mesh, int seed) : m_mesh(mesh), m_random(seed) {}

    void Add(const BodyRecipe& body)
    {
        m_body = &body;
        m_place = Pose(body.at, Euler(body.turn));
        if (body.shape == BodyShape::Ball)
            AddBall();
        else
            AddPrism();
    }

private:
    Vector3 Stray()
    {
        const auto one = [this] { return float(m_random.NextDouble() * 2 - 1) * m_body->rough; };
        const float x = one(), y = one(), z = one();
        return {x, y, z};
    }

    // A ring of corners; four of them make a box.
    std::vector<Vector3> Ring(float height, Vector2 scale)
    {
        const int sides = std::max(m_body->sides, 3);
        const float reach = sides == 4 ? std::sqrt(0.5f) : 0.5f;
        std::vector<Vector3> ring;
        for (int i = 0; i < sides; ++i)
        {
            const float angle = (float(i) + 0.5f) * 2 * Pi / float(sides);
            const Vector2 width = Vector2(m_body->size.x, m_body->size.z) * scale * reach;
            ring.push_back(Vector3(std::cos(angle) * width.x, height, std::sin(angle) * width.y) + Stray());
        }
        return ring;
    }

    void AddPrism()
    {
        const std::vector<Vector3> foot = Ring(0, {1, 1}), top = Ring(m_body->size.y, m_body->top);
        AddWall(foot, top);
        for (size_t i = 1; i + 1 < top.size(); ++i)
            AddTriangle(top[0], top[i + 1], top[i]);
        if (m_body->at.y > seenFromBelow)
            for (size_t i = 1; i + 1 < foot.size(); ++i)
                AddTriangle(foot[0], foot[i], foot[i + 1]);
    }

    void AddBall()
    {
        const int rings = std::max(m_body->sides * 2 / 3, 3);
        std::vector<Vector3> below;
        for (int i = 0; i <= rings; ++i)
        {
            const float angle = (float(i) / float(rings) - 0.5f) * Pi;
            const float width = std::max(std::cos(angle), 0.001f);
            const std::vector<Vector3> ring = Ring((std::sin(angle) + 1) / 2 * m_body->size.y, {width, width});
            if (i > 0)
                AddWall(below, ring);
            below = ring;
        }
    }

    void AddWall(const std::vector<Vector3>& low, const std::vector<Vector3>& high)
    {
        for (size_t i = 0; i < low.size(); ++i)
        {
            const size_t next = (i + 1) % low.size();
            AddTriangle(low[i], high[i], high[next]);
            AddTriangle(low[i], high[next], low[next]);
        }
    }

    void AddTriangle(Vector3 a, Vector3 b, Vector3 c)
    {
        const Vector3 across = Cross(b - a, c - a);
        if (Length(across) < 0.0005f)
            return;
        const Vector3 normal = Normalize(TransformDirection(m_place, across));
        for (const Vector3& corner : {a, b, c})
        {
            const Vector3 position = TransformPoint(m_place, corner);
            m_mesh.subMeshes[0].push_back(uint32_t(m_mesh.positions.size()));
            m_mesh.positions.push_back(position);
            m_mesh.normals.push_back(normal);
            const float shade = Lerp(0.68f, 1, position.y / 1.5f) * (normal.y < -0.3f ? 0.7f : 1);
            const Color& color = m_body->color;
            m_mesh.colors.push_back(Color{color.r * shade, color.g * shade, color.b * shade, 1});
        }
    }

    Mesh& m_mesh;
    RandomSequence m_random;
    const BodyRecipe* m_body = nullptr;
    Matrix4 m_place;
};
}

static std::shared_ptr<Mesh> MakeMesh(const ModelRecipe& recipe, bool spinning, Vector3 origin)
{
    auto mesh = std::make_shared<Mesh>();
    mesh->name = recipe.name;
    mesh->subMeshes.resize(1);
    Modeller modeller(*mesh, int(TextHash(recipe.name)));
    for (const BodyRecipe& body : recipe.bodies)
        if ((body.spin != 0) == spinning)
            modeller.Add(body);
    for (Vector3& position : mesh->positions)
        position -= origin;
    mesh->Changed();
    return mesh;
}

Model MakeModel(const ModelRecipe& recipe)
{
    Model model{.recipe = &recipe, .body = MakeMesh(recipe, false, {})};
    const auto spinning = std::ranges::find_if(recipe.bodies, [](const BodyRecipe& body) { return body.spin != 0; });
    if (spinning == recipe.bodies.end())
        return model;
    model.hub = spinning->at;
    model.spin = spinning->spin;
    model.rotor = MakeMesh(recipe, true, model.hub);
    return model;
}
