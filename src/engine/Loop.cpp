/*
 * Runs a frame as an ordered list of steps, each either a plain function or a callback made on a
 * list of live components. RunFrame walks the frame list; RunFixedSteps, an entry of the standard
 * one, walks the fixed list as often as Time asks. JoinLoop and LeaveLoop find a component's lists
 * through ListsOf, which works them out once per class. Components with a Start also enter the
 * starting list, which is emptied before each component step.
 */
#include "engine/Loop.h"
#include "engine/Lifecycle.h"
#include "engine/Scene.h"
#include "engine/Time.h"
#include "engine/web/Web.h"
#include "engine/Tween.h"
#include <algorithm>
#include <chrono>
#include <typeindex>
#include <unordered_map>

namespace
{
// Live components in the order of their creation. Some may come and go while the list runs.
class ComponentList
{
public:
    void Add(Component& component)
    {
        const Entry entry{Lifecycle::Order(component), &component};
        // While the list runs, entries must keep their index, so newcomers wait in m_joined and
        // are first visited in the next run.
        if (m_running)
            m_joined.push_back(entry);
        else
            Insert(entry);
    }

    void Remove(const Component& component)
    {
        std::erase_if(m_joined, [&](const Entry& entry) { return entry.component == &component; });
        const auto found = Place(Lifecycle::Order(component));
        if (found == m_entries.end() || found->component != &component)
            return;
        if (!m_running)
            m_entries.erase(found);
        else
        {
            // The emptied entry keeps its order, so Place can still do its binary search; Run
            // passes over it and erases it at the end.
            found->component = nullptr;
            m_someLeft = true;
        }
    }

    template<class Visit>
    void Run(Visit visit)
    {
        if (m_running)
            return;
        // visit must let no exception out, or m_running would stay set and later runs would do
        // nothing. Lifecycle::Call catches what callbacks throw.
        m_running = true;
        for (size_t i = 0; i < m_entries.size(); ++i)
            if (Component* component = m_entries[i].component)
                visit(*component);
        m_running = false;
        if (m_someLeft)
            std::erase_if(m_entries, [](const Entry& entry) { return !entry.component; });
        m_someLeft = false;
        for (const Entry& entry : std::exchange(m_joined, {}))
            Insert(entry);
    }

    bool IsEmpty() const { return m_entries.empty(); }

private:
    struct Entry
    {
        uint64_t order;
        Component* component;
    };

    std::vector<Entry>::iterator Place(uint64_t order)
    {
        return std::lower_bound(m_entries.begin(), m_entries.end(), order, [](const Entry& e, uint64_t o) { return e.order < o; });
    }

    void Insert(const Entry& entry)
    {
        // A component newer than the rest goes to the end. One that wakes again returns to its
        // place by age: 5 goes between 3 and 9.
        if (m_entries.empty() || m_entries.back().order < entry.order)
            m_entries.push_back(entry);
        else
            m_entries.insert(Place(entry.order), entry);
    }

    std::vector<Entry> m_entries, m_joined;
    bool m_running = false, m_someLeft = false;
};

struct Step
{
    LoopEntry entry;
    ComponentList components;
    float milliseconds = 0;
};

// Which lists the components of one class stand in; worked out when the first one wakes.
struct TypeLists
{
    std::vector<ComponentList*> lists;
};

struct Loop
{
    // The lists in types point into these steps, so each step is allocated alone and keeps its
    // address when the vector moves. Whoever replaces the steps must clear types.
    std::vector<std::unique_ptr<Step>> fixedStep, frame;
    std::unordered_map<const ComponentType*, TypeLists> types;
    ComponentList starting;
};

void StandardLoop(Loop& loop);

Loop& Get()
{
    static Loop& loop = *new Loop;       // never destroyed: static objects may outlive it
    // An empty frame list given to SetLoop ends here too: the standard loop takes over, fixed
    // steps included.
    if (loop.frame.empty())
        StandardLoop(loop);
    return loop;
}

std::vector<std::unique_ptr<Step>> Steps(std::vector<LoopEntry> entries)
{
    std::vector<std::unique_ptr<Step>> steps;
    for (LoopEntry& entry : entries)
    {
        steps.push_back(std::make_unique<Step>());
        steps.back()->entry = entry;
    }
    return steps;
}

void StandardLoop(Loop& loop)
{
    loop.fixedStep = Steps({OtherFixedUpdates(), {"step tasks", RunFixedStepTasks}});
    loop.frame = Steps({
        {"scene loads", ApplySceneLoads},
        {"web answers", RunWebAnswers},
        {"fixed steps", RunFixedSteps},
        OtherUpdates(),
        {"tasks", RunTasks},
        {"tweens", RunTweens},
        OtherLateUpdates(),
        {"end-of-frame tasks", RunEndOfFrameTasks},
        {"destruction", FreeDestroyed},
    });
}

// The entry that names the component's class, else the one for all others.
ComponentList* ListFor(std::vector<std::unique_ptr<Step>>& steps, CallbackKind kind, const Component& component)
{
    // An entry whose takes accepts the component wins wherever it stands; of several without
    // takes, the last counts. Null means that no step makes this callback for the class.
    ComponentList* others = nullptr;
    for (const auto& step : steps)
    {
        if (step->entry.callback != kind)
            continue;
        if (!step->entry.takes)
            others = &step->components;
        else if (step->entry.takes(component))
            return &step->components;
    }
    return others;
}

const std::vector<ComponentList*>& ListsOf(const Component& component)
{
    Loop& loop = Get();
    const ComponentType& type = Lifecycle::Type(component);
    const auto known = loop.types.find(&type);
    if (known != loop.types.end())
        return known->second.lists;
    // The answer is stored for the whole class, so takes must judge by class and not by the state
    // of the one component asked. An empty answer is stored too.
    std::vector<ComponentList*> lists;
    const auto add = [&](uint8_t callback, auto& steps, CallbackKind kind)
    {
        if (type.callbacks & callback)
            if (ComponentList* list = ListFor(steps, kind, component))
                lists.push_back(list);
    };
    add(HasFixedUpdate, loop.fixedStep, CallbackKind::FixedUpdate);
    add(HasUpdate, loop.frame, CallbackKind::Update);
    add(HasLateUpdate, loop.frame, CallbackKind::LateUpdate);
    return loop.types.emplace(&type, TypeLists{lists}).first->second.lists;
}

void RunStarts()
{
    ComponentList& starting = Get().starting;
    // A component woken by a Start is added while the list runs and gets its turn in the next
    // round. Those of destroyed objects are not removed below, so they must have left already, or
    // the list would not become empty.
    while (!starting.IsEmpty())          // a Start may wake others
    {
        std::vector<Component*> started;
        starting.Run([&](Component& component) { started.push_back(&component); Lifecycle::StartIfNew(component); });
        for (Component* component : started)
            if (!BelongsToDestroyedObject(component))
                starting.Remove(*component);
    }
}

void Run(Step& step)
{
    struct Callback
    {
        void (Component::*method)();
        const char* name;
    };
    static constexpr Callback callbacks[] = {
        {},
        {&Component::FixedUpdate, "FixedUpdate"},
        {&Component::Update, "Update"},
        {&Component::LateUpdate, "LateUpdate"},
    };
    if (step.entry.run)
        return step.entry.run();
    // A component woken in an earlier step thus gets its Start before its first update here.
    RunStarts();
    const Callback& callback = callbacks[int(step.entry.callback)];
    step.components.Run([&](Component& component) { Lifecycle::Call(component, callback.method, callback.name); });
}

// What a step costs, also while the game's clocks only move when told
double Clock()
{
    return std::chrono::duration<double>(std::chrono::steady_clock::now().time_since_epoch()).count();
}

void RunAll(std::vector<std::unique_ptr<Step>>& steps)
{
    double before = Clock();
    for (const auto& step : steps)
    {
        Run(*step);
        const double after = Clock();
        // Added up, as the fixed list may run several times in a frame: three runs of 2 ms give 6.
        // The entry that runs RunFixedSteps includes these times in its own.
        step->milliseconds += float((after - before) * 1000);
        before = after;
    }
}
}

void JoinLoop(Component& component)
{
    for (ComponentList* list : ListsOf(component))
        list->Add(component);
    if (Lifecycle::Type(component).callbacks & HasStart)
        Get().starting.Add(component);
}

void LeaveLoop(Component& component)
{
    for (ComponentList* list : ListsOf(component))
        list->Remove(component);
    if (Lifecycle::Type(component).callbacks & HasStart)
        Get().starting.Remove(component);
}

void SetLoop(std::vector<LoopEntry> fixedStep, std::vector<LoopEntry> frame)
{
    // Not to be called from within a step, since RunAll is then walking the vectors replaced here.
    const std::vector<Component*> live = FindComponents<Component>();
    const auto each = [&](void (*act)(Component&))
    {
        for (Component* component : live)
            if (component->isActiveAndEnabled())
                act(*component);
    };
    // Components leave while the old lists still exist. Joining after the change works out the
    // lists of each class anew.
    each(LeaveLoop);
    Loop& loop = Get();
    loop.types.clear();
    loop.fixedStep = Steps(std::move(fixedStep));
    loop.frame = Steps(std::move(frame));
    each(JoinLoop);
}

void RunFixedSteps()
{
    while (Time::BeginFixedStep())
    {
        RunAll(Get().fixedStep);
        Time::EndFixedStep();
    }
}

void RunFrame()
{
    Loop& loop = Get();
    // Reset per frame and not per fixed step, so a frame without fixed steps shows 0 for them.
    for (auto* steps : {&loop.fixedStep, &loop.frame})
        for (const auto& step : *steps)
            step->milliseconds = 0;
    Time::BeginFrame();
    RunAll(loop.frame);
}

std::vector<LoopTime> LoopTimes()
{
    std::vector<LoopTime> times;
    for (const auto* steps : {&Get().frame, &Get().fixedStep})
        for (const auto& step : *steps)
            times.push_back({step->entry.name, step->milliseconds});
    return times;
}
