#pragma once
// Base of the small scripts on cars and their wheels: sounds, smoke, marks.
#include "engine/Object.h"

struct SoundClip;
class SoundSource;

class REZOBaseScript : public Component
{
public:
    bool isEnabled() const { return m_isEnabled; }            // enabled, and has found what it needs

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

protected:
    virtual bool OnEnableHandler() { return true; }           // false: something is missing, it stays still
    virtual void OnDisableHandler() {}
    virtual void UpdateHandler(float dt) {}                   // each frame in which time passes

    // A silent source below the parent, named "engine-Template".
    static SoundSource& GetNewAudioSource(const std::string& namePrefix, SceneObject& parent, const SoundSource* source,
                                          std::shared_ptr<const SoundClip> clip, bool loop);
    static void DestroyAudioSource(Ref<SoundSource>& source);

private:
    Fresh<bool> m_isEnabled;
};
