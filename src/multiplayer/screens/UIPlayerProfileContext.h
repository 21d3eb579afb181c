#pragma once
// The name and the picture under which other players know him. The first choice is free, and can be put off only when the server
// does not take it; a change costs gold.
#include "engine/ui/controls/InputField.h"
#include "flow/ContextOwner.h"
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"

class MpUserProfile;

class UIPlayerProfileContext : public BaseContext
{
public:
    void Link(MpUserProfile& profile, int changeCost, std::function<void()> applyAction, bool firstEntry);     // cost: gold
    bool isProfileChanged() const { return m_newIconId != m_linkedIconId || m_playerNameText->text() != m_linkedName; }

    ContextPreferredOrder preferredDisplayOrder() const override;
    bool IsBlockingGoingBack(bool) override { return m_firstEntry && !m_cross->activeSelf(); }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }

    void TakeProfileAvatar();
    void ShowAvatar(int id);
    int lowestAvatarId() const { return m_linkedIconId < 0 ? -1 : 0; }
    int avatarsCount() const;
    void UpdateButtons();
    Task Apply();

    void OnPrevAvatar() { ShowAvatar(m_newIconId > lowestAvatarId() ? m_newIconId - 1 : avatarsCount() - 1); }
    void OnNextAvatar() { ShowAvatar(m_newIconId < avatarsCount() - 1 ? m_newIconId + 1 : lowestAvatarId()); }
    void OnApply();

    Ref<WindowFrame> m_window{this, "window"};
    Ref<InputField> m_playerNameText{this, "nickname"};
    Ref<TextBadge> m_nicknameWrongBadge{this, "nicknameWrong"};
    Ref<Image> m_avatarImage{this, "avatarImage"};
    Ref<Text> m_winsText{this, "wins"}, m_battlesText{this, "battles"}, m_changeCostText{this, "changeCost"};
    Ref<SceneObject> m_closeButton{this, "close"}, m_cross{this, "cross"}, m_record{this, "record"}, m_welcome{this, "welcome"};
    Ref<PriceButton> m_applyButton{this, "apply"};

    MpUserProfile* m_profile = nullptr;
    std::function<void()> m_applyAction;
    int m_changeProfileCost = 0;
    bool m_firstEntry = false;
    std::string m_linkedName;
    int m_linkedIconId = -1, m_newIconId = -1;         // among the game's pictures; -1: one of his own
    Subscriptions m_subscriptions;
};
