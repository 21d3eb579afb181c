#include "flow/BaseContext.h"
#include "core/DependencyInjector.h"
#include "flow/ContextOwner.h"
#include "flow/NavigationHistoryManager.h"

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
