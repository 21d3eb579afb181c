#pragma once
// Downloaded content stays in the cache, so a wrong number in it would break the game at every start. Each check answers
// with what is wrong; nothing when the game can be played with it.
#include <optional>
#include <string>
#include <string_view>

class ISchema;
struct GlobalParams;
struct TuningData;
struct Type;

std::optional<std::string> FaultOf(const ISchema& table, std::string_view file = {});      // names the line, if it has the table's text
std::optional<std::string> FaultOf(const GlobalParams& params);
std::optional<std::string> FaultOf(const TuningData& tuning);
std::optional<std::string> FaultOf(const void* record, const Type& type);      // of any other: its numbers, texts and lists

// For whoever has written the file. Most faults begin with the name of their field, which is looked for; `row`: only in that entry, from
// 0, of the list that the file is.
int LineOf(std::string_view fault, std::string_view file, int row = -1);
