#pragma once
// The parts that menus are built from. Each is a style with its component; docs/screens.md lists them.
// The kit knows no feature: it is given texts, numbers and sprites.
#include "flow/kit/Cards.h"
#include "flow/kit/Frames.h"
#include "flow/kit/ItemList.h"
#include "flow/kit/KeyHints.h"
#include "flow/kit/Meters.h"
#include "flow/kit/Motion.h"
#include "flow/kit/PriceButton.h"
#include "flow/kit/TabBar.h"
