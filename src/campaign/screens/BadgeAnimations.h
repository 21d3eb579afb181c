#pragma once
// Small shows on a badge. Their times are real seconds, times the scale that the caller gives.
#include "campaign/screens/BossAvatarImage.h"
#include "engine/ui/layout/Binding.h"

// What the window of a reward adds to its badge. The parameter is the chapter that was completed, where that matters.
class IRewardBadgeExtAnimation
{
public:
    virtual ~IRewardBadgeExtAnimation() = default;
    virtual void Prepare(int animationParams) = 0;
    virtual void Animate(float timeScale, int animationParams) = 0;
    virtual void Skip(float timeScale) = 0;
    virtual void Release() = 0;
};

// The chapter's boss appears, and then the key that he has handed over. Style "crossedBoss".
class BossAnimation : public Component, public IRewardBadgeExtAnimation
{
public:
    static constexpr Color CrossedBossColor{0x20 / 255.0f, 0x22 / 255.0f, 0x29 / 255.0f, 1};

    void Prepare(int chapterId) override;
    void Animate(float timeScale, int chapterId) override;
    void Skip(float) override { Release(); }
    void Release() override;                           // the key stays

private:
    Task Appear(float timeScale);
    void Stop();

    Ref<Image> m_cross{this, "bossCross"};
    Ref<BossAvatarImage> m_bossIcon{this, "bossIcon"};
    Task m_sequence;
};

// Its children light up one after the other and float away, again and again. Style "chevrons".
class ChevronAnimation : public Component, public IRewardBadgeExtAnimation
{
public:
    void Prepare(int) override;
    void Animate(float timeScale, int) override;
    void Skip(float timeScale) override { Animate(timeScale, 0); }
    void Release() override;

private:
    Task Loop(float timeScale);
    std::vector<Image*> Parts() const { return object().GetAllInChildren<Image>(true); }

    std::optional<Vector2> m_origin;                   // empty until it is prepared
    Task m_loop;
};

// Beside a CanvasGroup: names the kind of the race that begins, and slides away to the left.
class RaceTypeBadgeAnimator : public Component
{
public:
    void Animate();

private:
    Task Slide();

    Ref<SceneObject> m_badgeBg{this, "badgeBg"}, m_badgeFront{this, "badgeFront"};
    Ref<Text> m_caption{this, "badgeCaption"};
    Task m_sequence;
};
