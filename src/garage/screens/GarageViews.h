#pragma once
// Which screens make up the garage's two views.
#include "flow/ContextOwner.h"

std::vector<ScreenType> CarViewPanels();                       // those that make room for work on the car
void PushCarView(ContextOwner& screens);                       // onto an empty stack
void PushUpgradeView(ContextOwner& screens, int carId);        // onto the car view, in place of its panels
