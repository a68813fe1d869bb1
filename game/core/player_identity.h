#pragma once

#include <string>
#include <string_view>

class Node;
class Record;

// Two values by which servers know an installation again: a random key, and a hash of the machine's own id.
class PlayerIdentity {
public:
    static std::string key(const Node& node); // made and stored when there is none; 32 hexadecimal digits
    static std::string device_hash();         // empty when the system has no id

    // Servers keep only these short forms; empty for what isn't a key or a hash.
    static std::string fingerprint(std::string_view key);
    static std::string device_fingerprint(std::string_view device_hash);
    // Names the quest progress of people without a character, from "key" and "device" of a login.
    static std::string progress_key(const Record& info);

private:
    std::string _key;
};
