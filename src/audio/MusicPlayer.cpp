/*
 * Streams one song at a time from the list that fits the game's state. A state reaches Follow by
 * its event or through Update, Follow looks for a list with SetPlaylist, NextTrack chooses the
 * song and Play opens its stream. Update also goes on to the next song when a stream has ended,
 * and gives up the list when the stream is damaged. List and song are held as two optional
 * indexes, and the second has a meaning only within the list that the first one names.
 */
#include "audio/MusicPlayer.h"
#include "engine/Log.h"
#include "engine/Resources.h"
#include "engine/sound/Stream.h"
#include "engine/stores/Preferences.h"
#include "flow/States.h"
#include "foundation/Texts.h"
#include "race/RaceEvents.h"

DESCRIBE(MusicPlayer::Playlist, FIELD(name), FIELD(songs));
DESCRIBE(MusicPlayer::Playlists, FIELD(random), FIELD(playlists));

static constexpr float besideEngines = 0.5f;           // volume
static constexpr const char* racedToKey = "RacedTo";   // the songs of races, each on its line, the latest first
static constexpr const char* begunWithKey = "RacesBegunWith";  // the same of those that a race began with

void MusicPlayer::OnEnable()
{
    // Lists that are already in memory stay when the player is enabled again, and with them the
    // places where they were left.
    if (const auto file = LoadResource<Playlists>("Sounds/Playlists"); file && m_playlists.empty())
    {
        m_playlists = file->playlists;
        m_random = file->random;
    }
    m_stateEntered = States::EnterToNewStateEvent.Subscribe([this](BaseState& state) { Follow(state); });
    m_raceStarted = GlobalEventSystem<RaceStartedEvent>::Subscribe([this](auto&) { SetRacing(true); });
    m_raceEnded = GlobalEventSystem<RaceEndedEvent>::Subscribe([this](auto&) { SetRacing(false); });
}

void MusicPlayer::OnDisable()
{
    Stop();
    for (Subscription* subscription : {&m_stateEntered, &m_raceStarted, &m_raceEnded})
        subscription->End();
}

void MusicPlayer::Update()
{
    // Follow does not note a popup, so this holds in each frame in which one is current. The state
    // below it stays the followed one, and closing the popup changes no music.
    if (States::current && States::current != m_followedState.get())       // coming back up to a state does not enter it
        Follow(*States::current);
    // Damage is asked for first: a damaged stream that is silent too would else pass for a song
    // that has ended.
    if (m_source && m_source->IsDamaged())
        DropPlaylist();
    else if (m_source && !m_source->IsPlaying())
        NextTrack();
}

// The root of a family of states has the family's list: WorldMapRootState plays "WorldMap".
void MusicPlayer::Follow(BaseState& state)
{
    if (state.isPopupState())
        return;
    m_followedState = &state;
    for (const BaseState* owner = &state; owner; owner = owner->parent())
    {
        const std::string& name = owner->object().name;
        // npos is the greatest size_t, so min takes whichever match exists. "WorldMapRootState"
        // gives 8 and 12, and the first 8 letters are the list's name.
        const size_t end = std::min(name.find("RootState"), name.find("State"));
        if (end != name.npos && SetPlaylist(name.substr(0, end), true))
            return;
    }
}

bool MusicPlayer::SetPlaylist(std::string_view name, bool autoPlay)
{
    // NextTrack goes on from here when the list is chosen again.
    if (m_playlistIndex)
        m_playlists[*m_playlistIndex].LastSongIndex = m_songIndex;
    const auto isNamed = [wanted = ToLower(name)](const Playlist& list) { return ToLower(list.name) == wanted; };
    const auto found = std::ranges::find_if(m_playlists, isNamed);
    const int index = int(found - m_playlists.begin());
    // An empty optional equals no number, so the first list chosen gets past this.
    if (found == m_playlists.end() || index == m_playlistIndex)
        return found != m_playlists.end();
    m_playlistIndex = index;
    m_songIndex = found->LastSongIndex;
    // Without autoPlay the old stream runs on, and when it ends Update continues in the new list.
    if (autoPlay)
        NextTrack(true);
    return true;
}

void MusicPlayer::NextTrack(bool isFirst)
{
    Stop();
    if (!m_playlistIndex)
        return;
    const int count = int(m_playlists[*m_playlistIndex].songs.size());
    // In order, an empty index counts as -1 and gives song 0; of four songs, 3 is followed by 0.
    // At random outside a race a step is added: from song 2 of four, a step of 3 gives 5 % 4 = 1.
    if (count == 0)
        m_songIndex.reset();
    else if (!m_random || count == 1)
        m_songIndex = (m_songIndex.value_or(-1) + 1) % count;
    else if (m_isRacing)
        m_songIndex = TakeLongestUnheard(isFirst);
    else if (m_songIndex)
        m_songIndex = (*m_songIndex + m_chance.Next(1, count)) % count;    // any but the last one
    else
        m_songIndex = m_chance.Next(count);
    Play();
}

// Moves a line to the top of the stored text or adds it there: A, B, C becomes C, A, B when C is
// given. The caller supplies the newline at its end.
static void PutFirst(const char* key, const std::string& line)
{
    std::string lines = SettingsStore().GetText(key);
    if (const size_t at = lines.find(line); at != lines.npos)
        lines.erase(at, line.size());
    SettingsStore().SetText(key, line + lines);
}

// What no race has had, on this device, or not for the longest time. What races begin with counts by itself: a long race takes two
// songs, so half of a list would never be the first. Of several the first.
int MusicPlayer::TakeLongestUnheard(bool isFirst)
{
    const std::vector<std::string>& songs = m_playlists[*m_playlistIndex].songs;
    const std::string heard = SettingsStore().GetText(racedToKey), begun = SettingsStore().GetText(begunWithKey);
    // Keys are compared from left to right, and the greatest wins. The song heard last loses to
    // all others; then, for a first song, its place among the beginnings counts, then its place
    // among all heard. An unheard song has npos, which beats each real place. If B, C, A were
    // heard, A stands furthest back and is taken.
    const auto since = [&](const std::string& song)
    {
        const std::string line = song + "\n";
        return std::tuple(!heard.starts_with(line), isFirst ? begun.find(line) : 0, heard.find(line));
    };
    // NextTrack has dealt with lists of no song and of one, so there is something to point at.
    const auto chosen = std::ranges::max_element(songs, {}, since);
    PutFirst(racedToKey, *chosen + "\n");
    if (isFirst)
        PutFirst(begunWithKey, *chosen + "\n");
    return int(chosen - songs.begin());
}

void MusicPlayer::Play()
{
    if (!m_playlistIndex || !m_songIndex)
        return;
    // A song new to the map starts from a random number below 12, or from 0 in ordered lists,
    // where Start is then given 1, 2, 3 as the song comes round.
    int& entry = m_entries.try_emplace(currentSong(), m_random ? m_chance.Next(12) : 0).first->second;
    m_source = MusicStream::Start("Sounds/" + currentSong(), ++entry);
    if (!m_source)
        return DropPlaylist();
    m_source->volume = m_volume;
}

void MusicPlayer::SetRacing(bool racing)
{
    m_isRacing = racing;
    // Kept as well as applied, so that a song begun later in the race starts at this volume.
    m_volume = racing ? besideEngines : 1;
    if (m_source)
        m_source->volume = m_volume;
}

void MusicPlayer::Stop()
{
    m_source = nullptr;
}

std::string MusicPlayer::currentSong() const
{
    return m_playlistIndex && m_songIndex ? m_playlists[*m_playlistIndex].songs[*m_songIndex] : std::string();
}

void MusicPlayer::DropPlaylist()
{
    Stop();
    if (!m_playlistIndex)
        return;
    // Written before the list is erased, as currentSong looks the name up in it.
    LogWarning(fmt::format("The song '{}' is missing or damaged, so the list '{}' is not played. Install the game again.",
                           currentSong(), m_playlists[*m_playlistIndex].name));
    // The lists behind it move down by one, so an index that was kept would name another list.
    m_playlists.erase(m_playlists.begin() + *m_playlistIndex);
    m_playlistIndex.reset();
    m_songIndex.reset();
}
