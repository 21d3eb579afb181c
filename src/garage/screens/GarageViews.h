#pragma once
// Which screens make up the garage's two views.

class ContextOwner;

void PushCarView(ContextOwner& screens);                       // onto an empty stack
void PushUpgradeView(ContextOwner& screens, int carId);        // onto the car view, in place of its panels
