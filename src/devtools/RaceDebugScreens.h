#pragma once
// A developer's screens over a race.
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/text/Text.h"
#include "flow/BaseContext.h"
#include "track/road/TrackMinimap.h"

// Its widgets show only with UserSettings::showDebugInfo.
class UIRaceDebugPanelContext : public BaseContext
{
    DESCRIBED;
    void Preload() override { Update(); }
    void OnActivate() override;
    void OnDeactivate() override { m_listeners.clear(); }
    void Update() override;

    void OnSwitchTopButtonsPanel() { m_topButtonsParent->SetActive(!m_topButtonsParent->activeSelf()); }
    void OnSwitchCCTMenu();
    void SpentNitro();
    void OnResetToTrack();
    void OnToggleAI();
    void OnResetAI();
    void OnToggleAIDisplay() {}
    void OnToggleTrafficDisplay() {}
    void OnDollyZoom() {}
    void OnSetTrafficPhysicsMode();
    void OnSetSimplePhysicsMode();
    void OnSetAdvancedPhysicsMode();
    void OnCameraShake();
    void Render_Normal();
    void Render_RoadCollision();

    Ref<SceneObject> m_commonParent{this, "commonParent"}, m_topButtonsParent{this, "topButtons"};
    Ref<SceneObject> m_customizationTool{this, "customizationTool"};
    Ref<Text> m_scoreBreakdown{this, "scoreBreakdown"};
    Ref<Slider> m_customScalingSlider{this, "customScaling"}, m_timeScaleSlider{this, "timeScale"};
    Ref<Toggle> m_customScalingToggle{this, "useCustomScaling"};
    Subscriptions m_listeners;
};

// Throws the player's car over, and shows how near it is to being put back on its wheels.
class DebugUpsideDownPanel : public Component
{
    DESCRIBED;
    void OnEnable() override;
    void OnDisable() override { m_upsideDown = {}; }
    void SetProgress(float progress);

    void OnUpsideDownCarForward() { Overturn({1, 0, 0}); }
    void OnUpsideDownCarSide() { Overturn({0, 0, 1}); }
    void OnCarRotateForward();
    static void Overturn(Vector3 axis);

    Ref<SceneObject> m_progressContainer{this, "progress"};
    Ref<Image> m_progressImage{this, "progressFill"};
    Subscription m_upsideDown;
};

// The road from above, coloured by its height, with start, finish and a scale of the colours.
class StageMapView : public Graphic
{
public:
    float padding = 64, lineHalfThickness = 6;         // units

    void Show(std::optional<TrackMinimapBuilder> map);
    void Draw(Painter& painter) override;

private:
    void RenderStartAndFinishLines(Painter& painter, const std::vector<Vector3>& points) const;
    void RenderMinimapRoad(Painter& painter, const std::vector<Vector3>& points) const;
    void RenderLegend(Painter& painter) const;

    std::optional<TrackMinimapBuilder> m_minimapBuilder;
};

// Pauses the race for as long as it is shown.
class UIStageMapPreviewContext : public BaseContext
{
public:
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    void OnActivate() override;
    void OnDeactivate() override;

    Ref<StageMapView> m_viewport{this, "viewport"};
    Ref<Text> m_stageLengthInfo{this, "length"}, m_stagePath{this, "path"};
    Ref<Text> m_finishHeight{this, "finishHeight"}, m_minHeight{this, "minHeight"}, m_maxHeight{this, "maxHeight"}, m_avgHeight{this, "avgHeight"};
};
