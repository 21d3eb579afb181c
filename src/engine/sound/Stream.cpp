/*
 * Plays music from Ogg Vorbis files in pieces of up to a second, decoded ahead in jobs and queued
 * on an OpenAL source. Start lists a stream and its first job begins at once; UpdateStreams then
 * has Play take the finished piece, queue it, ask for the next and delete those already heard.
 * m_queuedUntil links the steps: it is where the next piece begins. Without a card the position
 * goes on by the clock. A stream that nobody but the list holds is faded out and dropped.
 */
#include "engine/sound/Stream.h"
#include "engine/sound/Voices.h"
#include <AL/al.h>
#include <AL/alext.h>
#include <bit>
#include <charconv>
#define OV_EXCLUDE_STATIC_CALLBACKS
#include <vorbis/vorbisfile.h>

namespace
{
constexpr int piecesAhead = 8;                 // of a second each: so long may a frame take before the music stops
constexpr float glide = 0.8f;                  // seconds from silence to full volume, and back

std::vector<std::shared_ptr<MusicStream>>& Streams()
{
    static auto& streams = *new std::vector<std::shared_ptr<MusicStream>>;     // never destroyed: OpenAL may be gone by then
    return streams;
}

int SourceNumber(ALuint source, ALenum what)
{
    ALint number = 0;
    if (source != 0)
        alGetSourcei(source, what, &number);
    return number;
}
}

// Works inside jobs, one Read at a time, because DecodeNext is called only while m_next is empty.
// Each job shares ownership, so the decoder outlives a stream that is dropped meanwhile.
class MusicStream::Decoder
{
public:
    Decoder(std::filesystem::path path, int entry) : m_path(std::move(path)), m_entry(entry) {}
    ~Decoder()
    {
        if (m_isOpen)
            ov_clear(&m_file);
    }

    Piece Read(double from)                    // seconds after where it begins
    {
        m_isOpen = m_isOpen || ov_fopen(m_path.c_str(), &m_file) == 0;
        if (!m_isOpen || !IsPlainSong())
            return {.isDamaged = true};
        const double begin = Begin();
        const vorbis_info& format = *ov_info(&m_file, 0);
        Piece piece{.channels = format.channels, .rate = int(format.rate), .songLength = ov_time_total(&m_file, -1) - begin};
        // With an entry at 41.5 s, a `from` of 2 and 44100 Hz this is 43.5 * 44100 = 1918350. A
        // `from` beyond the end is held at the end and yields an empty last piece.
        const int64_t first = std::llround((begin + std::min(from, piece.songLength)) * piece.rate);
        // Pieces that follow each other need no seek, as the file already stands there.
        if (first != ov_pcm_tell(&m_file) && ov_pcm_seek(&m_file, first) != 0)
            piece.isLast = true;

        piece.samples.resize(size_t(piece.rate * piece.channels));
        const std::span bytes = std::as_writable_bytes(std::span(piece.samples));
        size_t filled = 0;
        // ov_read hands out less than is asked for, so it is repeated until the second is full. At
        // the end, or at an error other than a hole, what has been read becomes the last piece.
        while (filled < bytes.size() && !piece.isLast)
        {
            const long read = ov_read(&m_file, reinterpret_cast<char*>(&bytes[filled]), int(bytes.size() - filled),
                                      std::endian::native == std::endian::big, sizeof(int16_t), true, nullptr);
            filled += size_t(std::max(read, 0L));
            piece.isLast = read <= 0 && read != OV_HOLE;       // a hole is skipped
        }
        piece.samples.resize(filled / sizeof(int16_t));
        if (begin > 0 && from == 0)
            FadeIn(piece);
        piece.end = ov_time_tell(&m_file) - begin;
        return piece;
    }

private:
    // A single stream has one format throughout, and Take knows buffers for one or two channels
    // only.
    bool IsPlainSong()
    {
        const vorbis_info& format = *ov_info(&m_file, 0);
        return ov_streams(&m_file) == 1 && ov_pcm_total(&m_file, -1) > 0 && format.channels <= 2 && format.rate >= 8000
            && format.rate <= 192000;
    }

    // Its comments "ENTRY=41.5" say at which seconds it may begin.
    double Begin()
    {
        vorbis_comment* comments = ov_comment(&m_file, -1);
        const int count = vorbis_comment_query_count(comments, "ENTRY");
        double seconds = 0;
        if (m_entry > 0 && count > 0)
        {
            // Entries count from 1 and wrap: with three comments, 4 is the first again. Text that
            // is no number leaves 0, the start of the song.
            const std::string_view text = vorbis_comment_query(comments, "ENTRY", (m_entry - 1) % count);
            std::from_chars(text.data(), text.data() + text.size(), seconds);
        }
        return seconds > 0 && seconds < ov_time_total(&m_file, -1) ? seconds : 0;
    }

    static void FadeIn(Piece& piece)           // what still rings from the bar before would begin with a click
    {
        // A thirtieth of a second: 2940 numbers for stereo at 44100 Hz.
        const size_t length = std::min(piece.samples.size(), size_t(piece.rate * piece.channels) / 30);
        for (size_t i = 0; i < length; ++i)
            piece.samples[i] = int16_t(piece.samples[i] * int64_t(i) / int64_t(length));
    }

    std::filesystem::path m_path;
    int m_entry;
    OggVorbis_File m_file{};
    bool m_isOpen = false;
};

// The list keeps one share and the caller gets another; letting go of it is how the music is
// ended. Null when there is no such file.
std::shared_ptr<MusicStream> MusicStream::Start(std::string_view path, int entry)
{
    const std::optional<std::filesystem::path> file = FindResource(path, {".ogg"});
    return file ? Streams().emplace_back(std::make_shared<MusicStream>(*file, entry)) : nullptr;
}

MusicStream::MusicStream(std::filesystem::path file, int entry)
    : m_decoder(std::make_shared<Decoder>(std::move(file), entry))
{
    DecodeNext();
}

MusicStream::~MusicStream()
{
    ReleaseSource();
}

void MusicStream::DecodeNext()
{
    m_next = RunJob([decoder = m_decoder, from = m_queuedUntil] { return decoder->Read(from); });
}

void MusicStream::Take(const Piece& piece)
{
    m_isDamaged = piece.isDamaged;
    m_length = piece.songLength;
    // Without a card only the length is of use: Play needs it to tell when the song would be over.
    if (m_isDamaged || !HasSoundDevice())
        return;
    m_queuedUntil = piece.end;
    m_isAllQueued = piece.isLast;
    if (piece.samples.empty())
        return;
    if (m_source == 0)
    {
        alGenSources(1, &m_source);
        alSourcei(m_source, AL_SOURCE_RELATIVE, AL_TRUE);
        alSourcei(m_source, AL_DIRECT_CHANNELS_SOFT, AL_TRUE);     // left is left, not a loudspeaker in the world
    }
    ALuint buffer = 0;
    alGenBuffers(1, &buffer);
    alBufferData(buffer, piece.channels == 2 ? AL_FORMAT_STEREO16 : AL_FORMAT_MONO16, piece.samples.data(),
                 ALsizei(piece.samples.size() * sizeof(int16_t)), piece.rate);
    alSourceQueueBuffers(m_source, 1, &buffer);
}

int MusicStream::QueuedPieces() const
{
    return SourceNumber(m_source, AL_BUFFERS_QUEUED);
}

void MusicStream::DropPlayedPieces()
{
    for (int played = SourceNumber(m_source, AL_BUFFERS_PROCESSED); played > 0; --played)
    {
        ALuint buffer = 0;
        alSourceUnqueueBuffers(m_source, 1, &buffer);
        alDeleteBuffers(1, &buffer);
    }
}

void MusicStream::Play(double seconds, bool mayWait)
{
    const bool hasCard = HasSoundDevice();
    if (std::exchange(m_hasBegun, true))       // the first seconds passed before it was there
    {
        m_position += seconds;
        constexpr double longest = 0.1;        // seconds: while a scene loads, a song would be over in one frame
        // A frame of 2 s counts as 0.1 and moves the volume by 0.125.
        m_glidingVolume = MoveTowards(m_glidingVolume, volume, float(std::min(seconds, longest)) / glide);
    }
    else
        m_glidingVolume = volume;
    m_silentFor = 0;
    if (!hasCard)
        m_queuedUntil = m_position;
    // Comes before alSourcePlay, because a source that has run dry would start again with the
    // pieces still in its queue.
    DropPlayedPieces();
    // Without mayWait one finished piece at most is taken in a frame. With it, the loop goes on
    // until the queue is full or the song is all queued, so a recording has no gaps.
    do
    {
        if (m_next && (mayWait || m_next.IsDone()))
            Take(std::exchange(m_next, {}).Result());
        if (!m_next && hasCard && !m_isAllQueued && !m_isDamaged && QueuedPieces() < piecesAhead)
            DecodeNext();
    } while (mayWait && m_next);

    if (QueuedPieces() > 0)
    {
        alSourcef(m_source, AL_GAIN, std::clamp(BusGain("bus:/Music") * m_glidingVolume, 0.0f, 1.0f));
        if (SourceNumber(m_source, AL_SOURCE_STATE) != AL_PLAYING)     // at first, after a pause, or when it has run dry
            alSourcePlay(m_source);
    }
    m_hasEnded = m_isDamaged || (hasCard ? m_isAllQueued && QueuedPieces() == 0 : m_length && m_position >= *m_length);
}

// A source that is halted at once clicks. So it is turned down first, and halted when the card has heard of that.
bool MusicStream::FallSilent(double seconds)
{
    constexpr double cardsDelay = 0.1;         // seconds
    if (m_source == 0)
        return true;
    alSourcef(m_source, AL_GAIN, 0);
    // Compares the time before this call. In steps of 0.05 s the first two calls return false and
    // the third halts the source.
    if (std::exchange(m_silentFor, m_silentFor + seconds) < cardsDelay)
        return false;
    alSourcePause(m_source);
    return true;
}

void MusicStream::ReleaseSource()
{
    if (m_source == 0)
        return;
    // Stopping marks the whole queue as played, so that DropPlayedPieces can take out and delete
    // all of it.
    alSourceStop(m_source);
    DropPlayedPieces();
    alDeleteSources(1, &m_source);
    m_source = 0;
    // What was queued but not heard is lost, so decoding goes back to the position reached.
    m_queuedUntil = m_position;
    m_isAllQueued = false;
}

void UpdateStreams(double seconds, bool mayWait)
{
    for (std::shared_ptr<MusicStream>& stream : Streams())
    {
        // One share is the list's own. With no other, the volume glides to 0 in Play, FallSilent
        // halts the source, and the entry is set to null, to be erased after the loop.
        const bool isHeld = stream.use_count() > 1;
        if (!isHeld)
            stream->volume = 0;
        if ((isHeld || stream->m_glidingVolume > 0) && !stream->m_isPaused && !stream->m_hasEnded)
            stream->Play(seconds, mayWait);
        else if (stream->FallSilent(seconds) && !isHeld)
            stream = nullptr;
    }
    std::erase(Streams(), nullptr);
}

void PauseStreams(bool paused)
{
    for (const std::shared_ptr<MusicStream>& stream : Streams())
        stream->m_isPaused = paused;
}

void ReleaseStreamSources()
{
    for (const std::shared_ptr<MusicStream>& stream : Streams())
        stream->ReleaseSource();
}
