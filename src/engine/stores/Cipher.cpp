/*
 * Finds or makes the key of an installation and enciphers with it through libsodium.
 * ForInstallation holds a lock on the key's folder while it reads the key file and its copy,
 * settles which one counts and writes that one to both places, unless nothing tells them apart.
 * Every key ends in the constructor, which derives one key for values, used by Close and Open, and
 * one for names, used by Mark.
 */
#include "engine/stores/Cipher.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/stores/Database.h"
#include <cstring>
#include <fcntl.h>
#include <sodium.h>
#include <stdexcept>
#include <sys/file.h>
#include <unistd.h>

namespace
{
unsigned char* Bytes(std::string& text)
{
    return reinterpret_cast<unsigned char*>(text.data());
}

const unsigned char* Bytes(std::string_view text)
{
    return reinterpret_cast<const unsigned char*>(text.data());
}

// Two programs that start at once must end up with one key.
class FolderLock
{
public:
    // The lock lies on the folder itself, so it needs no file of its own. O_CLOEXEC keeps a child
    // program from inheriting it.
    explicit FolderLock(const std::filesystem::path& folder) : m_folder(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC))
    {
        flock(m_folder, LOCK_EX);
    }
    FolderLock(const FolderLock&) = delete;
    ~FolderLock() { close(m_folder); }

private:
    int m_folder;
};

// Of a start that was killed while it wrote a key. Under the lock nobody else writes one.
void RemoveUnfinished(const std::filesystem::path& keyFile)
{
    std::error_code error;
    // Leftovers of the copy match too, since "preferences.key.good." also begins with
    // "preferences.key."; finished files stay, as they do not end in ".new".
    for (const auto& file : std::filesystem::directory_iterator(keyFile.parent_path(), error))
        if (file.path().native().starts_with(keyFile.native() + ".") && file.path().extension() == ".new")
            std::filesystem::remove(file.path(), error);
}

// A key that is damaged, or another, is kept beside: whoever can mend it may still read the stores that belong to it.
bool PutKey(const std::filesystem::path& file, const std::string& key)
{
    std::error_code error;
    if (ReadFile(file) == key)
        return true;
    // When the old file cannot be moved aside, the error stops the write, so its bytes are not
    // lost.
    if (std::filesystem::exists(file, error))
        std::filesystem::rename(file, NameForDamaged(file), error);
    return !error && WriteFileWhole(file, key);
}
}

std::optional<Cipher> Cipher::ForInstallation(const std::filesystem::path& keyFile, const std::function<bool(const Cipher&)>& fits)
{
    if (sodium_init() < 0)
        throw std::runtime_error("There is no source of random numbers for keys");
    std::error_code error;
    std::filesystem::create_directories(keyFile.parent_path(), error);
    const FolderLock lock(keyFile.parent_path());
    RemoveUnfinished(keyFile);
    const auto read = [](const std::filesystem::path& file)
    {
        const std::optional<std::string> bytes = ReadFile(file);
        // A file of another length, such as one cut off after 20 bytes, counts as missing.
        return bytes && bytes->size() == sizeof(Key) ? bytes : std::nullopt;
    };
    const std::filesystem::path spareFile = keyFile.string() + ".good";
    std::optional<std::string> bytes = read(keyFile);
    const std::optional<std::string> spare = read(spareFile);
    // If the main key fits, it is kept, and PutKey later sets the differing copy aside.
    if (bytes && spare && bytes != spare && !(fits && fits(ForKey(*bytes))))
    {
        if (!fits || !fits(ForKey(*spare)))
            return ForKey(*bytes);      // nothing tells which is the good one, so both stay
        bytes = std::nullopt;
    }
    // Holds for a main key that is missing or has the wrong size, and for one just dropped because
    // only the copy fits.
    if (!bytes && spare)
    {
        LogWarning("The key " + keyFile.string() + " was missing or damaged; its copy takes its place");
        bytes = spare;
    }
    if (!bytes && std::filesystem::exists(keyFile, error) && !ReadFile(keyFile))
        return std::nullopt;             // it may be readable again tomorrow: never replace it
    if (!bytes)
        randombytes_buf(bytes.emplace(sizeof(Key), '\0').data(), sizeof(Key));
    // Both are written before either result is looked at. With neither on disk the key would be
    // gone at the next start, and all it enciphered with it, so then there is no Cipher.
    const bool isKept = PutKey(keyFile, *bytes), isSpareKept = PutKey(spareFile, *bytes);      // on a full disk one of them is enough
    return isKept || isSpareKept ? std::optional(ForKey(*bytes)) : std::nullopt;
}

Cipher Cipher::ForKey(std::string_view key)
{
    Key bytes;
    if (key.size() != bytes.size())
        throw std::invalid_argument("This is no key");
    std::memcpy(bytes.data(), key.data(), bytes.size());
    return Cipher(bytes);
}

Cipher Cipher::ForDigits(std::string_view digits)
{
    // The text has 13 characters; zeros fill the other three of the 16 bytes. Another salt or
    // other limits give another key for the same digits.
    constexpr unsigned char salt[crypto_pwhash_SALTBYTES] = "racing digits";        // both ends must know it
    Key key;
    if (crypto_pwhash(key.data(), key.size(), digits.data(), digits.size(), salt, crypto_pwhash_OPSLIMIT_INTERACTIVE,
                      crypto_pwhash_MEMLIMIT_INTERACTIVE, crypto_pwhash_ALG_ARGON2ID13) != 0)
        throw std::bad_alloc();
    return Cipher(key);
}

// The numbers 1 and 2 and the text of exactly eight characters select the derived keys. Changing
// one makes existing values unreadable or existing marks impossible to find.
Cipher::Cipher(const Key& installation)
{
    static_assert(std::tuple_size_v<Key> == crypto_kdf_KEYBYTES && std::tuple_size_v<Key> == crypto_secretbox_KEYBYTES);
    crypto_kdf_derive_from_key(m_values.data(), m_values.size(), 1, "racing__", installation.data());
    crypto_kdf_derive_from_key(m_names.data(), m_names.size(), 2, "racing__", installation.data());
}

std::string Cipher::Close(std::string_view bytes) const
{
    // The nonce (24 bytes) comes first, then the authentication code (16), then the text: 10 bytes
    // become 50. Open relies on this order.
    std::string closed(crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES + bytes.size(), '\0');
    randombytes_buf(closed.data(), crypto_secretbox_NONCEBYTES);
    crypto_secretbox_easy(Bytes(closed) + crypto_secretbox_NONCEBYTES, Bytes(bytes), bytes.size(), Bytes(closed), m_values.data());
    return closed;
}

std::optional<std::string> Cipher::Open(std::string_view closed) const
{
    constexpr size_t extra = crypto_secretbox_NONCEBYTES + crypto_secretbox_MACBYTES;
    // Without this check the subtraction below would wrap around. Exactly 40 bytes are valid and
    // open to an empty string.
    if (closed.size() < extra)
        return std::nullopt;
    std::string bytes(closed.size() - extra, '\0');
    const std::string_view box = closed.substr(crypto_secretbox_NONCEBYTES);
    if (crypto_secretbox_open_easy(Bytes(bytes), Bytes(box), box.size(), Bytes(closed), m_values.data()) != 0)
        return std::nullopt;
    return bytes;
}

std::string Cipher::Mark(std::string_view name) const
{
    // A keyed hash without a nonce, so that rows can be found by the mark of their name.
    std::string mark(crypto_generichash_BYTES, '\0');
    crypto_generichash(Bytes(mark), mark.size(), Bytes(name), name.size(), m_names.data(), m_names.size());
    return mark;
}
