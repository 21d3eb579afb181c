#pragma once
// Who is interested subscribes, whoever has news raises. Main thread only.
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <new>
#include <type_traits>
#include <utility>
#include <vector>

bool BelongsToDestroyedObject(const void* address);   // Object.cpp; quick when nothing was destroyed in this frame

// A callback that fits in three words and copies like a number. Two handlers are equal when they are
// the same piece of code for the same object.
template<class... Args>
class Handler
{
public:
    Handler() = default;

    template<class F>
        requires(!std::is_same_v<F, Handler>)
    Handler(F f)
    {
        static_assert(sizeof(F) <= sizeof m_data && std::is_trivially_copyable_v<F>,
                      "Capture `this` and at most one more word; keep the rest in the object");
        new (m_data) F(f);
        m_call = [](void* data, Args... args) { (*static_cast<F*>(data))(args...); };
    }

    void operator()(Args... args) { m_call(m_data, args...); }
    explicit operator bool() const { return m_call != nullptr; }
    bool operator==(const Handler& other) const
    {
        return m_call == other.m_call && std::memcmp(m_data, other.m_data, sizeof m_data) == 0;
    }

    // The first thing captured, nearly always `this`.
    const void* Target() const
    {
        const void* target;
        std::memcpy(&target, m_data, sizeof target);
        return target;
    }

private:
    alignas(void*) std::byte m_data[2 * sizeof(void*)] = {};
    void (*m_call)(void*, Args...) = nullptr;
};

// Makes equal handlers wherever it is written: Bind<&Garage::OnLevelUp>(this).
template<auto Method, class T>
auto Bind(T* object)
{
    return [object](auto&&... args) { (object->*Method)(args...); };
}

class SignalBase
{
protected:
    friend class Subscription;
    struct Link   // outlives the signal if a subscription does
    {
        SignalBase* signal;
        uint32_t holders = 1;
    };

    SignalBase() = default;
    SignalBase(const SignalBase&) {}                               // a copy starts without subscribers
    SignalBase& operator=(const SignalBase&) { return *this; }
    ~SignalBase();

    Link* Hold();
    static void Release(Link* link);
    virtual void Remove(uint32_t id, bool holderGone) = 0;

private:
    Link* m_link = nullptr;
};

// Ends with its holder; nobody has to remember to unsubscribe. A copy of the holder starts without one.
class Subscription
{
public:
    Subscription() = default;
    Subscription(const Subscription&) {}
    Subscription(Subscription&& other) noexcept : m_link(std::exchange(other.m_link, nullptr)), m_id(other.m_id) {}
    Subscription& operator=(Subscription&& other) noexcept;
    ~Subscription() { Leave(true); }

    void End() { Leave(false); }          // a raise that is under way still calls the handler
    explicit operator bool() const { return m_link != nullptr; }

private:
    template<class... Args>
    friend class Signal;
    Subscription(SignalBase::Link* link, uint32_t id) : m_link(link), m_id(id) {}
    void Leave(bool holderGone);

    SignalBase::Link* m_link = nullptr;
    uint32_t m_id = 0;
};

// Several that end together: m_subscriptions += wallet.SoftChangedEvent.Subscribe(..)
struct Subscriptions : std::vector<Subscription>
{
    void operator+=(Subscription subscription) { push_back(std::move(subscription)); }
};

// Calls its handlers in the order of their subscription. A raise goes by the list as it was at its start:
// who joins during it waits for the next one; who leaves is still called, unless the holder is gone.
// An exception of a handler reaches the raiser.
template<class... Args>
class Signal : public SignalBase
{
public:
    Signal() = default;
    Signal(const Signal& other) : SignalBase(other) {}             // nor do its subscribers come along
    Signal& operator=(const Signal&) { return *this; }

    [[nodiscard]] Subscription Subscribe(Handler<Args...> handler)
    {
        Add(handler);
        return {Hold(), m_lastId};
    }

    // For handlers that live as long as the signal.
    void Add(Handler<Args...> handler) { m_entries.push_back({handler, ++m_lastId, never}); }

    bool Remove(Handler<Args...> handler)   // the last equal one
    {
        for (size_t i = m_entries.size(); i-- > 0;)
            if (m_entries[i].leftAt == never && m_entries[i].handler == handler)
            {
                Leave(i, false);
                return true;
            }
        return false;
    }

    void Clear()
    {
        for (size_t i = m_entries.size(); i-- > 0;)
            if (m_entries[i].leftAt == never)
                Leave(i, false);
    }

    bool HasSubscribers() const
    {
        for (const Entry& entry : m_entries)
            if (entry.leftAt == never)
                return true;
        return false;
    }

    void Raise(Args... args)
    {
        RaiseLevel level(*this);
        const uint32_t start = ++m_clock;
        for (size_t i = 0, count = m_entries.size(); i < count; ++i)
        {
            if (m_entries[i].leftAt < start)
                continue;
            Handler<Args...> handler = m_entries[i].handler;   // the list may move while it runs
            if (!BelongsToDestroyedObject(handler.Target()))
                handler(args...);
        }
    }

private:
    static constexpr uint32_t never = UINT32_MAX;

    struct Entry
    {
        Handler<Args...> handler;
        uint32_t id;
        uint32_t leftAt;   // count of raises when it left; 0 when its holder is gone
    };

    struct RaiseLevel   // the outermost raise sweeps out who has left
    {
        explicit RaiseLevel(Signal& s) : signal(s) { ++signal.m_depth; }
        ~RaiseLevel()
        {
            if (--signal.m_depth > 0 || !signal.m_someLeft)
                return;
            std::erase_if(signal.m_entries, [](const Entry& entry) { return entry.leftAt != never; });
            signal.m_someLeft = false;
        }
        Signal& signal;
    };

    void Remove(uint32_t id, bool holderGone) override
    {
        for (size_t i = m_entries.size(); i-- > 0;)
            if (m_entries[i].id == id)
                return Leave(i, holderGone);
    }

    void Leave(size_t i, bool holderGone)
    {
        if (m_depth == 0)
        {
            m_entries.erase(m_entries.begin() + ptrdiff_t(i));
            return;
        }
        m_entries[i].leftAt = holderGone ? 0 : m_clock;
        m_someLeft = true;
    }

    std::vector<Entry> m_entries;
    uint32_t m_lastId = 0;
    uint32_t m_clock = 0;
    int m_depth = 0;
    bool m_someLeft = false;
};
