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
    enum class Origin : uint8_t
    {
        Awaited,
        Late,      // it was awaited in this run
        Store,     // it may have been paid for at home, before a visit
        Server,    // nobody has paid for it
    };

    static bool IsGoodMoment();
    Outcome TakeAnswer(const StorePurchase& purchase, std::string_view answer, Origin origin);
    Outcome Grant(const RestPurchase& record, Origin origin);
    Task Settle(StorePurchase purchase, Origin origin);
    Task AskForUnconfirmed();

    std::vector<StorePurchase> m_owed;
    std::vector<std::string> m_arrived;                // products that the player has not been told of
    int m_unanswered = 0;                              // requests; one message tells of all that comes together
    Task m_restore;
};
