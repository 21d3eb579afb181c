/*
 * Works out the width and the middle of both directions of a road from the x of their borders at
 * the start of the piece.
 */
#include "track/road/TrackItem.h"

void TrackItem::GetRoadWidth(float& leftWidth, float& leftCenterOffset, float& rightWidth, float& rightCenterOffset) const
{
    const auto x = [](const Ref<TrackSpline>& border) { return border->GetLocalPoint(0).x; };
    leftWidth = x(invRightBorder) - x(invLeftBorder);
    rightWidth = x(fwdRightBorder) - x(fwdLeftBorder);
    // Borders at -7 and -0.5 give a width of 6.5 and a middle of -3.75.
    leftCenterOffset = x(invRightBorder) - leftWidth / 2;
    rightCenterOffset = x(fwdLeftBorder) + rightWidth / 2;
}
