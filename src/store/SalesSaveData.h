#pragma once
// What the shop remembers of its offers and of the player's purchases.
#include "core/SaveData.h"
#include <map>

struct SpecialOffersSaveData : SaveDataBase            // only stored
{
    std::vector<int> actualOffersIds, shownOffersIds;
};

struct SalesSaveData : SaveDataBase                    // cars whose pack of parts is no longer on offer; packs have level 3, 4 or 5
{
    std::vector<int> expiredCarPartsPacks3, expiredCarPartsPacks4, expiredCarPartsPacks5;
    std::map<std::string, std::string> offeredPacks;   // product ids, and so their prices, by the timers of offers that run

    bool IsCarPartsPackExpired(int carId, int packLevel);
    void AddExpiredCarPartsPack(int carId, int packLevel);
    void RemoveCarFromAllPacks(int carId);
    std::string GetOfferedPack(const std::string& timer, const std::string& otherwise) const;
    void SetOfferedPack(const std::string& timer, const std::string& productId);       // empty: none

private:
    std::vector<int>* ExpiredOf(int packLevel);
};

struct IapStoreSaveData : SaveDataBase
{
    static constexpr size_t longestTransactionId = 256;                // bytes, as on the server

    std::vector<std::string> oneTimerOffersBought;     // store item ids
    std::vector<std::string> possibleTransactions;     // one-time offers to grant again when purchases are restored
    int nextRewardAdsIndex = 0;                        // of the next card of free cash
    bool cashForFreeHasBeenWatched = false;
    int realMoneySpendedTimes = 0;
    std::vector<std::string> grantedTransactions;      // the latest ones; stored together with what they brought
    std::map<std::string, std::string> startedMetaInfos;               // by product: of its latest purchase

    bool IsOneTimeOfferBought(const std::string& storeItemId) const;
    void SetOneTimeOfferBought(const std::string& storeItemId);
    void SetPossableTransaction(const std::string& storeItemId, bool disableSave);
    void ClearPossableTransaction();
    void OnBuyedForRealMoney();
    void SetNextRewardAdsIndex(int value);
    void SetCashForFreeVideoHasBeenWatched();
    bool IsTransactionGranted(const std::string& transactionId) const;
    void SetTransactionGranted(const std::string& transactionId);
    void SetStartedMetaInfo(const std::string& productId, const std::string& metaInfo);

    void OnMigrate() override { Save(); }
    void Save() override;                              // may drop transactions
};
