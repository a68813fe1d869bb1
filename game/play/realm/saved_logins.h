#pragma once

#include <string>
#include <string_view>

// Logins that the player wanted to be remembered: a token for each realm, in "login.cfg" of his own folder.
namespace SavedLogins {
struct Saved {
    std::string realm, user, token; // empty when there is none
};
Saved find(std::string_view realm = ""); // of that realm, else the last one
void save(const std::string& realm, const std::string& user, const std::string& token);
void forget(const std::string& realm);
} // namespace SavedLogins
