#pragma once

#include "scene/task.h"

// Web requests that the main loop doesn't wait for.
//
//     Task<HttpAnswer> asking = Http::of(*this).send({.url = "https://..."});
//     HttpAnswer answer = co_await asking;

struct HttpAnswer {
    int status = 0; // 0 when there was no answer: no connection, too late, too long
    std::string body;
    std::string problem; // for the log, when status is 0
    int error = 0;       // its number, 0 when there was an answer

    bool is_ok() const { return status == 200; }
    bool was_asked() const { return status != 0 || error > 4; } // not when address or file make no sense
};

struct HttpRequest {
    std::string url; // https, or http
    bool is_post = false;
    std::string body{};
    std::vector<std::string> headers{}; // "Content-Type: application/json"
    double time_out = 20;               // seconds for the whole request; 0: as long as data keeps coming
    std::size_t longest = 16 << 20;     // bytes of the answer
    std::string to_file{};              // the answer goes there instead, written as it comes
    Function<void(long long bytes)> progress{};
};

class Http : public Node {
public:
    Http();
    ~Http() override; // ends what is under way

    static Http& of(const Node& node); // this program's
    Task<HttpAnswer> send(HttpRequest request);

private:
    void frame(double seconds) override;

    struct Transfer;
    struct Inside;
    Owned<Inside> _inside;
};
