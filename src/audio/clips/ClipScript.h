#pragma once
// The base of a car's sounds that play plain clips and shape them in code. The police car has them:
// content/Sounds/Cars/Police.json.
#include "engine/Describe.h"
#include "engine/sound/Sound.h"
#include "vehicle/BaseScript.h"

class Car;

using ClipAsset = std::shared_ptr<const SoundClip>;
using SourceAsset = std::shared_ptr<const SoundSource>;    // a model for sources: their bus, volume and reach; may be null

class CarClipScript : public REZOBaseScript
{
protected:
    bool OnEnableHandler() override;                       // false without a car above it; who overrides it calls it first
    void OnDisableHandler() override;                      // its sources go

    Car& car() const { return *m_car; }
    SoundSource& AddSource(const std::string& namePrefix, const SourceAsset& model, ClipAsset clip, bool loop);   // silent
    void Own(SoundSource& source) { m_sources.emplace_back(source); }

    static float VolumeOf(const SourceAsset& model) { return model ? model->settings.volume : 1; }
    static void Sound(SoundSource& source, float volume, float pitch = 1);     // starts it unless it plays
    static void Silence(SoundSource& source);
    static void ChangeClip(const Ref<SoundSource>& source, const ClipAsset& clip);     // a source that is gone is left alone

private:
    Ref<Car> m_car;
    Fresh<std::vector<Ref<SoundSource>>> m_sources;
};
