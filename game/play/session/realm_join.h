#pragma once

#include "base/value.h"
#include "game/core/start_settings.h"
#include "scene/task.h"

// A client's whole way into a realm: connecting, logging in and, without a menu, playing the character that the command
// line or a change of maps names.
class RealmJoin : public Node {
public:
    RealmJoin() : Node("RealmJoin") {}

    Task<> start_realm(LoginSettings login);
    const LoginSettings& login() const { return _login; }

private:
    void ready() override;
    void _logged_in(std::string account, Array characters);
    void _chars_changed(Array characters);
    void _legal_required(Array texts);
    void _message(std::string text);
    void _play();
    void _auto_play();

    LoginSettings _login;
    Array _characters; // of the account, as the realm last told
    std::string _sex;  // wanted for the character, "w" or "m"
    bool _has_updated = false;
};
