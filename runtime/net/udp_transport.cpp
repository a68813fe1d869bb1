#include "net/udp_transport.h"

#include "base/calendar.h"
#include "net/dtls.h"
#include "net/reliable_link.h"
#include "system/crypto.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <map>

namespace {

// Plain mode. Its handshake, repeated four times a second: HELLO 01 nonce8 cookie16, filled up to 64 bytes so that it
// is longer than its answer; COOKIE 01 nonce8 cookie16; HELLO again with the cookie; WELCOME 01 nonce8 token4.
enum Kind : std::uint8_t { HELLO = 0xF0, COOKIE, WELCOME, DATA };
constexpr std::size_t HELLO_SIZE = 64, COOKIE_SIZE = 26, WELCOME_SIZE = 14, NONCE_SIZE = 8, TOKEN_SIZE = 4;

constexpr int HELLOS_A_POLL = 400; // 6 µs each: a flood must not eat the frame
constexpr int DATAGRAMS_A_POLL = 5000;
constexpr double REFUSALS_AT_ONCE = 8, REFUSALS_A_SECOND = 10;
constexpr int MOST_HALF_WAY = 8;  // of one household; whoever waits for them to finish soon asks again
constexpr double VAIN_VISIT = 60; // seconds that it is remembered

std::string handshake_message(Kind kind, std::string_view nonce, std::string_view rest, std::size_t size)
{
    std::string message{static_cast<char>(kind), 1};
    message += nonce;
    message += rest;
    message.resize(size);
    return message;
}

} // namespace

struct UdpTransport::Inside {
    struct Peer {
        Peer(int id, const NetAddress& address, double now, std::size_t longest_message)
            : id(id)
            , address(address)
            , household(address.household())
            , link(longest_message)
            , created(now)
            , heard(now)
        {
        }

        int id;
        NetAddress address;
        std::string household;
        Owned<DtlsSession> dtls;
        ReliableLink link;
        bool is_up = false, is_gone = false, is_leaving = false, is_admitted = false;
        double created, heard, next_hello = 0;
        double awaited_until = 0;
        std::string nonce;
        std::string cookie, token; // plain mode
        std::string refusal;       // hears this and goes; the game never knows of it
    };

    explicit Inside(const UdpOptions& options) : options(options), room(options.newcomers_at_once) {}

    void poll();
    void check(Peer& peer);
    void flush();
    void seal(Peer& peer, const std::vector<std::string>& datagrams);
    void datagram(const NetAddress& from, const std::string& data);
    void packet(Peer& peer, std::string_view data);
    void greet(const NetAddress& from, const std::string& hello, Peer* known);
    void shake_hands(Peer& peer, std::string_view datagram);
    void say_hello(Peer& peer);
    void answer_hello(const NetAddress& from, std::string_view message, Peer* known);
    void answer_server(Peer& peer, std::string_view message);
    bool has_room(const NetAddress& from, std::string& refusal);
    Peer& add(const NetAddress& address);
    Peer* find(const NetAddress& address);
    Peer* find(int id) const;
    void up(Peer& peer);
    void drop(Peer& peer, const std::string& reason);
    void close(Peer& peer, const std::string& reason);
    Problem open_to(const std::string& ip, int port, NetAddress& to);

    UdpOptions options;
    UdpSocket socket;
    AddressCookies cookies;
    Owned<DtlsContext> dtls;
    std::vector<Owned<Peer>> peers;     // after dtls: sessions go before their context
    std::map<std::string, double> vain; // households whose guest went without having logged in, and when
    std::deque<Event> events;
    bool is_server = false;
    bool has_polled = false;
    double now = 0, next_certificate_look = 0;
    double room, refusals = 0, room_time = 0; // for newcomers, refilled as time passes
    int hellos = 0;                           // answered in this poll
};

UdpTransport::UdpTransport(const UdpOptions& options) : _inside(new Inside(options)) {}
UdpTransport::~UdpTransport() = default;

// Opening

UdpTransport::Problem UdpTransport::use_certificate(const std::string& certificate_file, const std::string& key_file)
{
    UdpSocket& socket = _inside->socket;
    _inside->dtls = make<DtlsContext>([&](const NetAddress& to, std::string_view data) { socket.send(to, data); });
    DtlsContext::Problem problem = _inside->dtls->serve(certificate_file, key_file);
    switch (problem) {
    case DtlsContext::NONE: return NONE;
    case DtlsContext::CERTIFICATE: return CERTIFICATE;
    case DtlsContext::KEY: return KEY;
    default: return PAIR;
    }
}

UdpTransport::Problem UdpTransport::listen(int port)
{
    _inside->is_server = true;
    return port >= 0 && port <= 65535 && _inside->socket.open(port) ? NONE : PORT;
}

UdpTransport::Problem UdpTransport::Inside::open_to(const std::string& ip, int port, NetAddress& to)
{
    std::optional<NetAddress> address = NetAddress::parse(ip, port);
    if (!address || port < 1 || port > 65535)
        return ADDRESS;
    to = *address;
    if (!socket.open(0))
        return PORT;
    now = passed_seconds();
    return socket.connect(to) ? NONE : ADDRESS;
}

UdpTransport::Problem UdpTransport::connect(const std::string& ip, int port)
{
    NetAddress to;
    Problem problem = _inside->open_to(ip, port, to);
    if (problem != NONE)
        return problem;
    Inside::Peer& server = _inside->add(to);
    server.nonce = random_bytes(NONCE_SIZE);
    server.cookie.assign(AddressCookies::SIZE, '\0');
    _inside->say_hello(server);
    return NONE;
}

UdpTransport::Problem UdpTransport::connect(const std::string& ip, int port, const ServerCheck& check)
{
    NetAddress to;
    Problem problem = _inside->open_to(ip, port, to);
    if (problem != NONE)
        return problem;
    UdpSocket& socket = _inside->socket;
    _inside->dtls = make<DtlsContext>([&](const NetAddress& whom, std::string_view data) { socket.send(whom, data); });
    if (_inside->dtls->trust(check.is_on, check.authorities_file) != DtlsContext::NONE)
        return TRUST;
    _inside->add(to).dtls = _inside->dtls->call(to, check.name);
    return NONE;
}

// Every tick

bool UdpTransport::next(Event& event)
{
    if (!std::exchange(_inside->has_polled, true))
        _inside->poll();
    if (_inside->events.empty())
        return _inside->has_polled = false; // all of this tick is told
    event = std::move(_inside->events.front());
    _inside->events.pop_front();
    return true;
}

void UdpTransport::Inside::poll()
{
    now = passed_seconds();
    room = std::min(options.newcomers_at_once, room + (now - room_time) * options.newcomers_a_second);
    refusals = std::min(REFUSALS_AT_ONCE, refusals + (now - room_time) * REFUSALS_A_SECOND);
    room_time = now;
    hellos = 0;
    if (dtls && is_server && now >= next_certificate_look) {
        next_certificate_look = now + options.certificate_interval;
        dtls->look_after_certificate();
    }
    socket.release_late();
    NetAddress from;
    std::string data;
    for (int i = 0; i < DATAGRAMS_A_POLL; ++i) {
        UdpSocket::Arrival arrival = socket.receive(from, data);
        if (arrival == UdpSocket::NOTHING)
            break;
        if (arrival == UdpSocket::DATAGRAM)
            datagram(from, data);
        else
            for (Owned<Peer>& peer : peers) // a client's socket learns at once that nobody listens
                if (!peer->is_up || now - peer->heard > 1)
                    drop(*peer, "refused");
    }
    for (Owned<Peer>& peer : peers)
        if (!peer->is_gone)
            check(*peer);
    std::erase_if(vain, [this](const auto& visit) { return now - visit.second > VAIN_VISIT; });
    for (const Owned<Peer>& peer : peers)
        if (is_server && peer->is_gone && !peer->is_admitted && peer->refusal.empty())
            vain[peer->household] = now;
    std::erase_if(peers, [](const Owned<Peer>& peer) { return peer->is_gone; });
}

void UdpTransport::Inside::check(Peer& peer)
{
    if (peer.is_up) {
        if (now - peer.heard > options.silence && now > peer.awaited_until && !peer.is_leaving) {
            events.push_back({Event::DISCONNECTED, peer.id, {}, 0, "silent"});
            close(peer, "silent"); // a program that only hung for long finds this when it wakes up
        } else if (peer.link.queued_bytes() > options.most_queued) {
            drop(peer, "too slow");
        }
        return;
    }
    if (now - peer.created > options.connect_timeout)
        return drop(peer, "timeout");
    if (peer.dtls) {
        peer.dtls->repeat_lost();
        if (!peer.dtls->problem().empty())
            drop(peer, peer.dtls->problem());
    } else if (!is_server && now >= peer.next_hello) {
        say_hello(peer);
    }
}

void UdpTransport::flush() { _inside->flush(); }

void UdpTransport::Inside::flush()
{
    now = passed_seconds();
    for (Owned<Peer>& peer : peers) {
        if (!peer->is_up)
            continue;
        seal(*peer, peer->link.collect(now));
        if (peer->is_leaving && peer->link.is_closed()) {
            peer->is_gone = true;
            peer->is_up = false;
        }
    }
}

void UdpTransport::Inside::seal(Peer& peer, const std::vector<std::string>& datagrams)
{
    for (const std::string& datagram : datagrams)
        if (peer.dtls)
            peer.dtls->send(datagram);
        else
            socket.send(peer.address, static_cast<char>(DATA) + peer.token + datagram);
}

// Peers

UdpTransport::Inside::Peer* UdpTransport::Inside::find(const NetAddress& address)
{
    for (Owned<Peer>& peer : peers)
        if (!peer->is_gone && peer->address == address)
            return peer.get();
    return nullptr;
}

UdpTransport::Inside::Peer* UdpTransport::Inside::find(int id) const
{
    for (const Owned<Peer>& peer : peers)
        if (!peer->is_gone && peer->id == id)
            return peer.get();
    return nullptr;
}

UdpTransport::Inside::Peer& UdpTransport::Inside::add(const NetAddress& address)
{
    int id = 1;
    while (is_server && (id < 1000 || find(id))) {
        std::string bytes = random_bytes(sizeof id);
        std::memcpy(&id, bytes.data(), sizeof id);
        id &= 0x7fffffff;
    }
    peers.push_back(make<Peer>(id, address, now, options.longest_message));
    return *peers.back();
}

// Also for somebody who only hears the refusal.
bool UdpTransport::Inside::has_room(const NetAddress& from, std::string& refusal)
{
    const std::string household = from.household();
    const bool is_spared = options.spares_own_machine && from.is_own_machine();
    int admitted = 0, of_host = 0, half_way = 0, refused = 0;
    std::vector<Peer*> strangers;
    std::map<std::string_view, int> crowds; // of strangers, by household
    for (const Owned<Peer>& peer : peers) {
        const bool is_of_host = peer->household == household;
        half_way += is_of_host && !peer->is_up && !peer->is_gone;
        refused += !peer->is_gone && !peer->refusal.empty();
        if (peer->is_gone || peer->is_leaving || !peer->refusal.empty())
            continue;
        of_host += is_of_host;
        if (peer->is_admitted) {
            ++admitted;
        } else {
            strangers.push_back(peer.get());
            ++crowds[peer->household];
        }
    }
    if (half_way >= MOST_HALF_WAY && !is_spared)
        return false;
    const bool is_greedy = of_host >= options.most_peers_per_host && !is_spared;
    refusal = is_greedy ? "household full" : admitted >= options.most_peers ? "full" : "";
    // Whoever keeps knocking in vain takes no newcomer's place. Half of them are for households where nobody has come
    // and gone lately.
    double& places = refusal.empty() ? room : refusals;
    const double reserved
        = refusal.empty() && !is_spared && vain.contains(household) ? options.newcomers_at_once / 2 : 0;
    if (places < 1 + reserved || (!refusal.empty() && refused >= REFUSALS_AT_ONCE))
        return false;
    if (refusal.empty() && int(strangers.size()) >= options.most_strangers) {
        // However many begin and never log in: the largest crowd loses its oldest to who has fewer there.
        const auto largest = std::ranges::max_element(crowds, {}, [](const auto& crowd) { return crowd.second; });
        if (largest->second <= crowds[household] + 1)
            return false;
        drop(**std::ranges::find(strangers, largest->first, &Peer::household), "displaced");
    }
    places -= 1;
    return true;
}

void UdpTransport::Inside::up(Peer& peer)
{
    peer.is_up = true;
    peer.heard = now;
    if (peer.refusal.empty())
        events.push_back({Event::CONNECTED, peer.id, {}, 0, ""});
    else
        close(peer, peer.refusal);
}

void UdpTransport::Inside::drop(Peer& peer, const std::string& reason)
{
    if (peer.is_gone)
        return;
    if (!peer.is_leaving && (peer.is_up || !is_server))
        events.push_back({Event::DISCONNECTED, peer.id, {}, 0, reason});
    peer.is_gone = true;
    peer.is_up = false;
}

void UdpTransport::Inside::close(Peer& peer, const std::string& reason)
{
    if (peer.is_leaving)
        return;
    if (!peer.is_up) {
        peer.is_gone = true;
        return;
    }
    peer.is_leaving = true;
    peer.link.close(reason, passed_seconds()); // the last tick may be long ago: a link that waits too long says nothing
}

void UdpTransport::Inside::packet(Peer& peer, std::string_view data)
{
    std::vector<ReliableLink::Delivered> delivered;
    bool is_sound = peer.link.receive(now, data, delivered);
    peer.heard = now;
    if (!peer.is_leaving)
        for (ReliableLink::Delivered& message : delivered)
            events.push_back({Event::MESSAGE, peer.id, message.lane, message.order, std::move(message.data)});
    if (!is_sound)
        return drop(peer, "protocol");
    if (!peer.link.has_goodbye())
        return seal(peer, peer.link.collect_answers(now));
    seal(peer, peer.link.collect(now)); // with it the answer to the goodbye
    if (!peer.is_leaving) {
        events.push_back({Event::DISCONNECTED, peer.id, {}, 0, peer.link.goodbye_text()});
        close(peer, ""); // stays a moment, for goodbyes that are repeated
    }
}

// Datagrams

void UdpTransport::Inside::datagram(const NetAddress& from, const std::string& data)
{
    Peer* peer = find(from);
    if (dtls) {
        // Also from a client that restarted on its old port, but no late copy of the one that is connected.
        if (is_server && (!peer || peer->is_up) && DtlsContext::is_hello(data)) {
            if ((!peer || peer->nonce != DtlsContext::nonce_of(data)) && hellos++ < HELLOS_A_POLL)
                greet(from, data, peer);
        } else if (peer) {
            shake_hands(*peer, data);
        }
        return;
    }
    if (data.size() < 2 + NONCE_SIZE)
        return;
    auto kind = static_cast<std::uint8_t>(data[0]);
    std::string_view rest = std::string_view(data).substr(1);
    if (kind == DATA) {
        if (peer && peer->is_up && rest.substr(0, TOKEN_SIZE) == peer->token)
            packet(*peer, rest.substr(TOKEN_SIZE));
    } else if (is_server) {
        if (kind == HELLO && data.size() == HELLO_SIZE && hellos++ < HELLOS_A_POLL)
            answer_hello(from, data, peer);
    } else if (peer && !peer->is_up) {
        answer_server(*peer, data);
    }
}

void UdpTransport::Inside::greet(const NetAddress& from, const std::string& hello, Peer* known)
{
    std::string refusal;
    Owned<DtlsSession> session = dtls->greet(from, hello, [&] { return has_room(from, refusal); });
    if (!session)
        return;
    if (known)
        drop(*known, "restarted");
    Peer& peer = add(from);
    peer.dtls = std::move(session);
    peer.nonce = DtlsContext::nonce_of(hello);
    peer.refusal = refusal;
}

void UdpTransport::Inside::shake_hands(Peer& peer, std::string_view datagram)
{
    DtlsSession& session = *peer.dtls;
    session.receive(datagram, [&](std::string_view message) {
        if (!peer.is_up && !peer.is_gone)
            up(peer);
        if (peer.is_up)
            packet(peer, message);
    });
    if (session.is_up() && !peer.is_up && !peer.is_gone)
        up(peer);
    if (!session.problem().empty())
        drop(peer, session.problem());
}

void UdpTransport::Inside::say_hello(Peer& peer)
{
    peer.next_hello = now + 0.25;
    socket.send(peer.address, handshake_message(HELLO, peer.nonce, peer.cookie, HELLO_SIZE));
}

void UdpTransport::Inside::answer_hello(const NetAddress& from, std::string_view message, Peer* known)
{
    std::string_view nonce = message.substr(2, NONCE_SIZE);
    std::string_view cookie = message.substr(2 + NONCE_SIZE, AddressCookies::SIZE);
    if (!cookies.is_right(cookie, from, nonce)) // no memory for strangers before the cookie came back
        return socket.send(from, handshake_message(COOKIE, nonce, cookies.cookie(from, nonce), COOKIE_SIZE));
    if (known && known->nonce != nonce) {
        drop(*known, "restarted");
        known = nullptr;
    }
    if (!known) {
        std::string refusal;
        if (!has_room(from, refusal))
            return;
        known = &add(from);
        known->refusal = refusal;
        known->nonce = nonce;
        known->token = random_bytes(TOKEN_SIZE);
        up(*known);
    }
    socket.send(from, handshake_message(WELCOME, nonce, known->token, WELCOME_SIZE));
}

void UdpTransport::Inside::answer_server(Peer& peer, std::string_view message)
{
    if (message.substr(2, NONCE_SIZE) != peer.nonce)
        return;
    auto kind = static_cast<std::uint8_t>(message[0]);
    if (kind == COOKIE && message.size() == COOKIE_SIZE) {
        peer.cookie = message.substr(2 + NONCE_SIZE);
        say_hello(peer);
    } else if (kind == WELCOME && message.size() == WELCOME_SIZE) {
        peer.token = message.substr(2 + NONCE_SIZE);
        up(peer);
    }
}

// What the game asks for

bool UdpTransport::is_server() const { return _inside->is_server; }
int UdpTransport::port() const { return _inside->socket.port(); }
void UdpTransport::set_quality(const LineQuality& quality) { _inside->socket.quality = quality; }

void UdpTransport::send(int peer, Lane lane, const std::string& data)
{
    Inside::Peer* to = _inside->find(peer);
    if (to && to->is_up && !to->is_leaving)
        to->link.send(lane, data);
}

void UdpTransport::close(int peer, const std::string& reason)
{
    if (Inside::Peer* whom = _inside->find(peer)) {
        if (whom->is_up && !whom->is_leaving)
            _inside->events.push_back({Event::DISCONNECTED, peer, {}, 0, reason});
        _inside->close(*whom, reason);
    }
}

void UdpTransport::admit(int peer)
{
    if (Inside::Peer* whom = _inside->find(peer))
        whom->is_admitted = true;
}

void UdpTransport::wait_for(int peer, double seconds)
{
    if (Inside::Peer* whom = _inside->find(peer))
        whom->awaited_until = passed_seconds() + seconds;
}

void UdpTransport::shut_down(const std::string& reason)
{
    for (Owned<Inside::Peer>& peer : _inside->peers)
        _inside->close(*peer, reason);
    constexpr double PATIENCE = 1.1; // after a second without answers a link says goodbye all the same
    double start = passed_seconds();
    while (!_inside->peers.empty() && passed_seconds() - start < PATIENCE) {
        _inside->flush();
        _inside->socket.wait(0.005);
        _inside->poll();
    }
    _inside->peers.clear();
    _inside->socket.close();
}

std::string UdpTransport::address(int peer) const
{
    Inside::Peer* whose = _inside->find(peer);
    return whose ? whose->address.ip_text() : "";
}

double UdpTransport::round_trip(int peer) const
{
    Inside::Peer* whose = _inside->find(peer);
    return whose ? whose->link.round_trip() : 0;
}

double UdpTransport::silence(int peer) const
{
    Inside::Peer* whose = _inside->find(peer);
    return whose ? passed_seconds() - whose->heard : 0;
}

double UdpTransport::loss(int peer) const
{
    Inside::Peer* whose = _inside->find(peer);
    return whose ? whose->link.loss() : 0;
}

Transport::Traffic UdpTransport::take_traffic()
{
    UdpSocket& socket = _inside->socket;
    return {
        std::exchange(socket.bytes_out, 0), std::exchange(socket.bytes_in, 0), std::exchange(socket.datagrams_out, 0)};
}
