#pragma once
// On the button of a side campaign. While the story has not opened it, the button looks locked and only says why.
#include "engine/ui/Image.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/layout/Binding.h"
#include "engine/ui/text/Text.h"

class CampaignLocker : public Component
{
public:
    int campaignId = -1;                               // -1: never locked
    Color lockedTint{0.45f, 0.45f, 0.45f, 1};          // of the picture
    std::string lockedTitleFormatTag = "#campaign_locked_title", lockedMessageFormatTag = "#campaign_locked_message";

    bool IsCampaignEnabled() const;
    virtual void UpdateState();                        // by itself only when it is shown anew

protected:
    void Awake() override;
    void OnEnable() override { UpdateState(); }

private:
    void OnClick();

    Ref<Button> m_button;                              // the first on or below its object
    Ref<Image> m_lockingImage{this, "lockingImage?"};
    Ref<SceneObject> m_lockPanel{this, "lockPanel?"};
    Ref<Text> m_lockedText{this, "lockedText?"};
    Color m_normalColor;
};
