/*
 * Puts a seal before the profile's text when a copy is made, and gives the text back only if a key
 * known here made one of the marks in that seal. Put and Open both get their marks from MarksOf,
 * which uses all of KeysHere: this computer's keys, derived for the server in use, and those taken
 * over by TakeKeys. A count in the settings, raised by NoteSignIn, lets HasLostLinks tell when the
 * server knows fewer identities than before.
 */
#include "account/ProfileSeal.h"
#include "account/LinkCode.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"

namespace
{
// Put and Open must agree on these. {"level":5} becomes {"seal":"marks","level":5}, which is still
// one JSON object.
constexpr std::string_view sealField = R"({"seal":")", nextField = R"(",)";
constexpr size_t keySize = 32;
constexpr const char* linkedKeys = "keys of all his computers";

// Cuts the text into pieces of 32 bytes and skips those already there. A shorter rest is dropped:
// 70 bytes give two keys at most.
void AddKeys(std::vector<std::string>& keys, std::string_view more)
{
    for (; more.size() >= keySize; more.remove_prefix(keySize))
        if (const std::string key(more.substr(0, keySize)); std::ranges::find(keys, key) == keys.end())
            keys.push_back(key);
}

std::string Joined(const std::vector<std::string>& keys)
{
    return fmt::format("{}", fmt::join(keys, ""));
}

std::string WasLinkedKey()                             // in the settings
{
    // Goes by the server's identity, while the linked keys go by its audience. So a known server
    // with a new audience still counts as linked once, but has no keys, which HasLostLinks
    // notices.
    return "was linked on " + CryptUtils::CalcMD5(Protocol::GetProtocol().identity());
}
}

ProfileSeal::ProfileSeal(const std::filesystem::path& folder)
{
    // Has to come before the files are read, or there would be none at the first start. Two equal
    // files give one key.
    Cipher::ForInstallation(folder / "seal");          // makes it, and its copy
    for (const char* file : {"seal", "seal.good"})     // if they differ, one is damaged, and nobody knows which
        AddKeys(m_ownKeys, ReadFile(folder / file).value_or(""));
    FromPlainJson(SettingsStore().GetText(linkedKeys), m_linkedKeys);
}

std::vector<std::string> ProfileSeal::KeysHere() const
{
    const std::string server = Protocol::GetProtocol().audience();
    std::vector<std::string> keys;
    for (const std::string& key : m_ownKeys)
        AddKeys(keys, Cipher::ForKey(key).Mark(server));
    if (const auto linked = m_linkedKeys.find(server); linked != m_linkedKeys.end())
        AddKeys(keys, CryptUtils::FromHex(linked->second));
    return keys;
}

std::vector<std::string> ProfileSeal::MarksOf(std::string_view text) const
{
    std::vector<std::string> marks;
    for (const std::string& key : KeysHere())
        marks.push_back(CryptUtils::ToHex(Cipher::ForKey(key).Mark(text)));
    return marks;
}

std::string ProfileSeal::Put(std::string_view profile) const
{
    // Drops the opening brace, which sealField brings back. The profile must therefore begin with
    // it, and the marks cover the text without it.
    const std::string_view sealed = profile.substr(1);
    return fmt::format("{}{}{}{}", sealField, Joined(MarksOf(sealed)), nextField, sealed);
}

std::optional<std::string> ProfileSeal::Open(std::string_view copy) const
{
    // The marks are hexadecimal and hold no quotation mark, so the first match is the end of the
    // seal.
    const size_t end = copy.find(nextField);
    if (!copy.starts_with(sealField) || end == copy.npos)
        return std::nullopt;
    const std::string_view seal = copy.substr(sealField.size(), end - sealField.size()), sealed = copy.substr(end + nextField.size());
    // One matching mark is enough. A copy sealed with keys A and B opens on a computer that has
    // only B.
    const bool isGood = std::ranges::any_of(MarksOf(sealed), [seal](const std::string& mark) { return seal.find(mark) != seal.npos; });
    return isGood ? std::optional(fmt::format("{{{}", sealed)) : std::nullopt;
}

std::string ProfileSeal::CloseKeys(const Cipher& code) const
{
    return CryptUtils::ToHex(code.Close(Joined(KeysHere())));
}

bool ProfileSeal::TakeKeys(const Cipher& code, std::string_view closedKeys)
{
    // Nothing is stored unless the code's cipher opens the text. The limit counts hexadecimal
    // digits, so 4096 of them are 2048 bytes.
    const std::optional<std::string> keys = code.Open(CryptUtils::FromHex(closedKeys));
    if (!keys || closedKeys.size() > LinkCode::mostKeyBytes)
        return false;
    // Begins with the keys known so far, so the entry that is replaced below grows and loses none
    // of them.
    std::vector<std::string> all = KeysHere();
    AddKeys(all, *keys);
    m_linkedKeys[Protocol::GetProtocol().audience()] = CryptUtils::ToHex(Joined(all));
    SettingsStore().SetText(linkedKeys, ToPlainJson(m_linkedKeys));
    SettingsStore().SetInt(WasLinkedKey(), 1);
    SettingsStore().Flush();
    return true;
}

// Each link brings more. Who has copied the whole folder, and links them all the same, has as many as before, and has lost nothing.
void ProfileSeal::NoteSignIn(int identities)
{
    m_identities = identities;
    // The default makes the comparison fail where nothing was ever linked, so nothing is written
    // then. After a link the count starts at 1; a sign-in with 2 raises it, and a later one with 1
    // leaves it at 2.
    if (SettingsStore().GetInt(WasLinkedKey(), identities) < identities)
        SettingsStore().SetInt(WasLinkedKey(), identities);
}

bool ProfileSeal::HasLostLinks() const
{
    const int most = SettingsStore().GetInt(WasLinkedKey());           // that the server has known since; 0: never linked
    // m_identities is 0 until a sign-in has been noted, and proves nothing then. With 2 noted
    // before and 1 now, links are lost.
    return most > 0 && ((m_identities > 0 && m_identities < most) || !m_linkedKeys.contains(Protocol::GetProtocol().audience()));
}

void ProfileSeal::ForgetLostLinks()
{
    // Removes only the count, which then reads as 0, so HasLostLinks is false. The linked keys
    // stay and still open older copies.
    SettingsStore().Delete(WasLinkedKey());
    SettingsStore().Flush();
}
