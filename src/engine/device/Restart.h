#pragma once

void ForgetQuit();                     // after RequestQuit: the game starts again in the same window
