#pragma once
// A server keeps the player's profile, but cannot make one. Each of his computers has a key, beside the one that signs it in, which no
// server gets. Each copy begins with a seal made with these keys; what comes back without a good one counts as no copy.
#include "engine/stores/Cipher.h"
#include <vector>

class ProfileSeal
{
public:
    ProfileSeal() = default;
    explicit ProfileSeal(const std::filesystem::path& folder);

    std::string Put(std::string_view profile) const;   // makes a copy for the server in use, and for no other
    std::optional<std::string> Open(std::string_view copy) const;      // the profile; nothing without a good seal
    bool IsOn(std::string_view copy) const { return Open(copy).has_value(); }

    // Two computers with the same code (LinkCode.h) exchange what they have.
    std::string CloseKeys(const Cipher& code) const;
    bool TakeKeys(const Cipher& code, std::string_view closedKeys);

private:
    void Add(std::string_view keys);
    std::vector<std::string> MarksOf(std::string_view text) const;     // one by each key

    std::vector<std::string> m_keys;                   // of all his computers, as far as they were linked
};
