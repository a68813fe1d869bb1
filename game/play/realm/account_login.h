#pragma once

#include "game/play/realm/account_store.h"

// Secrets of an account: how it is made, and how its owner proves to be the owner. All of it takes milliseconds on
// purpose: call it on a worker.
namespace AccountLogin {
inline constexpr int HASH_ROUNDS = 20000;
inline constexpr int MAX_TOKENS = 5, TOKEN_LENGTH = 64;

struct NewAccount {
    std::string name, password;
    bool is_unverified = false; // the address is still to be confirmed
    std::string email{};
    bool may_be_reserved = false;
};
std::string problem_of(const NewAccount& wanted); // with its name or password, for the player
AccountStore::Changed create(AccountStore& store, const NewAccount& wanted);

struct Result {
    enum { REFUSED, EXPIRED, LOCKED, ACCEPTED } state = REFUSED;
    std::string id{};      // unless refused
    std::string problem{}; // why a name alone wasn't enough
};
Result by_password(AccountStore& store, const std::string& reference, const std::string& password);
Result by_token(AccountStore& store, const std::string& reference, const std::string& token);

bool has_password(const Record& account, const std::string& password);
void set_password(Record account, const std::string& password); // and forgets all tokens and one-time passwords
// From the web panel, which computes the same hash. Empty, or why not.
std::string set_password_hash(Record account, const std::string& salt, const std::string& hash, int rounds);

// For clients that stay logged in: only its hash is stored.
std::string new_token(Record account, const std::string& device);
void forget_token(Record account, const std::string& token);

void mark_verified(Record account, const std::string& email_hash);
} // namespace AccountLogin
