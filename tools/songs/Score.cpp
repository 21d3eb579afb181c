/*
 * Turns the text of a score into timed notes. ReadScore cuts it into words line by line and hands
 * them to a ScoreReader, which files instruments, phrases and sections under their names. A name
 * must therefore stand above the lines that use it. Notes arise when a "form" line plays its
 * sections: each step is resolved against the chord under it, appended to its instrument, and the
 * song's length grows by the section. What cannot be read is thrown as a runtime_error, to which
 * ReadScore adds the line number.
 */
#include "Score.h"
#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <random>
#include <sstream>
#include <stdexcept>

namespace
{
using Words = std::vector<std::string>;
using Bars = std::vector<Words>;       // the steps of a bar share its time evenly

// Keys relies on this order: the first two are always there, and a third entry answers to the tone
// "7", so over a "6" chord that tone is the sixth. In the sus kinds the second or fourth takes the
// place of the third.
const std::map<std::string, std::vector<int>> chordKinds = {     // semitones above the root: third, fifth, seventh, ninth
    {"",     {4, 7}},         {"m",     {3, 7}},         {"sus2", {2, 7}},         {"sus4",  {5, 7}},
    {"6",    {4, 7, 9}},      {"m6",    {3, 7, 9}},      {"7",    {4, 7, 10}},     {"m7",    {3, 7, 10}},
    {"maj7", {4, 7, 11}},     {"m7b5",  {3, 6, 10}},     {"7sus4", {5, 7, 10}},    {"7b9",   {4, 7, 10, 13}},
    {"9",    {4, 7, 10, 14}}, {"m9",    {3, 7, 10, 14}}, {"maj9", {4, 7, 11, 14}}, {"9sus4", {5, 7, 10, 14}},
};

const std::map<std::string, int> drumKeys = {
    {"kick", 36},  {"rim", 37},     {"snare", 38}, {"clap", 39},   {"lowTom", 43},     {"midTom", 47}, {"highTom", 50},
    {"hat", 42},   {"openHat", 46}, {"crash", 49}, {"ride", 51},   {"tambourine", 54}, {"conga", 63},  {"lowConga", 64},
    {"shaker", 70}, {"cowbell", 56}, {"sticks", 75},
};

// The answer refers into the map itself, so it lasts as long as the entry does. Section lines keep
// such addresses of phrases.
template<class Value>
const Value& Named(const std::map<std::string, Value>& known, const std::string& name, const std::string& kind)
{
    const auto found = known.find(name);
    if (found == known.end())
        throw std::runtime_error("there is no " + kind + " '" + name + "'");
    return found->second;
}

double Number(const std::string& word, double least, double most)
{
    char* end = nullptr;
    const double number = std::strtod(word.c_str(), &end);
    // An empty word is tested apart, because strtod stops at its end just as after a good number.
    // The range is asked for and then negated so that "nan", which fails every comparison, is
    // refused too.
    if (word.empty() || *end != 0 || !(number >= least && number <= most))
        throw std::runtime_error((std::ostringstream() << "'" << word << "' is no number from " << least << " to " << most).str());
    return number;
}

// Takes "F#" off the front of "F#m7" or "F#4", and answers its semitones above C.
int TakePitch(std::string& word)
{
    // The place of a letter in the string is its semitones above C: D is at 2, F at 5, B at 11.
    // The gaps stand for the black keys, so a blank has to be refused before the search finds one.
    const size_t letter = word.empty() || word[0] == ' ' ? word.npos : std::string_view("C D EF G A B").find(word[0]);
    if (letter == word.npos)
        throw std::runtime_error("'" + word + "' does not begin with a note from A to G");
    const int accidental = word[1] == '#' ? 1 : word[1] == 'b' ? -1 : 0;
    word.erase(0, accidental == 0 ? 1 : 2);
    // May lie outside 0 to 11: "Cb" gives -1 and "B#" gives 12. Key keeps that, so "Cb4" is 59,
    // the key just below C4; KeyAbove folds it into an octave.
    return int(letter) + accidental;
}

int Key(std::string note)
{
    const int pitch = TakePitch(note);
    // C4 is 60, hence the added octave: "F#4" leaves "4" after its pitch 6, and 6 + 12 * 5 is 66.
    return pitch + 12 * (int(Number(note, 0, 8)) + 1);
}

// The first key of this pitch at or above the lowest, at most 11 higher. The remainder of a
// negative number is negative in C++, so 12 is added and taken off again: for C above 55, -55 % 12
// is -7, which becomes 5 and gives 60.
int KeyAbove(int lowest, int pitch)
{
    return lowest + ((pitch - lowest) % 12 + 12) % 12;
}

struct Chord
{
    int root = 0;
    std::vector<int> above;
};

Chord ReadChord(std::string name)
{
    // TakePitch shortens the name to its kind: "F#m7" gives 6 and leaves "m7", while a plain "C"
    // leaves the empty name of the major chord.
    const int root = TakePitch(name);
    return {root, Named(chordKinds, name, "kind of chord")};
}

// What a step plays over a chord: "x" all of it, "p" its power chord, "5" one of its tones, "F#4" just that note.
std::vector<int> Keys(const std::string& markedStep, const Chord& chord, int lowest)
{
    // The marks change how a step is struck, not which keys it has. PlayVoice looks for them in
    // the whole step.
    const std::string step = markedStep.substr(0, markedStep.find_first_of("!?'/"));
    const int root = KeyAbove(lowest, chord.root);
    if (step == "p")
        return {root, root + 7, root + 12};
    if (step == "x")
    {
        std::vector<int> keys;
        if (chord.above.size() < 4)                // a chord with a ninth leaves its root to the bass
            keys.push_back(root);
        // Each tone is folded into the octave from the lowest key, so a chord may lie inverted:
        // Am7 from 55 has its root at 57, then 60 and 64, and its seventh G comes down to 55.
        for (const int tone : chord.above)
            keys.push_back(KeyAbove(lowest, root + tone));
        return keys;
    }
    if (step.empty() || !std::isdigit(step[0]))
        return {Key(step)};
    // Single tones are not folded: "12" over C from 55 is 60 + 19 = 79. A chord without a seventh
    // answers "7" with the octave of its root.
    const int third = chord.above[0], fifth = chord.above[1], seventh = chord.above.size() > 2 ? chord.above[2] : 12;
    const std::map<std::string, int> tones = {{"1", 0},  {"3", third}, {"5", fifth},       {"7", seventh},
                                              {"8", 12}, {"9", 14},    {"10", third + 12}, {"12", fifth + 12}};
    return {root + Named(tones, step, "tone of a chord")};
}

Bars ReadBars(const Words& words)
{
    Bars bars(1);
    for (const std::string& word : words)
        if (word == "|")
            bars.emplace_back();
        else
            bars.back().push_back(word);
    // A "|" stands between bars, so one at the start or end of a line leaves an empty bar and is
    // refused. PlayVoice divides by the number of steps and chords in a bar, which must not be 0.
    if (std::ranges::any_of(bars, &Words::empty))
        throw std::runtime_error("a bar is empty");
    return bars;
}

Bars ReadSteps(const Words& words)
{
    // Any chord will do for the trial, since whether a step can be read does not depend on the
    // chord.
    for (const std::string& word : words)          // tried out here, where the number of the line is known
        if (word != "|" && word != "-" && word != ".")
            Keys(word, ReadChord("C"), 0);
    return ReadBars(words);
}

// "x..o|X..." of the snare becomes the steps that a phrase would have.
Bars ReadHits(const std::string& drum, const Words& words)
{
    const int key = Named(drumKeys, drum, "drum");
    const char* const names[] = {"C", "C#", "D", "D#", "E", "F", "F#", "G", "G#", "A", "A#", "B"};
    // Key must lead back to the same number: the snare, 38, becomes "D2", and 2 + 12 * 3 is 38
    // again.
    const std::string note = names[key % 12] + std::to_string(key / 12 - 1);
    const std::map<std::string, std::string> steps = {{"x", note}, {"X", note + "!"}, {"o", note + "?"}, {".", "."}, {"|", "|"}};
    Words hits;
    // Hits are taken letter by letter, so blanks between them are free and do not end a bar.
    for (const std::string& word : words)
        for (const char hit : word)
            hits.push_back(Named(steps, {hit}, "hit"));
    return ReadBars(hits);
}

struct Phrase
{
    std::vector<Bars> voices;          // they sound together: one for each drum of a beat
};

struct Section
{
    struct Line
    {
        // An index, since the vector of instruments may move its elements when it grows.
        size_t instrument;
        // These point into the reader's map of phrases, whose entries stay in place when others
        // are added. A section made "like" another shares them.
        std::vector<const Phrase*> phrases;        // one after another, and round again until the section ends
    };
    std::vector<std::vector<Chord>> bars;
    std::vector<Line> lines;
    int shift = 0;
};

class ScoreReader
{
public:
    void ReadLine(const std::string& word, const Words& rest, bool isIndented);
    Score score;

private:
    void ReadInstrument(const Words& words);
    void BeginSection(const Words& words);
    void ReadSectionLine(const std::string& word, const Words& rest);
    void Play(const Section& section);
    void PlayVoice(const Bars& voice, const Section& section, size_t firstBar, Instrument& instrument);
    double SecondsAt(double bars) const;

    std::map<std::string, size_t> m_instruments;
    std::map<std::string, Phrase> m_phrases = {{"rest", Phrase{{ReadBars({"."})}}}};
    std::map<std::string, Section> m_sections;
    std::string m_block, m_name;       // what indented lines belong to: "phrase", "theme"
    double m_swing = 0;
    // Starts from its default seed, so the same score gives the same velocities every time.
    std::minstd_rand m_chance;
};

void ScoreReader::ReadLine(const std::string& word, const Words& rest, bool isIndented)
{
    if (isIndented)
    {
        if (m_block == "phrase")
        {
            Words steps = rest;
            steps.insert(steps.begin(), word);
            // More bars for the one voice that the "phrase" line has set up. Each indented line
            // begins a new bar. Its first word is a step like the others, so it was put back in
            // front.
            std::ranges::copy(ReadSteps(steps), std::back_inserter(m_phrases[m_name].voices[0]));
        }
        else if (m_block == "beat")
            m_phrases[m_name].voices.push_back(ReadHits(word, rest));
        else if (m_block == "section")
            ReadSectionLine(word, rest);
        else
            throw std::runtime_error("only the lines of a phrase, beat or section are indented");
        return;
    }
    if (rest.empty())
        throw std::runtime_error("something must follow '" + word + "'");
    // Any line that is not indented ends the block before it, so a phrase cannot be added to once
    // another line has begun.
    m_block = word;
    m_name = rest[0];
    // Sections may already point to the earlier phrase, and a second one would change what they
    // play.
    if ((word == "phrase" || word == "beat") && m_phrases.contains(m_name))
        throw std::runtime_error("there is a phrase or beat '" + m_name + "' already");
    // At 120 beats a minute a beat is 0.5 seconds. Tempo and swing hold for the "form" lines below
    // them, as times are worked out when a section is played.
    if (word == "tempo")
        score.beat = 60 / Number(rest[0], 40, 240);
    else if (word == "swing")
        m_swing = Number(rest[0], 0, 0.5);
    else if (word == "instrument")
        ReadInstrument(rest);
    else if (word == "phrase")
        m_phrases[m_name].voices = {rest.size() > 1 ? ReadSteps({rest.begin() + 1, rest.end()}) : Bars()};
    else if (word == "beat")
        m_phrases[m_name] = {};
    else if (word == "section")
        BeginSection(rest);
    else if (word == "form")
        for (const std::string& name : rest)       // ">theme": it may begin here
        {
            const bool isEntry = name[0] == '>';
            // Noted before Play moves the length on: until then it is the time at which this
            // section starts.
            if (isEntry)
                score.entries.push_back(score.length);
            Play(Named(m_sections, name.substr(isEntry), "section"));
        }
    else
        throw std::runtime_error("no line begins with '" + word + "'");
}

void ScoreReader::ReadInstrument(const Words& words)
{
    m_instruments[words[0]] = score.instruments.size();
    Instrument& instrument = score.instruments.emplace_back(Instrument{.name = words[0]});
    const std::map<std::string, float*> shares = {{"reverb", &instrument.reverb}, {"echo", &instrument.echo},
                                                  {"pump", &instrument.pump},     {"vibrato", &instrument.vibrato}};
    // Settings come in pairs of name and value. A missing last value is read as an empty word,
    // which Number and Key refuse.
    for (size_t i = 1; i < words.size(); i += 2)
    {
        const std::string& what = words[i];
        const std::string value = i + 1 < words.size() ? words[i + 1] : "";
        // A kit also needs its program, which the next test reads from the same value.
        if (what == "kit")
            instrument.bank = drumBank;
        if (what == "sound" || what == "kit")
            instrument.program = int(Number(value, 0, 127));
        else if (what == "level")
            instrument.level = float(Number(value, -40, 20));
        else if (what == "pan")
            instrument.pan = float(Number(value, -1, 1));
        else if (what == "from")
            instrument.lowest = Key(value);
        else if (what == "shift")
            instrument.shift = int(Number(value, -36, 36));
        else
            *Named(shares, what, "setting") = float(Number(value, 0, 1));
    }
}

void ScoreReader::BeginSection(const Words& words)
{
    Section section;
    // The copy brings chords, lines and shift along. Chords and lines written below it are added
    // to these, while a new shift replaces the old.
    if (words.size() == 3 && words[1] == "like")
        section = Named(m_sections, words[2], "section");
    else if (words.size() != 1)
        throw std::runtime_error("write 'section NAME' or 'section NAME like OTHER'");
    m_sections[m_name] = section;
}

void ScoreReader::ReadSectionLine(const std::string& word, const Words& rest)
{
    Section& section = m_sections[m_name];
    if (rest.empty())
        throw std::runtime_error("something must follow '" + word + "'");
    if (word == "shift")
        section.shift = int(Number(rest[0], -12, 12));
    else if (word == "chords")
        for (const Words& bar : ReadBars(rest))
            std::ranges::transform(bar, std::back_inserter(section.bars.emplace_back()), ReadChord);
    else
    {
        // An instrument may have several lines in a section; they all start at its first bar and
        // sound together.
        Section::Line line{Named(m_instruments, word, "instrument")};
        for (const std::string& name : rest)       // "rock*3" is "rock rock rock"
        {
            const size_t star = name.find('*');
            const Phrase& phrase = Named(m_phrases, name.substr(0, star), "phrase or beat");
            // Play moves on by the bars of a phrase, so one without bars would keep it in its loop
            // forever.
            if (phrase.voices.empty() || phrase.voices[0].empty())
                throw std::runtime_error("'" + name + "' has no bars");
            line.phrases.insert(line.phrases.end(), star == name.npos ? 1 : size_t(Number(name.substr(star + 1), 1, 99)), &phrase);
        }
        section.lines.push_back(line);
    }
}

void ScoreReader::Play(const Section& section)
{
    // Each line goes through the section from its first bar. The longest voice of a phrase decides
    // where the next begins; a shorter one is silent for the rest and does not repeat.
    for (const Section::Line& line : section.lines)
        for (size_t bar = 0, turn = 0; bar < section.bars.size(); ++turn)
        {
            const Phrase& phrase = *line.phrases[turn % line.phrases.size()];
            for (const Bars& voice : phrase.voices)
                PlayVoice(voice, section, bar, score.instruments[line.instrument]);
            bar += std::ranges::max(phrase.voices, {}, &Bars::size).size();
        }
    // Set after all lines are played, because SecondsAt counts from this length and they must
    // share one start. A section without chords adds nothing.
    score.length = SecondsAt(double(section.bars.size()));
}

void ScoreReader::PlayVoice(const Bars& voice, const Section& section, size_t firstBar, Instrument& instrument)
{
    std::vector<MidiNote>& notes = instrument.notes;
    // On a kit another key is another drum, so the shift of a section passes it by.
    const int sectionShift = instrument.bank == drumBank ? 0 : section.shift;
    // Starts behind the notes already there, so a "-" that opens a voice does not lengthen what an
    // earlier phrase or voice left.
    size_t held = notes.size();        // the first of the notes that still sound
    for (size_t bar = firstBar; bar < std::min(firstBar + voice.size(), section.bars.size()); ++bar)
    {
        const Words& steps = voice[bar - firstBar];
        for (size_t i = 0; i < steps.size(); ++i)
        {
            const double start = SecondsAt(double(bar) + double(i) / double(steps.size()));
            const double end = SecondsAt(double(bar) + double(i + 1) / double(steps.size()));
            if (steps[i] == "-")
            {
                // All notes of the last struck step now last to the end of this one, also across a
                // bar line, and a "'" on them loses its effect. After a "." there are none to
                // lengthen.
                for (size_t note = held; note < notes.size(); ++note)
                    notes[note].length = end - notes[note].start;
                continue;
            }
            held = notes.size();
            if (steps[i] == ".")
                continue;
            const auto has = [&](char mark) { return steps[i].find(mark) != std::string::npos; };
            // A bar has four beats: of 16 steps these are 0, 4, 8 and 12, of 3 steps just the
            // first.
            const bool isOnBeat = i * 4 % steps.size() == 0;
            // With the chance of up to 4 either way added below, velocities stay between 54 and
            // 122, inside the range of MIDI.
            const int velocity = (has('!') ? 114 : has('?') ? 60 : 92) + (isOnBeat ? 4 : -2);
            // The chords share the bar evenly too: with 8 steps over 2 chords, steps 0 to 3 take
            // the first and 4 to 7 the second.
            const Chord& chord = section.bars[bar][i * section.bars[bar].size() / steps.size()];
            for (const int key : Keys(steps[i], chord, instrument.lowest))
                notes.push_back({start, (end - start) * (has('\'') ? 0.55 : 1), key + instrument.shift + sectionShift,
                                 velocity + int(m_chance() % 9) - 4,       // no player strikes twice alike
                                 has('/')});
        }
    }
}

// From the start of the song, for so many bars into the section being played. Swing makes every second sixteenth late.
double ScoreReader::SecondsAt(double bars) const
{
    // The lateness is the distance to the nearest whole eighth: 0 on it, 0.5 halfway. With a beat
    // of 0.5 and a swing of 0.5, the second sixteenth moves from 0.125 to 0.1875 seconds. As swing
    // is at most 0.5, times keep their order.
    const double eighths = bars * 8, lateness = 0.5 - std::abs(eighths - std::floor(eighths) - 0.5);
    return score.length + (eighths + lateness * m_swing) * score.beat / 2;
}
}

Score ReadScore(const std::string& text)
{
    ScoreReader reader;
    std::istringstream lines(text);
    std::string line;
    for (int number = 1; std::getline(lines, line); ++number)
    {
        std::istringstream stream(line);
        Words words;
        // A "#" begins a remark only at the front of a word, so "F#4" stays whole.
        for (std::string word; stream >> word && word[0] != '#';)
            words.push_back(word);
        try
        {
            // Blank lines and remarks are passed over and do not end a block.
            if (!words.empty())
                reader.ReadLine(words[0], {words.begin() + 1, words.end()}, std::isspace(line[0]));
        }
        catch (const std::runtime_error& error)
        {
            throw std::runtime_error("line " + std::to_string(number) + ": " + error.what());
        }
    }
    if (reader.score.length == 0)
        throw std::runtime_error("nothing is played: a line 'form' must list sections that have chords");
    // A member is not moved out by a plain return; without this all the notes would be copied.
    return std::move(reader.score);
}
