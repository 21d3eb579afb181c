/*
 * Makes the sleeping copies from which road is laid: one for each piece and side that some segment
 * asks for, all under an inactive root that goes with this object. Both lists keep a place for
 * each prefab, null where no segment needs it, so a segment's prefabId is a valid index in either
 * and Of only has to pick the list.
 */
#include "track/road/PiecePrototypes.h"
#include "engine/Scene.h"
#include "foundation/ObjectExtensions.h"

PiecePrototypes::PiecePrototypes(const TrackData& data) : m_root(NewObject("road prototypes"))
{
    m_root->SetActive(false);
    const auto prototype = [&](const SceneObject& piece, bool mirrored)
    {
        SceneObject& copy = Instantiate(piece, m_root.get());
        copy.SetActive(false);
        TrackTemplate& made = GetOrAddComponent<TrackTemplate>(copy);
        made.Prepare();
        if (mirrored)
        {
            made.trackItem->MakeMirrored();
            // Prepared a second time, because the first time came before the mirroring.
            made.Prepare();
        }
        return Ref<TrackTemplate>(made);
    };
    for (size_t i = 0; i < data.segmentPrefabs.size(); ++i)
    {
        const auto isUsed = [&](bool mirrored)
        {
            return std::ranges::any_of(data.segments, [&](const SegmentData& segment)
            {
                return segment.prefabId == int(i) && segment.mirroring == mirrored;
            });
        };
        const SceneObject& piece = *data.segmentPrefabs[i];
        m_templatesOriginal.push_back(isUsed(false) ? prototype(piece, false) : nullptr);
        m_templatesMirrored.push_back(isUsed(true) ? prototype(piece, true) : nullptr);
    }
}

PiecePrototypes::~PiecePrototypes()
{
    if (m_root)
        DestroyNow(*m_root);
}

const TrackTemplate& PiecePrototypes::Of(const SegmentData& segment) const
{
    return *(segment.mirroring ? m_templatesMirrored : m_templatesOriginal).at(size_t(segment.prefabId));
}
