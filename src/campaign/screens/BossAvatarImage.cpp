/*
 * Shows a boss's portrait from a sprite list or a loaded file, and builds the localization key of
 * his name.
 */
#include "campaign/screens/BossAvatarImage.h"
#include "engine/Template.h"

DESCRIBE(BossAvatarImage, FIELD(sprites), FIELD(loadDynamically), FIELD(loadDynamicallyPrefix));
TEMPLATE_COMPONENT(BossAvatarImage);

std::string BossAvatarImage::GetBossNameLocId(int bossId)
{
    return fmt::format("#monologue_character_{}_name", bossId);
}

void BossAvatarImage::SetAvatar(int bossId)
{
    // Ids count from 1, so boss 3 has index 2.
    if (!loadDynamically)
        SetImageByIndex(bossId - 1);
    else
        SetSprite(bossId < 1 ? nullptr : ResourcesUtils::LoadSprite(loadDynamicallyPrefix + std::to_string(bossId)));
}
