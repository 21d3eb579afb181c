#pragma once
#include "audio/clips/ClipScript.h"

// A button that cranks an engine that stands, and shuts down one that runs.
class REZOStarter : public CarClipScript
{
public:
    std::string buttonName;                                // a control, like "<Keyboard>/i"; empty: none
    SourceAsset audioPrefab;
    ClipAsset starterClip, startStarterClip, shutdownStarterClip;

    void SetStarter(bool release);                         // each frame while it is held, and once when it is let go

private:
    bool OnEnableHandler() override;
    void UpdateHandler(float dt) override;
    void PlayClip(const Ref<SoundSource>& source, const ClipAsset& clip);

    float m_starterTime = 0;                               // seconds for which it is held
    bool m_starterWork = true;                             // false once this press has done its deed
    Ref<SoundSource> m_starter, m_start, m_shutdown;
};
