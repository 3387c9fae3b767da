/*
 * Encrypts short texts with AES-256-GCM, so that they can be kept as printable text. SealText puts
 * a mark before the base64 form of nonce, encrypted text and tag, and OpenSealed takes the same
 * layout apart. Both load the key from a file through cCipher, but only sealing may create that
 * file. The purpose isn't stored: it goes into the tag, so opening needs the same one.
 */
#include "runtime/sealed_text.h"

#include <fcntl.h>
#include <gnutls/crypto.h>
#include <gnutls/gnutls.h>
#include <unistd.h>

#include <array>
#include <mutex>

#include "runtime/file_system.h"

namespace orvista {
namespace {

constexpr std::string_view keyFile = "\\Secure\\orvista\\store.key", mark = "aes256gcm:";
constexpr std::size_t keySize = 32, nonceSize = 12, tagSize = 16;
using tKey = std::array<unsigned char, keySize>;

unsigned char* Bytes(std::string& text) {
    return reinterpret_cast<unsigned char*>(text.data());
}
const unsigned char* Bytes(std::string_view text) {
    return reinterpret_cast<const unsigned char*>(text.data());
}
// Only a view: the text must outlive it. GnuTLS declares the pointer without const, hence the
// cast.
gnutls_datum_t Datum(std::string_view text) {
    return {const_cast<unsigned char*>(Bytes(text)), static_cast<unsigned>(text.size())};
}

// A file with fewer than 32 bytes counts as no key.
bool ReadKey(const std::string& path, tKey& key) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return false;
    const bool isRead = read(file, key.data(), key.size()) == ssize_t(key.size());
    close(file);
    return isRead;
}

// Nobody else may read it, not even for a moment. Of two instruments on one root the first one's key holds.
bool MakeKey(const std::string& path) {
    tKey key;
    if (gnutls_rnd(GNUTLS_RND_KEY, key.data(), key.size()) != 0) return false;
    std::string temporary = path + ".XXXXXX";
    const int file = mkostemp(temporary.data(), O_CLOEXEC);  // with mode 600
    if (file < 0) return false;
    // The key is on the disk before the link below gives it its final name.
    const bool isWritten = write(file, key.data(), key.size()) == ssize_t(key.size()) && fsync(file) == 0;
    close(file);
    // Unlike a rename, link fails when the name exists, so a key already there stays. That failure
    // is ignored, because the caller then reads the key that holds.
    if (isWritten) (void)!link(temporary.c_str(), path.c_str());
    unlink(temporary.c_str());
    return isWritten;
}

class cCipher {
public:
    explicit cCipher(bool mayMakeKey) {
        static std::mutex lock;
        const std::scoped_lock guard(lock);
        const std::string path = HostPath(keyFile);
        tKey key;
        // The second ReadKey is needed as the file may hold another instrument's key, not the one
        // just made.
        if (!ReadKey(path, key) && !(mayMakeKey && MakeKey(path) && ReadKey(path, key))) return;
        const gnutls_datum_t datum{key.data(), static_cast<unsigned>(key.size())};
        if (gnutls_aead_cipher_init(&mCipher, GNUTLS_CIPHER_AES_256_GCM, &datum) != 0) mCipher = nullptr;
        // An ordinary memset could be optimized away here, as key isn't read again.
        gnutls_memset(key.data(), 0, key.size());
    }
    ~cCipher() {
        if (mCipher) gnutls_aead_cipher_deinit(mCipher);
    }
    // A copy would release the same handle twice.
    cCipher(const cCipher&) = delete;
    cCipher& operator=(const cCipher&) = delete;
    explicit operator bool() const { return mCipher; }
    operator gnutls_aead_cipher_hd_t() const { return mCipher; }

private:
    gnutls_aead_cipher_hd_t mCipher = nullptr;
};

// GnuTLS allocated the data, so it is copied and then released with gnutls_free.
std::string Take(gnutls_datum_t& datum) {
    std::string text(reinterpret_cast<const char*>(datum.data), datum.size);
    gnutls_free(datum.data);
    return text;
}

}  // namespace

bool IsSealed(std::string_view text) {
    return text.starts_with(mark);
}

std::optional<std::string> SealText(std::string_view text, std::string_view purpose) {
    const cCipher cipher(true);
    std::string sealed(nonceSize + text.size() + tagSize, '\0');
    std::size_t size = sealed.size() - nonceSize;
    // Each sealing needs a fresh nonce, as GCM loses its protection when one repeats under the
    // same key. Five characters become 12 + 5 + 16 = 33 bytes, or 44 letters after the mark.
    if (!cipher || gnutls_rnd(GNUTLS_RND_NONCE, sealed.data(), nonceSize) != 0 ||
        gnutls_aead_cipher_encrypt(cipher, sealed.data(), nonceSize, purpose.data(), purpose.size(), tagSize,
                                   text.data(), text.size(), Bytes(sealed) + nonceSize, &size) != 0)
        return std::nullopt;
    const gnutls_datum_t binary = Datum(sealed);
    gnutls_datum_t letters{};
    if (gnutls_base64_encode2(&binary, &letters) != 0) return std::nullopt;
    return std::string(mark) + Take(letters);
}

std::optional<std::string> OpenSealed(std::string_view sealed, std::string_view purpose) {
    if (!IsSealed(sealed)) return std::nullopt;
    const gnutls_datum_t letters = Datum(sealed.substr(mark.size()));
    gnutls_datum_t decoded{};
    if (gnutls_base64_decode2(&letters, &decoded) != 0) return std::nullopt;
    const std::string binary = Take(decoded);
    const cCipher cipher(false);
    // Also keeps the subtraction below from wrapping around.
    if (!cipher || binary.size() < nonceSize + tagSize) return std::nullopt;
    std::string text(binary.size() - nonceSize, '\0');
    std::size_t size = text.size();
    // Fails when the key, the purpose or any byte differs from the sealing, as the tag then
    // doesn't match.
    if (gnutls_aead_cipher_decrypt(cipher, binary.data(), nonceSize, purpose.data(), purpose.size(), tagSize,
                                   binary.data() + nonceSize, binary.size() - nonceSize, text.data(), &size) != 0)
        return std::nullopt;
    // The room included the tag: for 33 bytes it was 21, of which 5 are text.
    text.resize(size);
    return text;
}

}  // namespace orvista
