/*
 * Stops a film on request, and once at the start hands the configured speed to the clip player
 * beside it; without a player, neither does anything.
 */
#include "flow/spare/Movies.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"

DESCRIBE(MovieUIController, FIELD(moviePlayer));
TEMPLATE_COMPONENT(MovieUIController);
HANDLERS(MovieUIController, HANDLER(Skip));
DESCRIBE(AnimationSpeedController, FIELD(speed));
TEMPLATE_COMPONENT(AnimationSpeedController);

void MovieUIController::Skip()
{
    if (moviePlayer)
        moviePlayer->Stop();
}

void AnimationSpeedController::Start()
{
    if (ClipPlayer* clips = Get<ClipPlayer>())
        clips->speed = speed;
}
