#include "system/workers.h"

#include "scene/tree.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

struct Workers::Inside {
    struct Job {
        Function<void()> work, then;
    };

    std::mutex mutex;
    std::condition_variable something_to_do, all_done;
    std::deque<Job> waiting;
    std::vector<Job> done; // to be answered on the main loop
    int busy = 0;
    bool is_ending = false;
    std::vector<std::thread> threads;

    void run()
    {
        std::unique_lock lock(mutex);
        for (;;) {
            something_to_do.wait(lock, [this] { return is_ending || !waiting.empty(); });
            if (waiting.empty())
                return;
            Job job = std::move(waiting.front());
            waiting.pop_front();
            ++busy;
            lock.unlock();
            job.work();
            job.work = nullptr; // what it held goes with its thread
            lock.lock();
            --busy;
            done.push_back(std::move(job));
            if (busy == 0 && waiting.empty())
                all_done.notify_all();
        }
    }

    void answer()
    {
        std::vector<Job> answered;
        {
            std::lock_guard lock(mutex);
            answered.swap(done);
        }
        for (Job& job : answered)
            if (job.then)
                job.then();
    }
};

Workers::Workers(std::string name, int threads) : Node(std::move(name)), _inside(make<Inside>())
{
    for (int i = 0; i < threads; ++i)
        _inside->threads.emplace_back([inside = _inside.get()] { inside->run(); });
}

Workers::~Workers()
{
    {
        std::lock_guard lock(_inside->mutex);
        _inside->is_ending = true;
    }
    _inside->something_to_do.notify_all();
    for (std::thread& thread : _inside->threads)
        thread.join();
}

Workers& Workers::of(const Node& node)
{
    struct Common {
        Handle<Workers> workers;
    };
    Common& common = node.tree().keep<Common>();
    if (!common.workers) {
        // Several servers share a machine: none takes all of it.
        int threads = std::clamp(static_cast<int>(std::thread::hardware_concurrency()) - 1, 1, 4);
        common.workers = &node.tree().root().add<Workers>("Workers", threads);
    }
    return *common.workers;
}

void Workers::add(Function<void()> work, Function<void()> then)
{
    {
        std::lock_guard lock(_inside->mutex);
        _inside->waiting.push_back({std::move(work), std::move(then)});
    }
    _inside->something_to_do.notify_one();
}

void Workers::finish()
{
    {
        std::unique_lock lock(_inside->mutex);
        _inside->all_done.wait(lock, [this] { return _inside->busy == 0 && _inside->waiting.empty(); });
    }
    _inside->answer();
}

void Workers::frame(double) { _inside->answer(); }
