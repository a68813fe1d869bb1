#include "http_double.h"

#include <netinet/in.h>
#include <sys/socket.h>
#include <unistd.h>

std::string HttpDouble::Question::header(const std::string& name) const
{
    std::size_t at = head.find("\r\n" + name + ": ");
    if (at == std::string::npos)
        return "";
    at += name.size() + 4;
    return head.substr(at, head.find("\r\n", at) - at);
}

HttpDouble::HttpDouble(std::function<Reply(const Question&)> answer) : _answer(std::move(answer))
{
    _socket = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
    listen(_socket, 20);
    getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
    _port = ntohs(address.sin_port);
    _thread = std::thread([this] { _run(); });
}

HttpDouble::~HttpDouble()
{
    shutdown(_socket, SHUT_RDWR);
    _thread.join();
    close(_socket);
}

std::string HttpDouble::url(const std::string& path) const
{
    return "http://127.0.0.1:" + std::to_string(_port) + path;
}

void HttpDouble::_run()
{
    for (int line; (line = accept(_socket, nullptr, nullptr)) >= 0; close(line)) {
        std::string data;
        char block[65536];
        std::size_t body = std::string::npos, length = 0;
        while (body == std::string::npos || data.size() < body + length) {
            ssize_t count = recv(line, block, sizeof block, 0);
            if (count <= 0)
                break;
            data.append(block, static_cast<std::size_t>(count));
            if (body == std::string::npos && data.find("\r\n\r\n") != std::string::npos) {
                body = data.find("\r\n\r\n") + 4;
                std::string given = Question{"", data.substr(0, body), ""}.header("Content-Length");
                length = given.empty() ? 0 : std::stoul(given);
            }
        }
        if (body == std::string::npos)
            continue;
        Reply reply = _answer({data.substr(0, data.find("\r\n")), data.substr(0, body), data.substr(body)});
        usleep(static_cast<useconds_t>(reply.delay * 1e6));
        std::string text = "HTTP/1.1 " + std::to_string(reply.status) + " x\r\nContent-Length: "
            + std::to_string(reply.body.size()) + "\r\nConnection: close\r\n\r\n" + reply.body;
        send(line, text.data(), text.size(), MSG_NOSIGNAL);
    }
}
