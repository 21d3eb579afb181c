#pragma once
// Locks the interface from a request until its answer:
//
//     const ServerWait wait(*this);
//     manager.HardExchange(gold, wait.Then([this](auto&) { Close(); }), wait.Then());
//
// The interface is free again when a callback runs, and none runs for a widget that has left the screen meanwhile.
#include "flow/GameUI.h"

class ServerWait
{
public:
    explicit ServerWait(Component& asker) : m_asker(asker) {}

    template<class Callback>
    auto Then(Callback callback) const
    {
        return [asker = m_asker, lock = m_lock, callback](const auto& answer)
        {
            lock->reset();
            if (asker && asker->object().activeInHierarchy())
                callback(answer);
        };
    }
    auto Then() const { return Then([](const auto&) {}); }

private:
    Ref<Component> m_asker;
    std::shared_ptr<std::optional<InterfaceLock>> m_lock = std::make_shared<std::optional<InterfaceLock>>(GameUI::LockWithUI());
};
