#pragma once

// Opens the player's stores and log. False when another game runs on them.
bool OpenDataFolder();
