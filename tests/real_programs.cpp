#include "real_programs.h"

#include "files/content.h"
#include "files/file.h"
#include "net/udp_socket.h"

#include <cstdlib>

#include <gtest/gtest.h>

RealProgram::RealProgram(std::vector<std::string> game_switches)
{
    static int count = 0;
    _folder = testing::TempDir() + "wendelmoor-" + std::to_string(own_process_id()) + "-" + std::to_string(++count);
    make_folder(_folder);
    Process::Start start;
    start.words = {folder_of(program_path()) + "/wendelmoor", "--headless", "--"};
    start.words.insert(start.words.end(), game_switches.begin(), game_switches.end());
    start.environment = {"WENDELMOOR_HOME=" + _folder};
    start.output = _folder + "/output";
    EXPECT_TRUE(process.start(start));
}

RealProgram::~RealProgram()
{
    process.ask_to_end();
    if (!process.wait(5))
        process.kill();
    if (testing::Test::HasFailure())
        std::printf("--- %s\n%s", _folder.c_str(), output().c_str());
    delete_folder(_folder);
}

std::string RealProgram::output() const { return read_file(_folder + "/output"); }

bool RealProgram::wait_for(const std::string& text, double seconds)
{
    for (double start = monotonic_seconds(); monotonic_seconds() - start < seconds;) {
        if (output().find(text) != std::string::npos)
            return true;
        if (!process.is_running())
            break;
        process.wait(0.02);
    }
    return output().find(text) != std::string::npos;
}

int RealProgram::wait_for_end(double seconds)
{
    process.wait(seconds);
    return process.exit_code();
}

int free_port()
{
    UdpSocket socket;
    socket.open(0);
    return socket.port();
}
