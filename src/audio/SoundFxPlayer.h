#pragma once
// The service behind SoundFxManager.
#include "audio/Audio.h"
#include "engine/Object.h"
#include "engine/Random.h"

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
    int GetCount() const { return int(m_templatesPool.size()); }

private:
    std::shared_ptr<const SoundSource> m_template;
    Ref<SceneObject> m_parent;
    std::vector<Ref<SoundSource>> m_templatesPool;
};

class SoundFxPlayer : public Component
{
    friend struct SoundFxManager;
    void Awake() override;
    std::shared_ptr<SoundEvent> MakeOneOf(SoundFxType type);   // null: nothing to be heard

    std::shared_ptr<const SoundConfiguration> m_configs;
    AudioSourcePool m_audioSourcesWorld;
    Fresh<std::shared_ptr<SoundEvent>> m_sliderInstance;
    RandomSequence m_chance{1};
    Subscription m_stateEntered;
};
