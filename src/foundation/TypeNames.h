/*
 * Names C++ types for logs and messages, with dots for "::".
 */
#pragma once
#include <string>
#include <typeinfo>

std::string FullNameOf(const std::type_info& type);      // Server.TimedEvent.TimedEventManager
std::string ShortNameOf(const std::type_info& type);     // TimedEventManager
