/*
 * Keeps a list of police cars in pursuit, filled and emptied by game events, and fades two
 * gradients at the screen's sides in and out as one of them comes near the player. Each frame
 * moves the light a little towards the last answer of the distance check, which itself runs only
 * twice a second.
 */
#include "raceui/CopBlinkersAnimator.h"
#include "data/tuning/GlobalParams.h"
#include "driving/CopCar.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/Tween.h"
#include "engine/ui/layout/Binding.h"
#include "foundation/Colors.h"
#include "race/Race.h"

DESCRIBE(CopBlinkersAnimator, FIELD(redColor), FIELD(blueColor));
TEMPLATE_COMPONENT(CopBlinkersAnimator);

void CopBlinkersAnimator::Awake()
{
    m_activated = GlobalEventSystem<CopActivatedEvent>::Subscribe([this](const CopActivatedEvent& event)
    {
        // Dead references go, and so does this car, so that a second activation cannot list it
        // twice.
        std::erase_if(m_cops, [&](const Ref<CopCar>& cop) { return !cop || cop == event.copCar; });
        if (event.isActivated && !RaceGameCtx::IsPoliceMode())
            m_cops.push_back(event.copCar);
        // The next frame checks at once instead of up to half a second later.
        m_untilCheck = 0;
    });
    m_allDeactivated = GlobalEventSystem<AllCopsDeactivatedEvent>::Subscribe([this](const AllCopsDeactivatedEvent&)
    {
        m_cops.clear();
        m_untilCheck = 0;
    });
}

bool CopBlinkersAnimator::IsCopNear() const
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    return player && std::ranges::any_of(m_cops, [player](const Ref<CopCar>& cop)
    {
        return cop && std::abs(cop->DistanceTo(*player->racerCar)) < GlobalParams::instance().copsParams.copBlinkersRadius;
    });
}

void CopBlinkersAnimator::Update()
{
    constexpr float checkTime = 0.5f, fadeTime = 1;    // seconds
    m_untilCheck -= Time::Delta();
    if (m_untilCheck <= 0)
    {
        m_untilCheck = checkTime;
        m_active = IsCopNear();
    }
    m_light = MoveTowards(m_light, m_active ? 1 : 0, Time::Delta() / fadeTime);
    m_leftBlinker->object().SetActive(m_light > 0);
    m_rightBlinker->object().SetActive(m_light > 0);
    if (m_light == 0)
        return;
    // Runs 1, 0, 1 at 0, 1 and 2 seconds; the right side takes the rest to 1, so one is red while
    // the other is blue.
    const float phase = std::abs(float(std::fmod(Time::Now(), 2.0)) - 1);      // there and back in two seconds
    const auto shine = [this](Gradient& side, float share)
    {
        const Color light = Lerp(redColor, blueColor, ApplyEase(Ease::InOutCubic, share));
        side.endColor = ChangeAlpha(light, 0);
        side.SetColor(ChangeAlpha(light, light.a * m_light));
    };
    shine(*m_leftBlinker, phase);
    shine(*m_rightBlinker, 1 - phase);
}
