#pragma once
#include <functional>

class ContextOwner;

struct RandomRaceResetMessage                          // other random races are on offer now
{
    static void Show(ContextOwner* screens, std::function<void()> onOk);
};
