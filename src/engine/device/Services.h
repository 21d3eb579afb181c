#pragma once
// What the game asks of shops and networks around it: one small interface each. Answers come on the main thread, in a later
// frame. LocalServices.h has stand-ins that work like the real ones on this machine alone.
#include "engine/Signal.h"
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

enum class ProductKind : uint8_t { Consumable, NonConsumable, Subscription };

struct StoreProduct
{
    std::string id;
    ProductKind type = ProductKind::Consumable;
    double price = 0;                  // in the player's currency, as the shop has it
    std::string currency;              // "USD"
    std::string priceText;             // "$4.99"
    std::string title;                 // the key of a text
    int days = 30;                     // for which a subscription runs
};

struct StorePurchase
{
    std::string product, transaction;
};

enum class PurchaseFailure : uint8_t { Canceled, Unavailable, AlreadyOwned, Declined };     // the last: he cannot pay so much

class IStore
{
public:
    virtual ~IStore() = default;
    virtual void Start(std::vector<StoreProduct> products) = 0;
    virtual bool IsStarted() const = 0;
    virtual const StoreProduct* Find(std::string_view id) const = 0;       // null before the start and for unknown ones
    virtual void Buy(const std::string& id) = 0;                           // ends in `purchased` or `failed`
    virtual bool IsAskingPlayer() const = 0;                               // its own window is open: he may take his time
    virtual void Close(const std::string& transaction) = 0;                // the player has it; each start reports it until then
    virtual bool IsOpen(const std::string& transaction) const = 0;         // paid for, and not closed
    virtual bool Refund(const std::string& transaction) = 0;               // he never gets it; false when none such is open
    virtual std::optional<int64_t> SubscribedUntil(std::string_view id = {}) const = 0;    // UTC ticks, nothing when never bought; "": any
    virtual std::string SubscriptionTransaction() const = 0;               // of the one that ends last; empty when never bought

    Signal<> started;
    Signal<const StorePurchase&> purchased;
    Signal<const std::string&, PurchaseFailure> failed;                    // product id
};

enum class AdKind : uint8_t { Rewarded, Interstitial };
enum class AdResult : uint8_t { Shown, Failed, Skipped };

class IAds
{
public:
    virtual ~IAds() = default;
    virtual void SetPersonalized(bool allowed) = 0;                            // for the loads that follow
    virtual void Load(AdKind kind, std::function<void(bool loaded)> done) = 0;
    virtual bool IsReady(AdKind kind) const = 0;
    virtual bool Show(AdKind kind, std::function<void(AdResult)> done) = 0;    // false when none is loaded: `done` is not called
};

enum class SignInNetwork : uint8_t { Games, Social };

struct SignInResult
{
    std::string token;                 // for the one server that it was made for: never log or store it. Empty when it failed
    std::string userId, name;
    std::string error;
};

class ISignIn
{
public:
    virtual ~ISignIn() = default;
    // The token is good for one server, the audience; empty: the game's own.
    virtual void SignIn(SignInNetwork network, const std::string& audience, std::function<void(const SignInResult&)> done) = 0;
    virtual void LoadPicture(int size, std::function<void(const std::string& file)> done) = 0;     // the social one; empty: none
};

class IPushTopics
{
public:
    virtual ~IPushTopics() = default;
    virtual void Subscribe(const std::string& topic) = 0;
    virtual void Unsubscribe(const std::string& topic) = 0;
};

class IAnalytics
{
public:
    virtual ~IAnalytics() = default;
    virtual void Start(const std::string& key, const std::string& gameVersion) = 0;
    virtual void SetUser(const std::string& id) = 0;                       // empty: the player does not want to be known
    virtual void LogEvent(const std::string& name, const std::vector<std::pair<std::string, std::string>>& parameters) = 0;
};

class ICrashReports
{
public:
    virtual ~ICrashReports() = default;
    virtual void SetUser(const std::string& id) = 0;
    virtual void Report(const std::string& problem) = 0;
};

struct Notification
{
    int id = 0;                        // a second one with the same id takes the place of the first
    std::string title, body;
    int64_t time = 0;                  // UTC ticks
};

class INotifications
{
public:
    virtual ~INotifications() = default;
    virtual void Schedule(const Notification& notification) = 0;
    virtual void Cancel(int id) = 0;
    virtual void CancelAll() = 0;                                          // those shown already go too
    virtual std::vector<Notification> Scheduled() const = 0;
};

class IAppRating
{
public:
    virtual ~IAppRating() = default;
    virtual void Ask(std::function<void(bool shown)> done) = 0;            // the shop never tells what the player chose
};

enum class ConsentStatus : uint8_t { Unknown, NonPersonalized, Personalized };

class IConsent
{
public:
    virtual ~IConsent() = default;
    virtual void Update(std::function<void(bool updated)> done) = 0;       // asks the network where the player is
    virtual ConsentStatus Status() const = 0;
    virtual void SetStatus(ConsentStatus status) = 0;                      // kept across starts
    virtual bool IsNeeded() const = 0;                                     // in Europe, or who knows where
};

struct Services
{
    std::unique_ptr<IStore> store;
    std::unique_ptr<IAds> ads;
    std::unique_ptr<ISignIn> signIn;
    std::unique_ptr<IPushTopics> topics;
    std::unique_ptr<IAnalytics> analytics;
    std::unique_ptr<ICrashReports> crashReports;
    std::unique_ptr<INotifications> notifications;
    std::unique_ptr<IAppRating> rating;
    std::unique_ptr<IConsent> consent;
};
