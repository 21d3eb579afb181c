#pragma once
// While the cars roll to the start: which race it is, what counts in it, what to press, and when it begins.
#include "campaign/screens/BadgeAnimations.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"
#include "flow/widgets/Banners.h"

struct SoundClip;
enum class StageType : int;

class UIStartCountdownPanelContext : public BaseContext
{
public:
    struct StageSfxInfo
    {
        StageType stageType{};
        std::shared_ptr<const SoundClip> audioClip;
    };
    std::vector<StageSfxInfo> stageSfxInfos;           // all of this kind of race are heard

    void PlaySFx();
    void OnBannerControllSettings();                   // the race waits while the player sets his controls

    bool IsBlockingGoingBack(bool) override { return true; }       // it goes when the race begins
    void Update() override;

protected:
    void OnActivate() override;

private:
    Task Introduce();
    void ShowCount(int count);

    Ref<RaceTypeBadgeAnimator> m_badge{this, "badge"};
    Ref<GameBannerBase> m_controlsBanner{this, "controlsBanner"};
    Ref<CanvasGroup> m_lights{this, "lights"};
    Ref<Text> m_name{this, "raceName"}, m_target{this, "target"}, m_count{this, "count"};
    Ref<Image> m_emblem{this, "emblem"};
    Ref<SceneObject> m_lamps{this, "lamps"};
    bool m_isOneTimeActivated = false;
    int m_shownCount = 0;
};
