#pragma once
// The editor in which the player moves the driving buttons of the screen, and makes them larger or smaller.
#include "driving/input/FlexibleInputControl.h"
#include "engine/ui/layout/Binding.h"
#include "flow/BaseContext.h"

class UISettingsMenuFlexControlsContext : public BaseContext
{
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override;
    void OnClickResetToDefaults();
    void BuildEditors();                               // each at its usual place
    void Cleanup();

    Ref<FlexibleInputControlEditor> m_flexObjectTemplate{this, "handle"};
    Ref<SceneObject> m_flexWorkspace{this, "workspace"};               // as large as the screen of a race
    FlexControlEditorList m_controlList;
};
