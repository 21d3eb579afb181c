#pragma once
// The cars within the player's reach, each weighed against one race. The one that he picks becomes the race car.
#include "flow/ContextOwner.h"
#include "garage/screens/UICarsViewer.h"

struct StageMetaVask;

class UIRaceCarChoiceContext : public BaseContext
{
public:
    void Link(const StageMetaVask& stage);

    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    void Awake() override;

    Ref<ScreenHeading> m_heading{this, "heading"};
    Ref<UICarsViewer> m_carsViewer{this, "viewer"};
    Subscription m_carPicked;
};
