// Signing in, and the copy of the profile.
#include "engine/Random.h"
#include "foundation/CryptUtils.h"
#include "foundation/RecordJsonNodes.h"
#include "server/AccountRoom.h"
#include "server/Accounts.h"
#include "server/Routes.h"
#include "server/VisitorCounts.h"
#include <sodium.h>

namespace
{
constexpr int uploadPeriod = 10;                       // seconds
constexpr int64_t mostProfileValues = 100'000;         // an honest one has some thousands; to read a million takes long
constexpr size_t leastSecretBytes = 16, mostSecretBytes = 4096;        // a shorter one could be guessed

constexpr const char* accountTables = R"(
    CREATE TABLE IF NOT EXISTS settings   (name TEXT PRIMARY KEY, value TEXT NOT NULL);
    CREATE TABLE IF NOT EXISTS accounts   (id INTEGER PRIMARY KEY, userId TEXT NOT NULL UNIQUE, createdAt INTEGER NOT NULL);
    CREATE TABLE IF NOT EXISTS identities (hash BLOB PRIMARY KEY, account INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS identitiesOfAccount ON identities (account);
    CREATE TABLE IF NOT EXISTS tokens     (hash BLOB PRIMARY KEY, account INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS tokensOfAccount ON tokens (account);
    CREATE TABLE IF NOT EXISTS copies     (account INTEGER PRIMARY KEY, mark TEXT NOT NULL, state TEXT NOT NULL,
                                           savedAt INTEGER NOT NULL DEFAULT 0);
)";

// No network is asked who the player is: whoever brings the same secret is the same player.
const struct { RequestRow request; const char* secretField; } signIns[] = {
    {Requests::AUTHENTICATION_GOOGLE,   "googleIdToken"},
    {Requests::AUTHENTICATION_HUAWEI,   "huaweiIdToken"},
    {Requests::AUTHENTICATION_FACEBOOK, "facebookAccessToken"},
    {Requests::AUTHENTICATION_APPLE,    "signature"},
};

std::string HashOfSecret(std::string_view secret)
{
    unsigned char hash[crypto_generichash_BYTES];
    crypto_generichash(hash, sizeof hash, reinterpret_cast<const unsigned char*>(secret.data()), secret.size(), nullptr, 0);
    return std::string(std::begin(hash), std::end(hash));
}

// Empty: there is none. One that does not fit its own mark was damaged on the disk, and counts as none: the next upload heals it.
std::string CopyOfProfile(Sql& sql, int64_t account)
{
    const auto row = sql.Row("SELECT mark, state FROM copies WHERE account = ?", account);
    return row && row->Text(0) == CryptUtils::CalcMD5(row->Text(1)) ? row->Text(1) : "";
}

ServerAuthenticationResponse AnswerWithProfile(Sql& sql, const Account& account, const std::string& token)
{
    return {._type = "auth", .svLoginToken = token, .svUserId = account.userId, .svUserState = CopyOfProfile(sql, account.id),
            .identities = sql.Row("SELECT COUNT(*) FROM identities WHERE account = ?", account.id)->Int(0),
            .desiredAutoSynchronizationPeriodInSec = uploadPeriod};
}

// Signing up costs nothing, so one address may do it only so often.
void CountSignUp(const Call& call, VisitorCounts& signUps)
{
    constexpr int mostOfVisitor = 40;                  // a school class may begin together
    if (signUps.Count(call.visitor, call.nowSeconds()) > mostOfVisitor)
        throw Refusal{{429, "too_many_sign_ups"}, 429};                // the game has a text for it
}

Account NewAccount(Call& call)
{
    const std::string userId = RandomName(8);
    call.news = fmt::format("New player {} from {}", userId, call.visitor);
    call.sql.Run("INSERT INTO accounts (userId, createdAt) VALUES (?, ?)", userId, call.nowSeconds());
    const Account account{call.sql.lastRowId(), userId};
    NoteVisit(call.sql, account.id, call.visitor, call.nowSeconds());
    return account;
}

std::string NewLoginToken(Sql& sql, int64_t account)
{
    std::string token = LoginTokenPrefix(sql) + RandomName(32);
    sql.Run("INSERT INTO tokens (hash, account) VALUES (?, ?)", SqlBlob{HashOfSecret(token)}, account);
    LimitSignIns(sql, account);
    return token;
}

// One whose row was damaged on the disk gets a new one, since all else that belongs to it is still there.
std::optional<Account> AccountWithoutRow(Call& call, const std::string& hash)
{
    const auto identity = call.sql.Row("SELECT account FROM identities WHERE hash = ?", SqlBlob{hash});
    if (!identity)
        return std::nullopt;
    const Account account{identity->Long(0), RandomName(8)};
    call.sql.Run("INSERT INTO accounts (id, userId, createdAt) VALUES (?, ?, ?)", account.id, account.userId, call.nowSeconds());
    return account;
}

// A secret that is new joins the account of the token that comes with it.
Account AccountOfSecret(Call& call, const std::string& secretField, const std::optional<Account>& signedIn, VisitorCounts& signUps)
{
    const std::string& secret = call.Bytes(secretField, mostSecretBytes);
    if (secret.size() < leastSecretBytes)
        throw Refusal::BadRequest(secretField + " is too short");
    const std::string hash = HashOfSecret(secretField + "=" + secret);
    if (const auto known = call.sql.Row("SELECT id, userId FROM identities JOIN accounts ON id = account WHERE hash = ?", SqlBlob{hash}))
        return {known->Long(0), known->Text(1)};
    std::optional<Account> account = signedIn ? signedIn : AccountWithoutRow(call, hash);
    if (!account)
    {
        CountSignUp(call, signUps);
        account = NewAccount(call);
    }
    call.sql.Run("INSERT OR REPLACE INTO identities (hash, account) VALUES (?, ?)", SqlBlob{hash}, account->id);
    LimitSignIns(call.sql, account->id);
    return *account;
}

ServerAuthenticationResponse SignIn(Call& call, const char* secretField, VisitorCounts& signUps)
{
    const std::string oldToken = call.Has("svOldLoginToken") ? call.Bytes("svOldLoginToken", mostSecretBytes) : "";
    const std::optional<Account> before = AccountOfToken(call.sql, oldToken);
    const Account account = AccountOfSecret(call, secretField, before, signUps);
    if (before && before->id == account.id)
        return AnswerWithProfile(call.sql, account, oldToken);
    ServerAuthenticationResponse answer = AnswerWithProfile(call.sql, account, NewLoginToken(call.sql, account.id));
    if (before)
        answer.conflictingUserState = CopyOfProfile(call.sql, before->id);
    return answer;
}

// Its records are not looked at: the game may be newer than the server.
bool LooksLikeProfile(std::string_view text)
{
    if (std::ranges::count_if(text, [](char c) { return c == ',' || c == '{' || c == '['; }) > mostProfileValues)
        return false;
    try
    {
        const JSONNodes nodes(text);
        return !nodes.empty() && nodes.Root().kind == JSONNode::Object;
    }
    catch (const JsonError&)
    {
        return false;
    }
}

ServerPostResponse KeepProfile(Call& call)
{
    const std::string& state = call.Text("userState", Requests::mostProfileBytes);
    if (!LooksLikeProfile(state))
        throw Refusal::BadRequest("userState is no profile");
    // Another device may have sent one meanwhile, which must not vanish unseen.
    const auto copy = call.sql.Row("SELECT mark FROM copies WHERE account = ?", call.account);
    if (copy && call.Has(Requests::FIELD_REPLACED_STATE) && call.Text(Requests::FIELD_REPLACED_STATE) != copy->Text(0) &&
        !CopyOfProfile(call.sql, call.account).empty())
        throw Refusal{{409, GameErrors::USER_STATE_CHANGED}, 409};
    call.sql.Run("INSERT INTO copies (account, mark, state, savedAt) VALUES (?1, ?2, ?3, ?4) "
                 "ON CONFLICT DO UPDATE SET mark = ?2, state = ?3, savedAt = ?4",      // in place; its length is known without reading it
                 call.account, CryptUtils::CalcMD5(state), SqlBlob{state}, call.nowSeconds());
    return {._type = ServerPostResponse::CONFIRM};
}
}

int64_t LastCopyAt(Sql& sql)
{
    return sql.Row("SELECT MAX(savedAt) FROM copies")->Long(0);
}

static std::string MadeOnce(Sql& sql, const char* name, const std::string& made)
{
    sql.Run("INSERT OR IGNORE INTO settings (name, value) VALUES (?, ?)", name, made);
    return sql.Row("SELECT value FROM settings WHERE name = ?", name)->Text(0);
}

std::string LoginTokenPrefix(Sql& sql)
{
    return MadeOnce(sql, "tokenPrefix", RandomName(4) + "-");
}

std::string SecretOfServer(Sql& sql)
{
    const std::string secret = RandomName(32);
    try
    {
        return MadeOnce(sql, "secret", secret);
    }
    catch (const SqlFull&)                             // an older server's database has none yet; this one is for this run
    {
        return secret;
    }
}

std::optional<Account> AccountOfToken(Sql& sql, std::string_view svLoginToken)
{
    const auto row = sql.Row("SELECT id, userId FROM tokens JOIN accounts ON id = account WHERE hash = ?", SqlBlob{HashOfSecret(svLoginToken)});
    return row ? std::optional(Account{row->Long(0), row->Text(1)}) : std::nullopt;
}

void LimitSignIns(Sql& sql, int64_t account)
{
    constexpr int mostTokens = 1000, mostSecrets = 20;
    sql.Run("DELETE FROM tokens WHERE rowid IN (SELECT rowid FROM tokens WHERE account = ? ORDER BY rowid DESC LIMIT -1 OFFSET ?)", account, mostTokens);
    sql.Run("DELETE FROM identities WHERE rowid IN (SELECT rowid FROM identities WHERE account = ? ORDER BY rowid DESC LIMIT -1 OFFSET ?)",
            account, mostSecrets);
}

void AddAccountRequests(Routes& routes)
{
    routes.AddTables(accountTables);
    const auto signUps = std::make_shared<VisitorCounts>(24 * 3600);
    for (const auto& signIn : signIns)
        routes.Add(signIn.request, [field = signIn.secretField, signUps](Call& call) { return SignIn(call, field, *signUps); });
    routes.Add(Requests::SYNCHRONIZATION_UPLOAD, KeepProfile);
    routes.Add(Requests::AUTHENTICATION_RESOLVE, KeepProfile);         // the account that was left keeps its own copy
    routes.Add(Requests::SYNCHRONIZATION_DOWNLOAD, [](Call& call)
    {
        return AnswerWithProfile(call.sql, {call.account, call.userId}, call.Text(Requests::FIELD_USER_TOKEN));
    });
    routes.Add(Requests::TIME, [](Call& call) { return ToString(call.now); });
}
