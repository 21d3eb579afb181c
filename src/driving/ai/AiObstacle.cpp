#include "driving/ai/AiObstacle.h"
#include "driving/ai/RezoAICarAgent.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "track/road/TrackItem.h"

DESCRIBE(AiObstacle, STORED_AS("AiObstacle"));
TEMPLATE_COMPONENT(AiObstacle);

FastList<AiObstacle*>& AiObstacle::Live()
{
    static FastList<AiObstacle*>& live = *new FastList<AiObstacle*>;
    return live;
}

const FastList<AiObstacle*>& AiObstacle::All()
{
    return Live();
}

void AiObstacle::Awake()
{
    m_trackItem = object().GetInParents<TrackItem>();
    m_input.uid = NextAgentUid();
    if (BoxCollider* collider = Get<BoxCollider>())
    {
        m_localBounds = {collider->center, collider->size / 2.0f};
        collider->SetEnabled(false);
    }
}

void AiObstacle::OnEnable()
{
    if (!m_trackItem)
        return;
    FindPlace();
    m_spawned = m_trackItem->spawned.Subscribe([this](TrackItem&) { FindPlace(); });
    Live().Add(this);
}

void AiObstacle::FindPlace()
{
    const TrackSpline::ProjectedPoint place = m_trackItem->trackSpline->ProjectPoint(transform().PointToWorld(m_localBounds.center));
    const float stretch = std::max(m_trackItem->length / m_trackItem->initialLength, 1.0f);
    m_input.posX = place.across;
    m_input.posZ = place.along;
    m_input.halfWidth = m_localBounds.extents.x + 0.5f;
    m_input.halfHeight = (m_localBounds.extents.z * 1.1f + 3) * stretch;
}

void AiObstacle::OnDisable()
{
    m_spawned.End();
    Live().RemoveSwapBack(this);
}

RezoAIApi::CarInput AiObstacle::GetInput() const
{
    RezoAIApi::CarInput input = m_input;
    input.posZ += m_trackItem->distanceFromStart;
    return input;
}
