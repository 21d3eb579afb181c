#pragma once
// The road from above as a strip along the top of the window: every car, the finish, and what the generator still has to bring.
#include "engine/Object.h"

class DebugTrafficViewer : public Component
{
public:
    float windowHeightPercent = 20;
    float playerPosWindowPercent = 10;                 // from the left
    float windowViewDistance = 2000;                   // metres
    Color wndFoneColor{0, 0, 1, 1}, wndLineColor{1, 0.92f, 0.016f, 1}, laneColor = wndLineColor, labelsColor{1, 0, 0, 1};
    Color carPlayerColor = wndLineColor, carRivalColor{0, 0, 1, 1}, carPoliceColor{1, 0, 0, 1}, carTrafficColor{0.5f, 0.5f, 0.5f, 1};
    Color sectorsColor{0, 0, 1, 1};
    Vector2 viewCarSize{10, 6};                        // pixels
    float middleLineWidth = 0.2f;                      // metres
    float middleLineFactor = 1;

private:
    void Update() override;
};
