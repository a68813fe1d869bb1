#pragma once

#include "base/value.h"
#include "net/wire_types.h"
#include "scene/signal.h"
#include "scene/task.h"

#include <map>
#include <set>

struct Caller;
struct LoginSettings;
struct RealmPlayer;
class RealmSession;
class RemoteCalls;

// Logging in and out, and passwords, both ends. A client connects first, then:
//
//     realm.login.client_login(settings);
//     // logged_in, or password_reset_required, or the server ends the connection and says why
class RealmLogin : public Node {
public:
    explicit RealmLogin(RealmSession& realm);

    // --- Client --------------------------------------------------------------------------------

    void client_login(const LoginSettings& settings);
    void client_set_password(const std::string& old_password, const std::string& new_password);
    void client_logout(); // forgets the saved login

    Signal<std::string> is_on_map;        // before logged_in: the map of the server
    Signal<std::string, Array> logged_in; // "Anna#4711", summaries of the characters
    Signal<std::string> password_reset_required;
    Signal<bool, std::string> password_result;

private:
    void frame(double seconds) override;

    void request_login(Caller caller, const Record& login);
    void request_set_password(Caller caller, Text<128> old_password, Text<128> new_password);
    void request_logout(Caller caller, Text<64> token);
    Task<> _log_in(int peer, Record login);
    Task<std::string> _identify(int peer, Record login); // the account's id; empty: refused, and the peer told why
    Task<> _set_password(int peer, std::string old_password, std::string new_password);
    Task<> _complete(int peer, int number, std::string email);
    std::string _problem_with(int peer, const Record& login) const;
    void _refuse(int peer, const std::string& account, bool by_token, const std::string& problem);
    void _forgive(int peer, const std::string& account);

    void _login_ok(const std::string& account, const Array& characters, const Record& items, const std::string& token);
    void _reset_required(const std::string& account);
    void _password_result(bool is_done, const std::string& text);
    void _battleground_mode();
    void _map(Text<64> name);
    void _forget_login();
    void _take_new_password();

    static const RemoteCalls CALLS;
    RealmSession& _realm;

    // Server
    struct Failures {
        int count() const;
        std::map<std::string, int> tries{}; // by account
        double until = 0;                   // unix time
    };
    std::map<std::string, Failures> _failures; // by household
    std::set<int> _busy;                       // peers whose login is being looked at

    // Client
    double _waiting = -1; // seconds left for the server's answer
    std::string _realm_name;
    std::string _new_password; // asked for; a change of maps logs in with it
    bool _remembers = false, _keeps_saved = false, _used_token = false;
};
