/*
 * Selects a race camera by index and ignores an index outside the list.
 */
#include "render/CameraSwitch.h"

void CameraSwitch::SetRaceCameraIndex(int index)
{
    if (index < 0 || index >= int(raceCameras.size()))
        return;
    m_currCameraIndex = index;
    ApplyCurrentCameraIndex(true);
}
