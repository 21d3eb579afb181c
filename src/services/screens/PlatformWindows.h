#pragma once
// The faces of the stand-ins for the platform's store and the advert network. Like the real ones they lie over the whole game,
// on a canvas of their own, whatever becomes of the screens below.
#include "engine/device/LocalServices.h"

class SceneObject;

// From now on purchases and adverts are put before the player. The windows go with `keeper`.
void AnswerWithWindows(LocalAnswers& answers, SceneObject& keeper);
