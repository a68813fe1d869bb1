#pragma once

#include <string>

// A certificate for "spiel.test" and 127.0.0.1, signed by itself, with its key beside it. It ends after so many days.
struct TestCertificate {
    explicit TestCertificate(const std::string& folder, int days = 30);
    std::string certificate_file, key_file;
};
