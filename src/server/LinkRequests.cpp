// One player on several computers: one of them shows a code, and the other sends its mark. Then both have the same account.
#include "account/LinkCode.h"
#include "server/AccountRoom.h"
#include "server/Accounts.h"
#include "server/Purchases.h"
#include <fmt/format.h>

namespace
{
constexpr int codeLife = 60;                           // seconds; the game asks every few while it shows the code
constexpr int mostCodesOfAccount = 10;                 // it may have several computers already

struct ShownCode
{
    std::string mark, closedKeys, userId;
    int64_t endsAt = 0;                                // seconds
    std::string joinedBy, closedKeysOfJoined;          // the player who has sent it

    // His account is gone once that is stored, unless they were one player already and only lacked each other's keys.
    bool IsUsed(Sql& sql) const
    {
        return !joinedBy.empty() && (joinedBy == userId || !sql.Row("SELECT 1 FROM accounts WHERE userId = ?", joinedBy));
    }
};
using ShownCodes = std::vector<ShownCode>;             // only in memory

LinkCode ShowCode(Call& call, ShownCodes& shown)
{
    const int64_t now = call.nowSeconds();
    std::erase_if(shown, [now](const ShownCode& code) { return code.endsAt <= now; });
    auto own = std::ranges::find(shown, call.Text("mark"), &ShownCode::mark);
    if (own == shown.end() && std::ranges::count(shown, call.userId, &ShownCode::userId) >= mostCodesOfAccount)
        throw Refusal::BadRequest("this account shows too many codes");
    if (own == shown.end())
        own = shown.insert(own, {.mark = call.Text("mark"), .closedKeys = call.Text("closedKeys", LinkCode::mostKeyBytes),
                                 .userId = call.userId});
    own->endsAt = now + codeLife;
    return {.closedKeys = own->closedKeysOfJoined, .isUsed = own->IsUsed(call.sql)};
}

// The account that shows the code stays. Of the other it gets what signs in, and what was paid for; all else goes.
LinkCode JoinAccountOfCode(Call& call, ShownCodes& shown)
{
    const auto used = std::ranges::find(shown, call.Text("mark"), &ShownCode::mark);
    const bool isGood = used != shown.end() && used->endsAt > call.nowSeconds() && !used->IsUsed(call.sql);
    const auto other = isGood ? call.sql.Row("SELECT id FROM accounts WHERE userId = ?", used->userId) : std::nullopt;
    if (!other)
        throw Refusal{{400, "wrong_link_code"}, 400};
    if (const int64_t stays = other->Long(0), goes = call.account; stays != goes)
    {
        for (const char* move : {"UPDATE identities SET account = ? WHERE account = ?", "UPDATE tokens SET account = ? WHERE account = ?"})
            call.sql.Run(move, stays, goes);
        LimitSignIns(call.sql, stays);
        MovePurchases(call.sql, goes, stays);
        ForgetAccount(call.sql, goes);
        call.account = stays;
        call.news = fmt::format("Player {} is now {}, who has linked another computer from {}", call.userId, used->userId, call.visitor);
    }
    used->joinedBy = call.userId;
    used->closedKeysOfJoined = call.Text("closedKeys", LinkCode::mostKeyBytes);
    return {.closedKeys = used->closedKeys};
}
}

void AddLinkRequests(Routes& routes)
{
    const auto shown = std::make_shared<ShownCodes>();
    routes.Add(Requests::LINK_SHOW_CODE, [shown](Call& call) { return ShowCode(call, *shown); });
    routes.Add(Requests::LINK_SEND_CODE, [shown](Call& call) { return JoinAccountOfCode(call, *shown); });
}
