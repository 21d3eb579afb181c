/*
 * Switches the current car between its own look and police dress, or explains which chapter
 * unlocks this. Link has to come first, since it stores the owner and the unlocked state that
 * later changes rely on.
 */
#include "garage/screens/PoliceModeToggle.h"
#include "campaign/Campaign.h"
#include "campaign/StageUtils.h"
#include "engine/Template.h"
#include "engine/ui/controls/Toggle.h"
#include "flow/UIModalWindowContext.h"
#include "garage/Garage.h"
#include "guidance/Guidance.h"

DESCRIBE(PoliceModeToggle, STORED_AS("PoliceModeToggle"));
TEMPLATE_COMPONENT(PoliceModeToggle);
HANDLERS(PoliceModeToggle, HANDLER(OnChange));

void PoliceModeToggle::Link(ContextOwner& owner)
{
    m_owner = &owner;
    m_isPoliceModeUnlocked = StageUtils::IsStageTypeUnlocked(CampaignsIds::STORY, StageType::Police);
    object().SetActive(TutorialHelper::IsFullyCompleted() && StageUtils::IsStageTypeExist(CampaignsIds::STORY, StageType::Police));
    m_lock->SetActive(!m_isPoliceModeUnlocked);
    TogglePoliceMode(CarSelection::Get().isPoliceMode);
}

void PoliceModeToggle::OnChange()
{
    TogglePoliceMode(Get<Toggle>()->isOn());
}

void PoliceModeToggle::TogglePoliceMode(bool value)
{
    // Set quietly so that the change does not come back through OnChange. While the mode is
    // locked, the switch drops back to off.
    Get<Toggle>()->SetOnQuietly(value && m_isPoliceModeUnlocked);
    if (m_isPoliceModeUnlocked)
        return CarSelection::Get().SetPoliceMode(value, true);
    // Switching off while locked needs no explanation, so only a wish to switch on looks for the
    // first police stage.
    if (const StageMetaVask* first = value ? StageUtils::GetFirstStage(CampaignsIds::STORY, StageType::Police, false) : nullptr)
    {
        // The story's first chain gives 1, and the one two ids later gives 3.
        const int chapter = first->raceChainId - CampaignsIds::STORY + 1;      // as the player counts them
        UIModalWindowContext::ShowFormat("#ui_police_mode_caption", "#ui_police_mode_description", "#ui_ok", {},
                                         std::to_string(chapter), {}, {}, m_owner);
    }
}
