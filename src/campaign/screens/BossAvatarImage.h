#pragma once
#include "flow/widgets/Badges.h"

// The picture of a boss: from the layout's list, boss 1 first, or by its name.
class BossAvatarImage : public SpriteArrayComponent
{
public:
    bool loadDynamically = false;
    std::string loadDynamicallyPrefix = "Art/Portraits/Faces/pers_";   // the boss's id follows

    static std::string GetBossNameLocId(int bossId);

    void SetAvatar(int bossId);
    void SetSprite(SpriteRef sprite) { SetImage(std::move(sprite)); }
};
