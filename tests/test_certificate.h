#pragma once

#include <string>

// A fresh certificate for "spiel.test" and 127.0.0.1, signed by itself, with its key beside it.
struct TestCertificate {
    explicit TestCertificate(const std::string& folder);
    std::string certificate_file, key_file;
};
