// Room for a developer's cheats in the league. It has two fields and no cheat so far, and nothing opens it.
#include "engine/Template.h"
#include "engine/ui/controls/InputField.h"
#include "flow/ContextOwner.h"
#include "flow/ScreenSample.h"
#include "multiplayer/Multiplayer.h"

class MpCheatPanel : public Component
{
public:
    void Link(const MpPlayerInfoBase& player) { m_playerInfo = player; }

private:
    Ref<InputField> m_debugUsersCount{this, "debugUsersCount"}, m_debugRatingAmount{this, "debugRatingAmount"};
    MpPlayerInfoBase m_playerInfo;
};

DESCRIBE(MpCheatPanel, STORED_AS("MpCheatPanel"));
TEMPLATE_COMPONENT(MpCheatPanel);

class UICheatMultiplayerPanelContext : public BaseContext
{
    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
};

SCREEN_SAMPLE(UICheatMultiplayerPanelContext, Empty)
{
    sample.Screens().Push<UICheatMultiplayerPanelContext>();
}
