#pragma once
#include "engine/ui/Graphic.h"

// The white line around the control that has the focus. It hangs last on that control's screen, so that neither
// neighbours nor the edge of a list cut it, and it fades with the screen.
class FocusRing : public Graphic
{
public:
    static void Show(SceneObject* control);            // null: nowhere

    void Draw(Painter& painter) override;

protected:
    bool HasChanged() override { return true; }        // it follows whatever moves its control

private:
    struct Shape
    {
        Rect pixels;
        float corner = 0;                              // pixels
    };
    Shape AroundControl(float pixelsPerUnit) const;

    Ref<SceneObject> m_control;
    Shape m_from, m_drawn;
    double m_leftAt = 0;                               // unscaled time at which it left the control before
};
