/*
 * Turns a car's specs into bars and printed figures, either as they are or with the gain of a part
 * tried on. UpgradeInfoPanel rounds the current and the coming specs and hands the difference to
 * its bars, which move there from what they show at the moment. CarSpecsPanel skips the gains and
 * fills its rows at once. Both share the helpers for rounding, for units and for the share of a
 * bar.
 */
#include "economy/screens/upgrades/CarFigures.h"
#include "core/Service.h"
#include "data/texts/LocDB.h"
#include "data/tuning/GlobalParams.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/LayoutFile.h"
#include "foundation/MathHelpers.h"
#include "foundation/Numbers.h"
#include "garage/Garage.h"
#include "garage/screens/CarWidgets.h"
#include "persistence/UserSettings.h"

DESCRIBE(CarStateProgressBar, FIELD(unitsTag), FIELD(formatType));
TEMPLATE_COMPONENT(CarStateProgressBar);
DESCRIBE(UpgradeInfoPanel, STORED_AS("UpgradeInfoPanel"));
TEMPLATE_COMPONENT(UpgradeInfoPanel);
DESCRIBE(CarSpecsPanel, STORED_AS("CarSpecsPanel"));
TEMPLATE_COMPONENT(CarSpecsPanel);

static float ShareOfBar(float value, float from, float to)
{
    // The ends may run downwards: from 12 to 2, a value of 7 gives -5 / -10 = 0.5. Equal ends
    // would divide by zero, so they give an empty bar.
    return from == to ? 0 : (value - from) / (to - from);
}

// As every screen prints it, so that a car has the same figures everywhere.
static float Rounded(float value, int decimals)
{
    // Scales up, rounds and scales back, in double to lose less on the way: 7.346 with two
    // decimals becomes 735 and then 7.35.
    const double scale = std::pow(10.0, decimals);
    return float(std::nearbyint(double(value) * scale) / scale);
}

static std::string FigureWithUnit(float value, std::string_view decimals, std::string_view unitKey)
{
    // The point in the pattern is not a decimal: ".##" has three characters and gives two places.
    // An empty pattern is caught first, as it would give -1.
    const int places = decimals.empty() ? 0 : int(decimals.size()) - 1;
    return FormatLocalizedNumberWithK(Rounded(value, places), decimals) + (unitKey.empty() ? "" : " " + LocDB::Get(unitKey));
}

static const char* SpeedUnitKey()
{
    return UserSettings::isSpeedMph() ? "#ui_setSpeedUnitMPH" : "#ui_setSpeedUnitKMH";
}

static float InSpeedUnit(float kph)
{
    return ConvertToMphIfNeeded(kph, UserSettings::isSpeedMph());
}

// One bar

void CarStateProgressBar::Set(Numbers target, bool animate)
{
    // Float leftovers of a subtraction count as no gain. ShowFills would otherwise enlarge them
    // into a visible stretch.
    if (std::abs(target.addValue) < 0.001f)
        target.addValue = 0;
    if (!animate || target == m_shown)
        return ForceSet(target);
    // Starts from what is on the screen, so a target that changes halfway does not make the bar
    // jump back.
    m_start = m_shown;
    m_target = target;
    m_progress = 0;
    Step();
    // One step has been taken, so a value that has to move is still short of its target here. A
    // change of the gain alone does not pulse.
    if (m_shown.value != target.value)
        Pulse();
}

void CarStateProgressBar::ForceSet(const Numbers& numbers)
{
    m_shown = numbers;
    m_progress = 1;
    UpdateAllValues();
}

void CarStateProgressBar::Update()
{
    if (m_progress < 1)
        Step();
}

void CarStateProgressBar::Step()
{
    m_progress = std::min(m_progress + ANIMATION_CLAMPED_STEP, 1.0f);
    // The four numbers move together. At a progress of 1 std::lerp returns the target exactly, so
    // a later Set with the same target finds it equal to m_shown.
    for (const auto number : {&Numbers::minValue, &Numbers::maxValue, &Numbers::value, &Numbers::addValue})
        m_shown.*number = std::lerp(m_start.*number, m_target.*number, m_progress);
    UpdateAllValues();
}

void CarStateProgressBar::Pulse()
{
    if (!m_background)
        return;
    // A pulse still running would pull at the same scale as the new one.
    KillTweens(*m_background);
    TweenSequence()
        .Append(TweenScale(*m_background, {1, 1.2f, 1}, 0.5f).Ease(Ease::OutSine))
        .Append(TweenScale(*m_background, 1, 0.2f).Ease(Ease::OutSine));
}

void CarStateProgressBar::UpdateAllValues()
{
    // The product lets a falling range count the other way. From 12 to 2 seconds, a change of -0.5
    // gives +5 and is a gain, while +0.5 gives -5 and is a loss.
    const bool isWorse = m_shown.addValue * (m_shown.maxValue - m_shown.minValue) < 0;
    const Color color = StyleColor(isWorse ? "loss" : "gain");
    m_fillAdd->SetColor(color);
    m_addText->SetColor(color);
    ShowFills();
    ShowTexts();
}

// One part moves a bar by a hair, so small gains are drawn larger than they are.
void CarStateProgressBar::ShowFills()
{
    constexpr float leastGain = 0.05f, magnification = 7;
    const auto& [minValue, maxValue, value, addValue] = m_shown;
    const float share = ShareOfBar(value, minValue, maxValue);
    float gain = ShareOfBar(value + addValue, minValue, maxValue) - share;
    // On a bar from 0 to 100 with a value of 60, a gain of 1 is a share of 0.01 and is drawn as
    // 0.07. A gain of 6, a share of 0.06, is drawn as it is.
    if (addValue != 0 && gain < leastGain)
        gain = std::max(gain * magnification, leastGain);
    const float end = share + gain;
    // When the two run over the bar, both shrink in proportion: a share of 0.9 and a gain of 0.3
    // end at 1.2, so the fill stops at 0.75 and the gain takes the rest.
    m_fill->SetFillAmount(end > 1 ? share / end : share);
    m_fillAdd->SetFillAmount(std::min(end, 1.0f));
}

void CarStateProgressBar::ShowTexts()
{
    m_valueText->SetText(FigureWithUnit(m_shown.value, formatType, unitsTag));
    const std::string gain = FormatLocalizedNumberWithK(std::abs(m_shown.addValue), formatType);
    const bool isShown = gain.find_first_of("123456789") != gain.npos;         // not one that rounds to nothing
    m_addText->SetText(isShown ? (m_shown.addValue > 0 ? "+" : "−") + gain : "");
    m_addText->object().SetActive(isShown);
    m_addSign->SetActive(isShown);
    // The sign follows the number and the colour follows the benefit: 0.3 seconds less is flipped
    // by the negative scale but has the colour of a gain.
    m_addSign->transform().SetLocalScale({1, m_shown.addValue < 0 ? -1.0f : 1.0f, 1});
}

// With a part tried on

// The gain is the difference of the rounded figures. Rounded by itself, "114 +2" could turn into 117.
static CarStateProgressBar::Numbers AsPrinted(float from, float to, float now, float then, int decimals)
{
    // From 114.4 to 116.6 the screen shows 114 and later 117, so the gain has to be 3, although
    // the raw 2.2 would print as 2.
    const float shown = Rounded(now, decimals);
    return {Rounded(from, decimals), Rounded(to, decimals), shown, Rounded(then, decimals) - shown};
}

void UpgradeInfoPanel::Set(const UpgradeMetaVask* upgrade, const CarSpecs& newSpecs, bool isMax)
{
    // Stored before the early return, because UpdateSpecs passes both back in with new figures.
    m_upgrade = upgrade;
    m_isMax = isMax;
    const CarSelection& selection = CarSelection::Get();
    if (!selection.visibleCar)
        return LogWarning("UpgradeInfoPanel -> UpdateInfo: car is NULL! ");
    UpgradeService& upgrades = Service<UpgradeService>();
    const CarSpecs now = upgrades.GetSelectedCarCurrentSpecs(selection.visibleCar.get(), selection.currentCarId);
    // With nothing left to gain the car is compared with itself, and the gains come out as zero.
    const CarSpecs& then = isMax ? now : newSpecs;
    const auto& limits = GlobalParams::instance().car;

    // Without a selected car or an upgrade the rating keeps its last figures, while the other bars
    // are still set.
    if (selection.currentCarId && upgrade)
        m_rating->Set({0, float(upgrades.GetMaxCarRating(now.carId)), float(now.rating), float(then.rating - now.rating)}, true);
    m_speed->unitsTag = SpeedUnitKey();
    m_speed->Set(AsPrinted(InSpeedUnit(limits.minTopSpeed), InSpeedUnit(limits.maxTopSpeed), InSpeedUnit(now.topSpeed),
                           InSpeedUnit(then.topSpeed), 0), true);
    m_power->Set(AsPrinted(limits.minHorsePower, limits.maxHorsePower, now.horsePower, then.horsePower, 0), true);
    // The limits are swapped, so that fewer seconds fill more of the bar.
    m_acceleration->Set(AsPrinted(limits.maxZeroToHundred, limits.minZeroToHundred, now.accel100, then.accel100, 2), true);
    m_handling->Set(AsPrinted(limits.minSideAccel, limits.maxSideAccel, now.sideAccel, then.sideAccel, 3), true);
}

// As they are

void CarSpecsPanel::Link(int carId, const CarSpecs& specs)
{
    if (CanvasGroup* group = Get<CanvasGroup>())
    {
        // A fade from an earlier Link would go on changing the same alpha.
        KillTweens(*group);
        TweenAlpha(*group, 1, 0.5f).Ease(Ease::OutCubic).Unscaled();
    }
    if (CarInfoSetter* info = Get<CarInfoSetter>())
        info->SetCar(carId);
    const auto& limits = GlobalParams::instance().car;
    // Only the text needs the player's unit. The share is taken from the raw speed and raw limits,
    // as a ratio is the same in either unit.
    m_speed->Set(FigureWithUnit(InSpeedUnit(specs.topSpeed), "", SpeedUnitKey()),
                 ShareOfBar(specs.topSpeed, limits.minTopSpeed, limits.maxTopSpeed));
    m_acceleration->Set(FigureWithUnit(specs.accel100, ".##", "#ui_zerotohundred"),
                        ShareOfBar(specs.accel100, limits.maxZeroToHundred, limits.minZeroToHundred));
    m_power->Set(FigureWithUnit(specs.horsePower, "", "#ui_horsepower"),
                 ShareOfBar(specs.horsePower, limits.minHorsePower, limits.maxHorsePower));
    m_handling->Set(FigureWithUnit(specs.sideAccel, ".###", "#ui_sideaccel"),
                    ShareOfBar(specs.sideAccel, limits.minSideAccel, limits.maxSideAccel));
}
