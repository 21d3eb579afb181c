#pragma once
#include "flow/ContextOwner.h"

// The older way to a car's looks, in place of the bottom row. Of its three doors only paint opens.
class UICarTunningPanelContext : public BaseContext
{
public:
    void OnButtonPaintClick();
    void OnButtonWheelsClick();
    void OnButtonBodyClick() { OnButtonWheelsClick(); }

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    void OnActivate() override;
};
