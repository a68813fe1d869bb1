#include "game/people/npc/quest_store.h"

#include "base/text.h"
#include "files/file.h"
#include "files/file_lock.h"
#include "files/ini.h"
#include "game/core/quest_schedule.h"

#include <algorithm>

void QuestStore::open(const std::string& folder) { _path = folder.empty() ? "" : folder + '/' + FILE_NAME; }

Record QuestStore::_read() const
{
    const IniFile file = read_ini(_path);
    if (file || file.problem == IniFile::MISSING)
        return file.sections;
    // Whoever repairs it by hand finds everything there.
    const std::string aside = format("%s.kaputt-%d", _path, QuestSchedule::now_unix());
    warn("Quest-Fortschritt: %s ist ab Zeile %d nicht lesbar und liegt jetzt unter %s.", _path, file.problem, aside);
    rename_file(_path, aside);
    return {};
}

bool QuestStore::_has_changes() const
{
    return std::any_of(_entries.begin(), _entries.end(), [](const auto& entry) { return entry.second.has_changed; });
}

Record QuestStore::take(const std::string& key)
{
    auto found = _entries.find(key);
    if (found == _entries.end())
        found = _entries.emplace(key, Entry{_path.empty() ? Record() : _read().record(key).deep_copy()}).first;
    found->second.is_here = true;
    return found->second.progress;
}

void QuestStore::changed(const std::string& key)
{
    const auto found = _entries.find(key);
    if (_path.empty() || found == _entries.end())
        return;
    if (!_has_changes())
        _save_left = SAVE_DELAY;
    found->second.has_changed = true;
}

void QuestStore::leave(const std::string& key)
{
    if (const auto found = _entries.find(key); found != _entries.end())
        found->second.is_here = false;
    save();
}

void QuestStore::update(double seconds)
{
    if (_has_changes() && (_save_left -= seconds) <= 0)
        save();
}

bool QuestStore::save()
{
    if (_has_changes()) {
        make_folder(folder_of(_path));
        const FileLock lock(_path + ".lock", 2);
        Record sections = lock.is_held() ? _read() : Record(); // others may have written theirs
        for (const auto& [key, entry] : _entries)
            if (entry.has_changed)
                sections.set(key, entry.progress);
        if (!lock.is_held() || !write_ini(_path, sections)) {
            print("Quest-Fortschritt nicht speicherbar: %s", absolute_path(_path));
            _save_left = SAVE_DELAY;
            return false;
        }
    }
    std::erase_if(_entries, [](const auto& entry) { return !entry.second.is_here; });
    for (auto& [key, entry] : _entries)
        entry.has_changed = false;
    return true;
}
