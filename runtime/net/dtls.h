#pragma once

#include "base/function.h"
#include "base/owned.h"
#include "net/address_cookies.h"
#include "net/udp_socket.h"

#include <string>
#include <string_view>

struct ssl_ctx_st;
struct ssl_st;

// One encrypted connection. Datagrams come in through receive() and go out through the context's function.
class DtlsSession {
public:
    ~DtlsSession();
    DtlsSession(const DtlsSession&) = delete;
    DtlsSession& operator=(const DtlsSession&) = delete;

    void receive(std::string_view datagram, const Function<void(std::string_view message)>& deliver);
    void send(std::string_view message);
    void repeat_lost(); // during the handshake, in every tick

    bool is_up() const { return _is_up; }
    const std::string& problem() const { return _problem; } // not empty: the connection is over

private:
    friend class DtlsContext;
    DtlsSession(class DtlsContext& context, const NetAddress& other);
    void _shake_hands();

    class DtlsContext& _context;
    NetAddress _other;
    ssl_st* _ssl = nullptr;
    std::string_view _arrived; // the one datagram that the library may read
    bool _has_arrived = false;
    bool _is_peeking = false;
    bool _is_up = false;
    std::string _problem;
};

// What all connections of a socket have in common.
class DtlsContext {
public:
    explicit DtlsContext(Function<void(const NetAddress& to, std::string_view datagram)> send);
    ~DtlsContext();
    DtlsContext(const DtlsContext&) = delete;
    DtlsContext& operator=(const DtlsContext&) = delete;

    enum Problem { NONE, CERTIFICATE, KEY, PAIR, TRUST }; // a pair: both are sound, but not one another's
    Problem serve(const std::string& certificate_file, const std::string& key_file);
    // Now and then: a renewed certificate is used for those who come from now on; one that ends soon is told daily.
    void look_after_certificate();
    // Empty: the system's certificates.
    Problem trust(bool checks, const std::string& authorities_file);

    static bool is_hello(std::string_view datagram);
    static std::string_view nonce_of(std::string_view hello); // the same in all that one connection needs
    // Answers a stranger's hello with a cookie and remembers nothing. When a hello brings the cookie back, and there
    // is room, the session begins.
    Owned<DtlsSession> greet(const NetAddress& from, std::string_view hello, const Function<bool()>& has_room);
    Owned<DtlsSession> call(const NetAddress& to, const std::string& name);

private:
    friend DtlsSession;
    struct Library;
    Function<void(const NetAddress&, std::string_view)> _send;
    AddressCookies _cookies;
    ssl_ctx_st* _context = nullptr;
    std::string _certificate_file, _key_file, _stamp;
    double _next_warning = 0; // unix time
    Owned<DtlsSession> _next; // reads the hellos of strangers, and becomes the next session
};
