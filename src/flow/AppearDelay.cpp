/*
 * Answers yes once something was in place for a second without a break, then counts anew.
 */
#include "flow/AppearDelay.h"
#include "engine/Time.h"

bool AppearDelay::HasHeld(bool isInPlace)
{
    const double since = m_since.value_or(Time::UnscaledNow());
    const bool hasHeld = isInPlace && Time::UnscaledNow() - since >= APPEAR_DELAY_SECONDS;
    m_since = isInPlace && !hasHeld ? std::optional(since) : std::nullopt;
    return hasHeld;
}
