#pragma once
// What the shop puts before the player through the queue of guidance/Guidance.h.
#include "engine/Signal.h"
#include "flow/AppearDelay.h"
#include "flow/GameNotifyEvent.h"

struct SpecialOfferGroupInfo;
struct StoreItemMetaVask;

class GameEvent_ShowPurchaseConfirm : public GameNotifyEvent           // lists the purchases that were restored
{
public:
    explicit GameEvent_ShowPurchaseConfirm(std::vector<std::string> productIds) : m_restoreList(std::move(productIds)) {}

    int GetPriority() const override { return EventPriority::PurchaseConfirm; }
    std::optional<GameEventSaveData> GetSaveData() const override;
    static std::shared_ptr<GameNotifyEvent> Restore(const GameEventSaveData& block);
    bool IsCanShowNow(const Place&) override { return true; }
    bool StartShow(ContextOwner& screens) override;

private:
    std::vector<std::string> m_restoreList;
};

class GameEvent_PurchaseRefunded : public GameNotifyEvent              // the server refused it when the player no longer waited
{
public:
    explicit GameEvent_PurchaseRefunded(int storeItemId) : m_storeItemId(storeItemId) {}

    int GetPriority() const override { return EventPriority::PurchaseConfirm; }
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_storeItemId); }
    bool IsCanShowNow(const Place&) override { return true; }
    bool StartShow(ContextOwner& screens) override;

private:
    int m_storeItemId;
};

class GameEvent_SubscriptionReward : public GameNotifyEvent            // pays the coins and gold of one day or more
{
public:
    GameEvent_SubscriptionReward(int soft, int hard) : m_soft(soft), m_hard(hard) {}

    void Add(int soft, int hard);                      // a further day; paid at once only while this one is on screen

    std::string ToString() const override;
    int GetPriority() const override { return EventPriority::SubscriptionReward; }
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_soft, m_hard); }
    bool IsCanShowNow(const Place& place) override { return place.state == State::WorldMap && place.topContext; }
    bool StartShow(ContextOwner& screens) override;

private:
    int m_soft, m_hard;
};

class GameEvent_VIPEnd : public GameNotifyEvent                        // dies when the player has that level again
{
public:
    explicit GameEvent_VIPEnd(int levelEnded);

    std::string ToString() const override { return "GameEvent_VIPEnd:" + std::to_string(m_levelEnded); }
    int GetPriority() const override;
    std::optional<GameEventSaveData> GetSaveData() const override { return SaveAs(m_levelEnded); }
    bool IsCanShowNow(const Place& place) override { return place.IsOnMap() || place.state == State::Garage; }
    bool StartShow(ContextOwner& screens) override;
    void Release() override { m_levelChanged.End(); }

private:
    int m_levelEnded;
    Subscription m_levelChanged;
};

class GameEvent_Subscription : public GameNotifyEvent                  // its banner
{
public:
    explicit GameEvent_Subscription(const StoreItemMetaVask* storeItem);

    std::string ToString() const override;
    int GetPriority() const override { return m_priority; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    bool IsCanShowNow(const Place& place) override { return m_delay.HasHeld(place.state == State::WorldMap && place.topContext); }
    bool StartShow(ContextOwner& screens) override;

private:
    const StoreItemMetaVask* m_storeItem;
    int m_priority;                                    // as it was when it came: the first one stays ahead
    AppearDelay m_delay;
};

class GameEvent_SpecialOffer : public GameNotifyEvent                  // its banner
{
public:
    explicit GameEvent_SpecialOffer(std::shared_ptr<const SpecialOfferGroupInfo> groupInfo) : m_groupInfo(std::move(groupInfo)) {}

    std::string ToString() const override;
    int GetPriority() const override { return EventPriority::SpecialOffer; }
    bool IsNeedAddToQueue(const Queue& queue, Queue& listToRemove) const override;
    bool IsCanShowNow(const Place& place) override;
    bool StartShow(ContextOwner& screens) override;
    void Release() override;                           // the group rests, whether it was shown or not

private:
    std::shared_ptr<const SpecialOfferGroupInfo> m_groupInfo;
    AppearDelay m_delay;
};
