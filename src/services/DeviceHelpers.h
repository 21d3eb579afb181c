#pragma once
// Small things around the machine and the installation.
#include "engine/Object.h"

struct ContentCheck
{
    static bool IsContentAvailable();                  // the game's own files, and those that the build makes from them
};

// Gives back the memory of assets that nobody holds.
struct MemoryUtils
{
    static void ClearAll();
};

// Does so when the system runs out of memory.
class MemoryWarningReceiver : public Component
{
    void Awake() override;

    Subscription m_memoryRunsLow;
};
