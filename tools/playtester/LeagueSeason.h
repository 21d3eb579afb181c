#pragma once
class Driver;

// `playtest league`: a player goes from race to race in the league, and a line for each tells whom he met in which car, with
// times. A newcomer has the first car; a veteran owns them all, with good parts. What goes wrong, it throws.
void PlayLeague(Driver& game, int races, bool isVeteran);
