// Makes a song of the game from its score: songs <score> <sound font> <file.ogg>.
#include "Mix.h"
#include <algorithm>
#include <cstdio>
#include <fstream>
#include <sstream>
#include <vorbis/vorbisenc.h>

namespace
{
// Samples go into the encoder, come out as blocks, become packets, and the stream packs these into
// pages for the file. Both sides must be equally long, as only the left one is measured.
void WriteOggVorbis(const Stereo& sound, const std::vector<double>& entries, std::ostream& file)
{
    constexpr float quality = 0.3f;    // about 110 kbit/s
    vorbis_info info;
    vorbis_info_init(&info);
    if (vorbis_encode_init_vbr(&info, 2, songRate, quality) != 0)
        throw std::runtime_error("the Vorbis encoder does not start");
    vorbis_dsp_state encoder;
    vorbis_block block;
    vorbis_comment comment;
    ogg_stream_state stream;
    vorbis_analysis_init(&encoder, &info);
    vorbis_block_init(&encoder, &block);
    vorbis_comment_init(&comment);
    // Each entry becomes a tag of its own, in seconds with six decimals: 12.5 is written as
    // "12.500000".
    for (const double seconds : entries)
        vorbis_comment_add_tag(&comment, "ENTRY", std::to_string(seconds).c_str());
    ogg_stream_init(&stream, 1);       // always the same serial number, so the same score gives the same file

    // The function handed in decides when a page is due: flush gives out part-filled ones too,
    // pageout waits until one is full or the stream ends.
    const auto writePages = [&](int (*nextPage)(ogg_stream_state*, ogg_page*))
    {
        for (ogg_page page; nextPage(&stream, &page) != 0;)
        {
            file.write(reinterpret_cast<const char*>(page.header), page.header_len);
            file.write(reinterpret_cast<const char*>(page.body), page.body_len);
        }
    };
    ogg_packet headers[3];
    vorbis_analysis_headerout(&encoder, &comment, &headers[0], &headers[1], &headers[2]);
    for (ogg_packet& header : headers)
        ogg_stream_packetin(&stream, &header);
    // Flushed so that the sound begins on a fresh page, as Ogg Vorbis demands.
    writePages(ogg_stream_flush);

    for (size_t done = 0, count = 1; count > 0; done += count)     // the last round, of no samples, ends the stream
    {
        // 2500 samples go in as 1024, 1024, 452 and 0.
        count = std::min<size_t>(sound.left.size() - done, 1024);
        float** sides = vorbis_analysis_buffer(&encoder, int(count));
        std::copy_n(sound.left.data() + done, count, sides[0]);
        std::copy_n(sound.right.data() + done, count, sides[1]);
        vorbis_analysis_wrote(&encoder, int(count));
        // A round may yield no block or several, because the encoder holds samples back until it
        // has enough for its next window.
        while (vorbis_analysis_blockout(&encoder, &block) == 1)
        {
            // No packet is asked for here: the bitrate manager takes the block and hands the
            // packets out below.
            vorbis_analysis(&block, nullptr);
            vorbis_bitrate_addblock(&block);
            for (ogg_packet packet; vorbis_bitrate_flushpacket(&encoder, &packet) == 1;)
                ogg_stream_packetin(&stream, &packet);
            writePages(ogg_stream_pageout);
        }
    }
    ogg_stream_clear(&stream);
    vorbis_comment_clear(&comment);
    vorbis_block_clear(&block);
    vorbis_dsp_clear(&encoder);
    vorbis_info_clear(&info);
}

void MakeSong(const std::string& scoreFile, const std::string& soundFont, const std::string& songFile)
{
    std::ostringstream text;
    // Inserting no characters counts as a failure, so an empty score is refused just like a
    // missing one.
    if (!(text << std::ifstream(scoreFile).rdbuf()))
        throw std::runtime_error("cannot read it");
    const Score score = ReadScore(text.str());
    const Stereo sound = MixSong(score, soundFont);
    // Opening empties the file, so it waits until the score is read and mixed: a mistake there
    // leaves an older song as it was.
    std::ofstream file(songFile, std::ios::binary);
    WriteOggVorbis(sound, score.entries, file);
    // Flushing brings out errors of the last writes, and a file that could not be opened shows
    // here as well.
    if (!file.flush())
        throw std::runtime_error("cannot write " + songFile);
}
}

int main(int argc, char** argv)
{
    // The program's own name is the first of the four. A wrong call ends with 2, a song that fails
    // with 1, so a build can tell them apart.
    if (argc != 4)
    {
        std::fprintf(stderr, "songs <score> <sound font> <file.ogg>\n");
        return 2;
    }
    try
    {
        MakeSong(argv[1], argv[2], argv[3]);
        return 0;
    }
    catch (const std::exception& error)
    {
        std::fprintf(stderr, "%s: %s\n", argv[1], error.what());
        return 1;
    }
}
