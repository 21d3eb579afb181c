#pragma once
// Calls into other code whose failure must not break the caller: it is logged, and the caller goes on. An empty callback is
// no failure. A signal is raised as SafeCall([&] { changed.Raise(value); }).
#include "engine/Log.h"
#include "foundation/TypeNames.h"
#include <fmt/format.h>
#include <utility>

inline void LogException(const std::exception& error)
{
    LogError(fmt::format("{}: {}", FullNameOf(typeid(error)), error.what()));
}

template<class Callback, class... Args>
void CallIfSet(Callback&& callback, Args&&... args)
{
    if constexpr (std::is_pointer_v<std::remove_cvref_t<Callback>> || requires { callback.operator bool(); })
        if (!callback)
            return;
    callback(std::forward<Args>(args)...);
}

template<class Callback, class... Args>
void SafeCall(Callback&& callback, Args&&... args)
{
    try
    {
        CallIfSet(callback, std::forward<Args>(args)...);
    }
    catch (const std::exception& error)
    {
        LogError(fmt::format("Exception in callback: {}", error.what()));
    }
}

template<class Callback, class... Args>
void TryCatchCall(Callback&& callback, Args&&... args)         // logs the kind of the error instead of a heading
{
    try
    {
        CallIfSet(callback, std::forward<Args>(args)...);
    }
    catch (const std::exception& error)
    {
        LogException(error);
    }
}
