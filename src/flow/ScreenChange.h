#pragma once
// Whoever hears that a screen opens or closes is called in the middle of it, and may lead anywhere: if he changes the game's state, to
// which the screens belong, that waits until the end of the frame.
struct ScreenChange
{
    ScreenChange() { ++s_count; }
    ScreenChange(const ScreenChange&) = delete;
    ~ScreenChange() { --s_count; }

    static bool isUnderWay() { return s_count > 0; }

private:
    static inline int s_count = 0;                     // one may bring about another
};
