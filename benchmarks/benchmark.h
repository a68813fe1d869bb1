#pragma once

#include <string>
#include <vector>

// A measurement for ./bench: one file here, one object of this in it.
//
//     static const Benchmark RECORDS("records", [] { report("look-up", 8, "ns"); });
class Benchmark {
public:
    Benchmark(const char* name, void (*run)());
    static int run_all(const std::string& chosen); // whose name begins so; how many ran

private:
    const char* _name;
    void (*_run)();
    Benchmark* _next;
};

void report(const std::string& what, double value, const char* unit, const std::string& more = "");
double milliseconds();           // of the clock
double processor_milliseconds(); // of all threads of this process
double thread_milliseconds();    // of this one alone; others on the machine hardly change it
double median(std::vector<double> values);
