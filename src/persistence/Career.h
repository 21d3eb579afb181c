#pragma once
// Whoever makes the rules says what everything is worth. So on a server that the player has named, and that serves content of its own,
// he has a career of its own. It begins as the one at home stands, and nothing that happens in it reaches that one.
#include <filesystem>

class Protocol;

namespace Career
{
// Once the server's content is here, and before anything reads the profile. `hasOne`: he has played there on another computer.
void Choose(const Protocol& server, bool hasOne = false);
bool IsAway();                                         // from home, for the rest of this run
bool HasBegun();                                       // away, and he has been told: until then it is still the one of home
bool IsOf(const std::string& host);                    // the one in use is what he has with that host
std::string HostOf(const Protocol& server);            // under whose name content and careers go: Protocol::audience, also while it is off
void NoteTold();                                       // the player has read that this one stays here
std::filesystem::path Folder();                        // for files that belong to the career, such as ghosts and photographs
}
