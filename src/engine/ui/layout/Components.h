#pragma once

void LinkWidgets();      // so that the linker keeps those that only layouts name
