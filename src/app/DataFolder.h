#pragma once

// Opens the player's stores and log. False when another game runs on them.
bool OpenDataFolder();

void TellGameIsRunning();                              // in the desktop's own box, so there must be a window
