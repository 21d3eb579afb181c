#pragma once
// Gives a car its sounds. Which scripts it carries stands in a template of content/Sounds/Cars.
#include "engine/Object.h"

struct SoundClip;
class CarNitro;
class SoundSource;

enum class CarSoundRole { Player, Rival, Traffic, Police };

// The template of its role, unless there is one of the car's own name. Before the car wakes up.
void AddCarSounds(SceneObject& car, CarSoundRole role);
void SetCarsMute(bool mute);           // those made from now on get none: for runs that nobody can hear

// What all cars share: content/Sounds/Cars/Resources.json.
struct CarSoundResources
{
    std::shared_ptr<const SoundClip> airSoundClip, sirenAudioClip;
    std::vector<std::shared_ptr<const SoundClip>> nitroStartClips, nitroEndClips;      // by the bands of NitroSetupMeta
    std::shared_ptr<const SoundSource> sirenAudioSource, nitroAudioSource;

    static std::shared_ptr<const CarSoundResources> Load();    // null when the file is missing
};

// The player's nitro is the event of the FMODNitroSound beside it; any other has a clip for each band of the bar.
class CarNitroSound : public Component
{
    void OnEnable() override;
    void OnDisable() override;
    void OnToggled(CarNitro& nitro);

    std::shared_ptr<const CarSoundResources> m_resources;
    Ref<SoundSource> m_audioSource;
    Subscription m_toggled;
};

// Wails while a police car chases somebody.
class CopSirenSound : public Component
{
    void OnEnable() override;
    void OnDisable() override;

    Ref<SoundSource> m_audioSource;
    Subscription m_pursuit;
};

// The rush of air when the player passes close by another car.
class CarTrickSoundPlayer : public Component
{
    void OnEnable() override;
    void OnDisable() override { m_completed.End(); }

    Subscription m_completed;
};

// Beside a trigger and a SoundSource: plays it when the player drives in. It is the horn of lorries and buses.
class PlayAudioOnTriggerEnter : public Component
{
public:
    void OnTriggerEnter(Collider& other) override;
};
