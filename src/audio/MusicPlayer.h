#pragma once
// Plays the list of songs that is named after the game's state: "Garage" in GarageState. A state without a list leaves the
// music playing, and a race chooses one by its road. The lists stand in content/Sounds/Playlists.json. While cars race, the
// music makes room for them.
#include "engine/Object.h"
#include "engine/Random.h"
#include <map>

class BaseState;
class MusicStream;

class MusicPlayer : public Component
{
public:
    struct Playlist
    {
        std::string name;
        std::vector<std::string> songs;        // below Sounds/: "Music/Redline"
        std::optional<int> LastSongIndex;      // when it was last left
    };
    struct Playlists
    {
        bool random = false;                   // else in the order of the list; races take what they have not had lately
        std::vector<Playlist> playlists;
    };

    bool SetPlaylist(std::string_view name, bool autoPlay);    // false: it is unknown. The current one changes nothing either
    void NextTrack(bool isFirst = false);      // isFirst: of the list that has just been chosen
    void Play();                               // the current song, from the next of its entries
    void Stop();
    bool isPlaying() const { return m_source != nullptr; }
    std::string currentSong() const;           // empty when there is none

private:
    void OnEnable() override;
    void OnDisable() override;
    void Update() override;
    void Follow(BaseState& state);
    void DropPlaylist();
    void SetRacing(bool racing);
    int TakeLongestUnheard(bool isFirst);

    std::vector<Playlist> m_playlists;
    bool m_random = false;
    std::optional<int> m_playlistIndex, m_songIndex;
    std::shared_ptr<MusicStream> m_source;
    std::map<std::string, int> m_entries;      // of each song: where it begins next
    bool m_isRacing = false;
    float m_volume = 1;
    RandomSequence m_chance;
    Ref<BaseState> m_followedState;
    Subscription m_stateEntered, m_raceStarted, m_raceEnded;
};
