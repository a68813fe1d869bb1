#include "net/name_lookup.h"

#include "net/udp_socket.h"

#include <atomic>
#include <cstring>
#include <memory>
#include <thread>

#include <netdb.h>
#include <netinet/in.h>

namespace {

struct Lookup {
    std::vector<std::string> addresses;
    std::atomic<bool> is_done = false;
};

void ask(const std::string& host, std::vector<std::string>& addresses)
{
    addrinfo wanted{}, *found = nullptr;
    wanted.ai_socktype = SOCK_DGRAM;
    wanted.ai_family = AF_UNSPEC;
    if (getaddrinfo(host.c_str(), nullptr, &wanted, &found) != 0)
        return;
    for (const addrinfo* entry = found; entry; entry = entry->ai_next) {
        NetAddress address;
        if (entry->ai_family == AF_INET6) {
            std::memcpy(address.ip, &reinterpret_cast<const sockaddr_in6*>(entry->ai_addr)->sin6_addr, 16);
        } else {
            address.ip[10] = address.ip[11] = 0xff;
            std::memcpy(address.ip + 12, &reinterpret_cast<const sockaddr_in*>(entry->ai_addr)->sin_addr, 4);
        }
        addresses.push_back(address.ip_text());
    }
    freeaddrinfo(found);
}

} // namespace

Task<std::vector<std::string>> find_addresses(const Node&, std::string host)
{
    if (NetAddress::parse(host, 0)) {
        std::vector<std::string> itself = {host};
        co_return itself;
    }
    auto lookup = std::make_shared<Lookup>();
    std::thread([lookup, host] {
        ask(host, lookup->addresses);
        lookup->is_done = true;
    }).detach();
    while (!lookup->is_done)
        co_await after_frames(1);
    co_return lookup->addresses;
}
