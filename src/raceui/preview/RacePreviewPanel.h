#pragma once
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

struct RaceChainMetaVask;

// The face and the name of a boss. Hidden where there is none. Style "chapterBoss".
class RacePreviewPanel : public Component
{
public:
    void Link(int raceChainId);
    void Link(const RaceChainMetaVask* raceChain);
    void LinkBoss(int bossId);

private:
    Ref<Image> m_bossImage{this, "face"};
    Ref<Text> m_bossName{this, "bossName"};
};
