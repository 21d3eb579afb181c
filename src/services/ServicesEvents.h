#pragma once
// News of the services, on the global event bus.
#include "core/GlobalEventSystem.h"

struct UserReport;

struct BugReportGatheredEvent { UserReport* report; }; // a feature may attach what it knows of its last trouble; never a token
