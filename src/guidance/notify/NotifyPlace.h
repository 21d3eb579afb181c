#pragma once
#include "flow/GameNotifyEvent.h"

GameNotifyEvent::Place GetCurrentStateForShow();       // Invalid while the interface is locked
