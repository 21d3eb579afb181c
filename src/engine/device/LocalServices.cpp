/*
 * Plays the store, ads, sign-in, push topics, analytics, crash reports, notifications, rating and
 * consent on this machine alone, with a folder in place of a server. MakeLocalServices builds one
 * Desk that all of them share: its LocalState survives a restart, its LocalAnswers decide how
 * requests turn out, and its log records them. Many requests wait a little in a coroutine and then
 * answer by callback or signal, so callers meet delays as with a real network. Changes to
 * purchases are written to both state files, other changes to one.
 */
#include "engine/device/LocalServices.h"
#include "engine/Describe.h"
#include "engine/Hash.h"
#include "engine/Log.h"
#include "engine/PlainJson.h"
#include "engine/Random.h"
#include "engine/Resources.h"
#include "engine/Task.h"
#include "engine/Time.h"
#include "engine/Utf8.h"
#include "engine/stores/Cipher.h"
#include <fstream>

namespace
{
// One purchase, written to disk before the game hears of it. A consumable is forgotten once it is
// closed; the other types stay in the list with `closed` set, because ownership and subscriptions
// are read from there.
struct Bought
{
    std::string product, transaction;
    ProductKind type = ProductKind::Consumable;
    int64_t time = 0;                  // UTC ticks
    int days = 0;                      // of a subscription
    bool closed = false;
    // Kept with the purchase, so that a refund returns what was paid then, even if the price has
    // changed since.
    int paid = 0;                      // cents
};

// The player's play money, which grows by whole days. `filledAt` is the moment up to which those
// days have been paid out, not the time of the last look.
struct Purse
{
    int cents = 0;
    int64_t filledAt = 0;              // UTC ticks; 0: never yet
};

// All that outlasts a run. It is written as one text, so each save of a topic or a notification
// carries the purchases along.
struct LocalState
{
    std::vector<Bought> purchases;
    Purse purse;
    std::vector<std::string> topics;
    std::vector<Notification> notifications;
    ConsentStatus consent = ConsentStatus::Unknown;
};
}

DESCRIBE_ENUM(ProductKind, Consumable, NonConsumable, Subscription);
DESCRIBE_ENUM(ConsentStatus, Unknown, NonPersonalized, Personalized);
DESCRIBE(Bought, FIELD(product), FIELD(transaction), FIELD(type), FIELD(time), FIELD(days), FIELD(closed), FIELD(paid));
DESCRIBE(Notification, FIELD(id), FIELD(title), FIELD(body), FIELD(time));
DESCRIBE(Purse, FIELD(cents), FIELD(filledAt));
DESCRIBE(LocalState, FIELD(purchases), FIELD(purse), FIELD(topics), FIELD(notifications), FIELD(consent));

namespace
{
constexpr double networkTime = 0.3;    // seconds; long enough that callers notice when they don't wait
constexpr double adTime = 1;
// A tick is 100 nanoseconds. A day is 864,000,000,000 of them, more than an int holds, hence the
// LL.
constexpr int64_t dayInTicks = 24LL * 3600 * 10'000'000;

// A transaction's id is this prefix, random hexadecimal digits, a dash and the product.
constexpr std::string_view transactionPrefix = "local-";
// ProductOfLocalTransaction counts on this length, so with another number it would no longer
// understand ids that were given out before.
constexpr size_t transactionDigits = 24;

// The last line is a hash of all that stands before it, as eight digits. A file that was cut off
// or changed by accident no longer fits its mark.
std::string WithMark(const std::string& text)
{
    return fmt::format("{}\n{:08x}", text, TextHash(text));
}

// Gives the state just when the mark fits and the text can be parsed. A missing file reads as an
// empty text, which cannot equal a text with its mark, so it counts as unreadable like a damaged
// one.
std::optional<LocalState> ReadMarked(const std::filesystem::path& file)
{
    const std::string all = ReadFile(file).value_or("");
    // The mark has no line break in it, so the last one in the file is where the text ends.
    const std::string text = all.substr(0, all.rfind('\n'));
    LocalState read;
    return all == WithMark(text) && FromPlainJson(text, read) ? std::optional(std::move(read)) : std::nullopt;
}

// What all stand-ins share: their memory, the log and the answers.
struct Desk
{
    std::filesystem::path folder;
    std::shared_ptr<const LocalAnswers> answers;
    LocalState state;
    std::ofstream log;

    Desk(const std::filesystem::path& place, std::shared_ptr<const LocalAnswers> given) : folder(place), answers(std::move(given))
    {
        std::error_code error;
        std::filesystem::create_directories(folder, error);
        // `ate` goes to the end at once, so that tellp counts what earlier runs have written and
        // Tell sees the true size.
        log.open(folder / "services.log", std::ios::app | std::ios::ate);
        const std::optional<LocalState> kept = ReadMarked(StateFile()), spare = ReadMarked(SpareFile());
        if (!kept && std::filesystem::exists(StateFile(), error))
            LogWarning(fmt::format("The local services' memory is damaged: {}", spare ? "its copy takes its place" : "they start anew"));
        // The main file wins when both can be read, since Save writes that one alone and it may be
        // newer than the copy.
        state = kept ? *kept : spare.value_or(LocalState());
        // Exactly one of them could be read, so both are written from it. When neither could, as
        // at the very first start, nothing is written until something changes.
        if (kept.has_value() != spare.has_value())
            SavePurchases();                           // mends the other one
    }

    std::filesystem::path StateFile() const { return folder / "services.json"; }
    std::filesystem::path SpareFile() const { return folder / "services.json.good"; }          // has all purchases, too

    // The files are written one after the other, so while one is being replaced the other still
    // holds a state.
    void SavePurchases()
    {
        for (const std::filesystem::path& file : {StateFile(), SpareFile()})
            WriteFileWhole(file, WithMark(ToPlainJson(state)));
    }

    void Save()                                        // without waiting for the disk, but whole: the purchases are in it too
    {
        // Written beside the state file and then renamed over it: whoever reads services.json
        // finds the old text or the new one, not half of one.
        const std::filesystem::path beside = folder / "services.new";
        std::ofstream file(beside);
        file << WithMark(ToPlainJson(state));
        file.close();
        std::error_code error;
        // After close the stream also knows of errors from its last flush. On a full disk the
        // rename is left out and the old file stays.
        if (file)
            std::filesystem::rename(beside, StateFile(), error);
    }

    void Tell(std::string_view service, std::string text)
    {
        constexpr std::streamoff mostLog = 1 << 20;    // bytes
        // Past 1,048,576 bytes the log becomes services.old.log, in place of the one before, so no
        // more than two logs lie in the folder.
        if (log.tellp() > mostLog)
        {
            std::error_code error;
            std::filesystem::rename(folder / "services.log", folder / "services.old.log", error);
            // The open stream would go on writing into the renamed file, so it has to be replaced.
            log = std::ofstream(folder / "services.log");
        }
        // Keeps each entry on one line, whatever the text brings. As unsigned char the bytes of
        // UTF-8 letters are above 127 and stay as they are.
        std::ranges::replace_if(text, [](unsigned char c) { return c < 32; }, ' ');
        log << fmt::format("{:.1f} {}: {}\n", Time::RealTime(), service, text) << std::flush;
    }
};

class LocalService : public TaskOwner
{
protected:
    explicit LocalService(std::shared_ptr<Desk> desk) : m_desk(std::move(desk)) {}
    LocalState& State() const { return m_desk->state; }
    // Looked up at each use and not copied, so whoever holds the same answers and may change them
    // decides the next request as well.
    const LocalAnswers& Answers() const { return *m_desk->answers; }

    std::shared_ptr<Desk> m_desk;
};

// A purchase runs from Buy through Ask and, if there is somebody to ask, AskPlayer to End, which
// raises `purchased` or `failed`. The game then calls Close when it has handed the goods over.
// Whatever is still open is reported again at the next start.
class LocalStore : public IStore, public LocalService
{
public:
    explicit LocalStore(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    // Fills in what the game left blank, a price of 1.5 becoming "$1.50", and opens after a delay.
    // `started` tells when products can be found.
    void Start(std::vector<StoreProduct> products) override
    {
        m_products = std::move(products);
        for (StoreProduct& product : m_products)
        {
            if (product.currency.empty())
                product.currency = "USD";
            if (product.priceText.empty())
                product.priceText = fmt::format("${:.2f}", product.price);
        }
        Open();
    }

    bool IsStarted() const override { return m_started; }

    // Null before the store is open and for unknown ids. The pointer leads into m_products, so it
    // holds until the next Start.
    const StoreProduct* Find(std::string_view id) const override
    {
        const auto found = std::ranges::find(m_products, id, &StoreProduct::id);
        return m_started && found != m_products.end() ? &*found : nullptr;
    }

    void Buy(const std::string& id) override { Ask(id); }

    // The flag belongs to the dialog's callback. If the dialog is dropped without an answer, the
    // flag dies with it and the store no longer counts as asking.
    bool IsAskingPlayer() const override
    {
        const std::shared_ptr<bool> question = m_question.lock();
        return question && *question;
    }

    void Close(const std::string& transaction) override
    {
        for (Bought& bought : State().purchases)
            if (bought.transaction == transaction)
                bought.closed = true;
        // Consumables leave the list here, so that they can be bought again without the file
        // growing. The other types have to stay: IsOwned and FindLastSubscription look for them.
        std::erase_if(State().purchases, [](const Bought& bought)
        {
            return bought.closed && bought.type == ProductKind::Consumable;
        });
        m_desk->SavePurchases();
    }

    bool IsOpen(const std::string& transaction) const override
    {
        const auto bought = std::ranges::find(State().purchases, transaction, &Bought::transaction);
        return bought != State().purchases.end() && !bought->closed;
    }

    // The money comes back in the same write that forgets the purchase, so a kill leaves either both or neither.
    bool Refund(const std::string& transaction) override
    {
        std::vector<Bought>& purchases = State().purchases;
        const auto bought = std::ranges::find(purchases, transaction, &Bought::transaction);
        if (bought == purchases.end() || bought->closed)
            return false;
        // The purse and the log need the purchase, so both come before the erase that ends the
        // iterator. The sum may lift the purse above the allowance's limit, which FillPurse leaves
        // alone.
        State().purse.cents += bought->paid;
        m_desk->Tell("store", bought->product + " was refunded");
        purchases.erase(bought);
        m_desk->SavePurchases();
        return true;
    }

    // The end may lie in the past; nothing is returned just when no such subscription is in the
    // list. The caller compares with the clock.
    std::optional<int64_t> SubscribedUntil(std::string_view id) const override
    {
        const Bought* last = FindLastSubscription(id);
        return last ? std::optional(EndOf(*last)) : std::nullopt;
    }

    std::string SubscriptionTransaction() const override
    {
        const Bought* last = FindLastSubscription({});
        return last ? last->transaction : "";
    }

private:
    Task Open()
    {
        co_await RealSeconds(networkTime);
        m_started = true;
        FillPurse();                                   // at each start, so that a wrong date is soon forgotten
        m_desk->Tell("store", fmt::format("open with {} products", m_products.size()));
        started.Raise();
        // A copy, because a listener may call Close or Refund right away, and both erase from the
        // list that would be walked here.
        const std::vector<Bought> before = State().purchases;
        for (const Bought& bought : before)
            if (!bought.closed)
                purchased.Raise({bought.product, bought.transaction});
    }

    static int64_t EndOf(const Bought& subscription) { return subscription.time + subscription.days * dayInTicks; }

    // The latest end counts, not the latest purchase: 365 days bought on day 0 outlast 30 days
    // bought on day 100, which end on day 130. Closed ones count too, since closing a subscription
    // does not end it.
    const Bought* FindLastSubscription(std::string_view id) const      // empty: of any plan
    {
        const Bought* last = nullptr;
        for (const Bought& bought : State().purchases)
            if ((id.empty() || bought.product == id) && bought.type == ProductKind::Subscription && (!last || EndOf(bought) > EndOf(*last)))
                last = &bought;
        return last;
    }

    // A subscription is owned until it runs out and can then be bought anew. A non-consumable is
    // owned as long as it is in the list, closed or not. A consumable is not owned at all, even
    // while one is still open.
    bool IsOwned(const StoreProduct& product) const
    {
        if (product.type == ProductKind::Subscription)
            return SubscribedUntil(product.id).value_or(0) > Time::UtcTicks();
        const bool wasBought = std::ranges::find(State().purchases, product.id, &Bought::product) != State().purchases.end();
        return wasBought && product.type == ProductKind::NonConsumable;
    }

    // The id is taken by value: the coroutine goes on after Buy has returned, when a reference
    // might lead nowhere. In the calls of End, no failure means that it is bought, which is also
    // the outcome when nobody is there to be asked.
    Task Ask(std::string id)
    {
        co_await RealSeconds(networkTime);
        const StoreProduct* product = Find(id);
        if (!product)
            End(id, PurchaseFailure::Unavailable);
        else if (IsOwned(*product))
            End(id, PurchaseFailure::AlreadyOwned);
        else if (!Answers().purchase)
            End(id, std::nullopt);
        else
            AskPlayer(*product);
    }

    // With what has come in since it was last looked into. A date that was set back takes nothing away.
    int FillPurse()
    {
        // Without an allowance money plays no part: PriceOf is 0 then, and no price exceeds this
        // purse.
        if (!Answers().allowance)
            return INT_MAX;
        const Allowance& allowance = *Answers().allowance;
        Purse& purse = State().purse;
        const int64_t now = Time::UtcTicks();
        const int64_t filledBefore = purse.filledAt;
        if (purse.filledAt == 0)
            purse = {allowance.first, now};
        // Whole days only. With the clock set back the difference is negative and counts as none.
        const int64_t days = std::max<int64_t>((now - purse.filledAt) / dayInTicks, 0);
        // Moves on by the days paid out and not to `now`, so the rest of a day is not lost. After
        // 2.5 days at 50 cents a day, 100 cents become 200 and the half day counts towards the
        // next one. If the clock was set back, counting starts again from the earlier date.
        purse.filledAt = std::min(purse.filledAt, now) + days * dayInTicks;
        // A purse at or above the limit is left as it is, so this can add but not take away. The
        // sum is made in 64 bits and limited before it becomes an int, so a long absence cannot
        // overflow it.
        if (days > 0 && purse.cents < allowance.most)
            purse.cents = int(std::min<int64_t>(purse.cents + days * allowance.perDay, allowance.most));
        // Many calls change nothing, and those need no write. The money and its date are saved
        // together, so falling back to an older copy does not pay a day twice.
        if (purse.filledAt != filledBefore)
            m_desk->Save();
        return purse.cents;
    }

    int PriceOf(const StoreProduct& product) const
    {
        return Answers().allowance ? CentsOf(product.price) : 0;
    }

    // Hands the question to the game's dialog and returns. The answer comes through the callback,
    // at once or much later.
    void AskPlayer(const StoreProduct& product)
    {
        // A dialog may outlive the store, and be answered twice.
        const auto open = std::make_shared<bool>(true);
        m_question = open;
        // m_self holds nothing but the store's address and dies with the store. A late answer then
        // finds no owner in lock and does nothing.
        const std::weak_ptr<LocalStore*> store = m_self;
        Answers().purchase(product, FillPurse(), [open, store, id = product.id](std::optional<PurchaseFailure> failure)
        {
            const std::shared_ptr<LocalStore*> self = store.lock();
            // exchange lets the first answer through and makes each further one find false. The
            // question is closed before End runs, so listeners of its signals no longer see the
            // store asking.
            if (self && std::exchange(*open, false))
                (*self)->End(id, failure);
        });
    }

    // The one end of each request. Subscriptions and goods without a price take the same way.
    void End(std::string id, std::optional<PurchaseFailure> failure)
    {
        const StoreProduct* product = Find(id);
        // The purse is checked again, since it may have been spent while the dialog was open. For
        // an unknown id `product` is null, but then there is a failure already and && stops before
        // it is read.
        if (!failure && PriceOf(*product) > FillPurse())
            failure = PurchaseFailure::Declined;
        m_desk->Tell("store", fmt::format("{} {}", id, failure ? "was not bought" : "was bought"));
        if (failure)
            return failed.Raise(id, *failure);
        // ProductOfLocalTransaction takes this form apart again, so the two must change together.
        const std::string transaction = fmt::format("{}{}-{}", transactionPrefix, RandomName(transactionDigits / 2), id);
        State().purchases.push_back({.product = id, .transaction = transaction, .type = product->type, .time = Time::UtcTicks(),
                                     .days = product->days, .paid = PriceOf(*product)});
        State().purse.cents -= PriceOf(*product);
        // The purchase and the money it cost are saved in one write, and before anyone is told. If
        // the program dies after this line, Open reports the purchase again at the next start.
        m_desk->SavePurchases();
        purchased.Raise({id, transaction});
    }

    std::vector<StoreProduct> m_products;
    bool m_started = false;
    std::weak_ptr<bool> m_question;                    // the latest; true until it is answered
    std::shared_ptr<LocalStore*> m_self = std::make_shared<LocalStore*>(this);
};

// An ad has to be loaded before it can be shown, and each load is good for one showing, for each
// kind separately.
class LocalAds : public IAds, public LocalService
{
public:
    explicit LocalAds(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    void SetPersonalized(bool allowed) override { m_personalized = allowed; }
    void Load(AdKind kind, std::function<void(bool)> done) override { Fetch(kind, std::move(done)); }
    bool IsReady(AdKind kind) const override { return m_ready[int(kind)]; }

    bool Show(AdKind kind, std::function<void(AdResult)> done) override
    {
        // Takes the ad and its readiness in one step. Without a loaded ad, `done` is not called
        // and the return value alone says so.
        if (!std::exchange(m_ready[int(kind)], false))
            return false;
        Play(kind, std::move(done));
        return true;
    }

private:
    // A load that fails also clears an ad that was ready before.
    Task Fetch(AdKind kind, std::function<void(bool)> done)
    {
        m_desk->Tell("ads", m_personalized ? "asked for a personalised ad" : "asked for an ad that is not personalised");
        co_await RealSeconds(networkTime);
        m_ready[int(kind)] = Answers().adsLoad;
        if (done)
            done(m_ready[int(kind)]);
    }

    Task Play(AdKind kind, std::function<void(AdResult)> done)
    {
        m_desk->Tell("ads", kind == AdKind::Rewarded ? "a rewarded video plays" : "a full-screen ad plays");
        // The callback holds the result too, so an answer that comes after this task has ended
        // still has somewhere to go.
        const auto result = std::make_shared<std::optional<AdResult>>();       // a window may outlive this task
        if (Answers().playAd)
            Answers().playAd(kind, [result](AdResult answer) { *result = answer; });
        else
        {
            co_await RealSeconds(adTime);
            *result = Answers().ad;
        }
        // Looks once a frame until the answer is there, so `done` runs from this task and not from
        // within the window's callback. An answer given at once passes straight through.
        while (!*result)
            co_await NextFrame();
        if (done)
            done(**result);
    }

    // Indexed by the number of the AdKind, so a kind numbered above 1 needs a longer array.
    bool m_ready[2] = {};
    bool m_personalized = false;
};

class LocalSignIn : public ISignIn, public LocalService
{
public:
    explicit LocalSignIn(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    void SignIn(SignInNetwork network, const std::string& audience, std::function<void(const SignInResult&)> done) override
    {
        Ask(network, audience, std::move(done));
    }
    // The number is not used: the picture comes as it lies in the folder, or as an empty text if
    // there is none. `done` is called without a test and must be set.
    void LoadPicture(int, std::function<void(const std::string&)> done) override { Fetch(std::move(done)); }

private:
    // This network knows only the picture that the player has put into its folder.
    Task Fetch(std::function<void(const std::string&)> done)
    {
        co_await RealSeconds(networkTime);
        done(ReadFile(m_desk->folder / "picture.png").value_or(""));
    }

    // Network and audience are taken by value, since the caller's text may be gone after the wait.
    Task Ask(SignInNetwork network, std::string audience, std::function<void(const SignInResult&)> done)
    {
        co_await RealSeconds(networkTime);
        const SignInResult result = Answer(network, audience);
        m_desk->Tell("sign-in", result.error.empty() ? "signed in" : result.error);
        done(result);
    }

    // The token follows from this installation's key and the server's name, so it need not be kept anywhere.
    SignInResult Answer(SignInNetwork network, const std::string& audience) const
    {
        const std::string name = network == SignInNetwork::Games ? "games" : "social";
        const std::optional<Cipher> cipher = Cipher::ForInstallation(m_desk->folder / "key");
        if (!cipher)
            return {.error = "Cannot read or make the key file in " + m_desk->folder.string()};
        // Each purpose and network gives digits of its own from the same key, so a games account
        // and a social one differ. The bytes go through unsigned char, because a negative char
        // would be printed with a minus sign.
        const auto digits = [&](const std::string& purpose)
        {
            const std::string mark = cipher->Mark(purpose + name);
            return fmt::format("{:02x}", fmt::join(std::vector<unsigned char>(mark.begin(), mark.end()), ""));
        };
        // The token depends on the audience, the user id does not: a player has different tokens
        // for two servers but is the same user on both. The id is the first 16 digits, 8 bytes of
        // the mark.
        return {.token = digits(audience.empty() ? "token " : "token for " + audience + " "), .userId = digits("user ").substr(0, 16),
                .name = "Player"};
    }
};

// Remembers the topics and logs each change; no push arrives through it. Repeating a subscription,
// or ending one that is not there, writes nothing.
class LocalTopics : public IPushTopics, public LocalService
{
public:
    explicit LocalTopics(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    void Subscribe(const std::string& topic) override
    {
        if (std::ranges::find(State().topics, topic) != State().topics.end())
            return;
        State().topics.push_back(topic);
        m_desk->Tell("topics", "+ " + topic);
        m_desk->Save();
    }

    void Unsubscribe(const std::string& topic) override
    {
        if (std::erase(State().topics, topic) == 0)
            return;
        m_desk->Tell("topics", "- " + topic);
        m_desk->Save();
    }
};

class LocalAnalytics : public IAnalytics, public LocalService
{
public:
    explicit LocalAnalytics(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    void Start(const std::string& key, const std::string& gameVersion) override
    {
        // The log tells whether there was a key, but not the key itself. SetUser treats the user's
        // id in the same way.
        m_desk->Tell("session", fmt::format("version {}, {} a key", gameVersion, key.empty() ? "without" : "with"));
    }

    void SetUser(const std::string& id) override { m_desk->Tell("analytics", id.empty() ? "user unknown" : "user known"); }

    void LogEvent(const std::string& name, const std::vector<std::pair<std::string, std::string>>& parameters) override
    {
        std::string text = name;
        for (const auto& [key, value] : parameters)
            text += fmt::format(" {}={}", key, value);
        m_desk->Tell("analytics", std::move(text));
    }
};

// Reports go to the shared log and nowhere else. Tell turns their line breaks into spaces, so a
// long report is one line there.
class LocalCrashReports : public ICrashReports, public LocalService
{
public:
    explicit LocalCrashReports(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}
    void SetUser(const std::string& id) override { m_desk->Tell("crashes", id.empty() ? "user unknown" : "user known"); }
    void Report(const std::string& problem) override { m_desk->Tell("crashes", problem); }
};

// As much of it as a desktop shows, without the damaged letters that would make the file unreadable.
std::string BeginningOf(std::string_view text)
{
    std::string beginning;
    // Tests the size before a whole character is added, so the result may pass 400 by the rest of
    // one: 399 bytes and a letter of 3 make 402.
    while (!text.empty() && beginning.size() < 400)
    {
        const size_t bytes = FirstCharacter(text).bytes;
        beginning += text.substr(0, bytes);
        // Where no bytes are reported for a character, nothing was added above, and one byte is
        // skipped so that the loop still comes to its end.
        text.remove_prefix(std::max<size_t>(bytes, 1));
    }
    return beginning;
}

// Waiting notifications are part of the saved state. One task looks at them each second, shows
// what is due and ends when none is left.
class LocalNotifications : public INotifications, public LocalService
{
public:
    explicit LocalNotifications(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    // A server's tables may ask for any number of any length, and the purchases are in the same file.
    void Schedule(const Notification& notification) override
    {
        constexpr size_t mostNotifications = 100;
        std::vector<Notification>& all = State().notifications;
        // The same id replaces its predecessor. Because this comes before the count, one of 100
        // can still be replaced, while a new id is dropped without a word.
        std::erase_if(all, [&](const Notification& other) { return other.id == notification.id; });
        if (all.size() >= mostNotifications)
            return;
        all.push_back({notification.id, BeginningOf(notification.title), BeginningOf(notification.body), notification.time});
        const int64_t seconds = (notification.time - Time::UtcTicks()) / 10'000'000;
        m_desk->Tell("notifications", fmt::format("{} in {} s: {}", notification.id, seconds, all.back().title));
        m_desk->Save();
        // One task serves the whole list, and a second one would show things twice. It has ended
        // if the list was empty, so it is started anew here.
        if (!m_delivery.IsRunning())
            m_delivery = Deliver();
    }

    void Cancel(int id) override
    {
        if (std::erase_if(State().notifications, [id](const Notification& other) { return other.id == id; }) > 0)
            m_desk->Save();
    }

    void CancelAll() override
    {
        if (State().notifications.empty())
            return;
        State().notifications.clear();
        m_desk->Save();
    }

    // One that is due but has not been shown yet, as Deliver looks just once a second, is left
    // out.
    std::vector<Notification> Scheduled() const override
    {
        std::vector<Notification> coming = State().notifications;
        std::erase_if(coming, [now = Time::UtcTicks()](const Notification& notification) { return notification.time <= now; });
        return coming;
    }

private:
    Task Deliver()
    {
        while (!State().notifications.empty())
        {
            co_await RealSeconds(1);
            // Walks through a copy, since Show takes each one out of the real list.
            for (const Notification& notification : std::vector(State().notifications))
                if (notification.time <= Time::UtcTicks())
                    Show(notification);
        }
    }

    void Show(const Notification& notification)
    {
        // Forgotten and saved before it is shown, so a listener that schedules the same id again
        // does not lose the new one to this Cancel.
        Cancel(notification.id);
        m_desk->Tell("notifications", fmt::format("{} is due", notification.id));
        if (Answers().showNotification)
            Answers().showNotification(notification);
    }

    Task m_delivery;
};

// Asks nobody: after the usual delay it notes the request in the log and reports success.
class LocalRating : public IAppRating, public LocalService
{
public:
    explicit LocalRating(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}
    void Ask(std::function<void(bool)> done) override { Show(std::move(done)); }

private:
    Task Show(std::function<void(bool)> done)
    {
        co_await RealSeconds(networkTime);
        m_desk->Tell("rating", "asked the player");
        done(true);
    }
};

// Keeps the player's choice in the saved state. Update waits and reports success without changing
// that choice; whether consent is needed comes from the answers.
class LocalConsent : public IConsent, public LocalService
{
public:
    explicit LocalConsent(std::shared_ptr<Desk> desk) : LocalService(std::move(desk)) {}

    void Update(std::function<void(bool)> done) override { Fetch(std::move(done)); }
    ConsentStatus Status() const override { return State().consent; }
    bool IsNeeded() const override { return Answers().consentNeeded; }

    void SetStatus(ConsentStatus status) override
    {
        State().consent = status;
        m_desk->Tell("consent", ToString(status));
        m_desk->Save();
    }

private:
    Task Fetch(std::function<void(bool)> done)
    {
        co_await RealSeconds(networkTime);
        done(true);
    }
};
}

// Rounds, because a double seldom holds a price exactly: 19.99 * 100 is a little less than 1999,
// and cutting it off would give 1998.
int CentsOf(double price)
{
    return int(std::lround(price * 100));
}

Services MakeLocalServices(const std::filesystem::path& folder, std::shared_ptr<const LocalAnswers> answers)
{
    // All services must share this one Desk. With one each, they would overwrite each other's
    // state in the same file. It lives until the last of them is gone.
    const auto desk = std::make_shared<Desk>(folder, std::move(answers));
    return {
        .store = std::make_unique<LocalStore>(desk),
        .ads = std::make_unique<LocalAds>(desk),
        .signIn = std::make_unique<LocalSignIn>(desk),
        .topics = std::make_unique<LocalTopics>(desk),
        .analytics = std::make_unique<LocalAnalytics>(desk),
        .crashReports = std::make_unique<LocalCrashReports>(desk),
        .notifications = std::make_unique<LocalNotifications>(desk),
        .rating = std::make_unique<LocalRating>(desk),
        .consent = std::make_unique<LocalConsent>(desk),
    };
}

// Reads the product out of an id made by LocalStore, without looking at the saved purchases. It
// shows that the form is right, not that such a purchase was made.
std::optional<std::string> ProductOfLocalTransaction(std::string_view transaction)
{
    // 6 characters of prefix and 24 digits put the dash at index 30, and the product begins at 31.
    // It may hold dashes of its own.
    const size_t dash = transactionPrefix.size() + transactionDigits;
    // The first character that is no digit has to be at that very index. A text that is too short
    // gives npos or an earlier index, so transaction[dash] is read just when it exists.
    if (!transaction.starts_with(transactionPrefix) ||
        transaction.find_first_not_of("0123456789abcdef", transactionPrefix.size()) != dash || transaction[dash] != '-')
        return {};
    return std::string(transaction.substr(dash + 1));
}
