#pragma once
// Another scheduler: background jobs, tasks that begin with the next frame, and who wants to hear of each. It makes itself on
// first use. It differs from the one of TimeController.h: here a due callback is removed, then called; a hand-over on the
// main thread runs at once; and tasks start with the next frame.
#include "core/Singletons.h"
#include "core/spare/TimeController.h"
#include <functional>
#include <map>

namespace Utils
{
struct ActionHolder
{
    double timeToExecute;                      // on its own clock, seconds
    bool realtime;                             // else scaled game time
    std::function<void()> action;
};

class TimeController : public ComponentSingleton<TimeController>, public IKeepAliveComponentSingleton
{
public:
    using Holder = std::shared_ptr<ActionHolder>;
    using TaskStart = std::shared_ptr<std::function<Task(TaskOwner&)>>;

    Signal<> onUpdate, onFixedUpdate, onLateUpdate;
    Signal<> onPerSecondUpdate;                // at most once in a second of unscaled time
    Signal<> onApplicationQuit;
    Signal<bool> onApplicationPause, onApplicationFocus;

    Holder AddCallback(float delay, std::function<void()> action, bool realtime = false);   // null for no action
    void RemoveCallback(const Holder& holder);
    void CallWithTimeout(const std::function<void(std::function<void()> completed)>& operation, float timeout,
                         std::function<void()> onDoneCallback, std::function<void()> timeoutCallback);

    // From any thread: at once on the main thread, else in the next frame.
    void CallFromMainThread(std::function<void()> action);

    // Runs the job on a worker thread and its answer's callback on the main thread. A job that throws is logged, without callback.
    template<class T>
    void RunInThreadPool(std::function<T()> job, std::function<void(T)> callback)
    {
        if (job)
            RunOnWorker([this, job = std::move(job), callback = std::move(callback)]
            {
                T result = job();
                CallFromMainThread([callback, result = std::move(result)] { if (callback) callback(result); });
            });
    }

    TaskStart RunCoroutine(std::function<Task(TaskOwner&)> start);   // starts with the next frame, on this object
    void RemoveCoroutine(const TaskStart& task);                     // stops with the next frame

    float interpolationPhase();                // how far this frame stands between two fixed steps, 1 inside a step

private:
    void Awake() override;
    void FixedUpdate() override;
    void Update() override;
    void LateUpdate() override;
    void OnApplicationPause(bool paused) override { onApplicationPause.Raise(paused); }
    void OnApplicationFocus(bool focused) override;
    void OnApplicationQuit() override;
    void RunDueCallbacks();
    void StartAndStopTasks();
    static void RunOnWorker(std::function<void()> job);

    std::vector<Holder> m_callbacks;
    std::vector<TaskStart> m_toStart, m_toStop;
    std::map<TaskStart, Task> m_tasks;
    double m_perSecondUpdateTime = 0;
    double m_lastFixedStep = 0;
};

// Stops game time while anybody holds a pause. A pause of a newer generation starts the holder's count anew.
class PauseManager
{
public:
    bool isPaused() const { return !m_pauseCaller.empty(); }
    int GetGeneration() { return m_lastGeneration++; }
    void Pause(const void* holder, int callGeneration);
    void Unpause(const void* holder, int callGeneration);
    void Reset();

private:
    struct PauseDescriptor
    {
        int generation;
        int refCounter;
    };
    std::map<const void*, PauseDescriptor> m_pauseCaller;
    int m_lastGeneration = 0;
    float m_lastScale = 1;
};
}
