#pragma once
// Services that need nobody else: purchases are paid with play money, an ad plays for a second, notifications are kept with their
// times. Everything is kept in one file of the folder and told in its services.log.
#include "engine/device/Services.h"
#include <filesystem>

// The play money that the store takes. All in cents.
struct Allowance
{
    int first = 0;                     // with which a player begins
    int perDay = 0;                    // comes in each day,
    int most = 0;                      // until there is so much
};

// What the player and the networks will answer. Change it at any time.
struct LocalAnswers
{
    // Hears of each purchase and of the cents in the player's purse, and calls `answer` once, at once or after a dialog. Without
    // it the player buys.
    std::function<void(const StoreProduct& product, int inPurse, std::function<void(std::optional<PurchaseFailure>)> answer)> purchase;
    std::optional<Allowance> allowance;                // without one he can pay for everything
    // The same for each ad that is to be seen. Without it an ad takes a second, and ends with `ad`.
    std::function<void(AdKind kind, std::function<void(AdResult)> answer)> playAd;
    // Hears of each notification that comes due while the game runs.
    std::function<void(const Notification& due)> showNotification;
    AdResult ad = AdResult::Shown;
    bool adsLoad = true;
    bool consentNeeded = false;        // of a player in Europe, for what leaves his computer: nothing does
};

int CentsOf(double price);

Services MakeLocalServices(const std::filesystem::path& folder, std::shared_ptr<const LocalAnswers> answers);

// There is no shop to ask what a transaction was for, so its id tells. Nothing for an id that this store cannot have made.
std::optional<std::string> ProductOfLocalTransaction(std::string_view transaction);
