#pragma once
// Which season it is, with its pictures and the time that is left of it.
#include "engine/ui/Image.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"
#include "multiplayer/RestMultiplayer.h"

class MpSeasonInfoPanel : public Component
{
public:
    void Link(const std::optional<RestMpSeason>& season);              // none: only its texts go
    void Link(const RestMpSeasonHistory& past) { Link(past.seasonId, past.GetState()); }
    void Link(int seasonId, RestMpSeasonState state);
    void UpdateState();                                // it is hidden without a season

    void OnEnable() override { UpdateState(); }
    void OnDisable() override { m_ticks.End(); }

protected:
    virtual void UpdateState(bool online, bool active);
    virtual void Reset();
    bool isRunning() const { return m_seasonState == RestMpSeasonState::ON || m_seasonState == RestMpSeasonState::CALC; }

    RestMpSeasonState m_seasonState = RestMpSeasonState::OFF;

private:
    Ref<Text> m_nameText{this, "seasonName"}, m_timeLeftText{this, "seasonTimeLeft?"};
    Ref<SceneObject> m_clock{this, "seasonClock?"};    // what frames the time
    Ref<Image> m_backgroundImage{this, "seasonBackground?"}, m_coverImage{this, "seasonCover?"};
    int m_seasonId = -1;
    Subscription m_ticks;
};

// The same with signs for whether it is on, is being counted, is over, or cannot be asked about.
class MpSeasonStateInfoPanel : public MpSeasonInfoPanel
{
    void UpdateState(bool online, bool active) override;
    void Reset() override;

    Ref<SceneObject> m_stateDisabled{this, "stateDisabled"}, m_stateEnabled{this, "stateEnabled"};
    Ref<SceneObject> m_stateActiveBadge{this, "stateActiveBadge"}, m_stateCalcResultsBadge{this, "stateCalcResultsBadge"};
    Ref<SceneObject> m_stateOffline{this, "stateOffline"};
};
