#pragma once
// Music: an Ogg Vorbis file that jobs decode some seconds ahead of what is heard. So no frame waits for it, and it plays on
// through a frame that takes long. It sounds on "bus:/Music", for as long as somebody holds it, and then fades.
//
//     m_song = MusicStream::Start("Sounds/Music/Redline");
//     if (!m_song->IsPlaying()) ...              // it has ended
#include "engine/jobs/Jobs.h"
#include <filesystem>

class MusicStream
{
public:
    // Null when there is no such file. It begins at its first note, or at its first, second.. entry; after the last comes
    // the first again.
    static std::shared_ptr<MusicStream> Start(std::string_view path, int entry = 0);

    bool IsPlaying() const { return !m_hasEnded; }                         // also while it is paused
    bool IsDamaged() const { return m_isDamaged; }                         // then it has ended

    float volume = 1;                          // 0 to 1; it glides to another one

    MusicStream(std::filesystem::path file, int entry);
    MusicStream(const MusicStream&) = delete;
    ~MusicStream();

private:
    friend void UpdateStreams(double seconds, bool mayWait);
    friend void PauseStreams(bool paused);
    friend void ReleaseStreamSources();

    class Decoder;
    struct Piece
    {
        std::vector<int16_t> samples;          // channels take turns
        int channels = 0, rate = 0;
        double end = 0, songLength = 0;        // seconds
        bool isLast = false, isDamaged = false;
    };
    void Play(double seconds, bool mayWait);
    bool FallSilent(double seconds);
    void DecodeNext();
    void Take(const Piece& piece);
    int QueuedPieces() const;
    void DropPlayedPieces();
    void ReleaseSource();

    std::shared_ptr<Decoder> m_decoder;        // only the job touches it
    Job<Piece> m_next;
    uint32_t m_source = 0;                     // of the sound card
    double m_position = 0;                     // seconds by the clock, which counts where there is no card
    double m_queuedUntil = 0;                  // seconds
    std::optional<double> m_length;            // seconds; known with the first piece
    double m_silentFor = 0;                    // seconds
    float m_glidingVolume = 0;
    bool m_hasBegun = false, m_isAllQueued = false, m_isPaused = false, m_hasEnded = false, m_isDamaged = false;
};

// For Sound.cpp.
void UpdateStreams(double seconds, bool mayWait);      // a recording waits for the jobs, so that it is the same every time
void PauseStreams(bool paused);
void ReleaseStreamSources();                           // the card is about to go; they go on without, and with the next
