#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"

// The light behind something precious: turning rays and a glow, and on demand a ring with flying sparks. Style "rewardLight".
class RewardLight : public Component
{
public:
    void Shine(Color color, float strength);           // blends to it; strength: 0 to 1
    void Burst();

    void Update() override;

private:
    Ref<Image> m_rays{this, "lightRays"}, m_glow{this, "lightGlow"}, m_ring{this, "lightRing"}, m_spark{this, "lightSpark"};
    std::vector<Ref<Image>> m_sparks;
    int m_bursts = 0;
};
