/*
 * Opens and closes the window for a subscription's reward through the current ContextOwner, and
 * does nothing when there is none.
 */
#include "store/screens/SubscriptionScreens.h"
#include "flow/ContextOwner.h"

UISubscriptionRewardContext* UISubscriptionRewardContext::Show(int soft, int hard, std::string_view titleTag,
                                                               std::string_view messageTag, std::function<void()> onOk)
{
    ContextOwner* screens = ContextOwner::current();
    // The caller gets null then, and onOk is dropped without being called.
    if (!screens)
        return nullptr;
    UISubscriptionRewardContext& window = screens->Push<UISubscriptionRewardContext>();
    window.Link(soft, hard, titleTag, messageTag, std::move(onOk));
    return &window;
}

void UISubscriptionRewardContext::Hide()
{
    if (ContextOwner* screens = ContextOwner::current())
        screens->Hide<UISubscriptionRewardContext>();
}
