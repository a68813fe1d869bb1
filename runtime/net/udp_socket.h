#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// An address on the internet. IPv4 is kept as ::ffff:a.b.c.d, so that one socket serves both families.
struct NetAddress {
    std::uint8_t ip[16] = {};
    std::uint16_t port = 0;
    std::uint8_t own_ip[16] = {}; // which of this machine's addresses was written to: answers leave from there

    static std::optional<NetAddress> parse(const std::string& ip, int port); // no names, see find_addresses()
    bool is_v4() const;
    std::string ip_text() const;
    std::string bytes() const; // all of it, as a key
    bool is_own_machine() const;
    // What one customer of a provider has: a whole IPv4 address, but half of an IPv6 one, with any number behind it.
    std::string household() const;
    bool operator==(const NetAddress& other) const; // to whomever they write
};

// A bad line for tests, on the sending side.
struct LineQuality {
    double loss = 0;    // share of datagrams
    double delay = 0;   // seconds
    double jitter = 0;  // up to so many seconds more
    double rate = 0;    // bytes a second, 0 for no limit
    double queue = 0.1; // seconds of waiting before a full line drops

    static LineQuality parse(std::string_view text); // "loss=0.05,delay=0.1,jitter=0.02,rate=250000"
};

class UdpSocket {
public:
    UdpSocket() = default;
    ~UdpSocket();
    UdpSocket(const UdpSocket&) = delete;
    UdpSocket& operator=(const UdpSocket&) = delete;

    bool open(int port); // 0: any free one
    // From now on only this address is heard, and a missing listener or route is noticed at once.
    bool connect(const NetAddress& address);
    void close();
    int port() const;

    void send(const NetAddress& to, std::string_view data);
    enum Arrival { NOTHING, DATAGRAM, REFUSED };
    Arrival receive(NetAddress& from, std::string& data);
    void wait(double seconds); // until something arrives, at most so long
    void release_late();       // what the quality held back and is due

    LineQuality quality;
    std::uint64_t bytes_out = 0, bytes_in = 0, datagrams_out = 0, datagrams_in = 0;

private:
    struct Late {
        double due;
        NetAddress to;
        std::string data;
    };
    void _send_now(const NetAddress& to, std::string_view data);
    double _chance();

    int _file = -1;
    bool _has_v6 = true;
    std::vector<Late> _late;
    double _line_busy = 0;
    std::uint32_t _random = 1;
};

std::string household_of(const std::string& ip); // the text itself when it is no address
