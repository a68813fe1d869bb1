#pragma once

#include "base/value.h"

#include <string>
#include <string_view>

// Settings and content that people write by hand:
//
//     ; a comment
//     [quest.lampen]
//     titel = "Licht ins Dunkel #1"
//     anzahl = 3
//     schritte = [
//         {"titel": "Suchen", "wenn": []},
//     ]
//
// Values are a "text", a number, true, false, a [list] or a {"record": 1}, the last two over as many lines as they
// need. A section is a Record in a Record, in the order of the file, so whoever rewrites one section keeps the others:
//
//     Record settings = read_ini(path).sections;
//     settings.make_record("login").set("user", "Anna#4711");
//     write_ini(path, settings);

struct IniFile {
    enum : int { READ = 0, MISSING = -1 };
    Record sections;
    int problem = READ; // or MISSING, or the line that can't be read: then there are no sections at all

    explicit operator bool() const { return problem == READ; }
};

IniFile parse_ini(std::string_view text);
IniFile read_ini(const std::string& path);
std::string to_ini(const Record& sections);
bool write_ini(const std::string& path, const Record& sections);
// For files that hold secrets: other users of the machine can't read it.
bool write_secret_ini(const std::string& path, const Record& sections);
