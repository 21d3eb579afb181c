/*
 * Signs texts with a key pair made from a secret, and checks such signatures. A signature begins
 * with its own public key, so SignerOf needs nothing but the text and hands that key back as the
 * signer's name.
 */
#include "engine/stores/Signature.h"
#include <fmt/ranges.h>
#include <sodium.h>
#include <vector>

// In hexadecimal digits: the public key, by which its owner is known, then what he has made with the other one.
static constexpr size_t signerSize = crypto_sign_PUBLICKEYBYTES, signatureSize = signerSize + crypto_sign_BYTES;

static const unsigned char* BytesOf(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

std::string Signature::Of(std::string_view text, std::string_view secret)
{
    unsigned char seed[crypto_sign_SEEDBYTES], key[crypto_sign_SECRETKEYBYTES];
    std::vector<unsigned char> signature(signatureSize);
    // The hash brings a secret of any length to the size of a seed; the same secret gives the same
    // key pair each time.
    crypto_generichash(seed, sizeof seed, BytesOf(secret), secret.size(), nullptr, 0);
    crypto_sign_seed_keypair(signature.data(), key, seed);
    crypto_sign_detached(signature.data() + signerSize, nullptr, BytesOf(text), text.size(), key);
    return fmt::format("{:02x}", fmt::join(signature, ""));
}

std::string Signature::SignerOf(std::string_view text, std::string_view signature)
{
    unsigned char bytes[signatureSize] = {};
    // With the exact length checked first, the digits fill bytes completely before it is verified.
    if (signature.size() != 2 * signatureSize ||
        sodium_hex2bin(bytes, sizeof bytes, signature.data(), signature.size(), nullptr, nullptr, nullptr) != 0 ||
        crypto_sign_verify_detached(bytes + signerSize, BytesOf(text), text.size(), bytes) != 0)
        return "";
    return std::string(signature.substr(0, 2 * signerSize));
}
