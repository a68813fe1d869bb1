#pragma once

#include "scene/task.h"

// Work beside the main loop; what it answers arrives there.
//
//     Task<std::string> reading = Workers::of(*this).run([path] { return read_file(path); });
//     std::string text = co_await reading;
//
// Work touches no node and no Record that somebody else holds: give it copies, by value.
class Workers : public Node {
public:
    // One thread keeps the order in which work was given.
    explicit Workers(std::string name, int threads);
    ~Workers() override; // whatever was given is done before

    static Workers& of(const Node& node); // this program's common ones, for reckoning and reading

    template<class Work, class Result = decltype(std::declval<Work&>()())>
    Task<Result> run(Work work)
    {
        Answer<Result> answer;
        if constexpr (std::is_void_v<Result>)
            add(std::move(work), [answer] { answer.give(); });
        else {
            Owned<Result> result = make<Result>();
            Result* place = result.get();
            add([place, work = std::move(work)]() mutable { *place = work(); },
                [answer, result = std::move(result)] { answer.give(std::move(*result)); });
        }
        return answer.task();
    }
    void add(Function<void()> work, Function<void()> then);

    // Waits until all that was given so far is done and answered: for the end of a program, which must not lose it.
    void finish();

private:
    void frame(double seconds) override;

    struct Inside;
    Owned<Inside> _inside;
};
