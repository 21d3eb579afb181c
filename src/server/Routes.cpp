/*
 * Gathers the groups of requests into one Routes, and gives their handlers checked access to the
 * fields and files of a Call. Int and Flag read through Text, and Text through Bytes, so a field
 * is checked for presence and size first, then for its encoding, then for its value. A field that
 * fails throws a refusal. Files are rows that belong to an account and share one limit on their
 * bytes.
 */
#include "server/Routes.h"
#include "engine/Random.h"
#include "foundation/Texts.h"
#include <fmt/format.h>
#include <unicode/ustring.h>

// Each lies in the file of its name.
void AddAccountRequests(Routes& routes);
void AddLeagueRequests(Routes& routes);
void AddLinkRequests(Routes& routes);
void AddPurchaseRequests(Routes& routes);
void AddRatingRequests(Routes& routes);
void AddTimedEventRequests(Routes& routes);

Routes AllRoutes()
{
    Routes routes;
    AddAccountRequests(routes);
    AddLeagueRequests(routes);
    AddLinkRequests(routes);
    AddPurchaseRequests(routes);
    AddRatingRequests(routes);
    AddTimedEventRequests(routes);
    return routes;
}

constexpr int64_t mostFileBytesOfAccount = 8 << 20;

static bool IsWellFormedUtf8(std::string_view text)
{
    // With no room, good text ends in an overflow error or a warning, which is expected here. Only
    // U_INVALID_CHAR_FOUND tells of malformed bytes.
    UErrorCode result = U_ZERO_ERROR;
    u_strFromUTF8(nullptr, 0, nullptr, text.data(), int32_t(text.size()), &result);    // converts nothing: there is no room for it
    return result != U_INVALID_CHAR_FOUND;
}

// The reference points into fields, so it lives no longer than they do. A field that is there but
// empty passes.
const std::string& Call::Bytes(std::string_view name, size_t most) const
{
    const auto field = fields.find(name);
    if (field == fields.end() || field->second.size() > most)
        throw Refusal::BadRequest(fmt::format("{} is missing or longer than {} bytes", name, most));
    return field->second;
}

const std::string& Call::Text(std::string_view name, size_t most) const
{
    const std::string& text = Bytes(name, most);
    if (!IsWellFormedUtf8(text))
        throw Refusal::BadRequest(fmt::format("{} is no text", name));
    return text;
}

// Both bounds are allowed values.
int Call::Int(std::string_view name, int least, int most) const
{
    const std::optional<int> number = ParseNumber<int>(Text(name));
    if (!number || *number < least || *number > most)
        throw Refusal::BadRequest(fmt::format("{} is no number from {} to {}", name, least, most));
    return *number;
}

bool Call::Flag(std::string_view name) const
{
    const std::string& text = Text(name);
    if (text != "True" && text != "False")
        throw Refusal::BadRequest(fmt::format("{} is neither True nor False", name));
    return text == "True";
}

std::string Call::StoreFile(std::string_view bytes)
{
    if (!HasRoomFor(bytes.size()))
        throw Refusal::BadRequest("There is no room for another file");
    std::string name = RandomName();
    sql.Run("INSERT INTO files (name, account, bytes) VALUES (?, ?, ?)", name, account, SqlBlob{bytes});
    return name;
}

bool Call::HasRoomFor(size_t bytes) const
{
    // SUM over no files is NULL, which counts as 0 here. With 8388000 bytes used, 608 more still
    // fit and 609 do not.
    const int64_t used = sql.Row("SELECT SUM(LENGTH(bytes)) FROM files WHERE account = ?", account)->Long(0);
    return used + int64_t(bytes) <= mostFileBytesOfAccount;
}

void Call::RemoveFile(std::string_view address)
{
    // The account is part of the condition, so the name of another account's file deletes nothing
    // and raises no error.
    sql.Run("DELETE FROM files WHERE name = ? AND account = ?", address, account);
}
