#include "files/file.h"
#include "http_double.h"
#include "scene/tree.h"
#include "system/client_loop.h"
#include "system/command_line.h"
#include "system/crypto.h"
#include "system/http.h"
#include "system/process.h"
#include "system/workers.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

void run(Tree& tree, const std::function<bool()>& until)
{
    for (int i = 0; i < 2000 && !until(); ++i) {
        tree.advance(Tree::STEP);
        usleep(1000);
    }
}

class Asker : public Node {
public:
    Task<> reckon(std::string text)
    {
        Task<std::string> reckoning = Workers::of(*this).run([text] { return sha256(text); });
        answer = co_await reckoning;
    }
    Task<> ask(std::string url, double time_out)
    {
        Task<HttpAnswer> asking = Http::of(*this).send({url, true, "Frage", {"X-Test: ja"}, time_out});
        HttpAnswer got = co_await asking;
        answer = std::to_string(got.status) + got.body;
    }
    std::string answer;
};

} // namespace

// --shot=FILE is the loop's affair, --shot=FOLDER the scene's; --shots=8 counts.
TEST(ClientLoop, KnowsFoldersFromFilesAndNumbers)
{
    const struct {
        const char *word, *folder;
    } CASES[] = {{"--shot=a/b.png", ""}, {"--shot=B.PNG", ""}, {"--shot=/tmp/cat", "/tmp/cat"}, {"--shots=8", ""},
        {"--shots=/tmp/8", "/tmp/8"}, {"--wait=8", ""}};
    for (const auto& [word, folder] : CASES) {
        CommandLine line;
        line.game = {word, "--wiat=3"};
        EXPECT_EQ(ClientLoop::picture_folder(line), folder) << word;
        line.text("wait");
        EXPECT_EQ(line.unread().back(), "--wiat=3");
    }
}

// The values are those of the standards and of the command "openssl dgst -hmac".
TEST(Crypto, KnownAnswers)
{
    EXPECT_EQ(sha256("abc"), "ba7816bf8f01cfea414140de5dae2223b00361a396177a9cb410ff61f20015ad");
    EXPECT_EQ(hmac_sha256("Jefe", "what do ya want for nothing?"),
        "5bdcc146bf60754e6a042426089575c75a003f089d2739839dec58b964ec3843");
    EXPECT_EQ(hmac_sha256(std::string(131, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First"),
        "60e431591ee0b67f0d8a26aacbf5b77f8e0bc6213728c5140546040f0ee37f54");
    EXPECT_EQ(
        slow_hash("Jefe", "what do ya want for nothing?", 1), hmac_sha256("Jefe", "what do ya want for nothing?"));
    EXPECT_NE(random_hex(16), random_hex(16));
    EXPECT_FALSE(same_secret("", ""));
    EXPECT_FALSE(is_hex("AB", 2));
}

TEST(Workers, AnswerOnTheMainLoopAndForgetWhoIsGone)
{
    Tree tree;
    Asker& asker = tree.root().add<Asker>();
    Asker& gone = tree.root().add<Asker>();
    asker.reckon("abc");
    gone.reckon("abc");
    gone.remove();
    run(tree, [&] { return !asker.answer.empty(); });
    EXPECT_EQ(asker.answer, sha256("abc"));

    std::string order;
    Workers& queue = tree.root().add<Workers>("Schlange", 1);
    for (char c : {'a', 'b', 'c'})
        queue.add([&order, c] { order += c; }, [] {});
    queue.finish();
    EXPECT_EQ(order, "abc");
}

TEST(Http, AnswersTimeOutsAndRefusals)
{
    std::string asked;
    HttpDouble web([&](const HttpDouble::Question& question) {
        asked = question.first_line + question.header("X-Test") + question.body;
        return HttpDouble::Reply{question.first_line.find("fehlt") == std::string::npos ? 200 : 404, "Antwort",
            question.first_line.find("langsam") == std::string::npos ? 0.0 : 0.4};
    });
    const struct {
        std::string url;
        const char* answer;
    } CASES[] = {
        {web.url("/da"), "200Antwort"},
        {web.url("/fehlt"), "404Antwort"},
        {web.url("/langsam"), "0"},
        {"http://127.0.0.1:1/", "0"},
        {"file:///etc/passwd", "0"},
    };
    for (const auto& c : CASES) {
        Tree tree;
        Asker& asker = tree.root().add<Asker>();
        asker.ask(c.url, 0.2);
        run(tree, [&] { return !asker.answer.empty(); });
        EXPECT_EQ(asker.answer, c.answer) << c.url;
    }
    EXPECT_EQ(asked, "POST /langsam HTTP/1.1jaFrage");
}

TEST(Process, RunsEndsAndTells)
{
    std::string output = testing::TempDir() + "process-test-" + std::to_string(getpid());
    Process shell;
    ASSERT_TRUE(shell.start({{"/bin/sh", "-c", "echo \"$GRUSS\"; exit 3"}, {"GRUSS=Hallo"}, output}));
    EXPECT_TRUE(shell.wait(5));
    EXPECT_EQ(shell.exit_code(), 3);
    EXPECT_EQ(read_file(output), "Hallo\n");
    delete_file(output);

    ASSERT_TRUE(shell.start({{"sleep", "60"}}));
    int id = shell.id();
    EXPECT_TRUE(process_is_alive(id));
    shell.ask_to_end();
    EXPECT_TRUE(shell.wait(5));
    EXPECT_FALSE(process_is_alive(id));
    EXPECT_FALSE(shell.start({{"/gibt/es/nicht"}}));
}

TEST(Process, IsOverBeforeItsParentLooks)
{
    const int child = fork();
    if (child == 0)
        _exit(0);
    for (int i = 0; i < 2000 && process_is_alive(child); ++i)
        usleep(1000);
    EXPECT_FALSE(process_is_alive(child));
    waitpid(child, nullptr, 0);
    EXPECT_TRUE(process_is_alive(own_process_id()));
}
