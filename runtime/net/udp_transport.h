#pragma once

#include "base/owned.h"
#include "net/transport.h"

#include <string>
#include <vector>

struct LineQuality;

struct UdpOptions {
    int most_peers = 28; // who are admitted: 20 players, and some who are told that the server is full
    int most_peers_per_host = 28;
    int most_strangers = 64;         // who have not logged in, beside them
    bool spares_own_machine = false; // whoever sits at the server's own keyboard may have all places
    std::size_t longest_message = 2 << 20;
    std::size_t most_queued = 8 << 20; // who takes nothing is dropped
    double connect_timeout = 10;
    double silence = 30;              // then a program that ended without a word is missed
    double certificate_interval = 60; // between two looks whether it was renewed
    double newcomers_a_second = 20;
    double newcomers_at_once = 40;
};

// How a client makes sure that it talks to the right server.
struct ServerCheck {
    std::string name; // that the certificate must carry
    bool is_on = true;
    std::string authorities_file; // empty: those that the system trusts
};

// One UDP socket for IPv6 and IPv4, plain or with DTLS 1.2, without threads.
class UdpTransport : public Transport {
public:
    enum Problem { NONE, PORT, CERTIFICATE, KEY, PAIR, TRUST, ADDRESS };

    explicit UdpTransport(const UdpOptions& options = {});
    ~UdpTransport() override; // tells nobody, see shut_down()

    Problem use_certificate(const std::string& certificate_file, const std::string& key_file); // before listen()
    Problem listen(int port);                                                                  // 0: any free one
    Problem connect(const std::string& ip, int port);
    Problem connect(const std::string& ip, int port, const ServerCheck& check); // with DTLS

    bool is_server() const override;
    bool next(Event& event) override;
    void send(int peer, Lane lane, const std::string& data) override;
    void flush() override;
    void close(int peer, const std::string& reason) override;
    void admit(int peer) override;
    void wait_for(int peer, double seconds) override;
    void shut_down(const std::string& reason) override;
    std::string address(int peer) const override;
    Traffic take_traffic() override;

    int port() const;
    double round_trip(int peer) const override;
    double silence(int peer) const override;
    double loss(int peer) const override;
    void set_quality(const LineQuality& quality);

private:
    struct Inside;
    Owned<Inside> _inside;
};
