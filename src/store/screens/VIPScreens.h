#pragma once
// VIP as the player sees it: the chip in the top bar, the three levels, the purchase of one, and the window that hands one over.
#include "data/records/EconomyRecords.h"
#include "flow/BaseContext.h"
#include "flow/kit/Kit.h"
#include "flow/widgets/Badges.h"

enum class RaceType : int;
class SoundSource;

// The current level and its time, in whichever of the texts "vipNumber", "vipName" and "vipTime" its layout has.
class VIPPanel : public Component
{
public:
    float updateTimerPeriod = 1;                       // seconds

    void OnEnable() override;
    void OnDisable() override { m_subscriptions.clear(); }

private:
    Task KeepUpToDate();
    void Show();

    Ref<Text> m_curLevel{this, "vipNumber?"}, m_levelName{this, "vipName?"}, m_levelTime{this, "vipTime?"};
    Subscriptions m_subscriptions;
};

// Beside an Image: the crown of the current level.
class VIPStatusIcon : public Component
{
public:
    void OnEnable() override;
    void OnDisable() override { m_levelChanged.End(); }

private:
    void Show();

    Subscription m_levelChanged;
};

// What one level brings. Style "vipCard".
class VIPDescCard : public Component
{
public:
    int vipLevel = 1;

    void Link();

private:
    Ref<Image> m_icon{this, "crown"}, m_glow{this, "crownGlow"};
    Ref<Text> m_title{this, "levelName"}, m_upgradeBonus{this, "upgradeBonus"}, m_casheBonus{this, "casheBonus"}, m_extras{this, "extras"};
    Ref<SceneObject> m_selection{this, "selection"};
};

// Others open it by UIVIPInfoWindowContext::Show.
class UIVIPLevelsContext : public BaseContext
{
public:
    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_levelChanged.End(); }
    void LinkCards();
    void OnVIPCardClicked(int index);

    Subscription m_levelChanged;
};

// Others open it by UIVIPSelectWindowContext::Show.
class UIVIPPurchaseContext : public BaseContext
{
public:
    void Link(const VIPLevelsMetaVask& level);

    bool shouldPauseMainRender() const override { return true; }
    BackButtonDisplayMode backButtonDisplayMode() const override { return BackButtonDisplayMode::Show; }

private:
    DESCRIBED;
    void OnActivate() override;
    void OnDeactivate() override { m_subscriptions.clear(); }
    void UpdateAll();
    const VIPDeliveryMetaVask* Delivery(bool isPermanent) const;
    const StoreItemMetaVask* StoreItem(bool isPermanent) const;
    void OnBuy30Days() { TryBuyForReal(false); }
    void OnBuyPermanent() { TryBuyForReal(true); }
    void TryBuyForReal(bool needPermanent);

    Ref<VIPDescCard> m_card{this, "levelCard"};
    Ref<PriceButton> m_vip30RealButton{this, "buy30Days"}, m_vipPermRealButton{this, "buyForGood"};
    Ref<SceneObject> m_buyPanel{this, "buyPanel"}, m_alredyHavePanel{this, "alreadyHave"};
    const VIPLevelsMetaVask* m_level = nullptr;
    Subscriptions m_subscriptions;
};

class UIVIPGetWindowContext : public BaseContext
{
public:
    // `duration` is in days, 0 for good; `price` is the milestone that a gift is for, 0 for none. What the window was already
    // telling of, such as the gift that came with a purchase, is told below.
    static void Show(ContextOwner& owner, const VIPLevelsMetaVask* vipLevel, VIPReasonForAdding reason, int duration, int price,
                     RaceType specRaceType);

    ContextPreferredOrder preferredDisplayOrder() const override { return ContextPreferredOrder::ModalWindow; }

private:
    void Ring(const VIPLevelsMetaVask* vipLevel);

    std::string m_told;                                // in one line
    Ref<SoundSource> m_sound;
    Ref<Image> m_icon{this, "crown"};
    Ref<TextBadge> m_whatGet{this, "whatGet"}, m_whatFor{this, "whatFor"};
};
