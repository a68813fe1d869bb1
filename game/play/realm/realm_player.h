#pragma once

#include "base/value.h"

#include <string>

// Somebody who is logged in, as the server knows him. Of the account a session owns the character in play alone;
// everything else is changed in the account's file, and read again from there.
struct RealmPlayer {
    int peer = 0;
    int number = 0; // of the session: tells after a wait whether it is still the same

    Record account;
    Record character; // in play: the record in the account's "chars" itself, which bag, quests and looks write to
    double since = 0; // unix time of the login, then of entering the world

    Record info; // what the client told about itself: "key", "device", "version" ...
    bool by_token = false;
    int password_tries = 0;
    double mail_time = 0;     // of the last request for a mail
    Array bag_copy, bar_copy; // on a battleground, where each round starts with them
    Record gear_copy;         // likewise: else what was put on would be there twice, what was taken off nowhere

    std::string stamp; // of the account's file when it was read

    bool is_dirty = false;
    bool is_saving = false;
    bool has_traded = false; // given something to somebody or got it, since the last save

    std::string id() const { return account.text("id"); }
    bool is_playing() const { return !character.is_empty(); }
    bool must_choose_password() const { return account.flag("reset_pending"); }
};
