#pragma once
// A server keeps the player's profile, but cannot make one. Each copy begins with a seal, made with the keys of all his computers; what
// comes back without a good one counts as no copy. Each computer has another key for each server, made from one that never leaves it.
// So whoever has got at the keys for his own server, or has slipped in one, can make no profile for another.
#include "engine/stores/Cipher.h"
#include <map>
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

    // Accounts and keys belong to an address. Where the server has another one by now, or was put back to before they were linked, this
    // computer is alone until it is linked anew.
    void NoteSignIn(int identities);                   // that the server knows of him
    bool HasLostLinks() const;
    void ForgetLostLinks();                            // he may have no other computer any more

private:
    std::vector<std::string> KeysHere() const;         // of all his computers that were linked on the server in use
    std::vector<std::string> MarksOf(std::string_view text) const;     // one by each of them

    std::vector<std::string> m_ownKeys;                // never leave this computer
    std::map<std::string, std::string> m_linkedKeys;   // hexadecimal, by server (Protocol::audience)
    int m_identities = 0;                              // at the last sign-in
};
