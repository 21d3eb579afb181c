/*
 * Passes the engine's calls on to a derived script's handlers, but only while the last
 * OnEnableHandler() has returned true.
 */
#include "vehicle/BaseScript.h"
#include "engine/Time.h"
#include "engine/sound/Sound.h"

void REZOBaseScript::OnEnable()
{
    m_isEnabled = OnEnableHandler();
}

void REZOBaseScript::OnDisable()
{
    // The flag falls before the handler runs, so a second call does nothing.
    if (std::exchange(m_isEnabled.value, false))
        OnDisableHandler();
}

void REZOBaseScript::Update()
{
    if (m_isEnabled && Time::Delta() != 0)
        UpdateHandler(Time::Delta());
}

SoundSource& REZOBaseScript::GetNewAudioSource(const std::string& namePrefix, SceneObject& parent, const SoundSource* source,
                                               std::shared_ptr<const SoundClip> clip, bool loop)
{
    SoundSource& made = source ? Instantiate(*source, &parent) : NewObject({}, &parent).Add<SoundSource>();
    made.object().name = source ? namePrefix + "-" + source->object().name : namePrefix + "AudioSource";
    made.transform().SetLocalPose({}, {});
    made.clip = std::move(clip);
    made.settings.loop = loop;
    // Starts silent; the caller has to raise the volume.
    made.settings.volume = 0;
    return made;
}

void REZOBaseScript::DestroyAudioSource(Ref<SoundSource>& source)
{
    // Removes the whole object that carries the source, not the component alone.
    if (source)
        Destroy(source->object());
    source = nullptr;
}
