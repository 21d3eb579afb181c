#pragma once
#include <filesystem>
#include <vector>

// Before a server opens its database. True when it was damaged: it is kept under another name, and a new one with these tables has
// all rows that could still be read.
bool RepairDatabase(const std::filesystem::path& file, const std::vector<const char*>& tables);
