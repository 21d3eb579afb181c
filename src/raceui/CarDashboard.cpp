/*
 * Shows speed, gear and revs of the car that UpdateWithCar is given each frame. When the car
 * changes or the race starts, UpdateZones works out the bands anew from the engine's rev limit and
 * the car's tachometer data. UpdateRevs then turns the arrow and uses the same limits for the
 * shift badge, so the zones must be up to date before it runs.
 */
#include "raceui/CarDashboard.h"
#include "data/records/CarRecords.h"
#include "data/texts/LocDB.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "flow/UIUtils.h"
#include "persistence/UserSettings.h"
#include "race/Race.h"

DESCRIBE(CarDashboard, FIELD(maxAngle));
TEMPLATE_COMPONENT(CarDashboard);

const std::string& GearLabel(int gear)
{
    static const std::string reverse = "R", neutral = "N";
    return gear < 0 ? reverse : gear == 0 ? neutral : UIUtils::IntToStringNonAlloc(gear);
}

void CarDashboard::Awake()
{
    m_shiftBadge->SetActive(false);
    m_unitChanged = UserSettings::OnSpeedUnitChangedEvent.Subscribe([this](SpeedUnit unit) { OnSpeedUnitChanged(unit); });
}

void CarDashboard::OnEnable()
{
    // The event tells only of changes, so the label is also set here.
    OnSpeedUnitChanged(UserSettings::GetSpeedUnit());
}

void CarDashboard::OnSpeedUnitChanged(SpeedUnit unit)
{
    m_speedUnitText->SetText(LocDB::Get(unit == SpeedUnit::KMH ? "#ui_setSpeedUnitKMH" : "#ui_setSpeedUnitMPH"));
}

void CarDashboard::UpdateWithCar(const PlayerCar& car)
{
    if (m_car != &car || m_carsStarted != RaceGameCtx::isCarsStarted)
        UpdateZones(car);
    const Car& engine = *car.baseCar->car;
    m_gearNumber->SetText(GearLabel(engine.gear()));
    UpdateRevs(engine.rpm());

    const float speed = UserSettings::isSpeedKmh() ? engine.speedKMH() : engine.speedMPH();
    m_speedText->SetText(UIUtils::IntToStringNonAlloc(int(std::nearbyint(speed))));
}

void CarDashboard::UpdateZones(const PlayerCar& car)
{
    m_car = &car;
    m_carsStarted = RaceGameCtx::isCarsStarted;
    // A car without a record gets the default zones.
    const TachometerData zones = car.meta ? car.meta->tachometer : TachometerData();
    const float limit = car.baseCar->car->engineRevLimiter();
    // A limit of 8000 keeps the dial at 10000; a limit of 12000 stretches it to 12600, so that the
    // arrow has some room beyond the limit.
    m_dialEnd = std::max(MAX_RPM, limit * 1.05f);
    // A band ends where the next begins: yellow at the start of the green zone, green at the start
    // of the red one. With a limit of 8000 and a green ratio of 0.8, yellow ends at 6400.
    m_yellowMaxRPM = limit * zones.GetGreenZoneRatio(m_carsStarted);
    m_greenMaxRPM = limit * zones.GetRedZoneRatio(m_carsStarted);
    Set(limit * zones.GetYellowZoneRatio(m_carsStarted), m_yellowMaxRPM, m_greenMaxRPM, 0.5f);
}

// Each band lies over the next one and begins with the dial.
void CarDashboard::Set(float grayMaxRPM, float yellowMaxRPM, float greenMaxRPM, float animTime)
{
    const auto fill = [&](Arc& sector, float rpm)
    {
        // A running tween would go on pulling the band towards its old end.
        KillTweens(sector);
        // The fill is a share of a full circle, not of the dial: 5000 of 10000 on a 270 degree
        // dial gives 0.375.
        TweenFill(sector, rpm / m_dialEnd * maxAngle / 360, animTime);
    };
    fill(*m_graySector, grayMaxRPM);
    fill(*m_yellowSector, yellowMaxRPM);
    fill(*m_greenSector, greenMaxRPM);
}

void CarDashboard::UpdateRevs(float rpm)
{
    const float angle = rpm / m_dialEnd * maxAngle;
    // Negative, so that the arrow turns clockwise; the clamp keeps it on the dial. Half of a 270
    // degree dial is -135.
    m_arrow->transform().SetLocalRotation(Euler(0, 0, -std::clamp(angle, 0.0f, maxAngle)));
    m_arrowFill->SetFillAmount(angle / 360);

    // While revs fall the badge stays as it is, or it would flash with each change of gear.
    if (m_carsStarted && rpm > m_prevRPM)
        m_shiftBadge->SetActive(rpm > m_yellowMaxRPM && rpm <= m_greenMaxRPM);
    m_prevRPM = rpm;
}
