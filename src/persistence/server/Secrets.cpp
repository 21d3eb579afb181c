/*
 * Turns secrets into hashes with libsodium's generic hash, without a key for HashOfSecret and with
 * one for the proof.
 */
#include "persistence/server/Secrets.h"
#include <sodium.h>

namespace
{
std::string Hash(std::string_view text, std::string_view key = {})
{
    const auto bytes = [](std::string_view of) { return reinterpret_cast<const unsigned char*>(of.data()); };
    unsigned char hash[crypto_generichash_BYTES];
    crypto_generichash(hash, sizeof hash, bytes(text), text.size(), bytes(key), key.size());
    // Raw bytes, which may include zeros, so take the length from the string.
    return std::string(std::begin(hash), std::end(hash));
}
}

std::string HashOfSecret(std::string_view secret)
{
    return Hash(secret);
}

std::string ProveFormerSecret(std::string_view hashOfFormer, std::string_view newSecret, std::string_view server)
{
    // The former hash is the key, and the new secret and the server are the message, so another
    // server gives another proof.
    return Hash(std::string(newSecret) + " for " + std::string(server), hashOfFormer);
}
