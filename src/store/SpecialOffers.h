#pragma once
// What SpecialOffersManager (store/Store.h) works with.
#include "data/records/EconomyRecords.h"
#include "foundation/IndexGenerator.h"
#include "store/Store.h"

// Offers that open together, by the conditions of the first one that has any.
struct SpecialOfferGroupInfo
{
    int groupId = -1;
    SpecialOfferCategory category = SpecialOfferCategory::Basic;
    bool showAsBanner = true;
    std::vector<const SpecialOfferMeta*> offerItems;
    SpecialOffersManager::Items storeItems;

    bool IsEmpty() const { return offerItems.empty() && storeItems.empty(); }
    bool IsInternetNeeded() const;                     // something in it costs real money
    bool ContainsStoreItem(const StoreItemMetaVask& item) const { return std::ranges::count(storeItems, &item) > 0; }
    void RemoveStoreItem(const StoreItemMetaVask& item) { std::erase(storeItems, &item); }     // its offers stay
    const SpecialOfferMeta* GetActiveOfferItem() const;
    const StoreItemMetaVask* GetActiveStoreItem() const { return GetStoreItem(GetActiveOfferItem()); }
    const StoreItemMetaVask* GetStoreItem(const SpecialOfferMeta* offer) const;
    std::string ToString() const;

    // Spare: spare/SpecialOffers.cpp
    const StoreItemMetaVask* GetActiveStoreItem(int playerLevel) const;        // the first that could be offered by itself
};

// Whether its offers may open. An item whose time ran out long enough ago loses its timer by being asked for.
bool CheckOfferAvailabilityInitialConditions(const SpecialOfferGroupInfo& group, int playerLevel);

// The Always offers take turns in the shop, each as often as its chance says.
class SpecialOfferGenerator
{
public:
    void Add(const SpecialOfferMeta& offer) { m_offerItems.push_back(&offer); }
    bool IsEmpty() const { return m_offerItems.empty(); }
    void RemoveAllAndRefresh(bool (*isGone)(const SpecialOfferMeta*)) { std::erase_if(m_offerItems, isGone); }
    const SpecialOfferMeta* GetRandomOffer();          // after a change of the offers a new pass begins; null without any

private:
    std::vector<const SpecialOfferMeta*> m_offerItems;
    IndexGenerator m_alwaysGenerator;
};

// For the reminders that come while the game is in the background.
struct SpecialOfferEstimate
{
    const StoreItemMetaVask* item = nullptr;
    int estimate = 0;                                  // seconds

    std::string GetPushNotifyName() const;
};

struct SpecialOffersPredictor
{
    static std::vector<SpecialOfferEstimate> PredictFutureOffers();    // each offer that has a timer, with its whole time

    // Spare: spare/SpecialOffers.cpp
    // When it will come, if the offers of its category follow each other in the order of their table.
    static std::optional<SpecialOfferEstimate> CalcOfferAvailabilityAccumulatedEstimate(const StoreItemMetaVask& item);
};
