#pragma once

#include <string>
#include <string_view>

// Hashes are texts of lower-case hexadecimal digits where they are stored or shown.

std::string sha256(std::string_view data);                            // 64 digits
std::string sha256_of_file(const std::string& path);                  // empty when it can't be read
std::string hmac_sha256(std::string_view key, std::string_view data); // 64 digits

// The HMAC of the salt, then `rounds` - 1 times the HMAC of the one before: slow on purpose, so run it on a worker.
std::string slow_hash(std::string_view password, std::string_view salt, int rounds); // 64 digits

std::string random_bytes(int count);                      // nobody can guess them: else the program ends
std::string random_hex(int bytes);                        // from the system's source for secrets; two digits a byte
bool is_hex(std::string_view text, int digits);           // lower case only
bool same_secret(std::string_view a, std::string_view b); // takes the same time wherever they differ
