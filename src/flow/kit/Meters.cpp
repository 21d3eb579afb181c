/*
 * Shows amounts as bars, rows of figures, a countdown and a badge. A StatRow hands its shares on
 * to its ProgressBar, and both colour a change by comparing the shares, not by the sign in the
 * text. The countdown stores its end and not what is left, so it stays right however seldom Update
 * runs, and it rewrites its text only when the whole second changes.
 */
#include "flow/kit/Meters.h"
#include "data/texts/LocDB.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/ui/layout/LayoutFile.h"
#include "flow/UIUtils.h"
#include "flow/kit/Motion.h"

DESCRIBE(ProgressBar, STORED_AS("ProgressBar"));
TEMPLATE_COMPONENT(ProgressBar);
DESCRIBE(StatRow, FIELD(caption));
TEMPLATE_COMPONENT(StatRow);
DESCRIBE(CountdownChip, FIELD(urgentBelow), FIELD(endText));
TEMPLATE_COMPONENT(CountdownChip);
DESCRIBE(NoticeBadge, STORED_AS("NoticeBadge"));
TEMPLATE_COMPONENT(NoticeBadge);

static void FillBarTo(Image& bar, float share)
{
    // A new value may come while the bar still fills, and two tweens must not pull at it together.
    KillTweens(bar);
    TweenFill(bar, Clamp01(share), countingTime).Ease(Ease::OutCubic).Unscaled();
}

static Color ColorOfChange(float share, float shareAfter)
{
    return StyleColor(shareAfter < share ? "loss" : "gain");
}

void ProgressBar::Set(float share, float shareAfter)
{
    // What m_change shows beyond m_fill is the difference. From 0.5 to 0.7 they fill to 0.5 and
    // 0.7 in the gain colour; from 0.5 to 0.3, to 0.3 and 0.5 in the loss colour.
    FillBarTo(*m_fill, std::min(share, shareAfter));
    FillBarTo(*m_change, std::max(share, shareAfter));
    m_change->SetEnabled(share != shareAfter);
    m_change->SetColor(ColorOfChange(share, shareAfter));
}

void StatRow::Awake()
{
    if (!caption.empty())
        UIUtils::SetTextLocTag(*m_caption, caption);
}

void StatRow::Set(std::string_view value, float share, std::string_view change, float shareAfter)
{
    m_value->SetText(value);
    m_change->object().SetActive(!change.empty());
    m_change->SetText(change);
    m_change->SetColor(ColorOfChange(share, shareAfter));
    m_bar->Set(share, shareAfter);
}

// Countdown

void CountdownChip::SetSecondsLeft(double seconds)
{
    m_end = Time::RealTime() + seconds;
    // Show also sets m_shown, so setting 0 seconds shows the end without raising ended: Update
    // then sees no change.
    Show(SecondsLeft());
}

int64_t CountdownChip::SecondsLeft() const
{
    // 3.2 seconds count as 4. Without the small subtraction, a rounding error just above 60 would
    // show 61. Past the end it stays at 0.
    return std::max(int64_t(std::ceil(m_end - Time::RealTime() - 1e-6)), int64_t(0));      // whole seconds stay whole
}

void CountdownChip::Update()
{
    const int64_t seconds = SecondsLeft();
    if (seconds == m_shown)
        return;
    // Shown before ended is raised, so a listener may set a new time without having it overwritten
    // here.
    Show(seconds);
    if (seconds == 0)
        ended.Raise();
}

void CountdownChip::Show(int64_t seconds)
{
    constexpr int64_t hour = 3600;
    m_shown = seconds;
    if (seconds == 0 && !endText.empty())
    {
        m_text->SetText("<sprite name=\"tick\"> " + LocDB::Get(endText));
        m_text->SetColor(StyleColor("gain"));
        return;
    }
    // Letters begin above one hour. Exactly 3600 goes to TimeToString with true as its second
    // argument, 3599 with false.
    const std::string time = seconds > hour ? UIUtils::FormatTimeWithLetters(seconds) : UIUtils::TimeToString(seconds, seconds == hour);
    m_text->SetText("<sprite name=\"clock\"> " + time);
    // Compares the rounded seconds, so with a limit of 10 the colour turns at 9.
    m_text->SetColor(StyleColor(float(seconds) < urgentBelow ? "loss" : "text"));
}

// Badge

void NoticeBadge::SetCount(int count)
{
    object().SetActive(count > 0);
    m_count->SetText(count > 99 ? "99+" : std::to_string(count));
    // Measured after the text is set. A short number keeps the badge 36 by 36; a text 30 wide
    // makes it 46.
    RectOf(*this).SetSize({std::max(36.0f, m_count->PreferredSize().x + 16), 36});
}

void NoticeBadge::SetDot(bool shown)
{
    object().SetActive(shown);
    m_count->SetText({});
    RectOf(*this).SetSize({20, 20});
}
