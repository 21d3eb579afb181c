#pragma once
// The server's record of a purchase for real money.
#include <cstdint>
#include <string>

struct RestPurchase
{
    static constexpr const char* REFUSED = "purchase_refused";         // the error code for one that it will never deliver

    int64_t id = 0;
    std::string transactionId;                         // of the platform's store
    std::string purchaseId;                            // the product
    std::string metaInfo;
};

// Of the account, whichever of the player's computers has bought it.
struct RestSubscription
{
    bool isKnown = false;
    int64_t secondsLeft = 0;                           // below 0 since it has ended
};
