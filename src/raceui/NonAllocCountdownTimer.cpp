/*
 * Splits a time into minutes, two digits of seconds and tenths, and writes each to its own text.
 */
#include "raceui/NonAllocCountdownTimer.h"
#include "engine/Template.h"
#include "flow/UIUtils.h"

DESCRIBE(NonAllocCountdownTimer, FIELD(urgentColor));
TEMPLATE_COMPONENT(NonAllocCountdownTimer);

// Everything is cut off, not rounded: 75.48 shows 1, 1, 5 and 4. Minutes are not split, so ten or
// more share one text.
void NonAllocCountdownTimer::SetTime(float seconds)
{
    const float time = std::max(seconds, 0.0f);
    const int whole = int(time);
    m_minutes->SetText(UIUtils::IntToStringAvoidAlloc(whole / 60));
    m_seconds1->SetText(UIUtils::IntToStringNonAlloc(whole % 60 / 10));
    m_seconds2->SetText(UIUtils::IntToStringNonAlloc(whole % 60 % 10));
    m_tenthsOfSecond->SetText(UIUtils::IntToStringNonAlloc(int((time - float(whole)) * 10)));
}

void NonAllocCountdownTimer::SetUrgent(bool urgent)
{
    for (Text* digit : {&*m_minutes, &*m_seconds1, &*m_seconds2, &*m_tenthsOfSecond})
        digit->SetColor(urgent ? urgentColor : Color{1, 1, 1, 1});
}
