#pragma once
// The mechanics: what each of the player's works on, and how the others can be hired.
#include "economy/screens/upgrades/UpgradeWidgets.h"
#include "economy/upgrades/CarUpgrades.h"
#include "flow/BaseContext.h"
#include "flow/kit/Kit.h"

// The card of one mechanic. The whole card is the button, whatever its foot says.
class UIMechanicPanel : public Component
{
public:
    enum class State { Invalid, Free, Process, Done, NotOwnedVIP, NotOwnedReal, NotOwnedSP, NotOwnedSubscription };

    static State CalcState(const CarMechanicMetaVask& mechanic);
    static bool IsWorkingOrDone(State state) { return state == State::Process || state == State::Done; }
    static bool IsOwned(State state) { return state == State::Free || IsWorkingOrDone(state); }

    void LinkMeta(ContextOwner& owner, const CarMechanicMetaVask& mechanic);
    void UpdateState();
    void UpdateTimer();

    int mechanicId() const { return m_metaMech->id(); }
    State state() const { return m_state; }

    void OnClick();
    void OnClickSpeedupUpgrade();
    void OnClickGotoInstall();
    void OnClickGet();

private:
    void ShowWork();
    void ShowFoot();
    const StoreItemMetaVask* GetStoreItem() const;

    Ref<Image> m_avatar{this, "avatar"}, m_carImage{this, "car"};
    Ref<Text> m_name{this, "name"}, m_status{this, "status"}, m_description{this, "description"};
    Ref<Text> m_partName{this, "partName"}, m_vipBonus{this, "vipBonus"};
    Ref<SceneObject> m_work{this, "work"};
    Ref<UpgradeImage> m_partImage{this, "part"};
    Ref<StarsBar> m_partStars{this, "stars"};
    Ref<PriceButton> m_foot{this, "foot"};
    ContextOwner* m_owner = nullptr;
    const CarMechanicMetaVask* m_metaMech = nullptr;
    std::optional<CarServiceUpgradeInfo> m_ownedUpgrade;
    State m_state = State::Invalid;
};

class UIMechanicsWorkshopContext : public BaseContext
{
public:
    // In the order of the screen. With three or more mechanics of his own the player sees the next one for hire first.
    static std::vector<const CarMechanicMetaVask*> SortedMechanics();

    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void UpdateCards();

    Ref<Text> m_title{this, "atWork"}, m_advice{this, "advice"};
    Ref<ItemList> m_list{this, "mechanics"};
    std::vector<Ref<UIMechanicPanel>> m_mechanicPanels;
    Subscriptions m_subscriptions;
};
