// One player on several computers: one of them shows a code, and the other sends it. From then on both have the same account.
#include "account/LinkCode.h"
#include "server/AccountRoom.h"
#include "server/Routes.h"
#include "server/VisitorCounts.h"
#include <fmt/format.h>
#include <sodium.h>

namespace
{
constexpr int codeLife = 600;                          // seconds
constexpr int mostTriesOfVisitor = 10, mostTriesOfAll = 100;           // an hour; so nobody guesses a code among a hundred million

struct ShownCode
{
    std::string code, userId;
    int64_t endsAt = 0;                                // seconds
    std::string joinedBy;                              // the player who has sent it: his account is gone once that is stored

    bool IsUsed(Sql& sql) const { return !joinedBy.empty() && !sql.Row("SELECT 1 FROM accounts WHERE userId = ?", joinedBy); }
};

struct ShownCodes                                      // only in memory, so whoever reads the database finds none
{
    std::vector<ShownCode> codes;
    VisitorCounts tries{3600};
};

std::string NewCode(const std::vector<ShownCode>& others)
{
    std::string code;
    do
        code = fmt::format("{:0{}}", randombytes_uniform(100'000'000), LinkCode::digits);
    while (std::ranges::find(others, code, &ShownCode::code) != others.end());
    return code;
}

// The game asks every few seconds while it shows the code.
LinkCode ShowCode(Call& call, ShownCodes& shown)
{
    const int64_t now = call.nowSeconds();
    const bool wantsNew = call.Flag("isNew");
    std::erase_if(shown.codes, [&](const ShownCode& code) { return code.endsAt <= now || (wantsNew && code.userId == call.userId); });
    auto own = std::ranges::find(shown.codes, call.userId, &ShownCode::userId);
    if (own == shown.codes.end())
        own = shown.codes.insert(own, {.code = NewCode(shown.codes), .userId = call.userId, .endsAt = now + codeLife});
    return {.code = own->code, .secondsLeft = int(own->endsAt - now), .isUsed = own->IsUsed(call.sql)};
}

// The account that shows the code stays. Of the other it gets what signs in, and what was paid for; all else goes.
ServerPostResponse JoinAccountOfCode(Call& call, ShownCodes& shown)
{
    const int64_t now = call.nowSeconds();
    if (shown.tries.Count(call.visitor, now) > mostTriesOfVisitor || shown.tries.Count("all", now) > mostTriesOfAll)    // in this order
        throw Refusal{{429, "too_many_link_codes"}, 429};
    const auto used = std::ranges::find(shown.codes, call.Text("code"), &ShownCode::code);
    const bool isGood = used != shown.codes.end() && used->endsAt > now && !used->IsUsed(call.sql);
    const auto other = isGood ? call.sql.Row("SELECT id FROM accounts WHERE userId = ?", used->userId) : std::nullopt;
    if (!other)
        throw Refusal{{400, "wrong_link_code"}, 400};
    if (const int64_t stays = other->Long(0), goes = call.account; stays != goes)
    {
        for (const char* move : {"UPDATE identities SET account = ? WHERE account = ?", "UPDATE tokens SET account = ? WHERE account = ?",
                                 "UPDATE purchases SET account = ? WHERE account = ?"})
            call.sql.Run(move, stays, goes);
        ForgetAccount(call.sql, goes);
        call.account = stays;
        call.news = fmt::format("Player {} is now {}, who has linked another computer from {}", call.userId, used->userId, call.visitor);
        used->joinedBy = call.userId;
    }
    return {._type = ServerPostResponse::CONFIRM};
}
}

void AddLinkRequests(Routes& routes)
{
    const auto shown = std::make_shared<ShownCodes>();
    routes.Add(Requests::LINK_SHOW_CODE, [shown](Call& call) { return ShowCode(call, *shown); });
    routes.Add(Requests::LINK_SEND_CODE, [shown](Call& call) { return JoinAccountOfCode(call, *shown); });
}
