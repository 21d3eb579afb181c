// What the platform's store knows of products and prices.
#include "core/Service.h"
#include "data/records/EconomyRecords.h"
#include "engine/DateTime.h"
#include "engine/Log.h"
#include "engine/Time.h"
#include "foundation/Lists.h"
#include "foundation/Numbers.h"
#include "persistence/Persistence.h"
#include "services/Analytics.h"
#include "services/PlatformServices.h"
#include "store/SalesSaveData.h"
#include "store/Store.h"
#include <charconv>
#include <fmt/format.h>

bool PurchaseService::IsStoreOk()
{
    return PlatformServices::Get().store->IsStarted();
}

// The id may be the item's own or the one that replaces it on a platform. An empty id is turned
// down first, or it would match an item that has an empty override.
const StoreItemMetaVask* PurchaseService::FindStoreItem(const std::string& productId)
{
    return BaseModel::Get<StoreItemMetaVask>([&id = productId](const StoreItemMetaVask& item)
    {
        return !id.empty() && (item.storeItemId == id || item.overrideIOSId == id || item.overrideGPId == id);
    });
}

std::string PurchaseService::GetLocalizedPriceString(const std::string& productId)
{
    const StoreProduct* product = PlatformServices::Get().store->Find(productId);
    return product ? product->priceText : "";
}

float PurchaseService::GetLocalizedPrice(const std::string& productId)
{
    const StoreProduct* product = PlatformServices::Get().store->Find(productId);
    // No real price is below 0, so -1 marks a product that the store does not know; callers that
    // calculate with prices must test for it, as PriceOfCoins does with `price > 0`.
    return product ? float(product->price) : -1;
}

std::optional<SubscriptionInfo> PurchaseService::GetSubscriptionInfo(const std::string& productId)
{
    const IStore& store = *PlatformServices::Get().store;
    // An empty id goes straight to the store, but a named product must be known there before its
    // subscription is asked for.
    const std::optional<int64_t> until = productId.empty() || store.Find(productId) ? store.SubscribedUntil(productId) : std::nullopt;
    if (!until)
        return {};
    // Ticks become whole seconds from now, below 0 once the end is a second or more past.
    return SubscriptionInfo::Ending((*until - Time::UtcTicks()) / DateTime::TicksPerSecond);
}

// Leaves digits and at most a point. `delimiter` is told the text's own decimal mark, if it has one.
static std::string PrepareForParse(std::string number, std::string& delimiter)
{
    // Digits may be grouped by a plain space, a no-break space or a narrow no-break one.
    for (const char* space : {" ", "\u00a0", "\u202f"})
        number = Join("", Split(number, space));
    const size_t comma = number.rfind(','), point = number.rfind('.');
    // With both marks present the later one is the decimal mark: "1.234,56" loses its point and
    // becomes "1234,56". Several commas alone can only group, so "1,234,567" becomes "1234567".
    if (comma != number.npos && point != number.npos)
        std::erase(number, comma < point ? ',' : '.');
    else if (std::ranges::count(number, ',') > 1)
        std::erase(number, ',');
    // One mark is left to stand for decimals. The caller gets it as it was written, while the
    // number gets a point, the only mark that from_chars reads.
    if (const size_t mark = number.find_first_of(",."); mark != number.npos)
        delimiter = std::exchange(number[mark], '.');
    return number;
}

std::string PurchaseService::CreateOldPriceFrom(const std::string& priceString, int discountPercent)
{
    // All before the first digit and after the last one, such as a currency sign, is put back
    // unchanged around the new number.
    const size_t first = priceString.find_first_of("0123456789"), last = priceString.find_last_of("0123456789");
    // A discount of 100 would divide by zero below.
    if (discountPercent < 1 || discountPercent > 99 || first == priceString.npos)
        return {};
    std::string delimiter;
    const std::string number = PrepareForParse(priceString.substr(first, last + 1 - first), delimiter);
    double value = 0;
    const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), value, std::chars_format::fixed);
    // The whole text must have been read: "1.234.567" stops at its second point, so it is reported
    // and gives no old price.
    if (error != std::errc() || end != number.data() + number.size())
    {
        RezoAnalyticsEventHandler::SendPriceParseError(priceString);
        return {};
    }
    // As many decimals as the price has: "4.99" has 4 characters and its point at 1, so 4 - 1 - 1
    // = 2. At a discount of 50 its old price is 4.99 * 100 / 50 = 9.98.
    const size_t decimals = delimiter.empty() ? 0 : number.size() - number.find('.') - 1;
    const std::string decimalPoints = decimals > 0 ? "." + std::string(decimals, '0') : "";
    const std::string old = FormatNumber(value * 100 / (100 - discountPercent), 15, decimalPoints, {" ", delimiter});
    return priceString.substr(0, first) + old + priceString.substr(last + 1);
}

bool PurchaseService::IsRestorePurchaseEnabled()
{
    return !Record<IapStoreSaveData>().possibleTransactions.empty();
}

bool PurchaseService::RestorePurchases()
{
    auto& record = Record<IapStoreSaveData>();
    // The list is copied, so the record may change while items are granted. OnBoughtItem is called
    // directly, which leaves out the counts and the news of GrantPurchase.
    const std::vector<std::string> restored = Filter(std::vector(record.possibleTransactions), [](const std::string& id)
    {
        const StoreItemMetaVask* item = FindStoreItem(id);
        return item && item->isOneTimerOffer && ShopManager::OnBoughtItem({item});
    });
    if (!restored.empty())
        LogInfo(fmt::format("[PurchaseService] Restored {} items: {}", restored.size(), Join(", ", restored)));
    // The ids that were not granted go too, so a restore can be tried once for each filling of the
    // list.
    record.ClearPossableTransaction();
    return !restored.empty();
}
