// Purchases for real money. A transaction belongs to the first account that shows it, and has one record for good. A subscription is
// good for every account that shows it: its owner may have begun a new one. Other servers have heard of it too, so whoever shows it
// second gets a row of his own. Else the first could say when it ends.
#include "data/records/EconomyRecords.h"
#include "engine/device/LocalServices.h"
#include "server/Purchases.h"
#include "store/RestPurchase.h"
#include "store/Store.h"

constexpr int mostPurchasesOfAccount = 5000;           // they cost nothing, and each stays for good

static RestPurchase PurchaseOfRow(const SqlRow& row)
{
    return {.id = row.Long(0), .transactionId = row.Text(1), .purchaseId = row.Text(2)};
}

static std::optional<int64_t> OwnRowOf(Call& call, const std::string& transaction)
{
    const auto row = call.sql.Row("SELECT id FROM purchases WHERE account = ?1 AND (transactionId = ?2 OR substr(transactionId, 1, length(?3)) = ?3)",
                                  call.account, transaction, transaction + " of ");
    return row ? std::optional(row->Long(0)) : std::nullopt;
}

const char* TakePurchase(Call& call, const std::string& transaction)
{
    if (const std::optional<std::string> product = ProductOfLocalTransaction(transaction))
    {
        const StoreItemMetaVask* item = PurchaseService::FindStoreItem(*product);
        if (!item || item->innerProduct || item->costType != CostType::RealMoney)
            return "this product is not sold for money";
        if (call.sql.Row("SELECT COUNT(*) FROM purchases WHERE account = ?", call.account)->Int(0) >= mostPurchasesOfAccount)
            return "this account has bought too much";
        const auto note = [&](const std::string& name)
        {
            call.sql.Run("INSERT OR IGNORE INTO purchases (account, transactionId, product, time) VALUES (?, ?, ?, ?)", call.account, name,
                         *product, call.nowSeconds());
        };
        note(transaction);
        if (item->IsSubscription() && !OwnRowOf(call, transaction))
            note(transaction + " of " + call.userId);
    }
    if (const std::optional<int64_t> row = OwnRowOf(call, transaction))
        call.sql.Run("UPDATE purchases SET isDelivered = 1 WHERE id = ?", *row);
    return nullptr;
}

void MovePurchases(Sql& sql, int64_t from, int64_t to)
{
    sql.Run("UPDATE purchases SET account = ?1 WHERE id IN (SELECT id FROM purchases WHERE account = ?2 ORDER BY id DESC "
            "LIMIT MAX(0, ?3 - (SELECT COUNT(*) FROM purchases WHERE account = ?1)))", to, from, mostPurchasesOfAccount);
}

static const StoreItemMetaVask* SubscriptionOf(const std::string& product)
{
    const StoreItemMetaVask* item = PurchaseService::FindStoreItem(product);
    return item && item->IsSubscription() ? item : nullptr;
}

static int64_t LengthOf(const StoreItemMetaVask& subscription)         // seconds
{
    return int64_t(SubscriptionManager::GetSubscriptionDays(subscription)) * 24 * 3600;
}

std::optional<int64_t> SubscribedUntil(Call& call)
{
    std::optional<int64_t> until;
    for (const SqlRow& row : call.sql.Rows("SELECT product, MIN(time) AS begun FROM purchases WHERE account = ? AND isDelivered GROUP BY "
                                           "substr(transactionId, 1, instr(transactionId || ' of ', ' of ') - 1) ORDER BY begun", call.account))
        if (const StoreItemMetaVask* item = SubscriptionOf(row.Text(0)))
            until = std::max(until.value_or(0), row.Long(1)) + LengthOf(*item);
    return until;
}

// The platform's store knows only what was bought on its own computer. So each computer shows what it has, and hears of all.
static RestSubscription SubscriptionOfAccount(Call& call)
{
    const std::string& transaction = call.Text("transactionId");       // empty: it has none
    const int64_t secondsLeft = call.Int("secondsLeft");
    TakePurchase(call, transaction);
    const auto row = call.sql.Row("SELECT product, id FROM purchases WHERE id = ?", OwnRowOf(call, transaction).value_or(0));
    if (const StoreItemMetaVask* item = row ? SubscriptionOf(row->Text(0)) : nullptr)      // it may be older than this server knows
        call.sql.Run("UPDATE purchases SET time = MIN(time, ?) WHERE id = ?", call.nowSeconds() + secondsLeft - LengthOf(*item), row->Long(1));
    const std::optional<int64_t> until = SubscribedUntil(call);
    return {.isKnown = until.has_value(), .secondsLeft = until.value_or(0) - call.nowSeconds()};
}

static RestPurchase ReceivePurchase(Call& call)
{
    const std::string& transaction = call.Text("transactionId");
    const char* fault = TakePurchase(call, transaction);
    const std::optional<SqlRow> row = call.sql.Row("SELECT id, transactionId, product, account FROM purchases WHERE transactionId = ?", transaction);
    const StoreItemMetaVask* item = row ? PurchaseService::FindStoreItem(row->Text(2)) : nullptr;
    if (fault || !row || (row->Long(3) != call.account && !(item && item->IsSubscription())))
        throw Refusal{{400, RestPurchase::REFUSED, "", fault ? fault : "this account has no such transaction"}};
    return PurchaseOfRow(*row);
}

// The game shows its own transactions itself, so these are rows that whoever runs the server has entered.
static std::vector<RestPurchase> PurchasesNotReceived(Call& call)
{
    std::vector<RestPurchase> purchases;
    for (const SqlRow& row : call.sql.Rows("SELECT id, transactionId, product FROM purchases WHERE account = ? AND NOT isDelivered "
                                           "ORDER BY id LIMIT 50", call.account))
        purchases.push_back(PurchaseOfRow(row));
    return purchases;
}

const StoreItemMetaVask* UseDeliveredPurchase(Call& call, const std::function<bool(const StoreItemMetaVask&)>& fits)
{
    for (const SqlRow& row : call.sql.Rows("SELECT id, product FROM purchases WHERE account = ? AND isDelivered AND NOT isUsed ORDER BY id",
                                           call.account))
        if (const StoreItemMetaVask* item = PurchaseService::FindStoreItem(row.Text(1)); item && fits(*item))
        {
            call.sql.Run("UPDATE purchases SET isUsed = 1 WHERE id = ?", row.Long(0));
            return item;
        }
    return nullptr;
}

void AddPurchaseRequests(Routes& routes)
{
    routes.AddTables("CREATE TABLE IF NOT EXISTS purchases (id INTEGER PRIMARY KEY, account INTEGER NOT NULL, "
                     "transactionId TEXT NOT NULL UNIQUE, product TEXT NOT NULL, time INTEGER NOT NULL DEFAULT 0, "
                     "isDelivered INTEGER NOT NULL DEFAULT 0, isUsed INTEGER NOT NULL DEFAULT 0);"
                     "CREATE INDEX IF NOT EXISTS purchasesByAccount ON purchases (account)");
    routes.Add(Requests::PURCHASES_CONFIRM_RECEIVE, ReceivePurchase);
    routes.Add(Requests::PURCHASES_GET_NOT_RECEIVED, PurchasesNotReceived);
    routes.Add(Requests::PURCHASES_SUBSCRIPTION, SubscriptionOfAccount);
}
