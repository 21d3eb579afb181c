/*
 * Describes a standing obstacle to the driving AI as if it were a car. Awake measures its box
 * once, relative to the piece of track it belongs to; while enabled it is in a shared list, and
 * GetInput adds where that piece begins.
 */
#include "driving/AiObstacle.h"
#include "driving/RezoAICarAgent.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "track/TrackItem.h"

DESCRIBE(AiObstacle, STORED_AS("AiObstacle"));
TEMPLATE_COMPONENT(AiObstacle);

FastList<AiObstacle*>& AiObstacle::Live()
{
    // Never freed, so the list still exists for objects that are disabled while the program ends.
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
    Bounds box;
    if (BoxCollider* collider = Get<BoxCollider>())
    {
        box = {transform().DirectionFromWorld(collider->center), collider->size / 2.0f};
        // The box serves only as a measure here.
        collider->SetEnabled(false);
    }
    if (!m_trackItem)
        return;
    const Vector3 place = m_trackItem->transform().PointFromWorld(transform().position());
    const Vector3 forward = m_trackItem->transform().DirectionFromWorld(transform().forward());
    // Never below 1: a piece built 100 long and now 120 gives 1.2, while a shortened one leaves
    // the sizes alone.
    const float stretch = std::max(m_trackItem->length / m_trackItem->initialLength, 1.0f);
    m_input = {
        .posX = place.x + box.center.x,
        .posZ = (place.z + forward.z * box.center.z) * stretch,
        .halfWidth = box.extents.x + 0.5f,
        .halfHeight = (box.extents.z * 1.1f + 3) * stretch,
        .type = RezoAIApi::CarType::Obstacle,
        .uid = NextAgentUid(),
    };
}

void AiObstacle::OnEnable()
{
    // Only obstacles on a track piece are listed, because GetInput needs that piece.
    if (m_trackItem)
        Live().Add(this);
}

void AiObstacle::OnDisable()
{
    Live().RemoveSwapBack(this);
}

RezoAIApi::CarInput AiObstacle::GetInput() const
{
    RezoAIApi::CarInput input = m_input;
    input.posZ += m_trackItem->distanceFromStart;
    return input;
}
