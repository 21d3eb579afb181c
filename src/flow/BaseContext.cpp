/*
 * Does a screen's part when its owner opens, activates or deactivates it. Open starts the focus
 * and switches the shield; Activate notes whether the row's back button was visible and then
 * applies the screen's own mode; Deactivate puts the noted value back. There is room for one noted
 * value, so each Activate needs its Deactivate before the next.
 */
#include "flow/BaseContext.h"
#include "core/DependencyInjector.h"
#include "engine/ui/controls/Focus.h"
#include "engine/ui/layout/Handlers.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "flow/ContextOwner.h"
#include "flow/NavigationHistoryManager.h"

HANDLERS(BaseContext, HANDLER(Back));

namespace
{
// Unseen, behind all widgets of its screen, and over the whole window wherever the screen stands or slides.
class ScreenShield : public Graphic
{
public:
    void Draw(Painter&) override {}
};

SceneObject& NewShield(SceneObject& screen)
{
    SceneObject& shield = NewObject("screenShield", &screen);
    shield.SetSiblingIndex(0);
    RectOf(shield).SetSizeDelta({100'000, 100'000});
    // Otherwise a layout group on the screen would give the shield a place among the widgets.
    shield.Add<LayoutElement>().ignored = true;
    shield.Add<ScreenShield>();
    return shield;
}
}

bool BaseContext::shieldsScreensBelow() const
{
    const bool fillsWindow = RectOf(object()).anchorMin() == Vector2(0, 0) && RectOf(object()).anchorMax() == Vector2(1, 1);
    return (fillsWindow && Get<Graphic>()) || preferredDisplayOrder() == ContextPreferredOrder::ModalWindow || shouldPauseMainRender();
}

void BaseContext::Open(bool isAlone)
{
    (Get<FocusScope>() ? *Get<FocusScope>() : object().Add<FocusScope>()).Open();
    const bool shields = isAlone && shieldsScreensBelow();
    // The shield is made once and later only switched, so a screen opened again reuses it, turned
    // off if it does not stand alone.
    if (shields && !m_shield)
        m_shield = NewShield(object());
    if (m_shield)
        m_shield->SetActive(shields);
}

void BaseContext::Exit()
{
    owner->Pop();
}

void BaseContext::Back()
{
    if (NavigationHistoryManager* navigation = DependencyInjector::Resolve<NavigationHistoryManager>())
        navigation->GoBack();
}

void BaseContext::Activate()
{
    m_isActive = true;
    if (const IBackButtonRow* row = owner->Get<IBackButtonRow>())
        m_topPanelBackButtonVisible = row->IsBackButtonVisible();
    UpdateBackButtonState(backButtonDisplayMode());
    OnActivate();
}

void BaseContext::Deactivate()
{
    // The screen's own code runs while its object and isActive are still on.
    OnDeactivate();
    object().SetActive(false);
    m_isActive = false;
    if (IBackButtonRow* row = owner->Get<IBackButtonRow>())
        row->SetBackButtonVisible(m_topPanelBackButtonVisible);
}

void BaseContext::UpdateBackButtonState(BackButtonDisplayMode mode)
{
    IBackButtonRow* row = owner->Get<IBackButtonRow>();
    if (row && mode != BackButtonDisplayMode::DontCare)
        row->SetBackButtonVisible(mode == BackButtonDisplayMode::Show);
}
