/*
 * Runs jobs and parallel loops on TBB. A JobState counts in m_waitsFor what it still waits for, is
 * queued or run when that reaches 0, and on ending releases the jobs in its m_after. Whoever waits
 * for a job that nobody has begun runs it on the spot; m_wasBegun keeps the work from being done
 * twice. jobsUnderWay counts from Start to End, for WaitForJobs.
 */
#include "engine/jobs/Jobs.h"
#include "engine/Log.h"
#include <tbb/parallel_for.h>
#include <tbb/task_arena.h>
#include <thread>

namespace
{
// Two groups of threads, or a loop that the main thread waits for might pick up a long job.
struct Threads
{
    // `count` must stay declared before the arenas, which are built from it. A count of 0, which
    // hardware_concurrency may return, becomes 1.
    explicit Threads(int n) : count(std::max(n, 1)), loops(count), jobs(count, 1, tbb::task_arena::priority::low) {}

    int count;
    tbb::task_arena loops, jobs;
};

std::atomic<Threads*> threads;
std::atomic<int> jobsUnderWay = 0;

Threads& Get()
{
    if (!threads)
        SetJobThreads(int(std::thread::hardware_concurrency()));
    return *threads;
}
}

void SetJobThreads(int count)
{
    static auto& all = *new std::vector<std::unique_ptr<Threads>>;   // old ones stay: a job may just be ending there
    all.push_back(std::make_unique<Threads>(count));
    threads = all.back().get();
}

void WaitForJobs()
{
    while (const int left = jobsUnderWay)
        jobsUnderWay.wait(left);
}

void ParallelRanges(int count, int grain, void (*run)(void*, int, int), void* data)
{
    grain = std::max(grain, 1);
    // Small loops run in the caller as one range, and so does a count of 0, as the empty range 0
    // to 0.
    if (Get().count == 1 || count <= grain)
        return run(data, 0, count);
    Get().loops.execute([&]
    {
        tbb::parallel_for(tbb::blocked_range<int>(0, count, size_t(grain)),
                          [&](const tbb::blocked_range<int>& part) { run(data, part.begin(), part.end()); });
    });
}

// JobState

JobState::~JobState()
{
    if (!error || errorWasTaken)
        return;
    try
    {
        std::rethrow_exception(error);
    }
    catch (const std::exception& failure)
    {
        LogError(std::string("A job failed, and nobody asked for its result: ") + failure.what());
    }
    catch (...)
    {
        LogError("A job failed, and nobody asked for its result");
    }
}

void JobState::Start(std::initializer_list<AnyJob> after)
{
    for (const AnyJob& job : after)
    {
        if (!job.m_state)
            throw std::logic_error("A job cannot wait for one that was never started");
        m_before.push_back(job.m_state);
    }
    // Counted only after the check above, so a throw there leaves the count as it was.
    ++jobsUnderWay;
    for (const auto& job : m_before)
    {
        // End sets isDone and takes m_after under this same lock. Without it the job could end
        // between the check and the push, and this one would wait forever.
        const std::lock_guard lock(job->m_lock);
        if (job->isDone)
            continue;
        // With two unfinished jobs the count goes from 1 to 3. The call below takes off the
        // start's own 1, and the two endings bring it to 0.
        ++m_waitsFor;
        job->m_after.push_back(shared_from_this());
    }
    StartIfReady();
}

void JobState::StartIfReady()
{
    if (--m_waitsFor > 0)
        return;
    if (Get().count == 1)
        Run();
    else
        Get().jobs.enqueue([job = shared_from_this()] { job->Run(); });
}

void JobState::Run()
{
    if (m_wasBegun.exchange(true))
        return;
    try
    {
        // A failure before this job skips Work and is passed on. It counts as taken there, so that
        // it is logged at most for the last in the chain.
        for (const auto& job : m_before)
            if (job->error)
            {
                job->errorWasTaken = true;
                std::rethrow_exception(job->error);
            }
        Work();
    }
    catch (...)
    {
        error = std::current_exception();
    }
    End();
}

void JobState::End()
{
    std::vector<std::shared_ptr<JobState>> before, after;
    {
        const std::lock_guard lock(m_lock);
        isDone = true;
        before.swap(m_before);
        after.swap(m_after);
    }
    isDone.notify_all();
    for (const auto& job : after)
        job->StartIfReady();
    // Comes last, so that jobs begun by Work or released above are counted before this one drops
    // out.
    --jobsUnderWay;
    jobsUnderWay.notify_all();
}

std::vector<std::shared_ptr<JobState>> JobState::Before()
{
    // The copy is made under the lock because End may empty the list from another thread.
    const std::lock_guard lock(m_lock);
    return m_before;
}

void JobState::WaitForEnd()
{
    if (isDone)
        return;
    // Does the earlier jobs first, then this one, on the waiting thread. If another thread gets
    // ahead, Run returns at once and the wait below takes over.
    if (!m_wasBegun)
    {
        for (const auto& job : Before())
            job->WaitForEnd();
        Run();
    }
    isDone.wait(false);
}

// AnyJob

bool AnyJob::IsDone() const
{
    return m_state && m_state->isDone;
}

void AnyJob::Wait() const
{
    if (m_state)
        m_state->WaitForEnd();
}

void AnyJob::WaitForResult() const
{
    if (!m_state)
        throw std::logic_error("This job was never started: it has no result");
    m_state->WaitForEnd();
    if (!m_state->error)
        return;
    m_state->errorWasTaken = true;
    std::rethrow_exception(m_state->error);
}
