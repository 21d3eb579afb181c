#pragma once
// The service behind SoundFxManager.
#include "audio/Audio.h"
#include "engine/Object.h"
#include "engine/Random.h"
#include <functional>
#include <map>

class SoundEvent;

struct UISoundConfiguration
{
    SoundFxType soundType = SoundFxType::Default;
    std::vector<std::string> samples;                  // events, of which chance takes one
};

struct SoundConfiguration
{
    std::vector<UISoundConfiguration> soundConfigurations;     // the first of a kind counts

    const UISoundConfiguration* Find(SoundFxType type) const;  // null when the kind has no sound
};

// Sources for clips, each used again when it has fallen silent.
class AudioSourcePool
{
public:
    AudioSourcePool() = default;
    AudioSourcePool(std::shared_ptr<const SoundSource> model, SceneObject& parent) : m_template(std::move(model)), m_parent(parent) {}

    SoundSource& Get();
    SoundSource& Create();
    void ReleaseAll();
    SoundSource* Find(const std::function<bool(const SoundSource&)>& fits) const;      // the first; null when none does

private:
    std::shared_ptr<const SoundSource> m_template;
    Ref<SceneObject> m_parent;
    std::vector<Ref<SoundSource>> m_templatesPool;
};

class SoundFxPlayer : public Component
{
public:
    enum class SoundType { UI, World };                // the first is heard in a pause too

    SoundSource& GetSource(SoundType type);            // a silent one, which lasts until another scene is loaded

private:
    friend struct SoundFxManager;
    void Awake() override;
    std::shared_ptr<SoundEvent> MakeOneOf(SoundFxType type);   // null: nothing to be heard

    std::shared_ptr<const SoundConfiguration> m_configs;
    AudioSourcePool m_audioSourcesUI, m_audioSourcesWorld;
    std::map<SoundFxType, int> m_lastFrames;           // in which each kind of the interface was asked for
    Fresh<std::shared_ptr<SoundEvent>> m_sliderInstance;
    RandomSequence m_chance;
    Subscription m_sceneGoes;
};
