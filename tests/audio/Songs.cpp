/*
 * Checks how score text turns into notes, which errors it gives, and whether the real songs of the
 * playlists are varied, long and even enough. Small scores go through NotesOf, which completes
 * them and writes their notes as text. The real songs are judged by their score for structure and
 * by their decoded recording for loudness.
 */
#include "audio/MusicPlayer.h"
#include "audio/Jukebox.h"
#include "songs/Score.h"
#include <doctest/doctest.h>
#include <numeric>
#include <set>

namespace
{
// "key@start+length" in beats, for each note of a score at one beat a second.
std::string NotesOf(const std::string& text)
{
    std::string notes;
    const Score score = ReadScore("tempo 60\ninstrument one sound 0 from C3\n" + text + "\nform s");
    for (const MidiNote& note : score.instruments[0].notes)
        notes += fmt::format("{}{}@{:g}+{:g}", notes.empty() ? "" : " ", note.key, note.start, note.length);
    return notes;
}
}

TEST_CASE("what a score means")
{
    // In the first row a dot is a rest and a dash holds: F#4 begins at 2, is held through beat 3
    // and the first half of the next bar, and so lasts 4. In the second, two chords share the bar:
    // 1 and 3 of Am are 57 and 60, 1 and 7 of G7 are 55 and 65. Swing 0.5 delays the second
    // quarter of the beat by half a step, from 0.25 to 0.375, and shortens it to 0.125.
    const struct { const char* name; const char* score; const char* notes; } cases[] = {
        {"steps share a bar, and hold across its end", "phrase a C4 . F#4 - | - Bb3\nsection s\n chords C | C\n one a",
         "60@0+1 66@2+4 58@6+2"},
        {"tones follow the chords", "phrase a 1 3 1 7\nsection s\n chords Am G7\n one a", "57@0+1 60@1+1 55@2+1 65@3+1"},
        {"a chord stays in its octave", "phrase a x\nsection s\n chords G\n one a", "55@0+4 59@0+4 50@0+4"},
        {"phrases come round again", "phrase a 1\nsection s\n chords C | C | C | D\n one a rest*2", "48@0+4 50@12+4"},
        {"a section like another, higher", "phrase a 1\nsection t\n chords C\n one a\nsection s like t\n shift 2\nform t",
         "48@0+4 50@4+4"},
        {"swing", "swing 0.5\nbeat a\n kick xx.. .... .... ....\nsection s\n chords C\n one a", "36@0+0.375 36@0.375+0.125"},
    };
    for (const auto& c : cases)
    {
        INFO(std::string(c.name));
        CHECK(NotesOf(c.score) == c.notes);
    }
}

TEST_CASE("a mistake in a score is told with its line")
{
    const struct { const char* score; const char* error; } cases[] = {
        {"phrase a C4 H4",                  "line 3: 'H4' does not begin with a note from A to G"},
        {"phrase a C4 | | D4",              "line 3: a bar is empty"},
        {"beat a\n kick x\nphrase a 1",     "line 5: there is a phrase or beat 'a' already"},
        {"section s\n chords Cmajor",       "line 4: there is no kind of chord 'major'"},
        {"section s\n chords C\n one solo", "line 5: there is no phrase or beat 'solo'"},
    };
    for (const auto& c : cases)
        CHECK_THROWS_WITH(NotesOf(c.score), c.error);
}

// Share of a song's bars that repeat an earlier one note for note.
static float RepeatsIn(const Score& score)
{
    const double bar = 4 * score.beat;
    std::vector<std::set<std::tuple<size_t, long, int>>> bars(size_t(std::lround(score.length / bar)));
    for (size_t i = 0; i < score.instruments.size(); ++i)
        for (const MidiNote& note : score.instruments[i].notes)
        {
            // A bar has 48 steps: a note 5.25 bars in is step 252, thus bar 5, step 12. Rounding
            // first keeps a start of 4.99999 bars out of bar 4.
            const long step = std::lround(note.start / bar * 48);
            bars[size_t(step / 48)].emplace(i, step % 48, note.key);
        }
    // Equal bars fall together in the set: 38 different ones out of 40 give 0.05. Lengths of notes
    // do not count.
    return 1 - float(std::set(bars.begin(), bars.end()).size()) / float(bars.size());
}

TEST_CASE("songs can begin at several places, or who comes and goes hears only their first bars; those of chases hardly repeat")
{
    for (const MusicPlayer::Playlist& list : LoadResource<MusicPlayer::Playlists>("Sounds/Playlists")->playlists)
        for (const std::string& name : list.songs)
        {
            INFO(name);
            const std::optional<std::string> text = ReadResource(name, {".score"});
            const bool isRecorded = FindResource("Sounds/" + name, {".ogg"}).has_value();
            CHECK_MESSAGE((text || isRecorded), "it needs the file content/", name, ".score, or content/Sounds/", name, ".ogg");
            // A song that is just recorded has no score to judge.
            if (!text)
                continue;
            const Score score = ReadScore(*text);
            if (list.songs.size() > 1)
                CHECK(score.entries.size() > 2);
            CHECK_MESSAGE((score.entries.empty() || score.length - score.entries.back() > 60), "it would end in the middle of a race");
            if (list.name == "Pursuit")
                CHECK(RepeatsIn(score) < 0.1f);
        }
}

TEST_CASE("all songs of the playlists are equally loud, never clip, and begin and end in silence")
{
    std::vector<float> levels;                 // dB
    for (const MusicPlayer::Playlist& list : LoadResource<MusicPlayer::Playlists>("Sounds/Playlists")->playlists)
        for (const std::string& name : list.songs)
        {
            INFO(name);
            REQUIRE_MESSAGE(FindResource("Sounds/" + name, {".ogg"}), "nobody has made or recorded it");
            const std::vector<float> song = DecodeSong("Sounds/" + name);
            CHECK(PeakOf(song) < 0.9f);
            // Both ears are in these 200 values, so they are the first 100 moments.
            CHECK(PeakOf(std::span(song).first(200)) < 0.002f);
            CHECK(PeakOf(std::span(song).last(200)) < 0.002f);
            // The mean of the squares is a power, hence 10 and not 20: 0.01 gives -20 dB. Starting
            // from 0.0 makes the sum a double, as a float would lose small squares in a long song.
            levels.push_back(10 * std::log10(std::inner_product(song.begin(), song.end(), song.begin(), 0.0) / song.size()));
        }
    REQUIRE(!levels.empty());
    CHECK(std::ranges::max(levels) - std::ranges::min(levels) < 2);
}
