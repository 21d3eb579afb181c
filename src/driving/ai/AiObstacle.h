#pragma once
// On a box that stands on the road: the AI drives around it. Nothing else touches it, its collider sleeps.
#include "engine/Object.h"
#include "foundation/FastList.h"
#include "rezoai/RezoAI.h"

class TrackItem;

class AiObstacle : public Component
{
public:
    static const FastList<AiObstacle*>& All();         // on all pieces of the road

    RezoAIApi::CarInput GetInput() const;              // where it is on the road now

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    static FastList<AiObstacle*>& Live();
    void FindPlace();                                  // the piece may have been bent anew

    Ref<TrackItem> m_trackItem;
    Bounds m_localBounds;
    RezoAIApi::CarInput m_input;                       // its posZ counts from the start of the piece
    Subscription m_spawned;
};
