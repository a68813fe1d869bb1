#pragma once

#include "base/value.h"
#include "scene/task.h"

// The web panel: an outside application that sends confirmation mails, keeps the players' addresses and administers
// accounts. Every message to it is signed.
class WebLink : public Node {
public:
    WebLink() : Node("WebLink") {}
    void setup(const std::string& data_folder);

    bool is_enabled = false;
    bool is_admin_enabled = false;
    std::string pepper; // of hashed addresses; known also while the link is off

    struct Answer {
        bool is_ok = false;         // the panel did it
        bool is_unreachable = true; // no usable answer
        int status = 0;
        Record data{};

        std::string code() const; // "ok", "netz", or the panel's word for what is wrong
    };
    Task<Answer> call_api(std::string action, Record payload = {});

private:
    std::string _url, _key;
};
