#include "net/address_cookies.h"

#include "net/udp_socket.h"
#include "system/crypto.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/hmac.h>

AddressCookies::AddressCookies() : _secret(random_bytes(32)) {}

std::string AddressCookies::cookie(const NetAddress& address, std::string_view nonce) const
{
    std::string text = address.bytes();
    text += nonce;
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = sizeof digest;
    HMAC(EVP_sha256(), _secret.data(), static_cast<int>(_secret.size()),
        reinterpret_cast<const unsigned char*>(text.data()), text.size(), digest, &size);
    return {reinterpret_cast<const char*>(digest), SIZE};
}

bool AddressCookies::is_right(std::string_view cookie, const NetAddress& address, std::string_view nonce) const
{
    std::string right = this->cookie(address, nonce);
    return cookie.size() == right.size() && CRYPTO_memcmp(cookie.data(), right.data(), right.size()) == 0;
}
