#pragma once
#include <filesystem>
#include <vector>

// Before a server opens its database. Beside a sound one it puts a copy; then an older one gets the columns that it lacks of these
// tables. True when it was damaged: it is kept under another name, and a new one has all rows that can still be read, and in the place
// of the others those of the copy.
bool RepairDatabase(const std::filesystem::path& file, const std::vector<const char*>& tables);
