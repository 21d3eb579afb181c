/*
 * Declares the result screen, whose widgets are tied to the layout by name; activation fills them,
 * and going back does the same as the button for leaving.
 */
#pragma once
// How the race went, and what next.
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class UIRaceResultContext : public BaseContext
{
public:
    bool TryGoBack() override;

protected:
    void OnActivate() override;

private:
    DESCRIBED;
    void Again();
    void Leave();

    Ref<RectTransform> m_window{this, "window"};
    Ref<Text> m_stage{this, "stage"}, m_title{this, "title"}, m_place{this, "place"}, m_time{this, "time"}, m_speed{this, "speed"};
    Ref<SceneObject> m_placeRow{this, "placeRow"}, m_again{this, "again"}, m_leave{this, "leave"};
};
