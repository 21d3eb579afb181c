/*
 * Gives a car's clip scripts their sound sources and the means to start, shape and silence them.
 * Disabling destroys each source that was added or handed to Own, so a script has to make its
 * sources anew whenever it is enabled.
 */
#include "audio/clips/ClipScript.h"
#include "vehicle/Car.h"

bool CarClipScript::OnEnableHandler()
{
    m_car = object().GetInParents<Car>();
    return bool(m_car);
}

void CarClipScript::OnDisableHandler()
{
    for (Ref<SoundSource>& source : m_sources)
        DestroyAudioSource(source);
    m_sources.clear();
}

SoundSource& CarClipScript::AddSource(const std::string& namePrefix, const SourceAsset& model, ClipAsset clip, bool loop)
{
    SoundSource& source = GetNewAudioSource(namePrefix, object(), model.get(), std::move(clip), loop);
    Own(source);
    return source;
}

void CarClipScript::Sound(SoundSource& source, float volume, float pitch)
{
    // Set before the start, so a silent source does not begin with its old volume and pitch.
    source.settings.volume = volume;
    source.settings.pitch = pitch;
    if (!source.IsPlaying())
        source.Play();
}

void CarClipScript::Silence(SoundSource& source)
{
    source.settings.volume = 0;
    source.Stop();
}

void CarClipScript::ChangeClip(const Ref<SoundSource>& source, const ClipAsset& clip)
{
    if (!source || source->clip == clip)
        return;
    source->Stop();                                        // or the old one would play on
    source->clip = clip;
}
