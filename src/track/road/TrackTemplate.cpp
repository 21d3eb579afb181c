/*
 * Bends straight road pieces along a curve. Prepare gathers the meshes, splines and standing
 * objects of a template into a shared StraightPiece; Wrap hands that to a job, where Bend works
 * out new points without touching the scene; Show then places the piece and puts the result in
 * through TakeShape. The member lists and the lists in StraightPiece and BentPiece are matched by
 * index alone, so their order has to be the same in Prepare, Bend and TakeShape.
 */
#include "track/road/TrackTemplate.h"
#include "engine/physics/Physics.h"
#include "engine/render/MeshRenderer.h"
#include "track/road/SegmentTreeSorter.h"
#include "track/scenery/ObjectRandomView.h"
#include "track/scenery/Roadside.h"
#include "track/scenery/SceneParts.h"

BentPiece Bend(const StraightPiece& piece, const BentCurve& curve)
{
    // A bent piece stands where its curve begins, so its points stay small numbers.
    const Matrix4 toCurve = InverseOf(Pose(curve.start().position, Euler(curve.start().direction)));
    BentPiece bent;
    for (const StraightPiece::Shape& shape : piece.shapes)
    {
        // Points go from the mesh's axes to the piece's, are bent there, and come back by this
        // matrix. The objects inside the piece thus keep their own places, and only what their
        // meshes hold changes.
        const Matrix4 fromCurve = InverseOf(shape.toPiece) * toCurve;
        BentPiece::Shape& made = bent.shapes.emplace_back();
        made.positions.reserve(shape.mesh->positions.size());
        made.normals.reserve(shape.mesh->normals.size());
        for (size_t i = 0; i < shape.mesh->positions.size(); ++i)
        {
            const BentCurve::Place place = curve.PlaceOf(TransformPoint(shape.toPiece, shape.mesh->positions[i]));
            made.positions.push_back(TransformPoint(fromCurve, place.Position()));
            if (shape.mesh->normals.empty())
                continue;
            const Vector3 normal = TransformDirection(place.frame, TransformDirection(shape.toPiece, shape.mesh->normals[i]));
            made.normals.push_back(Normalize(TransformDirection(fromCurve, normal)));
        }
    }
    for (const StraightPiece::Line& line : piece.lines)
    {
        const Matrix4 fromCurve = InverseOf(line.toPiece) * toCurve;
        std::vector<Vector3>& made = bent.lines.emplace_back();
        for (const Vector3& point : line.points)
            made.push_back(TransformPoint(fromCurve, curve.PlaceOf(TransformPoint(line.toPiece, point)).Position()));
    }
    for (const StraightPiece::Thing& thing : piece.things)
    {
        const Matrix4 straight = thing.parentToPiece * Pose(thing.position, thing.rotation);
        const BentCurve::Place place = curve.PlaceOf(Vector3(straight[3]));
        // A thing keeps its shape: its origin alone is looked up on the curve, and the frame found
        // there turns it as a whole. Its old place is swapped for place.point, or it would be
        // counted twice.
        Matrix4 within = straight;
        within[3] = Vector4(place.point, 1);
        const Matrix4 local = InverseOf(thing.parentToPiece) * toCurve * place.frame * within;
        // Third and second columns are forward and up; made length 1, they give a rotation free of
        // any scale.
        bent.things.push_back({Vector3(local[3]), LookRotation(Normalize(Vector3(local[2])), Normalize(Vector3(local[1])))});
    }
    return bent;
}

float LandReachOf(const SceneObject& piece)
{
    // Also the least that is returned: ground out to 25 m gives 40, ground out to 60 m gives 60.
    float reach = 40;                          // some land is beside every road
    for (const MeshRenderer* renderer : piece.GetAllInChildren<MeshRenderer>(true))
        if (renderer->mesh && renderer->mesh->name == "ground")
            for (const Vector3& point : renderer->mesh->positions)
                reach = std::max(reach, std::abs(point.x));
    return reach;
}

// What stands below a thing goes along with it.
static void FindThings(const SceneObject& parent, std::vector<Ref<SceneObject>>& things)
{
    // The search ends at a thing found, since moving its children as well would move them twice.
    for (SceneObject* child : parent.children())
        if (child->Get<LevelObjectCategory>() || child->Get<ttGizmoRef>() || child->Get<ttGizmoView>())
            things.push_back(child);
        else
            FindThings(*child, things);
}

void TrackTemplate::Prepare()
{
    trackItem = Get<TrackItem>();
    if (!trackItem)
    {
        trackItem = object().Add<TrackItem>();
        trackItem->CreateFromGenParams();
    }
    if (trackItem->length <= 0)
        throw std::runtime_error("Road piece without a length: " + object().name);
    if (const TrackItemGenParams* params = Get<TrackItemGenParams>())
        for (const Ref<SceneObject>& trees : params->treeVariants)
            if (trees)
                SegmentTreeSorter::SortMeshForSegment(object(), *trees);

    auto straight = std::make_shared<StraightPiece>();
    const Matrix4 fromWorld = InverseOf(transform().ToWorld());
    const auto toPiece = [&](const SceneObject& part) { return fromWorld * part.transform().ToWorld(); };
    const auto isMovedWhole = [](const Component& part) { return part.object().GetInParents<LevelObjectCategory>() != nullptr; };
    // Emptied first, because a second call would otherwise append to the old lists and shift every
    // index.
    m_renderers.clear();
    m_colliders.clear();
    m_splines.clear();
    m_things.clear();
    for (MeshRenderer* renderer : object().GetAllInChildren<MeshRenderer>(true))
        if (renderer->mesh && !isMovedWhole(*renderer))
        {
            m_renderers.push_back(renderer);
            straight->shapes.push_back({renderer->mesh, toPiece(renderer->object())});
        }
    for (MeshCollider* collider : object().GetAllInChildren<MeshCollider>(true))
        if (collider->mesh && !isMovedWhole(*collider))
        {
            m_colliders.push_back(collider);
            straight->shapes.push_back({collider->mesh, toPiece(collider->object())});
        }
    for (TrackSpline* spline : object().GetAllInChildren<TrackSpline>(true))
    {
        m_splines.push_back(spline);
        straight->lines.push_back({spline->localPoints(), toPiece(spline->object())});
    }
    FindThings(object(), m_things);
    for (const Ref<SceneObject>& thing : m_things)
    {
        const Transform& place = thing->transform();
        // Local position and rotation count from the parent, so it is the parent's matrix that
        // goes along.
        straight->things.push_back({toPiece(*thing->parent()), place.localPosition(), place.localRotation()});
    }
    // A new object replaces the old one instead of changing it, so copies and running jobs that
    // hold the old one are not disturbed.
    m_straight = std::move(straight);
}

Job<BentPiece> TrackTemplate::Wrap(std::shared_ptr<const BentCurve> curve) const
{
    // The job holds shared pointers and not this component, so it does not depend on the template
    // living on. Prepare must have run before.
    return RunJob([piece = m_straight, curve = std::move(curve)] { return Bend(*piece, *curve); });
}

void TrackTemplate::TakeShape(const BentPiece& bent)
{
    const auto bend = [&](size_t i)
    {
        // The straight mesh is shared and has to stay as it is, so a copy is bent. Each new shape
        // starts from the straight one, and bends do not add up.
        auto mesh = std::make_shared<Mesh>(*m_straight->shapes[i].mesh);
        mesh->positions = bent.shapes[i].positions;
        mesh->normals = bent.shapes[i].normals;
        mesh->Changed();
        return mesh;
    };
    for (size_t i = 0; i < m_renderers.size(); ++i)
        m_renderers[i]->mesh = bend(i);
    // Colliders follow the renderers in shapes: with 3 renderers, collider 0 takes shape 3.
    for (size_t i = 0; i < m_colliders.size(); ++i)
        m_colliders[i]->mesh = bend(m_renderers.size() + i);
    for (size_t i = 0; i < m_splines.size(); ++i)
        m_splines[i]->SetLocalPoints(bent.lines[i]);
    for (size_t i = 0; i < m_things.size(); ++i)
        m_things[i]->transform().SetLocalPose(bent.things[i].position, bent.things[i].rotation);
}

void TrackTemplate::Show(const BentPiece& bent, const CurveEnd& start)
{
    // The pose comes first, as the splines work out their world points from it in TakeShape. It
    // has to be the start of the curve used for bending, which the bent points are relative to.
    transform().SetLocalPose(start.position, Euler(start.direction));
    TakeShape(bent);
    object().SetActive(true);
    trackItem->OnUpdateTransform();
    trackItem->OnAfterSpawned();
}
