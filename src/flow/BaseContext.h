#pragma once
// A screen, panel or dialog of the game. Its layout is content/Layouts/<subsystem>/<class>.json.
#include "engine/Object.h"

class ContextOwner;

enum class ContextPreferredOrder : int { Default, AlwaysOnTop, ModalWindow };
enum class BackButtonDisplayMode : int { Show, Hide, DontCare };   // of the back button in the row above

class BaseContext : public Component
{
public:
    ContextOwner* owner = nullptr;
    bool isActive() const { return m_isActive; }

    virtual ContextPreferredOrder preferredDisplayOrder() const { return ContextPreferredOrder::Default; }
    virtual bool isAnimatedBack() const { return false; }          // the back button calls AnimatedBack
    virtual bool shouldPauseMainRender() const { return false; }   // it covers the scene
    virtual bool shieldsScreensBelow() const;                      // from pointer and keys; one with a background does, and a dialog
    virtual BackButtonDisplayMode backButtonDisplayMode() const { return BackButtonDisplayMode::DontCare; }
    virtual bool IsBlockingGoingBack(bool isPhysicalKey) { return false; }
    virtual void AnimatedBack() { Back(); }
    virtual void Preload() {}
    virtual void OnPause() {}                                      // the game goes to the background, or another state comes on top
    virtual void OnResume() {}
    virtual bool TryGoBack() { return false; }
    virtual void Exit();

    void Activate();                                               // for the owner
    void Deactivate();
    void Back();
    void BringForwardByDepth() { object().SetSiblingIndex(INT_MAX); }
    void Open(bool isAlone);                                       // it was pushed: the focus starts anew here
    void UpdateBackButtonState(BackButtonDisplayMode mode);

protected:
    virtual void OnActivate() {}
    virtual void OnDeactivate() {}

private:
    Ref<SceneObject> m_shield;
    bool m_isActive = false, m_topPanelBackButtonVisible = false;
};

// The screen with the back button, if the owner has one.
class IBackButtonRow
{
public:
    virtual ~IBackButtonRow() = default;
    virtual bool IsBackButtonVisible() const = 0;
    virtual void SetBackButtonVisible(bool visible) = 0;
};
