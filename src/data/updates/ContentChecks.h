#pragma once
// Downloaded content stays in the cache, so a wrong number in it would break the game at every start. Each check answers
// with what is wrong; nothing when the game can be played with it.
#include <optional>
#include <string>

class ISchema;
struct GlobalParams;
struct TuningData;
struct Type;

std::optional<std::string> FaultOf(const ISchema& table);
std::optional<std::string> FaultOf(const GlobalParams& params);
std::optional<std::string> FaultOf(const TuningData& tuning);
std::optional<std::string> FaultOf(const void* record, const Type& type);      // of any other: its numbers, texts and lists
