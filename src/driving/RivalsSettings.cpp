#include "driving/RivalsSettings.h"
#include "engine/Describe.h"
#include "engine/Resources.h"

DESCRIBE(RivalsSettings, FIELD(carEngineSmoke), FIELD(carFullMarker), FIELD(carHealthMarker), FIELD(carPositionMarker),
         FIELD(carRivalMarker), FIELD(carGhostMarker), FIELD(carGhostWithNicknameMarker), FIELD(endRaceForRivalCarAudioClips));

std::shared_ptr<const RivalsSettings> RivalsSettings::Load()
{
    return LoadResource<RivalsSettings>("Settings/RivalsSettings");
}
