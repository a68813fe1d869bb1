#include "net/udp_socket.h"

#include "base/calendar.h"

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <cstddef>
#include <cstdlib>
#include <cstring>

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

namespace {

constexpr int BUFFER = 4 << 20;

// The form that the kernel wants, for either family.
struct SystemAddress {
    SystemAddress(const NetAddress& address, bool has_v6)
    {
        if (has_v6) {
            v6.sin6_family = AF_INET6;
            v6.sin6_port = htons(address.port);
            std::memcpy(&v6.sin6_addr, address.ip, 16);
        } else {
            v4.sin_family = AF_INET;
            v4.sin_port = htons(address.port);
            std::memcpy(&v4.sin_addr, address.ip + 12, 4);
        }
        size = has_v6 ? sizeof v6 : sizeof v4;
    }
    const sockaddr* get() const { return reinterpret_cast<const sockaddr*>(this); }

    union {
        sockaddr_in6 v6{};
        sockaddr_in v4;
    };
    socklen_t size;
};

// A datagram with the address of this machine that it comes to or leaves from. Where a machine has several, the kernel
// would answer from the one it likes best, and whoever wrote to another one would wait in vain.
struct Envelope {
    Envelope(const void* address, socklen_t address_size, char* data, std::size_t size) : part{data, size}
    {
        message.msg_name = const_cast<void*>(address);
        message.msg_namelen = address_size;
        message.msg_iov = &part;
        message.msg_iovlen = 1;
        message.msg_control = notes;
        message.msg_controllen = sizeof notes;
    }
    void leave_from(const std::uint8_t (&own_ip)[16])
    {
        cmsghdr* note = CMSG_FIRSTHDR(&message);
        note->cmsg_level = IPPROTO_IPV6;
        note->cmsg_type = IPV6_PKTINFO;
        note->cmsg_len = CMSG_LEN(sizeof(in6_pktinfo));
        std::memcpy(CMSG_DATA(note) + offsetof(in6_pktinfo, ipi6_addr), own_ip, sizeof own_ip);
    }
    void read_own_ip(std::uint8_t (&own_ip)[16])
    {
        std::memset(own_ip, 0, sizeof own_ip);
        for (cmsghdr* note = CMSG_FIRSTHDR(&message); note; note = CMSG_NXTHDR(&message, note))
            if (note->cmsg_level == IPPROTO_IPV6 && note->cmsg_type == IPV6_PKTINFO)
                std::memcpy(own_ip, CMSG_DATA(note) + offsetof(in6_pktinfo, ipi6_addr), sizeof own_ip);
    }

    msghdr message{};
    iovec part;
    alignas(cmsghdr) char notes[CMSG_SPACE(sizeof(in6_pktinfo))] = {};
};

NetAddress from_system(const sockaddr_storage& from)
{
    NetAddress address;
    if (from.ss_family == AF_INET6) {
        const auto& v6 = reinterpret_cast<const sockaddr_in6&>(from);
        std::memcpy(address.ip, &v6.sin6_addr, 16);
        address.port = ntohs(v6.sin6_port);
    } else {
        const auto& v4 = reinterpret_cast<const sockaddr_in&>(from);
        address.ip[10] = address.ip[11] = 0xff;
        std::memcpy(address.ip + 12, &v4.sin_addr, 4);
        address.port = ntohs(v4.sin_port);
    }
    return address;
}

} // namespace

std::optional<NetAddress> NetAddress::parse(const std::string& ip, int port)
{
    NetAddress address;
    address.port = static_cast<std::uint16_t>(port);
    if (inet_pton(AF_INET6, ip.c_str(), address.ip) != 1
        && inet_pton(AF_INET6, ("::ffff:" + ip).c_str(), address.ip) != 1)
        return {};
    return address;
}

bool NetAddress::operator==(const NetAddress& other) const
{
    return port == other.port && std::memcmp(ip, other.ip, sizeof ip) == 0;
}

bool NetAddress::is_v4() const { return IN6_IS_ADDR_V4MAPPED(reinterpret_cast<const in6_addr*>(ip)); }

std::string NetAddress::ip_text() const
{
    char text[INET6_ADDRSTRLEN];
    if (is_v4())
        inet_ntop(AF_INET, ip + 12, text, sizeof text);
    else
        inet_ntop(AF_INET6, ip, text, sizeof text);
    return text;
}

std::string NetAddress::bytes() const
{
    std::string all(reinterpret_cast<const char*>(ip), sizeof ip);
    all += static_cast<char>(port & 0xff);
    all += static_cast<char>(port >> 8);
    return all;
}

bool NetAddress::is_own_machine() const
{
    return is_v4() ? ip[12] == 127 : IN6_IS_ADDR_LOOPBACK(reinterpret_cast<const in6_addr*>(ip));
}

std::string NetAddress::household() const
{
    NetAddress shared = *this;
    if (!is_v4())
        std::memset(shared.ip + 8, 0, 8);
    return shared.ip_text();
}

std::string household_of(const std::string& ip)
{
    std::optional<NetAddress> address = NetAddress::parse(ip, 0);
    return address ? address->household() : ip;
}

LineQuality LineQuality::parse(std::string_view text)
{
    LineQuality quality;
    while (!text.empty()) {
        std::string_view part = text.substr(0, text.find(','));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        std::size_t equals = std::min(part.find('='), part.size());
        std::string_view name = part.substr(0, equals);
        double value = std::atof(std::string(part.substr(std::min(equals + 1, part.size()))).c_str());
        if (name == "loss")
            quality.loss = value;
        else if (name == "delay")
            quality.delay = value;
        else if (name == "jitter")
            quality.jitter = value;
        else if (name == "rate")
            quality.rate = value;
    }
    return quality;
}

UdpSocket::~UdpSocket() { close(); }

void UdpSocket::close()
{
    if (_file >= 0)
        ::close(_file);
    _file = -1;
    _late.clear();
}

bool UdpSocket::open(int port)
{
    // Without SOCK_CLOEXEC a child process would keep the port.
    _file = socket(AF_INET6, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    _has_v6 = _file >= 0;
    if (!_has_v6)
        _file = socket(AF_INET, SOCK_DGRAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
    if (_file < 0)
        return false;
    const int off = 0, on = 1;
    if (_has_v6) {
        setsockopt(_file, IPPROTO_IPV6, IPV6_V6ONLY, &off, sizeof off);
        setsockopt(_file, IPPROTO_IPV6, IPV6_RECVPKTINFO, &on, sizeof on);
    }
    setsockopt(_file, SOL_SOCKET, SO_RCVBUF, &BUFFER, sizeof BUFFER);
    setsockopt(_file, SOL_SOCKET, SO_SNDBUF, &BUFFER, sizeof BUFFER);
    // Never SO_REUSEADDR: two servers would share the port, and neither would notice.
    NetAddress any;
    any.port = static_cast<std::uint16_t>(port);
    SystemAddress address(any, _has_v6);
    if (bind(_file, address.get(), address.size) == 0)
        return true;
    close();
    return false;
}

bool UdpSocket::connect(const NetAddress& address)
{
    if (!_has_v6 && !address.is_v4())
        return false;
    SystemAddress to(address, _has_v6);
    return ::connect(_file, to.get(), to.size) == 0;
}

int UdpSocket::port() const
{
    sockaddr_storage address{};
    socklen_t size = sizeof address;
    getsockname(_file, reinterpret_cast<sockaddr*>(&address), &size);
    return from_system(address).port;
}

void UdpSocket::send(const NetAddress& to, std::string_view data)
{
    bytes_out += data.size();
    ++datagrams_out;
    if (quality.loss > 0 && _chance() < quality.loss)
        return;
    if (quality.delay <= 0 && quality.rate <= 0)
        return _send_now(to, data);
    double now = passed_seconds(), due = now;
    if (quality.rate > 0) {
        _line_busy = std::max(_line_busy, now);
        if (_line_busy - now > quality.queue)
            return;
        due = _line_busy += static_cast<double>(data.size()) / quality.rate;
    }
    _late.push_back({due + quality.delay + _chance() * quality.jitter, to, std::string(data)});
}

void UdpSocket::_send_now(const NetAddress& to, std::string_view data)
{
    SystemAddress address(to, _has_v6);
    Envelope envelope(address.get(), address.size, const_cast<char*>(data.data()), data.size());
    if (_has_v6 && std::any_of(std::begin(to.own_ip), std::end(to.own_ip), [](std::uint8_t byte) { return byte; }))
        envelope.leave_from(to.own_ip);
    else
        envelope.message.msg_controllen = 0;
    sendmsg(_file, &envelope.message, 0);
}

void UdpSocket::release_late()
{
    if (_late.empty())
        return;
    double now = passed_seconds();
    std::stable_sort(_late.begin(), _late.end(), [](const Late& a, const Late& b) { return a.due < b.due; });
    auto rest = std::find_if(_late.begin(), _late.end(), [&](const Late& late) { return late.due > now; });
    for (auto late = _late.begin(); late != rest; ++late)
        _send_now(late->to, late->data);
    _late.erase(_late.begin(), rest);
}

UdpSocket::Arrival UdpSocket::receive(NetAddress& from, std::string& data)
{
    if (_file < 0)
        return NOTHING;
    char buffer[2048];
    sockaddr_storage sender{};
    Envelope envelope(&sender, sizeof sender, buffer, sizeof buffer);
    ssize_t count = recvmsg(_file, &envelope.message, 0);
    while (count < 0 && errno == EINTR)
        count = recvmsg(_file, &envelope.message, 0);
    if (count < 0)
        return errno == ECONNREFUSED ? REFUSED : NOTHING;
    from = from_system(sender);
    envelope.read_own_ip(from.own_ip);
    data.assign(buffer, static_cast<std::size_t>(count));
    bytes_in += data.size();
    ++datagrams_in;
    return DATAGRAM;
}

void UdpSocket::wait(double seconds)
{
    pollfd file{_file, POLLIN, 0};
    ::poll(&file, 1, static_cast<int>(seconds * 1000));
}

double UdpSocket::_chance()
{
    _random = _random * 1664525u + 1013904223u;
    return (_random >> 8) / 16777216.0;
}
