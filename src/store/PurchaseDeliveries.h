#pragma once
// Brings the player what he has paid for, exactly once, whatever breaks on the way:
//
//     the platform reports it -> the server confirms it -> it is granted and saved -> the platform's transaction is closed
//
// Until the last step the platform reports it again at each start, and the profile knows what it has been granted already.
#include "engine/Object.h"
#include "engine/device/Services.h"

struct RestPurchase;

class PurchaseDeliveries : public Component
{
public:
    enum class Outcome : uint8_t { Delivered, Delayed, Refused };      // a delayed one is tried again by itself

    Signal<const std::string&, Outcome> attemptEnded;  // of one that is awaited, with its product

    static bool IsServerAtHand();                      // and the player is signed in
    bool IsOwed(const std::string& productId) const;

    // One that the player does not wait for comes when he is not racing, and with a message.
    void Deliver(const StorePurchase& purchase, bool isAwaited);
    void RestoreUnconfirmedPurchases();                // those that only the server knows of

private:
    static bool IsGoodMoment();
    static Outcome TakeAnswer(const std::string& transaction, std::string_view answer, bool needsMessage);
    static Outcome Grant(const RestPurchase& record, bool needsMessage);
    Task Settle(StorePurchase purchase, bool isAwaited, bool needsMessage);
    Task AskForUnconfirmed();

    std::vector<StorePurchase> m_owed;
    Task m_restore;
};
