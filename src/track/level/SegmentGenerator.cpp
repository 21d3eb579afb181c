/*
 * Bends copies of a season's straight pieces on demand and keeps them as templates. FindPrefab
 * answers from its list, or has FindSource find the straight piece and Make bend a copy with the
 * points that BendPiece computes. The templates hang under one inactive root that is destroyed
 * with the generator, so a segment must not be used after that.
 */
#include "track/level/SegmentGenerator.h"
#include "engine/Log.h"
#include "engine/render/Mesh.h"
#include "flow/widgets/TexturePreloader.h"
#include "foundation/ObjectExtensions.h"
#include "track/level/CurveFunctions.h"
#include "track/road/TrackTemplate.h"
#include "track/scenery/ObjectRandomView.h"

namespace LimitedTrack
{
// Leaves the piece unchanged and returns new places in the same order. Each point goes from its
// own space into that of the piece, is moved by the curve and goes back.
static BentPiece BendPiece(const StraightPiece& piece, const SegmentCurve& curve)
{
    BentPiece bent;
    for (const StraightPiece::Shape& shape : piece.shapes)
    {
        const Matrix4 fromPiece = InverseOf(shape.toPiece);
        BentPiece::Shape& made = bent.shapes.emplace_back();
        for (size_t i = 0; i < shape.mesh->positions.size(); ++i)
        {
            const Matrix4 frame = curve.FrameAt(TransformPoint(shape.toPiece, shape.mesh->positions[i]));
            made.positions.push_back(TransformPoint(fromPiece, Vector3(frame[3])));
            if (!shape.mesh->normals.empty())
                made.normals.push_back(Normalize(TransformDirection(fromPiece * frame * shape.toPiece, shape.mesh->normals[i])));
        }
    }
    for (const StraightPiece::Line& line : piece.lines)
    {
        std::vector<Vector3>& made = bent.lines.emplace_back();
        for (const Vector3& point : line.points)
            made.push_back(TransformPoint(InverseOf(line.toPiece), curve.Move(TransformPoint(line.toPiece, point))));
    }
    for (const StraightPiece::Thing& thing : piece.things)
    {
        Matrix4 place = thing.parentToPiece * Pose(thing.position, thing.rotation);
        const Matrix4 frame = curve.FrameAt(Vector3(place[3]));
        // The frame already holds the moved position. Left in, the offset would count twice: a
        // thing 30 m along would land about 60 m along.
        place[3] = Vector4(0, 0, 0, 1);
        const Matrix4 local = InverseOf(thing.parentToPiece) * frame * place;
        bent.things.push_back({Vector3(local[3]), LookRotation(Normalize(Vector3(local[2])), Normalize(Vector3(local[1])))});
    }
    return bent;
}

MemSegmentGenerator::MemSegmentGenerator(const StageMetaVask& stage, const AdvancedTrackSegmentsParams& params, std::string road)
    : m_stage(stage), m_params(params), m_road(std::move(road)), m_root(NewObject("_GeneratedRootCache"))
{
    m_root->SetActive(false);
}

MemSegmentGenerator::~MemSegmentGenerator()
{
    if (m_root)
        DestroyNow(*m_root);
}

// The first season that loads is kept for good, so a later name is sought only there. After a
// failed load the next call tries again. A disabled piece counts as missing.
std::shared_ptr<const SceneObject> MemSegmentGenerator::FindSource(std::string_view name)
{
    if (!m_currentSeason)
        m_currentSeason = TrackSegmentList::LoadSeasonByPrefab(name, m_road);
    if (m_currentSeason)
        for (const auto& source : m_currentSeason->segments)
            if (const TrackItemGenParams* params = source->Get<TrackItemGenParams>();
                source->name == name && params && params->isEnabled)
                return source;
    LogError(fmt::format("Source item not found or not enabled: {}", name));
    return nullptr;
}

// There is one template for each name, type, mirror and tilt. Callers hold plain pointers, which
// survive the growth of the list because the segments are allocated one by one. A segment is
// listed only after Make, so a throw leaves no half-made one behind.
const GeneratedSegment* MemSegmentGenerator::FindPrefab(std::string_view name, SegmentType type, MirrorType mirror, int tiltAngle)
{
    for (const auto& known : m_generatedItems)
        if (known->name == name && known->type == type && known->mirror == mirror && known->tiltAngle == tiltAngle)
            return known.get();
    const std::shared_ptr<const SceneObject> source = FindSource(name);
    if (!source)
        return nullptr;
    auto segment = std::make_unique<GeneratedSegment>(GeneratedSegment{std::string(name), type, mirror, tiltAngle});
    Make(*segment, *source);
    return m_generatedItems.emplace_back(std::move(segment)).get();
}

// Gives null until FindPrefab has loaded a season. If no piece is marked for this use, the
// season's first one serves.
const GeneratedSegment* MemSegmentGenerator::GetBackTrackPrefab()
{
    if (!m_currentSeason || m_currentSeason->segments.empty())
        return nullptr;
    const auto& segments = m_currentSeason->segments;
    const auto isForBack = [](const auto& segment) { return segment->template Get<TrackItemGenParams>()->useAsBackSegment; };
    const auto found = std::ranges::find_if(segments, isForBack);
    return FindPrefab((found == segments.end() ? segments.front() : *found)->name, SegmentType::Direct, MirrorType::None, 0);
}

// Prepare runs again after mirroring and after the lines are tessellated, so that the next step
// works on the changed copy. The metrics are taken after mirroring too, since the bank depends on
// the lane widths of each side.
void MemSegmentGenerator::Make(GeneratedSegment& segment, const SceneObject& source)
{
    SceneObject& copy = Instantiate(source, m_root.get());
    copy.SetActive(false);
    TrackTemplate& made = GetOrAddComponent<TrackTemplate>(copy);
    made.Prepare();
    TrackItem& item = *made.trackItem;
    if (segment.mirror == MirrorType::Both)
    {
        item.MakeMirrored();
        made.Prepare();
    }
    const SegmentCurve curve(segment.type, item.GetTrackMetrics(), m_stage, m_params, float(segment.tiltAngle));
    segment.turnAngleDeg = curve.turnAngleDeg();
    for (TrackSpline* line : copy.GetAllInChildren<TrackSpline>(true))
        SplinePointsTessellator::Tessellate(segment.type, *line, curve);
    made.Prepare();
    made.TakeShape(BendPiece(made.straight(), curve));
    item.length = item.trackSpline->length();
    Transform& connect = item.connectPoint->transform();
    // TrackBuilder::Lay chains the pieces by this local pose, so it has to follow the same curve
    // as the mesh.
    const Matrix4 end = curve.FrameAt(connect.localPosition());
    connect.SetLocalPose(Vector3(end[3]), LookRotation(Vector3(end[2]), Vector3(end[1])));
    segment.piece = item;
    TexturePreloader::PreloadObject(copy);
    for (const ttGizmoRef* place : copy.GetAllInChildren<ttGizmoRef>(true))
        place->PreloadObject();
}
}
