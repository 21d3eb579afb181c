#pragma once
#include <optional>

// A banner does not jump at a player who only passes through.
class AppearDelay
{
public:
    static constexpr double APPEAR_DELAY_SECONDS = 1;

    bool HasHeld(bool isInPlace);                      // ask at each scan; after a yes it begins anew

private:
    std::optional<double> m_since;                     // seconds of real time
};
