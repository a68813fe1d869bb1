#pragma once

#include "net/wire_types.h"
#include "scene/task.h"

struct Caller;
struct RealmPlayer;
class RealmSession;
class RemoteCalls;

// New accounts and the e-mail addresses behind them, both ends. The web panel sends the mails and keeps the addresses;
// the realm keeps hashes only. Without a panel new accounts need no address.
class RealmMail : public Node {
public:
    explicit RealmMail(RealmSession& realm);

    // --- Client --------------------------------------------------------------------------------

    void client_mail_action(const std::string& kind, const std::string& address); // "erneut" or "aendern"

    // Of this player's account, for the banner and the menu
    bool is_verified = true;
    double lock_time = 0, deletion_time = 0; // unix
    std::string note;                        // what is wrong with the address
    std::string notice;
    double notice_end = 0; // unix

    // --- Server --------------------------------------------------------------------------------

    // The new account's id; empty when it was refused, and the peer told why.
    Task<std::string> register_account(int peer, std::string name, std::string password, std::string email);
    Task<std::string> locked_login_text(std::string account_id);
    Task<std::string> web_register(std::string account_id); // sends the pending address; the panel's answer as a code
    Task<> offer_email(int peer, int number, std::string email); // at the end of a login
    void push_status(const RealmPlayer& player);

private:
    void request_mail_action(Caller caller, Text<8> kind, Text<300> address);
    // Both answer the panel's code.
    Task<std::string> _send_again(std::string id, bool never_arrived); // the mail that confirms its address
    Task<std::string> _change_address(std::string id, std::string address, bool has_old_one);
    Task<> _mail_action(int peer, std::string kind, std::string address);
    void _notice(int peer, const std::string& text);

    void _show_banner();
    void _account_status(bool verified, int until_lock, int until_deletion, const std::string& note);
    void _mail_notice(const std::string& text);

    static const RemoteCalls CALLS;
    RealmSession& _realm;

    struct Registration {
        std::string household;
        double time;
    };
    std::vector<Registration> _registrations; // of the last hour
};
