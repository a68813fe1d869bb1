#pragma once

#include <string>
#include <vector>

// Where updates and legal texts are fetched, tried in this order. An operator names his own in WENDELMOOR_DOWNLOADS,
// separated by blanks; without it nothing is fetched.
std::vector<std::string> download_servers(); // each ends with "/"
