#pragma once
// A wait that the server has named, counted down between its answers. It is only for show, and drifts: when it has run out,
// its owner asks the server again.
#include "engine/Signal.h"

// For the owner of `seconds` to call once a second, as a RareUpdate tells him. What is not above 0 stands still and says nothing.
template<class Shown>
void CountOneSecondDown(float& seconds, Signal<Shown>& timeLeft, Signal<>& timeIsUp)
{
    if (seconds <= 0)
        return;
    const float left = --seconds;      // a listener may set a new wait
    timeLeft.Raise(Shown(left));
    if (left <= 0)
        timeIsUp.Raise();
}
