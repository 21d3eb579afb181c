/*
 * Builds a track from a given list of curves in place of the old one. Segments and prefabs are
 * listed first, then the prototypes are made from them, and only then can AddCurve be given the
 * length of each prototype's spline.
 */
#include "track/road/CurveTrack.h"
#include "engine/Log.h"
#include "track/road/PiecePrototypes.h"

void Track::WrapCurves(const std::vector<PlacedCurve>& curves)
{
    // Each missing prefab gets its warning, and the old track stays, since Cleanup comes after
    // this check.
    const auto missing = std::ranges::count(curves, nullptr, &PlacedCurve::templatePrefab);
    for (int i = 0; i < int(missing); ++i)
        LogWarning("Curve has null template prefab!");
    if (missing > 0)
        return;
    Cleanup();
    m_data = {.startDistance = 0};
    for (const PlacedCurve& curve : curves)
    {
        // The size before the push is the index the prefab gets on the next line, so the two lines
        // must keep their order.
        m_data.segments.push_back({.prefabId = int(m_data.segmentPrefabs.size()), .mirroring = curve.mirroring});
        m_data.segmentPrefabs.push_back(curve.templatePrefab);
    }
    m_prototypes = std::make_shared<PiecePrototypes>(m_data);
    m_length = 0;
    for (size_t i = 0; i < curves.size(); ++i)
    {
        const SegmentData& segment = m_data.segments[i];
        *m_length += AddCurve(segment, curves[i].shape, m_prototypes->Of(segment).trackItem->trackSpline->length(), {});
    }
    WrapComplete();
}
