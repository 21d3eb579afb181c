#pragma once
#include "engine/Object.h"

// Tells the player when his profile was damaged or cannot be saved: in the menus, and when no other dialog is open.
class ProfileNotice : public Component
{
public:
    void Update() override;
};
