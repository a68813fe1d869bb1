#pragma once

#include <string>

struct NetAddress;

// Proves that a stranger receives what is sent to its address, without remembering the stranger.
class AddressCookies {
public:
    static constexpr int SIZE = 16;

    AddressCookies();
    std::string cookie(const NetAddress& address, std::string_view nonce = "") const;
    bool is_right(std::string_view cookie, const NetAddress& address, std::string_view nonce = "") const;

private:
    std::string _secret;
};
