/*
 * Turns model recipes into flat-shaded meshes and shows them on scene objects. First the signs get
 * their materials; then each recipe gets a list of materials and up to three meshes: what stands
 * still as seen from near, the same as seen from far, and what spins. A Modeller fills a mesh body
 * by body: it stores the body, places a copy, and sends the triangles of its shape through a
 * single function that colours them. Sub-meshes are numbered as the materials are, so that list
 * must be complete before a mesh is made.
 */
#include "track/seasons/Models.h"
#include "engine/Hash.h"
#include "engine/Random.h"
#include "engine/render/MeshRenderer.h"
#include "render/Render.h"
#include "track/scenery/Roadside.h"
#include "track/seasons/Sheets.h"
#include "track/seasons/Signs.h"

namespace
{
constexpr float seenFromBelow = 1.5f;          // metres above the ground from which a body needs an underside

struct SignPaint
{
    std::shared_ptr<const Material> material;
    Vector2 wall;                              // metres that it covers; 0: the whole panel
    bool isCut = false;
};
using Signs = std::map<std::string, SignPaint>;

// Holds the state of one body and of one copy of it at a time. Add must set the body before Place,
// and Place must set m_size and m_place before AddShape, which reads them.
class Modeller
{
public:
    Modeller(Mesh& mesh, float roadEdge, bool isTree) : m_mesh(mesh), m_roadEdge(roadEdge), m_isTree(isTree) {}

    // The same seed scatters a body alike, near and far.
    void Add(const BodyRecipe& body, int subMesh, const SignPaint& paint, int seed)
    {
        m_body = &body;
        m_paint = &paint;
        m_subMesh = size_t(subMesh);
        m_random = RandomSequence(seed);
        // The places have a sequence of their own: the shapes draw from m_random as often as their
        // corners and faces need, and that must not shift where the next copy stands.
        RandomSequence places(seed);
        for (const float side : {1.0f, -1.0f})
            if (side > 0 || body.isPaired)
                for (int row = 0; row < body.rows; ++row)
                    for (int i = 0; i < body.count; ++i)
                    {
                        Place(body.step * float(i) + body.rowStep * float(row), side, places);
                        AddShape();
                    }
    }

private:
    using Ring = std::vector<Vector3>;

    static Vector3 Stray(RandomSequence& random)               // -1 to 1
    {
        const auto one = [&random] { return float(random.NextDouble() * 2 - 1); };
        const float x = one(), y = one(), z = one();
        return {x, y, z};
    }

    Vector3 Rough() { return Stray(m_random) * m_body->rough; }

    void Place(Vector3 shift, float side, RandomSequence& random)
    {
        Quaternion turn = Euler(m_body->turn);
        float scale = 1;
        m_size = m_body->size;
        m_tone = 1;
        // A beam: its own upward axis is turned towards `to`, in place of the recipe's turn, and
        // its height becomes the distance. From (0, 0, 0) to (3, 4, 0) it is 5 m long.
        if (m_body->to)
        {
            turn = FromToRotation(Up, *m_body->to - m_body->at);
            m_size.y = Distance(*m_body->to, m_body->at);
        }
        if (m_body->scatter != Vector3())
        {
            // A scattered copy strays by up to `scatter` each way, turns to any side, and gets 0.7
            // to 1.3 of its size and 0.87 to 1.13 of its brightness.
            shift += Stray(random) * m_body->scatter;
            const Vector3 own = Stray(random);
            turn = Euler(0, own.x * 180, 0) * turn;
            scale += own.y * 0.3f;
            m_tone += own.z * 0.13f;
        }
        // The mirror comes last, so it takes the place and the turn along. It also turns the
        // winding over, which AddTriangle undoes by swapping two corners; the normal is mirrored
        // with the matrix and needs no such step.
        m_place = Pose({}, {}, {side, 1, 1}) * Pose(m_body->at + shift, turn, Vector3(scale));
        constexpr float crown = 3;                     // metres: what is scattered further are trees of their own
        const bool isWood = std::max(m_body->scatter.x, m_body->scatter.z) > crown;
        m_foot = isWood ? Vector2(m_place[3].x, m_place[3].z) : Vector2();
        m_isMirrored = side < 0;
        // Drawn for each copy: a `lit` of 0.3 lights about three in ten.
        m_isLit = m_body->glows && (m_body->lit >= 1 || float(random.NextDouble()) < m_body->lit);
    }

    void AddShape()
    {
        switch (m_body->shape)
        {
        case BodyShape::Prism: return AddPrism();
        case BodyShape::Ball: return AddBall();
        case BodyShape::Panel: return AddPanel();
        case BodyShape::Arch: return AddArch();
        case BodyShape::Turned: return AddTurned();
        }
    }

    // Four corners make a box. `twist` is in sides.
    Ring RingAt(float height, Vector2 scale, float twist = 0)
    {
        const int sides = std::max(m_body->sides, 3);
        // The corners of a box lie at 45 degrees, where the cosine is the root of 0.5. With a
        // width of 2 m the radius is 1.41 m and the corner comes to lie at x = 1. Other rings take
        // the width as their diameter.
        const Vector2 width = Vector2(m_size.x, m_size.z) * scale * (sides == 4 ? std::sqrt(0.5f) : 0.5f);
        // At a scale of 0 all corners must stray together, or the pole would tear into several
        // points.
        const Vector3 tip = Rough();
        Ring ring;
        for (int i = 0; i < sides; ++i)
        {
            const float angle = (float(i) + 0.5f + twist) * 2 * Pi / float(sides);
            const Vector3 corner(std::cos(angle) * width.x, height, std::sin(angle) * width.y);
            ring.push_back(corner + (scale == Vector2() ? tip : Rough()));
        }
        return ring;
    }

    void AddPrism()
    {
        const Ring foot = RingAt(0, {1, 1}), top = RingAt(m_size.y, m_body->top);
        AddWall(foot, top);
        if (m_body->to || m_body->isOpen)
            return;
        for (size_t i = 1; i + 1 < top.size(); ++i)
            AddTriangle(top[0], top[i + 1], top[i]);
        if (m_body->at.y > seenFromBelow)
            for (size_t i = 1; i + 1 < foot.size(); ++i)
                AddTriangle(foot[0], foot[i], foot[i + 1]);
    }

    void AddBall()
    {
        const int rings = m_body->sides < 5 ? 1 : m_body->sides < 8 ? 2 : m_body->sides / 2 - 1;       // between its poles
        const bool isBuried = m_body->at.y <= 0;               // then it is widest at its foot, so no slope shows its underside
        Ring below = RingAt(0, {});
        for (int i = 1; i <= rings; ++i)
        {
            // The rings lie between -67.5 and 67.5 degrees, where the cosine stays above 0 and has
            // a root. Three rings lie at -45, 0 and 45 degrees, at 0.15, 0.5 and 0.85 of the
            // height; each is half a side out of step with the one below.
            const float angle = ((float(i) - 0.5f) / float(rings) - 0.5f) * Pi * 0.75f, twist = float(i) * -0.5f;
            const bool isFoot = isBuried && i == 1;
            const float width = isFoot ? 1.15f : std::sqrt(std::cos(angle)) * (isBuried ? 0.9f : 1);
            const Ring ring = RingAt(isFoot ? 0 : (std::sin(angle) + 1) / 2 * m_size.y, {width, width}, twist);
            if (!isFoot)
                AddWall(below, ring);
            below = ring;
        }
        AddWall(below, RingAt(m_size.y, {}));
    }

    void AddPanel()
    {
        const float half = m_size.x / 2, top = half * m_body->top.x;
        // One face only, towards -z: to who drives along +z.
        AddQuad({-half, 0, 0}, {-top, m_size.y, 0}, {top, m_size.y, 0}, {half, 0, 0});
    }

    void AddArch()
    {
        struct Cut
        {
            Vector3 low[2], high[2];           // in front and behind
        };
        Cut left;
        for (int i = 0; i <= m_body->sides; ++i)
        {
            const float angle = float(i) / float(m_body->sides) * Pi, x = -std::cos(angle) * m_size.x / 2;
            Cut cut;
            for (const int end : {0, 1})
            {
                const float z = (float(end) - 0.5f) * m_size.z;
                // Each cut strays once and is shared by the quads on both sides of it, so no gap
                // opens between them. In the middle of an arch 6 m high, a top.y of 0.8 puts the
                // low edge at 4.8 m.
                cut.low[end] = Vector3(x, std::sin(angle) * m_size.y * m_body->top.y, z) + Rough();
                cut.high[end] = Vector3(x, m_size.y, z) + Rough();
            }
            if (i > 0)
            {
                AddQuad(left.low[0], left.high[0], cut.high[0], cut.low[0]);
                AddQuad(cut.low[1], cut.high[1], left.high[1], left.low[1]);
                AddQuad(left.low[1], left.low[0], cut.low[0], cut.low[1]);
                if (!m_body->isOpen)
                    AddQuad(left.high[0], left.high[1], cut.high[1], cut.high[0]);
            }
            left = cut;
        }
    }

    void AddTurned()
    {
        Ring below;
        for (const Vector2& point : m_body->profile)
        {
            // The profile gives shares of the width and the height. It must run upwards, or
            // AddWall turns its faces inwards.
            const Ring ring = RingAt(point.y * m_size.y, {point.x, point.x});
            if (!below.empty())
                AddWall(below, ring);
            below = ring;
        }
    }

    void AddWall(const Ring& low, const Ring& high)
    {
        // Both rings need the same number of corners; the remainder joins the last side to the
        // first corner.
        for (size_t i = 0; i < low.size(); ++i)
            AddQuad(low[i], high[i], high[(i + 1) % low.size()], low[(i + 1) % low.size()]);
    }

    void AddQuad(Vector3 a, Vector3 b, Vector3 c, Vector3 d)
    {
        AddTriangle(a, b, c);
        AddTriangle(a, c, d);
    }

    void AddTriangle(Vector3 a, Vector3 b, Vector3 c)
    {
        const Vector3 face = Cross(b - a, c - a);
        // The cross product is twice the area, so less than 2.5 square centimetres is dropped.
        // Walls that meet in a pole give one such triangle for each side, and it has no normal.
        if (Length(face) < 0.0005f)
            return;
        const Vector3 normal = Normalize(TransformDirection(m_place, face));
        const bool isGable = m_body->gable && std::abs(Normalize(face).z) > 0.9f;
        const float mottle = 1 + Stray(m_random).x * std::min(m_body->rough, 0.07f);
        if (m_isMirrored)
            std::swap(b, c);
        for (const Vector3& corner : {a, b, c})
        {
            Vector3 position = TransformPoint(m_place, corner);
            position.x = SpreadOver(m_roadEdge, position.x);
            const Vector2 share(corner.x / m_size.x * ShownPart() + 0.5f, corner.y / m_size.y);
            const Color paint = isGable ? *m_body->gable : Lerp(m_body->color, m_body->topColor.value_or(m_body->color), share.y);
            // At the ground 0.76 of the colour is left, at 0.75 m it is 0.88, and at 1.5 m all of
            // it.
            Color color = Shade(paint, m_tone * mottle * Lerp(0.76f, 1, position.y / 1.5f) * (normal.y < -0.3f ? 0.85f : 1));
            color.a = m_isLit ? 0 : !m_isTree ? 1 : m_body->isSolid ? 0.75f : 0.5f;        // Roadside.glsl draws trees in
            // Corners are not shared between triangles, which keeps the shading flat. The index is
            // read before its position is added.
            m_mesh.subMeshes[m_subMesh].push_back(uint32_t(m_mesh.positions.size()));
            m_mesh.positions.push_back(position);
            m_mesh.normals.push_back(normal);
            m_mesh.colors.push_back(color);
            m_mesh.uvs[0].push_back(m_isTree ? m_foot : m_paint->wall == Vector2() ? share : PlaceOnWall(corner, face));
        }
    }

    float ShownPart() const                    // of a sign's width; its words must fit
    {
        constexpr float words = 0.52f;
        // If the road draws a panel together to 0.7 of its width, the picture shows from 0.15 to
        // 0.85 instead of being squeezed. Below 0.52 it is squeezed after all.
        return m_paint->isCut ? std::max(SpreadOver(m_roadEdge, m_size.x / 2) / (m_size.x / 2), words) : 1;
    }

    Vector2 PlaceOnWall(Vector3 corner, Vector3 face) const
    {
        const Vector3 right = Cross(Normalize(face), Up);      // of who looks at it
        if (Length(right) < 0.1f)                              // a flat top
            return Vector2(corner.x, corner.z) / m_paint->wall;
        // The half extent along `right` moves the left edge to 0: a front 6 m wide, with a wall of
        // 3 m, runs from 0 to 2 and shows the picture twice.
        return Vector2(Dot(corner, Normalize(right)) + Dot(glm::abs(Normalize(right)), m_size) / 2, corner.y) / m_paint->wall;
    }

    Mesh& m_mesh;
    const float m_roadEdge;
    const bool m_isTree;
    RandomSequence m_random{0};
    const SignPaint* m_paint = nullptr;
    const BodyRecipe* m_body = nullptr;
    size_t m_subMesh = 0;
    Matrix4 m_place;                           // these are of the copy that is being made
    Vector2 m_foot;                            // of the tree that it belongs to
    Vector3 m_size;
    float m_tone = 1;
    bool m_isMirrored = false, m_isLit = false;
};

SignPaint PaintOf(const SignRecipe& sign)
{
    const bool isWall = sign.wall != Vector2();
    const auto material = PaintedMaterial(isWall ? "Wall" : "Sign", TextureFilter::Trilinear, [&] { return PaintSign(sign); },
                                          isWall ? TextureWrap::Repeat : TextureWrap::Clamp);
    if (isWall)
        material->tags = {sceneryTag};
    if (sign.isCloth)
        material->SetFloat("isCloth", 1);
    return {material, sign.wall, sign.isCut};
}

// Of the bodies that `belongs` chooses.
template<class Belongs>
std::shared_ptr<Mesh> MakeMesh(const Model& model, const Signs& signs, float roadEdge, Vector3 origin, Belongs belongs)
{
    auto mesh = NewMesh(model.recipe->name.c_str());
    Modeller modeller(*mesh, roadEdge, model.recipe->isTree);
    for (const BodyRecipe& body : model.recipe->bodies)
    {
        if (!belongs(body))
            continue;
        const SignPaint paint = body.sign.empty() ? SignPaint{RoadsidePaint(), {}} : signs.at(body.sign);
        const size_t subMesh = size_t(std::ranges::find(model.materials, paint.material) - model.materials.begin());
        mesh->subMeshes.resize(std::max(mesh->subMeshes.size(), subMesh + 1));
        // The name and the place make the seed, so a body that is in both meshes, near and far, is
        // scattered the same; moving it in the recipe scatters it anew.
        const int seed = int(TextHash(fmt::format("{} {} {} {}", mesh->name, body.at.x, body.at.y, body.at.z)));
        modeller.Add(body, int(subMesh), paint, seed);
    }
    // Moved only now, since the shading and the spreading count from the model's own origin.
    for (Vector3& position : mesh->positions)
        position -= origin;
    mesh->Changed();
    return mesh;
}

std::vector<Vector3> FeetOf(const Mesh& body)
{
    constexpr float post = 0.7f;               // metres; no slope shows that it ends
    const float lowest = std::ranges::min(body.positions, {}, &Vector3::y).y;
    if (lowest > 0.5f)                         // a balloon
        return {};
    std::vector<Vector3> feet;
    for (const Vector3& corner : {Vector3(1, 0, 1), Vector3(1, 0, -1), Vector3(-1, 0, 1), Vector3(-1, 0, -1)})
    {
        // Of the corners within 5 cm of the lowest, takes the one furthest out in this direction.
        const auto howFar = [&](const Vector3& point) { return point.y > lowest + 0.05f ? -1e9f : Dot(point, corner); };
        feet.push_back(std::ranges::max(body.positions, {}, howFar));
    }
    // 0 and 3 lie across from each other, as do 1 and 2. A post 0.3 m square has a diagonal of
    // 0.42 m and gets no feet.
    return Distance(feet[0], feet[3]) > post || Distance(feet[1], feet[2]) > post ? feet : std::vector<Vector3>();
}

Model MakeModel(const ModelRecipe& recipe, const Signs& signs, float roadEdge)
{
    Model model{.recipe = &recipe, .materials = {RoadsidePaint()}};
    for (const BodyRecipe& body : recipe.bodies)
    {
        // All spinning bodies share one rotor; if there are several, the last gives its hub and
        // speed. The hub is spread as the corners are, or the rotor would turn off its middle.
        if (body.spin != 0)
            std::tie(model.hub, model.spin, model.swing) =
                std::tuple(Vector3(SpreadOver(roadEdge, body.at.x), body.at.y, body.at.z), body.spin, body.swing);
        if (body.sign.empty())
            continue;
        const auto sign = signs.find(body.sign);
        if (sign == signs.end())
            throw std::runtime_error(fmt::format("Model {}: there is no sign '{}'", recipe.name, body.sign));
        if (std::ranges::find(model.materials, sign->second.material) == model.materials.end())
            model.materials.push_back(sign->second.material);
    }
    const auto without = [&](SeenFrom other)
    {
        return MakeMesh(model, signs, roadEdge, {}, [other](const BodyRecipe& body) { return body.spin == 0 && body.seen != other; });
    };
    model.body = without(SeenFrom::Far);
    if (!model.body->positions.empty())
        model.feet = FeetOf(*model.body);
    // If no body is meant for one distance alone, both meshes would be equal, so farBody stays
    // null.
    if (std::ranges::any_of(recipe.bodies, [](const BodyRecipe& body) { return body.seen != SeenFrom::Anywhere; }))
        model.farBody = without(SeenFrom::Near);
    if (model.spin != 0)
        model.rotor = MakeMesh(model, signs, roadEdge, model.hub, [](const BodyRecipe& body) { return body.spin != 0; });
    return model;
}

MeshRenderer& ShowMesh(SceneObject& object, std::shared_ptr<const Mesh> mesh,
                       std::vector<std::shared_ptr<const Material>> materials)
{
    MeshRenderer& renderer = object.Add<MeshRenderer>();
    renderer.mesh = std::move(mesh);
    renderer.materials = std::move(materials);
    return renderer;
}
}

Models MakeModels(const ModelRecipes& recipes, float roadEdge)
{
    Signs signs;
    for (const SignRecipe& sign : recipes.signs)
        signs[sign.name] = PaintOf(sign);
    Models models;
    for (const ModelRecipe& model : recipes.models)
        models[model.name] = MakeModel(model, signs, model.isOverRoad ? roadEdge : drawnForEdge);
    return models;
}

void ShowModel(const Model& model, SceneObject& thing)
{
    const Vector3 extents = model.body->bounds().extents * 2.0f;
    LodGroup& lod = thing.Add<LodGroup>();
    lod.size = std::max({extents.x, extents.y, extents.z});
    // With a far body the first level ends at nearAt and the second takes over up to seenAt.
    lod.levels = {{model.farBody ? model.recipe->nearAt : model.recipe->seenAt, {ShowMesh(thing, model.body, model.materials)}}};
    if (model.farBody)
        lod.levels.push_back({model.recipe->seenAt, {ShowMesh(thing, model.farBody, model.materials)}});
    if (!model.rotor)
        return;
    SceneObject& rotor = NewObject("rotor", &thing);
    rotor.transform().SetLocalPosition(model.hub);
    if (model.swing > 0)
    {
        Swinging& swinging = rotor.Add<Swinging>();
        swinging.speed = model.spin;
        swinging.reach = model.swing;
    }
    else
        rotor.Add<ttRotate>().speed = model.spin;
    std::vector<std::shared_ptr<const Material>> paints = model.materials;
    paints[0] = ShadowlessPaint();             // its shadow would move in jerks
    MeshRenderer& renderer = ShowMesh(rotor, model.rotor, std::move(paints));
    // In each level, or the rotor would vanish where the far body takes over.
    for (LodGroup::Level& level : lod.levels)
        level.renderers.push_back(renderer);
}
