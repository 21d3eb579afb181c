/*
 * Builds a road curve by curve and, where it is endless, extends it ahead of an anchor and removes
 * it behind. TrackBuilder measures how much road there is and has Track add or remove curves;
 * Track starts the bending of new pieces and shows them later, together. The curves stand in
 * driving order, and only the first m_shown of them are given out as track items.
 */
#include "track/road/CurveTrack.h"
#include "data/rules/StageRules.h"
#include "engine/Scene.h"
#include "engine/Template.h"
#include "foundation/ObjectExtensions.h"
#include "track/road/PiecePrototypes.h"
#include "track/road/TrackDataProvider.h"

DESCRIBE(Track, BASE(Component));
TEMPLATE_COMPONENT(Track);
DESCRIBE(TrackBuilder, FIELD(desiredFrontLength), FIELD(desiredBackLength), FIELD(anchor));
TEMPLATE_COMPONENT(TrackBuilder);

namespace
{
// Pieces appear this long after their bending began, however fast the machine is: a race must not depend on it.
constexpr int stepsToBend = 15;
constexpr int stepsBetweenUpdates = 50;        // one second
}

Track* Track::instance()
{
    // The reference is never destroyed, so it stays usable while the program shuts down. Once its
    // track is gone, the next call searches again.
    static Ref<Track>& track = *new Ref<Track>;
    if (!track)
        track = FindComponent<Track>();
    return track.get();
}

// A failed load leaves the present road standing. Custom data is applied after the stage's seed
// and so has the last word. A free stage gets no length.
bool Track::Init(const StageMetaVask& stage, const TrackCustomData* custom)
{
    std::optional<TrackData> data = TrackData::Load(stage.levelResourcePath);
    if (!data)
        return false;
    if (stage.levelSeed >= 1)
        data->seed = stage.levelSeed;
    if (custom)
        data->Patch(*custom);
    Build(std::move(*data), stage.stageType == StageType::Free ? std::nullopt : GetTrackLength(stage));
    return true;
}

void Track::Build(TrackData data, std::optional<float> length)
{
    // The provider and the prototypes are made from m_data, so the old ones go before it is
    // replaced.
    Cleanup();
    m_data = std::move(data);
    m_length = length;
    m_prototypes = std::make_shared<PiecePrototypes>(m_data);
    m_provider = std::make_shared<TrackDataProvider>(m_data);
    GetOrAddComponent<TrackBuilder>(object()).Build();
}

void Track::Cleanup()
{
    for (TrackCurve& curve : m_curves)
        if (curve.piece)
            DestroyNow(curve.piece->object());
    m_curves.clear();
    m_shown = 0;
    m_provider.reset();
    m_prototypes.reset();
}

// Pieces

float Track::AddCurve()
{
    TrackDataProvider::Curve next = m_provider->GetNext();
    return AddCurve(*next.segment, next.shape, next.length, std::move(next.room));
}

// Begins where the curve before it ends, or at the origin if it is the first. The end is known at
// once, so further curves can be chained while this one is still being bent. Each call restarts
// the wait, so a batch appears a fixed number of steps after its last piece was added.
float Track::AddCurve(const SegmentData& segment, const CurveShape& shape, float length, LandRoom room)
{
    TrackCurve& curve = m_curves.emplace_back();
    curve.piece = Instantiate(m_prototypes->Of(segment), &object());
    if (m_curves.size() > 1)
        curve.start = m_curves[m_curves.size() - 2].end;
    const BendSettings settings{.unbankRange = m_data.unbankRange, .room = std::move(room)};
    const auto bent = std::make_shared<BentCurve>(curve.start, shape, length, settings);
    curve.end = bent->end();
    curve.bending = curve.piece->Wrap(bent);
    m_stepsToShow = stepsToBend;
    return length;
}

// The first curve must be shown already, since m_shown goes down with it. UpdateTrack ensures this
// by returning while pieces are being bent.
void Track::RemoveFirstCurve()
{
    TrackItem& item = *m_curves.front().piece->trackItem;
    item.OnBeforeDespawned();
    item.Unlink();
    DestroyNow(item.object());
    m_curves.erase(m_curves.begin());
    --m_shown;
}

void Track::Show(TrackCurve& curve, TrackItem* before)
{
    TrackItem& item = *curve.piece->trackItem;
    item.distanceFromStart = before ? before->distanceFromStart + before->length : -m_data.startDistance;
    curve.piece->Show(curve.bending.Result(), curve.start);
    curve.bending = {};
    if (before)
        before->LinkNext(item);
}

void Track::WrapComplete()
{
    if (!isWrapping())
        return;
    // m_shown grows only after Show, so GetLastTrackItem gives the piece before, or null for the
    // very first.
    for (; m_shown < m_curves.size(); ++m_shown)
        Show(m_curves[m_shown], GetLastTrackItem());
    RaiseTrackChanged();
}

void Track::FixedUpdate()
{
    if (isWrapping() && --m_stepsToShow <= 0)
        WrapComplete();
}

// Asking for pieces

TrackItem* Track::GetFirstTrackItem() const
{
    return m_shown > 0 ? m_curves.front().piece->trackItem.get() : nullptr;
}

TrackItem* Track::GetLastTrackItem() const
{
    return m_shown > 0 ? m_curves[m_shown - 1].piece->trackItem.get() : nullptr;
}

TrackItem* Track::GetNearestTrackItem(Vector3 point, float& along, float& across) const
{
    return BaseTrackExtensions::FindNearestTrackItem(*this, point, along, across);
}

// The world's shifts

void Track::OnEnable()
{
    FloatingObject::OnEnable();
    if (FloatingOrigin* origin = FloatingOrigin::instance())
        origin->RegisterBlocker(*this);
}

void Track::OnDisable()
{
    FloatingObject::OnDisable();
    if (FloatingOrigin* origin = FloatingOrigin::instance())
        origin->UnregisterBlocker(*this);
}

// The pieces move and not the track's object: else their places would grow, and grow inexact, with every kilometre.
void Track::OnChangeWorldOrigin(Vector3 offset)
{
    for (TrackCurve& curve : m_curves)
    {
        // Both ends move, also for curves not yet shown: Show places a piece by its start, and the
        // next curve begins at the last end.
        curve.start.position -= offset;
        curve.end.position -= offset;
        curve.piece->transform().SetLocalPosition(curve.start.position);
        curve.piece->trackItem->OnUpdateTransform();
    }
}

// How much road there is

void TrackPosition::Update(const IBaseTrack& track, Vector3 worldPosition)
{
    TrackItem* item = curve.get();
    BaseTrackExtensions::FindTrackItem(track, item, worldPosition, alongCurve, acrossCurve);
    curve = item;
}

// Forgets the anchor's place on the old road, lays the first stretch and shows it without the
// usual wait.
void TrackBuilder::Build()
{
    m_anchorPosition = {};
    m_stepsToUpdate = stepsBetweenUpdates;
    UpdateTrack();
    Get<Track>()->WrapComplete();
}

void TrackBuilder::FixedUpdate()
{
    const Track& track = *Get<Track>();
    if (!track.endless() || track.curves().empty() || --m_stepsToUpdate > 0)
        return;
    m_stepsToUpdate = stepsBetweenUpdates;
    UpdateTrack();
}

void TrackBuilder::UpdateTrack()
{
    Track& track = *Get<Track>();
    if (track.isWrapping())
        return;
    const std::vector<TrackCurve>& curves = track.curves();
    const auto lengthOf = [&](size_t i) { return curves[i].piece->trackItem->length; };
    // Road before the start line does not count towards the target: with a start distance of 100 m
    // and a length of 1000 m, at least 1100 m are laid.
    float ahead = -track.startDistance(), behind = 0;
    if (track.endless())
    {
        if (anchor)
            m_anchorPosition.Update(track, anchor->transform().position());
        const auto& [item, along, across] = m_anchorPosition;
        size_t next = 0;
        // Without a piece under the anchor, behind stays 0, so nothing is removed and all pieces
        // count as ahead.
        if (item)
        {
            for (; curves[next].piece->trackItem != item; ++next)
                behind += lengthOf(next);
            behind += along;
            ahead = lengthOf(next++) - along;
        }
        for (; next < curves.size(); ++next)
            ahead += lengthOf(next);
    }
    // A piece goes only if enough road remains without it: for a desired 200 m, a first piece of
    // 100 m stays at 290 m behind and goes at 300 m.
    while (!curves.empty() && behind - lengthOf(0) >= desiredBackLength)
    {
        // Has to come before the removal, after which index 0 is the next piece.
        behind -= lengthOf(0);
        track.RemoveFirstCurve();
    }
    const float target = track.length().value_or(desiredFrontLength);
    while (ahead < target)
        ahead += track.AddCurve();
}
