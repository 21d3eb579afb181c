/*
 * Places drag rivals side by side on a common line. On two lanes they take turns: index 0 gets
 * 0.25, index 1 gets 0.75, index 2 gets 0.25 again.
 */
#include "race/StartPositions.h"

float StartPositionGenerator::GetNormalizedX(int index, int lanesCount) const
{
    if (lanesCount != 2)
        return GetNormalizedX(index);
    return index % 2 == 0 ? 0.25f : 0.75f;
}

std::vector<StartPosition> StartPositionGenerator::GenerateRivalStartPositionForDrag(int rivalsCount, int lanesCount) const
{
    std::vector<StartPosition> positions;
    for (int i = 0; i < rivalsCount; ++i)
        positions.push_back(CreateStartPosition(0, GetNormalizedX(i, lanesCount), false));
    return positions;
}
