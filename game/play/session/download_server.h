#pragma once

#include <string>
#include <vector>

class CommandLine;

// Where games find updates and servers legal texts, tried in this order; a build that names none asks nobody.
std::vector<std::string> download_servers(const CommandLine& line); // each ends with "/"
