#include "benchmark.h"

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

static Benchmark* first = nullptr;

// What the game says meanwhile isn't a measurement.
static FILE* figures()
{
    static FILE* const ours = [] {
        FILE* opened = fdopen(dup(STDOUT_FILENO), "w");
        return std::freopen("/dev/null", "w", stdout) ? opened : opened;
    }();
    return ours;
}

// In a process of its own, where nothing is held or read already that another measurement has needed.
static bool run_alone(void (*run)())
{
    const pid_t process = fork();
    if (process == 0) {
        run();
        std::exit(0);
    }
    int status = 0;
    return process > 0 && waitpid(process, &status, 0) == process && status == 0;
}

Benchmark::Benchmark(const char* name, void (*run)()) : _name(name), _run(run), _next(first) { first = this; }

int Benchmark::run_all(const std::string& chosen)
{
    int count = 0;
    for (const Benchmark* benchmark = first; benchmark; benchmark = benchmark->_next)
        if (std::string(benchmark->_name).starts_with(chosen)) {
            std::fprintf(figures(), "%s\n", benchmark->_name);
            std::fflush(figures());
            if (!run_alone(benchmark->_run)) {
                std::fprintf(stderr, "  has crashed\n");
                std::exit(1);
            }
            ++count;
        }
    return count;
}

void report(const std::string& what, double value, const char* unit, const std::string& more)
{
    std::fprintf(figures(), "  %-44s %9.2f %-3s %s\n", what.c_str(), value, unit, more.c_str());
    std::fflush(figures());
}

double milliseconds()
{
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

double processor_milliseconds()
{
    rusage usage;
    getrusage(RUSAGE_SELF, &usage);
    auto ms
        = [](const timeval& t) { return static_cast<double>(t.tv_sec) * 1e3 + static_cast<double>(t.tv_usec) * 1e-3; };
    return ms(usage.ru_utime) + ms(usage.ru_stime);
}

double thread_milliseconds()
{
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return static_cast<double>(now.tv_sec) * 1e3 + static_cast<double>(now.tv_nsec) * 1e-6;
}

double median(std::vector<double> values)
{
    std::sort(values.begin(), values.end());
    return values[values.size() / 2];
}

int main(int count, char** words)
{
    int ran = 0;
    if (count < 2)
        ran = Benchmark::run_all("");
    for (int i = 1; i < count; ++i)
        ran += Benchmark::run_all(words[i]);
    return ran ? 0 : 1;
}
