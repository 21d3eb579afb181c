#pragma once
// Two profiles side by side: the player keeps one.
#include "account/SyncManager.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class UISyncProgressPanel : public Component           // one side
{
public:
    // Hidden without one. What the two have alike is dimmed.
    void Init(const std::optional<ProgressEssence>& progress, const std::optional<ProgressEssence>& other, bool isRicher);

private:
    Ref<Text> m_level{this, "level"}, m_xp{this, "xp"}, m_money{this, "money"}, m_gold{this, "gold"};
    Ref<Text> m_carsCount{this, "carsCount"}, m_carsRaiting{this, "carsRaiting"}, m_vipLevel{this, "vipLevel"};
    Ref<Text> m_stagesWon{this, "stagesWon"}, m_items{this, "items"};
    Ref<SceneObject> m_richer{this, "richer"}, m_marked{this, "marked"};
};

class UISyncSelectProgressModalPanel : public BaseContext
{
public:
    // The richer one has the focus; after a reset the fresh one. `onChoice` is called once, when it has closed.
    static UISyncSelectProgressModalPanel& Show(ContextOwner& screens, const std::optional<ProgressEssence>& local,
                                                const std::optional<ProgressEssence>& server, OnSyncChoice onChoice);
    UISyncSelectProgressModalPanel& SetCancelableByButtonOnly(bool on);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool IsBlockingGoingBack(bool) override { return m_cancelableByButtonOnly; }

private:
    DESCRIBED;
    void OnSelectLocalProfile() { CheckProceedResolve(SyncUserChoice::Local); }
    void OnSelectServerProfile() { CheckProceedResolve(SyncUserChoice::Server); }
    void CheckProceedResolve(SyncUserChoice choice);
    void Resolve(SyncUserChoice choice);
    void OnDeactivate() override;

    Ref<UISyncProgressPanel> m_localProgressPanel{this, "local"}, m_serverProgressPanel{this, "server"};
    Ref<Text> m_message{this, "message"};
    Ref<SceneObject> m_keepLocal{this, "keepLocal"}, m_keepServer{this, "keepServer"}, m_crossCloseButton{this, "cross"};
    std::optional<ProgressEssence> m_localProgress, m_serverProgress;
    OnSyncChoice m_onChoice;
    bool m_cancelableByButtonOnly = false;
};
