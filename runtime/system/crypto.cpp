#include "system/crypto.h"

// The older interface lets a prepared key be copied for a few bytes, which makes slow_hash() five times as fast.
#define OPENSSL_API_COMPAT 0x10100000L
#include <openssl/crypto.h>
#include <openssl/rand.h>
#include <openssl/sha.h>

#include <cstdio>
#include <cstdlib>

namespace {

struct Digest {
    unsigned char bytes[SHA256_DIGEST_LENGTH];
};

class HmacKey {
public:
    explicit HmacKey(std::string_view key)
    {
        unsigned char block[SHA256_CBLOCK] = {};
        if (key.size() > sizeof block)
            SHA256(reinterpret_cast<const unsigned char*>(key.data()), key.size(), block);
        else
            key.copy(reinterpret_cast<char*>(block), sizeof block);
        _inner = _begin(block, 0x36);
        _outer = _begin(block, 0x5c);
        OPENSSL_cleanse(block, sizeof block);
    }

    Digest of(const void* data, std::size_t size) const
    {
        Digest inside = _finish(_inner, data, size);
        return _finish(_outer, inside.bytes, sizeof inside.bytes);
    }

private:
    static SHA256_CTX _begin(const unsigned char (&key)[SHA256_CBLOCK], unsigned char pad)
    {
        unsigned char block[SHA256_CBLOCK];
        for (int i = 0; i < SHA256_CBLOCK; ++i)
            block[i] = key[i] ^ pad;
        SHA256_CTX state;
        SHA256_Init(&state);
        SHA256_Update(&state, block, sizeof block);
        OPENSSL_cleanse(block, sizeof block);
        return state;
    }
    static Digest _finish(SHA256_CTX state, const void* data, std::size_t size)
    {
        Digest digest;
        SHA256_Update(&state, data, size);
        SHA256_Final(digest.bytes, &state);
        return digest;
    }

    SHA256_CTX _inner, _outer;
};

std::string to_hex(const unsigned char* bytes, std::size_t count)
{
    std::string text;
    for (std::size_t i = 0; i < count; ++i)
        for (int digit : {bytes[i] >> 4, bytes[i] & 15})
            text += "0123456789abcdef"[digit];
    return text;
}

} // namespace

std::string sha256(std::string_view data)
{
    Digest digest;
    SHA256(reinterpret_cast<const unsigned char*>(data.data()), data.size(), digest.bytes);
    return to_hex(digest.bytes, sizeof digest.bytes);
}

std::string sha256_of_file(const std::string& path)
{
    std::FILE* file = std::fopen(path.c_str(), "rb");
    if (!file)
        return "";
    SHA256_CTX state;
    SHA256_Init(&state);
    char block[1 << 16];
    while (std::size_t count = std::fread(block, 1, sizeof block, file))
        SHA256_Update(&state, block, count);
    bool is_whole = !std::ferror(file);
    std::fclose(file);
    Digest digest;
    SHA256_Final(digest.bytes, &state);
    return is_whole ? to_hex(digest.bytes, sizeof digest.bytes) : "";
}

std::string hmac_sha256(std::string_view key, std::string_view data)
{
    Digest digest = HmacKey(key).of(data.data(), data.size());
    return to_hex(digest.bytes, sizeof digest.bytes);
}

std::string slow_hash(std::string_view password, std::string_view salt, int rounds)
{
    HmacKey key(password);
    Digest digest = key.of(salt.data(), salt.size());
    for (int round = 1; round < rounds; ++round)
        digest = key.of(digest.bytes, sizeof digest.bytes);
    return to_hex(digest.bytes, sizeof digest.bytes);
}

std::string random_bytes(int count)
{
    std::string bytes(static_cast<std::size_t>(count), '\0');
    if (RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), count) != 1)
        std::abort(); // a guessable secret would be worse
    return bytes;
}

std::string random_hex(int bytes)
{
    const std::string data = random_bytes(bytes);
    return to_hex(reinterpret_cast<const unsigned char*>(data.data()), data.size());
}

bool is_hex(std::string_view text, int digits)
{
    return text.size() == static_cast<std::size_t>(digits) && text.find_first_not_of("0123456789abcdef") == text.npos;
}

bool same_secret(std::string_view a, std::string_view b)
{
    return !a.empty() && a.size() == b.size() && CRYPTO_memcmp(a.data(), b.data(), a.size()) == 0;
}
