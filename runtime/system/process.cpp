#include "system/process.h"

#include "base/calendar.h"
#include "base/text.h"
#include "files/file.h"

#include <cerrno>
#include <csignal>
#include <fcntl.h>
#include <spawn.h>
#include <string_view>
#include <sys/wait.h>
#include <unistd.h>

extern char** environ;

bool Process::start(const Start& how)
{
    if (how.words.empty())
        return false;
    std::vector<char*> words, environment;
    for (const std::string& word : how.words)
        words.push_back(const_cast<char*>(word.c_str()));
    words.push_back(nullptr);
    for (const std::string& entry : how.environment)
        environment.push_back(const_cast<char*>(entry.c_str()));
    for (char** entry = environ; *entry; ++entry) {
        std::string_view old = *entry, name = old.substr(0, old.find('=') + 1);
        bool is_replaced = false;
        for (const std::string& own : how.environment)
            is_replaced |= std::string_view(own).starts_with(name);
        if (!is_replaced)
            environment.push_back(*entry);
    }
    environment.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    if (!how.output.empty()) {
        posix_spawn_file_actions_addopen(&files, 1, how.output.c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0644);
        posix_spawn_file_actions_adddup2(&files, 1, 2);
    }
    pid_t id = 0;
    int problem = posix_spawnp(&id, words[0], &files, nullptr, words.data(), environment.data());
    posix_spawn_file_actions_destroy(&files);
    _id = problem == 0 ? id : 0;
    _exit_code = -1;
    return problem == 0;
}

bool Process::is_running()
{
    int status = 0;
    if (_id == 0 || waitpid(_id, &status, WNOHANG) == 0)
        return _id != 0;
    _exit_code = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    _id = 0;
    return false;
}

int Process::exit_code() { return is_running() ? -1 : _exit_code; }

void Process::ask_to_end()
{
    if (is_running())
        ::kill(_id, SIGTERM);
}

void Process::kill()
{
    if (is_running())
        ::kill(_id, SIGKILL);
}

bool Process::wait(double seconds)
{
    for (double end = passed_seconds() + seconds; is_running(); usleep(5000))
        if (passed_seconds() > end)
            return false;
    return true;
}

bool process_is_alive(int id)
{
    if (id <= 0 || (::kill(id, 0) != 0 && errno != EPERM))
        return false;
    // One that has ended keeps its id until its parent asks for the exit code.
    std::string state = read_file(format("/proc/%d/stat", id));
    std::size_t name_end = state.rfind(") ");
    return name_end == std::string::npos || state[name_end + 2] != 'Z';
}

void end_process(int id)
{
    if (id > 0)
        ::kill(id, SIGTERM);
}

int own_process_id() { return getpid(); }

void open_web_page(const std::string& address)
{
    if (!std::string_view(address).starts_with("https://") && !std::string_view(address).starts_with("http://"))
        return;
    Process().start({{"xdg-open", address}, {}, "/dev/null"});
}
