#pragma once

#include "base/value.h"

#include <map>
#include <string>
#include <vector>

// What is known of every account without opening its file. A few thousand are searched in the time that one file
// takes to open, so there is one list and nothing to keep in step with it.
class AccountIndex {
public:
    struct Entry {
        std::string name; // lower case
        int tag = 0;
        std::string email;                              // hash of the confirmed address
        std::string email_login;                        // of the one still to be confirmed
        std::int64_t created = 0, lock = 0, remove = 0; // the last two only while unconfirmed
        bool is_web_pending = false;
        std::vector<std::string> characters{}; // names in lower case
        std::string stamp{};                   // changes with the file
    };
    static Entry describe(const Record& account);

    std::map<std::string, Entry> entries; // by id

    // Nothing when no account, or several, fit.
    std::string with_tag(std::string_view name_and_tag) const; // "anna#4711"
    std::vector<std::string> with_name(std::string_view name) const;
    std::string with_email(std::string_view hash) const; // confirmed ones first, then the oldest
    bool has_character(std::string_view name) const;

    int free_tag(std::string_view name) const; // for a new account of that name; 0: all taken
    bool has_tag(std::string_view name, int tag, std::string_view besides_id) const;
};
