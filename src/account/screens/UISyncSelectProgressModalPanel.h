#pragma once
// Two profiles side by side: the player keeps one.
#include "account/SyncManager.h"
#include "engine/ui/text/Text.h"
#include "flow/ContextOwner.h"

class UISyncProgressPanel : public Component           // one side
{
public:
    void Init(const std::optional<ProgressEssence>& progress, bool isFurther);         // hidden without one

private:
    Ref<Text> m_level{this, "level"}, m_xp{this, "xp"}, m_money{this, "money"}, m_gold{this, "gold"};
    Ref<Text> m_carsCount{this, "carsCount"}, m_carsRaiting{this, "carsRaiting"}, m_vipLevel{this, "vipLevel"};
    Ref<SceneObject> m_further{this, "further"}, m_marked{this, "marked"};
};

class UISyncSelectProgressModalPanel : public BaseContext
{
public:
    // `onChoice` is called once, when it has closed.
    static UISyncSelectProgressModalPanel& Show(ContextOwner& screens, const std::optional<ProgressEssence>& local,
                                                const std::optional<ProgressEssence>& server, OnSyncChoice onChoice);
    UISyncSelectProgressModalPanel& SetCancelableByButtonOnly(bool on);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }
    bool IsBlockingGoingBack(bool) override { return m_cancelableByButtonOnly; }

private:
    DESCRIBED;
    void OnSelectLocalProfile() { CheckProceedResolve(SyncUserChoice::Local); }
    void OnSelectServerProfile() { CheckProceedResolve(SyncUserChoice::Server); }
    bool IsSelectedProgressIsBad(SyncUserChoice choice) const;
    void CheckProceedResolve(SyncUserChoice choice);
    void Resolve(SyncUserChoice choice);
    void OnDeactivate() override;

    Ref<UISyncProgressPanel> m_localProgressPanel{this, "local"}, m_serverProgressPanel{this, "server"};
    Ref<SceneObject> m_keepLocal{this, "keepLocal"}, m_keepServer{this, "keepServer"}, m_crossCloseButton{this, "cross"};
    std::optional<ProgressEssence> m_localProgress, m_serverProgress;
    OnSyncChoice m_onChoice;
    bool m_cancelableByButtonOnly = false;
};
