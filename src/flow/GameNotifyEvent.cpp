/*
 * What queued events share: the class name identifies an event for saving and for finding
 * duplicates, and its show lasts while the watched view is active.
 */
#include "flow/GameNotifyEvent.h"
#include "flow/ContextOwner.h"
#include "foundation/TypeNames.h"
#include "guidance/Guidance.h"

bool GameNotifyEvent::IsShowDone() const
{
    // A view hidden through its parent counts as closed too.
    return !m_targetView || !m_targetView->object().activeInHierarchy();
}

std::string GameNotifyEvent::GetEventType() const
{
    return ShortNameOf(typeid(*this));
}

void GameNotifyEvent::DieQuietly()
{
    GameNotifyManager::OnEventQuietlyDie(*this);
}

bool GameNotifyEvent::SetTargetView(BaseContext* view)
{
    m_targetView = view;
    return view != nullptr;
}

bool GameNotifyEvent::WatchTopScreen(ContextOwner& screens)
{
    return SetTargetView(screens.GetTopContextItem(false));
}

GameEventSaveData GameNotifyEvent::SaveAs(int intData1, int intData2) const
{
    return {.eventType = GetEventType(), .intData1 = intData1, .intData2 = intData2};
}

bool GameNotifyEvent::NeedOnlyOneInstance(const Queue& queue) const
{
    // Names are compared, so a waiting event of a derived class does not count.
    return std::ranges::none_of(queue, [this](const auto& event) { return event->GetEventType() == GetEventType(); });
}
