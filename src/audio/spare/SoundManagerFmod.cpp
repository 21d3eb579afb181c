/*
 * Changes the music player's playlist and on restart moves to the next track; without a player or
 * name nothing happens.
 */
#include "audio/Audio.h"
#include "audio/MusicPlayer.h"
#include "core/DependencyInjector.h"

void SoundManagerFmod::SetMusicPlaylist(std::string_view name, bool restart)
{
    MusicPlayer* player = DependencyInjector::Resolve<MusicPlayer>();
    if (!player || name.empty())
        return;
    player->SetPlaylist(name, !restart);
    if (restart)
        player->NextTrack();
}
