#pragma once
// Small things that most screens are made of.
#include "engine/ui/Text.h"

// A text that is shown when there is something to say.
class TextBadge : public Component
{
public:
    Ref<SceneObject> container;                        // what is shown and hidden; empty: its own object
    Ref<Text> valueText;                               // empty: the first one on or below its object
    float autoHideTime = 0;                            // seconds in which it fades after each change; 0: it stays

    void Set(std::string_view value);                  // and shows it
    void SetActive(bool active);
    void SetColor(Color color);

private:
    Text* Value();
};
