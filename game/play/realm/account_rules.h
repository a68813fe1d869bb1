#pragma once

#include "base/value.h"

// What names, passwords and addresses may be. Clients ask before they send, the server asks again.
namespace AccountRules {
inline constexpr int MAX_CHARS = 7; // characters of an account
inline constexpr int NAME_MIN = 3, NAME_MAX = 16;
inline constexpr int PASSWORD_MIN = 6, PASSWORD_MAX = 64;
inline constexpr int EMAIL_MAX = 254;
inline constexpr const char* TEST_USER = "Dediziredi";

// Empty when it is fine, else the text for the player.
std::string check_account_name(std::string_view name);
std::string check_char_name(std::string_view name);
std::string check_password(std::string_view password);
std::string check_email(std::string_view address);
bool is_reserved(std::string_view account_name);

// Of an account's record
std::string rufmark(const Record& account); // "Anna#4711"
bool is_verified(const Record& account);
bool is_locked(const Record& account); // not confirmed in time
bool has_email(const Record& account);
} // namespace AccountRules
