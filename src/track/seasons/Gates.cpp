/*
 * Puts an arch over the road and removes the scenery that would stand in its legs or hide its
 * flags. AddGateArch takes language and road width from the piece, and fetches the models that
 * MakeArches built for that pair. It hangs the frame and one banner under the gate, while a
 * Clearing collects boxes around their feet. Only then are the piece and its neighbours searched,
 * since a Clearing without feet finds nothing in the way. The gate must already stand in its
 * place, because its transform is read once, when the Clearing is made.
 */
#include "track/seasons/Gates.h"
#include "engine/Object.h"
#include "engine/Resources.h"
#include "engine/render/DrawList.h"
#include "engine/render/MeshRenderer.h"
#include "track/road/TrackItem.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include "track/seasons/Models.h"

struct GateRecipes : ModelRecipes
{
    std::map<std::string, std::map<std::string, std::string>> words;       // of a language: what it writes on each sign
};
DESCRIBE(GateRecipes, BASE(ModelRecipes), FIELD(words));

namespace
{
struct Arches
{
    GateRecipes recipes;
    Models models;
};

std::shared_ptr<const Arches> MakeArches(const std::string& language, float roadEdge)
{
    const auto english = LoadResource<GateRecipes>("Prefabs/Race/Gates");
    if (!english)
        return nullptr;
    // A copy, since the loaded resource is const and its signs are rewritten below. A language
    // without words, or a sign without a translation, keeps the text of the resource.
    const auto arches = std::make_shared<Arches>(*english);
    if (const auto words = english->words.find(language); words != english->words.end())
        for (SignRecipe& sign : arches->recipes.signs)
            for (SignMark& mark : sign.marks)
                if (const auto word = words->second.find(sign.name); !mark.text.empty() && word != words->second.end())
                    mark.text = word->second;
    // Has to follow the translation, as the models are made from the texts that the recipes hold
    // now.
    arches->models = MakeModels(arches->recipes, roadEdge);
    return arches;
}

// Whoever stands where an arch has its legs and flags makes room for it.
class Clearing
{
public:
    Clearing(const SceneObject& gate, float roadEdge) : m_toGate(InverseOf(gate.transform().ToWorld())), m_roadEdge(roadEdge) {}

    void Add(const ModelRecipe& arch)
    {
        for (const BodyRecipe& body : arch.bodies)
            for (int i = 0; body.isPaired && body.at.x > drawnForEdge && i < body.count; ++i)
                for (const float side : {1.0f, -1.0f})
                {
                    // One box spans all rows of a body. With 3 rows, 0.5 m apart, `rows` is 1 m:
                    // the box grows by 1 m and its middle moves 0.5 m on from the first row.
                    const Vector3 rows = body.rowStep * float(body.rows - 1), size = body.size + glm::abs(rows);
                    const Vector3 foot = body.at + body.step * float(i) + rows / 2.0f;
                    m_feet.push_back({{side * SpreadOver(m_roadEdge, foot.x), foot.y + body.size.y / 2, foot.z}, size / 2.0f});
                }
    }

    void ClearBeside(const TrackItem& piece) const
    {
        for (const LevelObjectCategory* thing : piece.object().GetAllInChildren<LevelObjectCategory>())
            if (IsInTheWay(thing->object(), thing->transform()))
                thing->object().SetActive(false);
        // Here the thing does not stand yet, so its prefab is measured as if it stood at this
        // place.
        for (const ttGizmoRef* place : piece.object().GetAllInChildren<ttGizmoRef>())
            if (place->prefab && IsInTheWay(*place->prefab, place->transform()))
                place->object().SetActive(false);
    }

private:
    bool IsInTheWay(const SceneObject& thing, const Transform& place) const
    {
        const Matrix4 toGate = m_toGate * place.ToWorld();
        if (std::abs(toGate[3].x) < m_roadEdge)                // a bridge or a tunnel stays
            return false;
        // Takes away the thing's own position, so that its parts count from its root and then from
        // `place`. A prefab's part 2 m from its root is thus tested 2 m from the place. For a
        // thing already standing there both cancel out.
        const Matrix4 toThing = InverseOf(thing.transform().ToWorld());
        return std::ranges::any_of(thing.GetAllInChildren<MeshRenderer>(true), [&](const MeshRenderer* part)
                                   { return part->mesh && IsInTheWay(*part->mesh, toGate * toThing * part->transform().ToWorld()); });
    }

    bool IsInTheWay(const Mesh& mesh, const Matrix4& toGate) const
    {
        const Bounds all = MoveBounds(mesh.bounds(), toGate);
        const float hides = all.extents.x < 1.5f ? 12.0f : 0.0f;       // metres before a flag; from there a sign would hide it
        for (Bounds foot : m_feet)
        {
            // Moves only the near side of the box: one from -0.5 to 0.5 m becomes -12.5 to 0.5 m.
            // `foot` is a copy, so the next mesh starts from the true size again.
            foot.center.z -= hides / 2;
            foot.extents.z += hides / 2;
            // The distance between both boxes on each axis, negative where they overlap. One
            // positive axis is enough to part them and spares the costly test of the triangles.
            const Vector3 gap = glm::abs(all.center - foot.center) - all.extents - foot.extents;
            if (std::max({gap.x, gap.y, gap.z}) > 0)
                continue;
            // Overlapping boxes prove little: a crown may arch over a foot without touching it. So
            // the triangles themselves decide.
            for (const std::vector<uint32_t>& corners : mesh.subMeshes)
                for (size_t i = 0; i + 2 < corners.size(); i += 3)
                {
                    const auto corner = [&](size_t k) { return TransformPoint(toGate, mesh.positions[corners[i + k]]); };
                    if (ReachesInto(foot, {corner(0), corner(1), corner(2)}))
                        return true;
                }
        }
        return false;
    }

    // Cuts the face at the six planes of the box in turn; whatever is left lies inside. This also
    // finds a large triangle that passes through the box with all its corners outside.
    static bool ReachesInto(const Bounds& box, std::vector<Vector3> face)      // cuts off what lies outside, side by side
    {
        for (const int axis : {0, 1, 2})
            for (const float side : {1.0f, -1.0f})
            {
                std::vector<Vector3> rest;
                for (size_t i = 0; i < face.size(); ++i)
                {
                    const Vector3 from = face[i], to = face[(i + 1) % face.size()];
                    const auto depth = [&](Vector3 point) { return box.extents[axis] - side * (point[axis] - box.center[axis]); };
                    if (depth(from) >= 0)
                        rest.push_back(from);
                    // The edge crosses the plane where the depth is 0: from depth 1 to -3 that is
                    // a quarter of the way. The signs differ here, so the divisor is never 0.
                    if ((depth(from) >= 0) != (depth(to) >= 0))
                        rest.push_back(Lerp(from, to, depth(from) / (depth(from) - depth(to))));
                }
                face = std::move(rest);
            }
        return !face.empty();
    }

    Matrix4 m_toGate;
    float m_roadEdge;
    std::vector<Bounds> m_feet;                // in the gate's own axes
};
}

void AddGateArch(GateArch arch, const TrackItem& piece, SceneObject& gate)
{
    const TrackItemGenParams* params = piece.Get<TrackItemGenParams>();
    if (!params)
        return;
    // The key names both things that shape the arches; without the width, a wider road could get
    // the legs of a narrow one.
    const auto arches = LoadOnce<Arches>(fmt::format("Arches {} {}", params->language, params->roadEdge),
                                         [&](std::string_view) { return MakeArches(params->language, params->roadEdge); });
    if (!arches)
        return;
    // In the order of GateArch, whose value is the index: a new kind of arch needs its banner at
    // the same position.
    constexpr const char* banners[] = {"start", "checkpoint", "finish"};
    Clearing clearing(gate, params->roadEdge);
    for (const char* name : {"frame", banners[int(arch)]})
    {
        const Model& model = arches->models.at(name);
        ShowModel(model, NewObject(name, &gate));
        clearing.Add(*model.recipe);
    }
    // The feet, and the 12 m kept free before them, can reach over a joint. At either end of the
    // track a neighbour may be null.
    for (const TrackItem* beside : std::initializer_list<const TrackItem*>{piece.prev, &piece, piece.next})
        if (beside)
            clearing.ClearBeside(*beside);
}
