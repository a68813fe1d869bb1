#include "net/dtls.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/file.h"

#include <algorithm>
#include <cstring>

#include <openssl/bio.h>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>

namespace {

constexpr int LONGEST_PAYLOAD = 1200; // with IPv6 and UDP headers below the 1280 bytes that every line carries

std::string last_error()
{
    unsigned long error = ERR_peek_last_error();
    const char* text = error ? ERR_reason_error_string(error) : nullptr;
    return text ? text : "DTLS";
}

} // namespace

// What the library calls.
struct DtlsContext::Library {
    static DtlsSession& session(BIO* bio) { return *static_cast<DtlsSession*>(BIO_get_data(bio)); }

    static int create(BIO* bio)
    {
        BIO_set_init(bio, 1);
        return 1;
    }
    static int write(BIO* bio, const char* data, int size)
    {
        DtlsSession& from = session(bio);
        from._context._send(from._other, {data, static_cast<std::size_t>(size)});
        return size;
    }
    static int read(BIO* bio, char* data, int room)
    {
        DtlsSession& to = session(bio);
        BIO_clear_retry_flags(bio);
        if (!to._has_arrived) {
            BIO_set_retry_read(bio);
            return -1;
        }
        int size = std::min(room, static_cast<int>(to._arrived.size()));
        std::memcpy(data, to._arrived.data(), static_cast<std::size_t>(size));
        to._has_arrived = to._is_peeking;
        return size;
    }
    static long control(BIO* bio, int command, long number, void*)
    {
        if (command == BIO_CTRL_DGRAM_SET_PEEK_MODE) {
            session(bio)._is_peeking = number != 0;
            return 1;
        }
        return command == BIO_CTRL_FLUSH;
    }
    // Holds exactly one datagram. The library's own memory BIO joins datagrams and can't peek, which listening needs.
    static BIO_METHOD* datagram_bio()
    {
        static BIO_METHOD* method = [] {
            BIO_METHOD* made = BIO_meth_new(BIO_get_new_index() | BIO_TYPE_SOURCE_SINK, "datagram");
            BIO_meth_set_create(made, create);
            BIO_meth_set_write(made, write);
            BIO_meth_set_read(made, read);
            BIO_meth_set_ctrl(made, control);
            return made;
        }();
        return method;
    }

    static int make_cookie(SSL* ssl, unsigned char* cookie, unsigned* size)
    {
        auto* session = static_cast<DtlsSession*>(SSL_get_app_data(ssl));
        std::string made = session->_context._cookies.cookie(session->_other);
        std::memcpy(cookie, made.data(), made.size());
        *size = static_cast<unsigned>(made.size());
        return 1;
    }
    static int check_cookie(SSL* ssl, const unsigned char* cookie, unsigned size)
    {
        auto* session = static_cast<DtlsSession*>(SSL_get_app_data(ssl));
        return session->_context._cookies.is_right({reinterpret_cast<const char*>(cookie), size}, session->_other);
    }
    // The library waits a second before it repeats a handshake message; on a line that loses much that adds up.
    static unsigned next_repeat(SSL*, unsigned last) { return last ? std::min(last * 2, 2000000u) : 250000u; }
};

// One connection

DtlsSession::DtlsSession(DtlsContext& context, const NetAddress& other)
    : _context(context)
    , _other(other)
    , _ssl(SSL_new(context._context))
{
    BIO* bio = BIO_new(DtlsContext::Library::datagram_bio());
    BIO_set_data(bio, this);
    SSL_set_bio(_ssl, bio, bio);
    SSL_set_app_data(_ssl, this);
    SSL_set_mtu(_ssl, LONGEST_PAYLOAD);
    DTLS_set_timer_cb(_ssl, DtlsContext::Library::next_repeat);
}

DtlsSession::~DtlsSession() { SSL_free(_ssl); }

void DtlsSession::_shake_hands()
{
    ERR_clear_error(); // an old one would make SSL_get_error lie
    int result = SSL_do_handshake(_ssl);
    if (result == 1) {
        _is_up = true;
        return;
    }
    int error = SSL_get_error(_ssl, result);
    if (error == SSL_ERROR_WANT_READ || error == SSL_ERROR_WANT_WRITE)
        return;
    long verified = SSL_get_verify_result(_ssl);
    _problem = verified != X509_V_OK && !SSL_is_server(_ssl) ? X509_verify_cert_error_string(verified) : last_error();
}

void DtlsSession::receive(std::string_view datagram, const Function<void(std::string_view)>& deliver)
{
    _arrived = datagram;
    _has_arrived = true;
    if (!_is_up)
        _shake_hands();
    char message[2048];
    while (_is_up && _problem.empty()) {
        ERR_clear_error();
        int size = SSL_read(_ssl, message, sizeof message);
        if (size > 0) {
            deliver({message, static_cast<std::size_t>(size)});
            continue;
        }
        int error = SSL_get_error(_ssl, size);
        if (error == SSL_ERROR_ZERO_RETURN)
            _problem = "closed";
        else if (error != SSL_ERROR_WANT_READ && error != SSL_ERROR_WANT_WRITE)
            _problem = last_error();
        break;
    }
    _has_arrived = false;
}

void DtlsSession::send(std::string_view message)
{
    ERR_clear_error();
    SSL_write(_ssl, message.data(), static_cast<int>(message.size()));
}

void DtlsSession::repeat_lost()
{
    if (!_is_up && DTLSv1_handle_timeout(_ssl) < 0)
        _problem = "timeout";
}

// All connections

DtlsContext::DtlsContext(Function<void(const NetAddress&, std::string_view)> send) : _send(std::move(send)) {}

DtlsContext::~DtlsContext()
{
    _next = {};
    SSL_CTX_free(_context);
}

static SSL_CTX* make_context(const SSL_METHOD* method)
{
    SSL_CTX* context = SSL_CTX_new(method);
    SSL_CTX_set_min_proto_version(context, DTLS1_2_VERSION);
    SSL_CTX_set_options(context, SSL_OP_NO_QUERY_MTU | SSL_OP_NO_RENEGOTIATION | SSL_OP_NO_TICKET);
    SSL_CTX_set_session_cache_mode(context, SSL_SESS_CACHE_OFF);
    SSL_CTX_set1_groups_list(context, "X25519:P-256"); // P-384, which some systems prefer, costs 2 ms more
    return context;
}

DtlsContext::Problem DtlsContext::serve(const std::string& certificate_file, const std::string& key_file)
{
    _certificate_file = certificate_file;
    _key_file = key_file;
    _stamp = file_stamp(certificate_file) + file_stamp(key_file);
    SSL_CTX* context = make_context(DTLS_server_method());
    Problem problem = NONE;
    if (SSL_CTX_use_certificate_chain_file(context, certificate_file.c_str()) != 1)
        problem = CERTIFICATE;
    // The last test finds a key of another kind than the certificate's, which loads without an error.
    else if (SSL_CTX_use_PrivateKey_file(context, key_file.c_str(), SSL_FILETYPE_PEM) != 1
        || SSL_CTX_check_private_key(context) != 1) {
        const int reason = ERR_GET_REASON(ERR_peek_last_error());
        problem = reason == X509_R_KEY_VALUES_MISMATCH || reason == X509_R_KEY_TYPE_MISMATCH ? PAIR : KEY;
    }
    if (problem != NONE) {
        SSL_CTX_free(context);
        return problem;
    }
    SSL_CTX_set_cookie_generate_cb(context, Library::make_cookie);
    SSL_CTX_set_cookie_verify_cb(context, Library::check_cookie);
    _next = {};
    SSL_CTX_free(_context); // sessions that run keep it until they end
    _context = context;
    return NONE;
}

void DtlsContext::look_after_certificate()
{
    if (file_stamp(_certificate_file) + file_stamp(_key_file) != _stamp) {
        if (serve(_certificate_file, _key_file) == NONE) {
            print("DTLS: Zertifikat %s neu gelesen.", _certificate_file);
            _next_warning = 0;
        } else
            warn("DTLS: Das neue Zertifikat %s und sein Schluessel passen nicht, das alte gilt weiter.",
                _certificate_file);
    }
    int days = 0, seconds = 0;
    const X509* certificate = SSL_CTX_get0_certificate(_context);
    if (unix_time() < _next_warning || !ASN1_TIME_diff(&days, &seconds, nullptr, X509_get0_notAfter(certificate)))
        return;
    _next_warning = unix_time() + 86400;
    if (days < 0 || seconds < 0)
        warn("DTLS: Das Zertifikat %s ist abgelaufen. Niemand kommt mehr herein.", _certificate_file);
    else if (days < 14)
        warn("DTLS: Das Zertifikat %s laeuft in %d Tag(en) ab.", _certificate_file, days);
}

DtlsContext::Problem DtlsContext::trust(bool checks, const std::string& authorities_file)
{
    _context = make_context(DTLS_client_method());
    SSL_CTX_set_verify(_context, checks ? SSL_VERIFY_PEER : SSL_VERIFY_NONE, nullptr);
    if (!checks)
        return NONE;
    int result = authorities_file.empty() ? SSL_CTX_set_default_verify_paths(_context)
                                          : SSL_CTX_load_verify_locations(_context, authorities_file.c_str(), nullptr);
    return result == 1 ? NONE : TRUST;
}

bool DtlsContext::is_hello(std::string_view datagram)
{
    return datagram.size() > 59 && datagram[0] == 22 && datagram[3] == 0 && datagram[4] == 0 && datagram[13] == 1;
}

std::string_view DtlsContext::nonce_of(std::string_view hello) { return hello.substr(27, 32); }

Owned<DtlsSession> DtlsContext::greet(const NetAddress& from, std::string_view hello, const Function<bool()>& has_room)
{
    if (!_next)
        _next = Owned<DtlsSession>(new DtlsSession(*this, from));
    _next->_other = from;
    _next->_arrived = hello;
    _next->_has_arrived = true;
    BIO_ADDR* unused = BIO_ADDR_new();
    ERR_clear_error();
    int result = DTLSv1_listen(_next->_ssl, unused);
    BIO_ADDR_free(unused);
    _next->_has_arrived = false;
    if (result != 1)
        return {};
    Owned<DtlsSession> session(_next.release());
    if (!has_room())
        return {};
    session->receive(hello, [](std::string_view) {}); // once more, for the real handshake
    return session;
}

Owned<DtlsSession> DtlsContext::call(const NetAddress& to, const std::string& name)
{
    Owned<DtlsSession> session(new DtlsSession(*this, to));
    if (X509_VERIFY_PARAM_set1_ip_asc(SSL_get0_param(session->_ssl), name.c_str()) != 1) {
        SSL_set1_host(session->_ssl, name.c_str());
        SSL_set_tlsext_host_name(session->_ssl, name.c_str());
    }
    SSL_set_connect_state(session->_ssl);
    session->_shake_hands();
    return session;
}
