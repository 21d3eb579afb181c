/*
 * Lets one button both start and stop the engine. UpdateHandler calls SetStarter in each frame of
 * a press and once at its release. m_starterWork makes a press do one thing: it shuts down a
 * running engine, or cranks until the engine runs, and then waits for the release.
 */
#include "audio/spare/Starter.h"
#include "engine/Template.h"
#include "engine/Time.h"
#include "engine/input/Input.h"
#include "vehicle/Car.h"

DESCRIBE(REZOStarter, FIELD(buttonName), FIELD(audioPrefab), FIELD(starterClip), FIELD(startStarterClip), FIELD(shutdownStarterClip));
TEMPLATE_COMPONENT(REZOStarter);

bool REZOStarter::OnEnableHandler()
{
    if (!CarClipScript::OnEnableHandler())
        return false;
    m_starter = AddSource("Starter", audioPrefab, starterClip, true);
    m_start = AddSource("Start", audioPrefab, startStarterClip, false);
    m_shutdown = AddSource("Shutdown", audioPrefab, shutdownStarterClip, false);
    return true;
}

void REZOStarter::UpdateHandler(float)
{
    if (buttonName.empty())
        return;
    if (Input::Value(buttonName) > 0.5f)
        SetStarter(false);
    else if (Input::WasReleased(buttonName))
        SetStarter(true);
}

void REZOStarter::PlayClip(const Ref<SoundSource>& source, const ClipAsset& clip)
{
    ChangeClip(source, clip);
    Sound(*source, VolumeOf(audioPrefab));
}

void REZOStarter::SetStarter(bool release)
{
    if (!isEnabled())
        return;
    if (release)
    {
        // Both are reset so that the next press is judged afresh.
        m_starterTime = 0;
        m_starterWork = true;
        RZ_CarSetStarter(car().GetNative(), 0);
        return Silence(*m_starter);
    }
    if (!m_starterWork)
        return;
    const bool runs = car().isEngineWorks();
    m_starterWork = !runs;
    // Time still at 0 means the engine ran before this press cranked it, so the press is meant to
    // stop it.
    if (runs && m_starterTime == 0)
    {
        car().ShutdownEngine();
        return PlayClip(m_shutdown, shutdownStarterClip);
    }
    constexpr float engagesAfter = 0.2f;                   // seconds
    m_starterTime += Time::Delta();
    // A tap shorter than 0.2 s is heard but does not engage the starter.
    RZ_CarSetStarter(car().GetNative(), m_starterTime < engagesAfter ? 0 : 1);
    if (runs)
        Silence(*m_starter);
    PlayClip(runs ? m_start : m_starter, runs ? startStarterClip : starterClip);
}
