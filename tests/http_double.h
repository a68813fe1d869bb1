#pragma once

#include <functional>
#include <string>
#include <thread>

// A web server on loopback that answers as a test wants. Runs on a thread of its own.
class HttpDouble {
public:
    struct Question {
        std::string first_line; // "POST /api HTTP/1.1"
        std::string head;       // all header lines
        std::string body;

        std::string header(const std::string& name) const; // of names as the client writes them
    };
    struct Reply {
        int status = 200;
        std::string body;
        double delay = 0;
    };

    explicit HttpDouble(std::function<Reply(const Question&)> answer);
    ~HttpDouble();
    std::string url(const std::string& path = "/") const;

private:
    void _run();
    std::function<Reply(const Question&)> _answer;
    int _socket = -1, _port = 0;
    std::thread _thread;
};
