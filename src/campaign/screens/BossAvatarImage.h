#pragma once
#include "flow/widgets/Badges.h"

// The face of a chapter's boss. The layout lists them, boss 1 first.
class BossAvatarImage : public SpriteArrayComponent
{
public:
    void SetAvatar(int bossId) { SetImageByIndex(bossId - 1); }
};
