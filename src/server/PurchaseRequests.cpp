// Purchases for real money. A transaction belongs to the first account that shows it, and has one record for good. A subscription is
// good for every account that shows it: its owner may have begun a new one, and nobody who has heard of it can take it from him.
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

const char* TakePurchase(Call& call, const std::string& transaction)
{
    if (const std::optional<std::string> product = ProductOfLocalTransaction(transaction))
    {
        const StoreItemMetaVask* item = PurchaseService::FindStoreItem(*product);
        if (!item || item->innerProduct || item->costType != CostType::RealMoney)
            return "this product is not sold for money";
        if (call.sql.Row("SELECT COUNT(*) FROM purchases WHERE account = ?", call.account)->Int(0) >= mostPurchasesOfAccount)
            return "this account has bought too much";
        call.sql.Run("INSERT OR IGNORE INTO purchases (account, transactionId, product, time) VALUES (?, ?, ?, ?)", call.account,
                     transaction, *product, call.nowSeconds());
    }
    call.sql.Run("UPDATE purchases SET isDelivered = 1 WHERE transactionId = ? AND account = ?", transaction, call.account);
    return nullptr;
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
}
