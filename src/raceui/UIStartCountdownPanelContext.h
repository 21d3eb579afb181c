#pragma once
// While the cars roll to the start: which kind of race it is, and what counts in it.
#include "engine/ui/Text.h"
#include "flow/ContextOwner.h"

class UIStartCountdownPanelContext : public BaseContext
{
protected:
    void OnActivate() override;

private:
    void AnimateBadge();

    Ref<CanvasGroup> m_badge{this, "badge"};
    Ref<Text> m_caption{this, "caption"}, m_target{this, "target"};
    bool m_isOneTimeActivated = false;
};
