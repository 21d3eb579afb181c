#include "account/ProfileSeal.h"
#include "engine/Resources.h"
#include "engine/stores/Preferences.h"
#include "foundation/CryptUtils.h"
#include "persistence/Protocol.h"

namespace
{
constexpr std::string_view sealField = R"({"seal":")", nextField = R"(",)";
constexpr size_t keySize = 32;
constexpr const char* knownKeys = "keys of all his computers";
}

ProfileSeal::ProfileSeal(const std::filesystem::path& folder)
{
    const std::filesystem::path file = folder / "seal";
    Cipher::ForInstallation(file);                     // makes it, and its copy
    Add(ReadFile(file).value_or(""));
    Add(ReadFile(file.string() + ".good").value_or(""));               // if they differ, one is damaged, and nobody knows which
    Add(CryptUtils::FromHex(SettingsStore().GetText(knownKeys)));
}

void ProfileSeal::Add(std::string_view keys)
{
    for (; keys.size() >= keySize; keys.remove_prefix(keySize))
        if (const std::string key(keys.substr(0, keySize)); std::ranges::find(m_keys, key) == m_keys.end())
            m_keys.push_back(key);
}

std::vector<std::string> ProfileSeal::MarksOf(std::string_view text) const
{
    std::vector<std::string> marks;
    for (const std::string& key : m_keys)
    {
        const Cipher cipher = Cipher::ForKey(key);
        marks.push_back(CryptUtils::ToHex(cipher.Mark(cipher.Mark(Protocol::GetProtocol().audience()) + std::string(text))));
    }
    return marks;
}

std::string ProfileSeal::Put(std::string_view profile) const
{
    const std::string_view sealed = profile.substr(1);
    return fmt::format("{}{}{}{}", sealField, fmt::join(MarksOf(sealed), ""), nextField, sealed);
}

std::optional<std::string> ProfileSeal::Open(std::string_view copy) const
{
    const size_t end = copy.find(nextField);
    if (!copy.starts_with(sealField) || end == copy.npos)
        return std::nullopt;
    const std::string_view seal = copy.substr(sealField.size(), end - sealField.size()), sealed = copy.substr(end + nextField.size());
    const bool isGood = std::ranges::any_of(MarksOf(sealed), [seal](const std::string& mark) { return seal.find(mark) != seal.npos; });
    return isGood ? std::optional(fmt::format("{{{}", sealed)) : std::nullopt;
}

std::string ProfileSeal::CloseKeys(const Cipher& code) const
{
    return CryptUtils::ToHex(code.Close(fmt::format("{}", fmt::join(m_keys, ""))));
}

bool ProfileSeal::TakeKeys(const Cipher& code, std::string_view closedKeys)
{
    const std::optional<std::string> keys = code.Open(CryptUtils::FromHex(closedKeys));
    if (!keys)
        return false;
    Add(*keys);
    SettingsStore().SetText(knownKeys, CryptUtils::ToHex(fmt::format("{}", fmt::join(m_keys, ""))));
    SettingsStore().Flush();
    return true;
}
