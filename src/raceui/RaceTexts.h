#pragma once
#include <string>

enum class StageType : int;

std::string StageTypeText(StageType type, const char* what);   // its "caption", "description" or "target"
