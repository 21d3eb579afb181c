/*
 * Builds the room's meshes from a recipe and bakes their light into the vertex colours. Things are
 * first copied to their places, which also gathers the lamps and the boxes of standing furniture;
 * after that the colours are worked out from both. Floor, sky and lamp halos follow as meshes made
 * here. What goes through Show gets a renderer in the room and, if wanted, a second one under a
 * flipped parent that serves as its reflection.
 */
#include "garage/workshop/WorkshopModel.h"
#include "engine/render/MeshRenderer.h"
#include "track/seasons/Models.h"

DESCRIBE_ENUM(WorkshopPart, Furniture, Shell, Outside);
DESCRIBE(WorkshopLamp, FIELD(at), FIELD(color), FIELD(reach), FIELD(shinesDown), FIELD(halo));
DESCRIBE(WorkshopThing, FIELD(model), FIELD(side), FIELD(at), FIELD(turn), FIELD(size), FIELD(part), FIELD(isMirrored), FIELD(lamp));
DESCRIBE(WorkshopRing, FIELD(radius), FIELD(height), FIELD(color));
DESCRIBE(WorkshopRecipe, BASE(ModelRecipes), FIELD(wallsAt), FIELD(floorHeight), FIELD(ambient), FIELD(sunAt), FIELD(sunGlow),
         FIELD(haze), FIELD(neonSigns), FIELD(floor), FIELD(sky), FIELD(things));

namespace
{
using Materials = std::vector<std::shared_ptr<const Material>>;

Vector3 Rgb(const Color& color) { return {color.r, color.g, color.b}; }
Vector3 Rgb(Color32 color) { return Vector3(color.r, color.g, color.b) / 255.0f; }
// Light can add up to more than 1, so the channels are clamped before they are packed; alpha is
// taken as given.
Color32 Packed(Vector3 rgb, float alpha = 1) { return Color{Clamp01(rgb.x), Clamp01(rgb.y), Clamp01(rgb.z), alpha}; }

Matrix4 PlaceOf(const WorkshopThing& thing)
{
    // Read from the right: the thing is sized and turned about its own origin, moved to `at`, and
    // then swung with its place around the room's middle. With side 180, an `at` of (0, 0, 8) ends
    // up at (0, 0, -8).
    return Pose({}, Euler(0, thing.side, 0), Vector3(1)) * Pose(thing.at, Euler(0, thing.turn, 0), Vector3(thing.size));
}

// Faces look up where the rings grow, and inwards where they rise. None reaches beyond a square of that half width.
std::shared_ptr<Mesh> JoinRings(const std::vector<WorkshopRing>& rings, uint32_t sides, float within)
{
    auto mesh = std::make_shared<Mesh>();
    std::vector<uint32_t>& triangles = mesh->subMeshes.emplace_back();
    for (const WorkshopRing& ring : rings)
    {
        const uint32_t first = uint32_t(mesh->positions.size());
        for (uint32_t i = 0; i < sides; ++i)
        {
            const Vector3 way = Euler(0, 360 * float(i) / float(sides), 0) * Forward;
            // The division gives the distance to the square's edge in this direction. Within 9
            // that is 9 straight ahead and about 12.7 on the diagonal, so large rings become
            // square. INFINITY leaves the radius alone.
            const float radius = std::min(ring.radius, within / std::max(std::abs(way.x), std::abs(way.z)));
            mesh->positions.push_back(way * radius + Up * ring.height);
            mesh->colors.push_back(ring.color);
            // The first ring has nothing to join. Later ones make two triangles per side with the
            // ring before, whose vertices lie `sides` lower; the remainder closes the circle. With
            // 64 sides, vertex 127 of the second ring is followed by 64, and below them are 63 and
            // 0.
            if (const uint32_t here = first + i, next = first + (i + 1) % sides; first > 0)
                triangles.insert(triangles.end(), {here - sides, here, next, here - sides, next, next - sides});
        }
    }
    return mesh;
}

class WorkshopBuilder
{
public:
    WorkshopBuilder(const WorkshopRecipe& recipe, SceneObject& room)
        : m_recipe(recipe), m_models(MakeModels(recipe)), m_room(room), m_below(NewObject("mirrored", &room))
    {
        room.transform().SetLocalPosition(Up * recipe.floorHeight);
        // The parent is the room, already raised to the floor, so the flip is about the floor's
        // height and not about the turntable's.
        m_below.transform().SetLocalScale({1, -1, 1});
    }

    void Build()
    {
        // Two passes are needed: a thing may be lit by a lamp, or its wall darkened by furniture,
        // that comes later in the recipe.
        std::vector<std::pair<const WorkshopThing*, std::shared_ptr<Mesh>>> placed;
        for (const WorkshopThing& thing : m_recipe.things)
        {
            // The lamp is copied, with its place changed from the thing's space to the room's,
            // where LampLight and AddHalos use it.
            if (thing.lamp)
                m_lamps.emplace_back(*thing.lamp).at = TransformPoint(PlaceOf(thing), thing.lamp->at);
            if (!thing.model.empty())
                placed.emplace_back(&thing, Place(thing));
        }
        for (const auto& [thing, mesh] : placed)
        {
            // Needs a colour and a normal for each position, and must come before Show, which
            // clears the normals.
            for (size_t i = 0; i < mesh->positions.size(); ++i)
                mesh->colors[i] = Packed(Shaded(mesh->colors[i], mesh->positions[i], mesh->normals[i], thing->part));
            Show(mesh, MaterialsOf(ModelOf(*thing)), thing->isMirrored);
        }
        AddFloor();
        AddSky();
        AddHalos();
    }

private:
    const Model& ModelOf(const WorkshopThing& thing) const
    {
        const auto model = m_models.find(thing.model);
        if (model == m_models.end())
            throw std::runtime_error(fmt::format("The workshop has no model '{}'", thing.model));
        return model->second;
    }

    std::shared_ptr<Mesh> Place(const WorkshopThing& thing)
    {
        // A copy, because things may share a model while each has its own place and baked light.
        auto mesh = std::make_shared<Mesh>(*ModelOf(thing).body);
        const Matrix4 place = PlaceOf(thing);
        for (Vector3& position : mesh->positions)
            position = TransformPoint(place, position);
        for (Vector3& normal : mesh->normals)
            normal = Normalize(TransformDirection(place, normal));
        mesh->Changed();
        // Furniture counts as standing on the floor only at height exactly 0; what is raised or
        // hung casts no darkness on the shell.
        if (thing.part == WorkshopPart::Furniture && thing.at.y == 0)
            m_furniture.push_back(mesh->bounds());
        return mesh;
    }

    // A model's signs follow its paint, in the order in which its bodies name them.
    Materials MaterialsOf(const Model& model) const
    {
        Materials materials = {m_plain};
        std::set<std::string> seen;
        for (const BodyRecipe& body : model.recipe->bodies)
            if (!body.sign.empty() && seen.insert(body.sign).second)
            {
                const auto poster = std::make_shared<Material>("Poster", RenderQueue::Decal);
                // Material 0 is the paint, so the size of the list so far is the index of the next
                // new sign. Signs A, B, A take materials 1 and 2, and the repeat adds nothing.
                poster->SetTexture("_MainTex", model.materials[materials.size()]->GetTexture("_MainTex"));
                poster->SetKeyword("NEON", std::ranges::count(m_recipe.neonSigns, body.sign) > 0);
                materials.push_back(poster);
            }
        return materials;
    }

    Vector3 LampLight(Vector3 point, Vector3 normal) const
    {
        Vector3 light = Rgb(m_recipe.ambient) * (1 + 0.3f * normal.y + 0.12f * normal.x - 0.06f * normal.z);
        for (const WorkshopLamp& lamp : m_lamps)
        {
            const float near = 1 - Square(Distance(lamp.at, point) / lamp.reach);
            // Must come before the squaring below, which would turn a negative value beyond the
            // reach into light. With a reach of 6, a point 3 away has 0.75, squared 0.5625.
            if (near <= 0)
                continue;
            const Vector3 toLamp = Normalize(lamp.at - point);
            // toLamp.y is 1 straight below the lamp. The cone starts at 0.35 and is full at 0.85;
            // 0.6 gives half.
            const float cone = lamp.shinesDown ? InverseLerp(0.35f, 0.85f, toLamp.y) : 1;
            // The light wraps around edges: a face edge-on to the lamp still gets 0.3 of it, and
            // it ends at a dot product of about -0.43.
            light += Rgb(lamp.color) * near * near * cone * Clamp01(Dot(normal, toLamp) * 0.7f + 0.3f);
        }
        return light;
    }

    float Openness(Vector3 point) const                // 1 where no furniture is near
    {
        constexpr float reach = 1, darkest = 0.45f;
        float distance = reach;
        // Distance to the box: what exceeds its half size on each axis, or 0 inside. At half a
        // metre the result is 0.725, inside it is 0.45.
        for (const Bounds& box : m_furniture)
            distance = std::min(distance, Length(glm::max(glm::abs(point - box.center) - box.extents, Vector3(0))));
        return Lerp(darkest, 1, distance / reach);
    }

    Vector3 Shaded(Color32 paint, Vector3 point, Vector3 normal, WorkshopPart part) const
    {
        if (paint.a == 0)                              // it shines by itself
            return Rgb(paint);
        // Openness is for the shell alone. Standing furniture lies within its own box and would
        // darken itself to the minimum.
        if (part != WorkshopPart::Outside)
            return Rgb(paint) * LampLight(point, normal) * (part == WorkshopPart::Shell ? Openness(point) : 1);
        constexpr Vector3 shade{0.66f, 0.56f, 0.78f}, sunlit{1.25f, 1.02f, 0.8f}, toLight{-0.8f, 0.55f, 0.2f};
        const Vector3 lit = Rgb(paint) * Lerp(shade, sunlit, Dot(normal, toLight) * 0.7f + 0.35f);
        // Haze grows with the distance from the middle, measured against the sun's: halfway there,
        // with a haze alpha of 0.6, the share is 0.3.
        return Lerp(lit, Rgb(m_recipe.haze), Length(point) / Length(m_recipe.sunAt) * m_recipe.haze.a);
    }

    void Show(const std::shared_ptr<Mesh>& mesh, Materials materials, bool isMirrored)
    {
        // The light is in the colours by now, so the normals have done their work. Both renderers
        // below share this one mesh.
        mesh->normals.clear();
        mesh->Changed();
        const auto add = [&mesh](SceneObject& parent, Materials materials)
        {
            MeshRenderer& renderer = NewObject(mesh->name, &parent).Add<MeshRenderer>();
            renderer.mesh = mesh;
            renderer.materials = std::move(materials);
        };
        add(m_room, std::move(materials));
        if (isMirrored)
            add(m_below, {m_mirrored});
    }

    void AddFloor()
    {
        const std::shared_ptr<Mesh> floor = JoinRings(m_recipe.floor, 64, m_recipe.wallsAt);
        for (size_t i = 0; i < floor->positions.size(); ++i)
        {
            Color32& color = floor->colors[i];
            // Shaded returns no alpha, so the ring's own is passed on; it says how much the floor
            // mirrors. As Shell, the floor is darkened near furniture.
            color = Packed(Shaded(color, floor->positions[i], Up, WorkshopPart::Shell), float(color.a) / 255);
        }
        Show(floor, {std::make_shared<Material>("PolishedFloor", RenderQueue(int(RenderQueue::Decal) - 1))}, false);
    }

    void AddSky()
    {
        const std::shared_ptr<Mesh> sky = JoinRings(m_recipe.sky, 48, INFINITY);
        for (size_t i = 0; i < sky->positions.size(); ++i)
        {
            const float toSun = Dot(Normalize(sky->positions[i]), Normalize(m_recipe.sunAt));
            // The clamp matters because 60 is an even power: without it the sky opposite the sun
            // would glow too. Ten degrees from the sun about 0.4 of the glow is left.
            sky->colors[i] = Packed(Rgb(sky->colors[i]) + Rgb(m_recipe.sunGlow) * std::pow(Clamp01(toSun), 60.0f));
        }
        const auto behindAll = std::make_shared<Material>("Plain", RenderQueue::AlphaTest);
        Show(sky, {behindAll}, true);
    }

    void AddHalos()
    {
        auto halos = std::make_shared<Mesh>();
        std::vector<uint32_t>& triangles = halos->subMeshes.emplace_back();
        for (const WorkshopLamp& lamp : m_lamps)
        {
            if (lamp.halo <= 0)
                continue;
            const uint32_t first = uint32_t(halos->positions.size());
            // The indices use the vertex count from before the four corners are added; a second
            // halo gets 4, 5, 6 and 4, 6, 7.
            triangles.insert(triangles.end(), {first, first + 1, first + 2, first, first + 2, first + 3});
            for (const Vector2& corner : {Vector2(-1, -1), {-1, 1}, {1, 1}, {1, -1}})
            {
                // All four corners sit on the lamp itself. Their offsets, scaled by the halo's
                // radius, travel in uvs[1], while uvs[0] runs from 0 to 1 across the picture.
                halos->positions.push_back(lamp.at);
                halos->tangents.push_back({});
                // Lamp colours may exceed 1; normalizing keeps the hue and drops the strength.
                halos->colors.push_back(Packed(Normalize(Rgb(lamp.color)), 0.5f));
                halos->uvs[0].push_back(corner * 0.5f + 0.5f);
                halos->uvs[1].push_back(corner * lamp.halo);
            }
        }
        Show(halos, {std::make_shared<Material>("Glow", RenderQueue::Transparent)}, false);
    }

    const WorkshopRecipe& m_recipe;
    const Models m_models;
    SceneObject& m_room;
    SceneObject& m_below;                              // upside down under the floor
    const std::shared_ptr<const Material> m_plain = std::make_shared<Material>("Plain");
    const std::shared_ptr<const Material> m_mirrored = std::make_shared<Material>("FloorMirror", RenderQueue::AlphaTest);
    std::vector<WorkshopLamp> m_lamps;                 // at their places in the room
    // Boxes in the room's coordinates, filled by Place and complete before Openness first reads
    // them.
    std::vector<Bounds> m_furniture;
};
}

void AddWorkshopModel(const WorkshopRecipe& recipe, SceneObject& room)
{
    WorkshopBuilder(recipe, room).Build();
}
