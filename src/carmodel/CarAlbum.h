#pragma once
// Finished pictures of cars, kept as files between runs: drawing those of a whole list takes most of a second. There is one for
// each name, which is replaced when the car looks different. They lie in cache/cars of the career's folder, and may be deleted.
#include "engine/jobs/Jobs.h"
#include "engine/render/Texture.h"

class CarAlbum
{
public:
    CarAlbum();
    static bool IsNew();                               // no run has kept a picture yet

    // `look` is all that the car wears. Empty when there is no picture of just that, or a damaged one.
    Job<std::optional<Picture>> Find(const std::string& name, std::string_view look) const;
    void Keep(const std::string& name, std::string_view look, Picture picture);

private:
    std::string HeadOf(std::string_view look) const;   // what the file begins with

    uint32_t m_edition = 0;                            // another one draws cars differently
    Job<bool> m_writing;                               // the latest file; the next one waits for it
};
