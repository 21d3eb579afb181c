/*
 * Generates the racing line from the scene's track, or leaves it alone while there is no track or
 * no first piece.
 */
#include "track/course/RacingLine.h"
#include "track/road/CurveTrack.h"

void RacingLine::GenerateFromScene()
{
    Track* track = Track::instance();
    if (!track || !track->GetFirstTrackItem())
        return;
    Generate(*track);
    m_trackChanged.End();
}
