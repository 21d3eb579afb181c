/*
 * Attaches a template of sound scripts to a car and implements those that play plain clips: nitro,
 * siren, close passes and horns. The scripts look for their car among their parents and then wait
 * for its events or for a trigger. Nitro and siren take their clips from one shared resource and
 * create a source when enabled. Disabling ends the subscription before the source is destroyed, so
 * that no event reaches a source that is gone.
 */
#include "audio/CarSounds.h"
#include "audio/Audio.h"
#include "audio/EngineSounds.h"
#include "data/records/CarRecords.h"
#include "driving/CarUtils.h"
#include "driving/CopCar.h"
#include "driving/DrivingEvents.h"
#include "driving/PlayerCar.h"
#include "driving/nitro/CarNitro.h"
#include "driving/nitro/TrickDetector.h"
#include "engine/Log.h"
#include "engine/Template.h"
#include "engine/physics/Physics.h"
#include "engine/sound/Sound.h"

DESCRIBE_ENUM(CarSoundRole, Player, Rival, Traffic, Police);
DESCRIBE(CarSoundResources, FIELD(airSoundClip), FIELD(sirenAudioClip), FIELD(nitroStartClips), FIELD(nitroEndClips),
         FIELD(sirenAudioSource), FIELD(nitroAudioSource));
DESCRIBE(CarNitroSound, STORED_AS("CarNitroSound"));
DESCRIBE(CopSirenSound, STORED_AS("CopSirenSound"));
DESCRIBE(CarTrickSoundPlayer, STORED_AS("CarTrickSoundPlayer"));
DESCRIBE(PlayAudioOnTriggerEnter, STORED_AS("PlayAudioOnTriggerEnter"));
TEMPLATE_COMPONENT(CarNitroSound);
TEMPLATE_COMPONENT(CopSirenSound);
TEMPLATE_COMPONENT(CarTrickSoundPlayer);
TEMPLATE_COMPONENT(PlayAudioOnTriggerEnter);

// Read only when a car is given its sounds, so cars that already have them keep them.
static bool carsAreMute = false;

void SetCarsMute(bool mute)
{
    carsAreMute = mute;
}

void AddCarSounds(SceneObject& car, CarSoundRole role)
{
    if (carsAreMute)
        return;
    // The first template found wins. A police car named Van tries Sounds/Cars/Van, then
    // Sounds/Cars/Police; with neither it stays silent.
    for (const std::string& name : {car.name, ToString(role)})
        if (const std::shared_ptr<const SceneObject> sounds = LoadResource<SceneObject>("Sounds/Cars/" + name))
        {
            Instantiate(*sounds, &car);
            return;
        }
}

std::shared_ptr<const CarSoundResources> CarSoundResources::Load()
{
    return LoadResource<CarSoundResources>("Sounds/Cars/Resources");
}

// Nitro

void CarNitroSound::OnEnable()
{
    CarNitro* nitro = object().GetInParents<CarNitro>();
    m_resources = CarSoundResources::Load();
    // With no subscription made, OnToggled is not called and may count on both the resources and
    // the source.
    if (!nitro || !m_resources)
        return;
    m_audioSource = CarUtils::AddAudioSource("Nitro", object(), m_resources->nitroAudioSource.get(), nullptr, false);
    m_audioSource->inWorld = !nitro->Get<PlayerCar>();
    m_toggled = nitro->NitroToggleChangedEvent.Subscribe(Bind<&CarNitroSound::OnToggled>(this));
}

void CarNitroSound::OnDisable()
{
    m_toggled.End();
    CarUtils::DestroyAudioSource(m_audioSource);
}

void CarNitroSound::OnToggled(CarNitro& nitro)
{
    // The player's car leaves the sound to the event script when there is one, and otherwise falls
    // through to the clips.
    if (FMODNitroSound* event = Get<FMODNitroSound>(); event && nitro.Get<PlayerCar>())
        return event->Play(nitro.activated());
    const auto& clips = nitro.activated() ? m_resources->nitroStartClips : m_resources->nitroEndClips;
    const int index = nitro.activated() ? nitro.GetCurNitroSetup().startClipIndex : nitro.GetCurNitroSetup().endClipIndex;
    // With three clips, indices 0 to 2 can play; -1, 3 or an empty slot stays silent.
    if (index < 0 || index >= int(clips.size()) || !clips[size_t(index)])
        return;
    m_audioSource->clip = clips[size_t(index)];
    m_audioSource->Play();
}

// The siren

void CopSirenSound::OnEnable()
{
    CopCar* cop = object().GetInParents<CopCar>();
    const std::shared_ptr<const CarSoundResources> resources = CarSoundResources::Load();
    if (!cop || !resources)
        return;
    m_audioSource = CarUtils::AddAudioSource("Siren", object(), resources->sirenAudioSource.get(), resources->sirenAudioClip, true);
    m_pursuit = cop->OnPursuitStateChagnedEvent.Subscribe([this](CopCar& changed)
    {
        // Runs on changes of the pursuit state, so the siren starts and stops with the chase.
        changed.pursuitActive() ? m_audioSource->Play() : m_audioSource->Stop();
    });
}

void CopSirenSound::OnDisable()
{
    m_pursuit.End();
    CarUtils::DestroyAudioSource(m_audioSource);
}

// Passing by

void CarTrickSoundPlayer::OnEnable()
{
    m_completed = GlobalEventSystem<PlayerCarTrickCompletedEvent>::Subscribe([this](const PlayerCarTrickCompletedEvent& event)
    {
        // Other kinds of trick make no sound here.
        if (event.info->type == TrickType::SideClose)
            SoundFxManager::PlayWorld(SoundFxType::Risk, transform().position());
    });
}

void PlayAudioOnTriggerEnter::OnTriggerEnter(Collider& other)
{
    SoundSource* source = Get<SoundSource>();
    // Checked before looking at who came in, so the error is logged for any collider.
    if (!source)
        LogError("There's no audio source on car " + (object().parent() ? object().parent()->name : object().name));
    else if (other.object().GetInParents<PlayerCar>())
        source->Play();
}
