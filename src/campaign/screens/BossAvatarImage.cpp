#include "campaign/screens/BossAvatarImage.h"
#include "engine/Template.h"

DESCRIBE(BossAvatarImage, FIELD(sprites));
TEMPLATE_COMPONENT(BossAvatarImage);
