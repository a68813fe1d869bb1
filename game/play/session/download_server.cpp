#include "game/play/session/download_server.h"

#include "base/letters.h"

#include <cstdlib>

std::vector<std::string> download_servers()
{
    const char* named = std::getenv("WENDELMOOR_DOWNLOADS");
    std::vector<std::string> bases = split_list(named ? named : "", ' ');
    for (std::string& base : bases)
        if (!base.ends_with('/'))
            base += '/';
    return bases;
}
