#pragma once
#include "engine/ui/controls/Selectable.h"
#include "engine/ui/layout/Handlers.h"

class Button : public Selectable
{
public:
    std::vector<LayoutHandler> onClick;                    // from the layout, called first; copies keep them
    Signal<> clicked;                                      // for code; copies start without

    void Click();                                          // as if pressed
    bool PressByBack();                                    // for the way on from a screen that does not close; false while no press counts
    void CallHandlers();                                   // also while the click is intercepted

    // From now on a click only calls this. A guide that points at a button uses it.
    void Intercept(Handler<> instead);
    void GiveBack();
    bool IsIntercepted() const { return m_instead.HasSubscribers(); }

    void OnClick(const Touch&) override;
    void OnSubmit() override;

private:
    Signal<> m_instead;
};
