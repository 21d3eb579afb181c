#pragma once
// A song as MIDI notes for each instrument, read from a score in content/Music. docs/sound.md explains how one is written.
#include <string>
#include <vector>

struct MidiNote
{
    double start = 0, length = 0;      // seconds
    int key = 60;                      // 60 is C4
    int velocity = 90;                 // 1 to 127
    bool slides = false;               // up into its key, from two semitones below
};

struct Instrument
{
    std::string name;
    int bank = 0, program = 0;         // of General MIDI, counted from 0
    float level = 0;                   // dB: how loud it is beside the others while it plays, whatever its samples are like
    float pan = 0;                     // -1 left to 1 right
    float reverb = 0.15f, echo = 0;    // 0 to 1
    float pump = 0;                    // 0 to 1: how far it makes way on every beat
    float vibrato = 0;                 // 0 to 1
    int lowest = 55;                   // chords and their roots lie in the octave above this key
    int shift = 0;                     // semitones that it sounds above what is written
    std::vector<MidiNote> notes;
};

constexpr int drumBank = 128;

struct Score
{
    double beat = 0.5;                 // seconds
    double length = 0;                 // seconds, to the end of the last bar
    std::vector<Instrument> instruments;
    std::vector<double> entries;       // seconds: the sections at which it may begin
};

Score ReadScore(const std::string& text);      // throws what is wrong, with the number of its line
