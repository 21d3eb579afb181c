/*
 * Two widgets that show the player's CarNitro by copying its ratio to an image in each frame. Both
 * look for the car again whenever their ref is empty, and leave the images as they are until it is
 * found.
 */
#include "driving/nitro/NitroWidgets.h"
#include "data/records/CarRecords.h"
#include "driving/PlayerCar.h"
#include "engine/Template.h"
#include "engine/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "race/Race.h"

DESCRIBE(NitroButtonFiller, STORED_AS("NitroButtonFiller"));
TEMPLATE_COMPONENT(NitroButtonFiller);
DESCRIBE(NitroFiller, FIELD(maxFillValue), FIELD(noAnimDeactivateAlpha));
TEMPLATE_COMPONENT(NitroFiller);

static CarNitro* PlayerCarNitro()
{
    const PlayerCar* player = RaceGameCtx::SafeGetPlayerCar();
    return player ? player->racerCar->nitro.get() : nullptr;
}

void NitroButtonFiller::Start()
{
    m_activeGlow->alpha = 0;
}

void NitroButtonFiller::Update()
{
    if (!m_playerCarNitro)
        m_playerCarNitro = PlayerCarNitro();
    if (!m_playerCarNitro)
        return;
    const NitroSetupMeta& band = m_playerCarNitro->GetCurNitroSetup();
    m_fillImage->SetFillAmount(m_playerCarNitro->nitroRatio());
    m_fillImage->SetColor(band.buttonColor);
    if (band.shouldGlow)
        Glow();
}

void NitroButtonFiller::Glow()
{
    // Update calls this in each frame of a glowing band, so the flag lets one blink, up and back
    // down, end before the next begins.
    if (std::exchange(m_isBlinking.value, true))
        return;
    TweenAlpha(*m_activeGlow, 1, 1).Loops(2, LoopKind::Yoyo).OnEnd([this] { m_isBlinking = false; });
}

void NitroFiller::Update()
{
    if (!m_playerCarNitro)
        m_playerCarNitro = PlayerCarNitro();
    if (!m_playerCarNitro)
        return;
    m_fillImage->SetFillAmount(maxFillValue * m_playerCarNitro->nitroRatio());
    // Read first, so that only the alpha changes and the icon keeps its tint.
    Color icon = m_nitroReadyIcon->color();
    icon.a = m_playerCarNitro->IsReadyToActivate() ? 1 : noAnimDeactivateAlpha;
    m_nitroReadyIcon->SetColor(icon);
}
