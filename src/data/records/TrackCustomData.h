#pragma once

struct TrackCustomData                         // a player's own taste for one stage, or that of a timed event
{
    float scaleSlope = 0.5f, scaleTurn = 0.5f, scaleBanking = 0.5f, scaleTraffic = 0.5f;
};
