#include "engine/render/Texture.h"
#include "engine/render/OpenGl.h"
#include "engine/render/TextureChanges.h"
#include <bit>
#include <cstring>

namespace
{
// The internal format is what the card stores; format and type describe the pixels in our memory.
// The bytes serve to check the size of what is handed over.
struct CardFormat
{
    GLint internal;
    GLenum format, type;
    int bytes;                                     // of a pixel
};

// The internal formats name their sizes, because glTexStorage2D and the renderbuffers of MakeFrame
// take no others.
CardFormat FormatOf(TextureFormat format)
{
    switch (format)
    {
    case TextureFormat::Rgba8: return {GL_RGBA8, GL_RGBA, GL_UNSIGNED_BYTE, 4};
    case TextureFormat::Rgb8: return {GL_RGB8, GL_RGB, GL_UNSIGNED_BYTE, 3};
    case TextureFormat::R8: return {GL_R8, GL_RED, GL_UNSIGNED_BYTE, 1};
    case TextureFormat::Rg8: return {GL_RG8, GL_RG, GL_UNSIGNED_BYTE, 2};
    case TextureFormat::Rgb565: return {GL_RGB565, GL_RGB, GL_UNSIGNED_SHORT_5_6_5, 2};
    case TextureFormat::Rgba16F: return {GL_RGBA16F, GL_RGBA, GL_HALF_FLOAT, 8};
    case TextureFormat::R11G11B10F: return {GL_R11F_G11F_B10F, GL_RGB, GL_UNSIGNED_INT_10F_11F_11F_REV, 4};
    }
    throw std::logic_error("Unknown texture format");
}

GLint WrapOf(TextureWrap wrap)
{
    switch (wrap)
    {
    case TextureWrap::Repeat: return GL_REPEAT;
    case TextureWrap::Clamp: return GL_CLAMP_TO_EDGE;
    case TextureWrap::Mirror: return GL_MIRRORED_REPEAT;
    }
    throw std::logic_error("Unknown texture wrap");
}

// The filter for a picture drawn smaller than it is. Only Trilinear blends two levels; without
// mipmaps it is the same as plain linear.
GLint SmallFilterOf(const TextureOptions& options)
{
    const bool point = options.filter == TextureFilter::Point;
    if (!options.mipmaps)
        return point ? GL_NEAREST : GL_LINEAR;
    if (point)
        return GL_NEAREST_MIPMAP_NEAREST;
    return options.filter == TextureFilter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR : GL_LINEAR_MIPMAP_NEAREST;
}

// The smaller levels of the bound picture. A driver without a card would first compile shaders for that, for a third of a second.
void AddHalves(std::span<const std::byte> pixels, int width, int height, int level = 1)
{
    // The recursion ends here, after the level of one pixel.
    if (width == 1 && height == 1)
        return;
    // Odd sides round down, as OpenGL counts its levels: 5 x 3 becomes 2 x 1, and the last column
    // and row are left out.
    const int columns = std::max(width / 2, 1), rows = std::max(height / 2, 1);
    // A side of one pixel has no neighbour, so the offset is 0 and the same pixel counts twice,
    // which leaves the mean right.
    const int right = width > 1 ? 4 : 0, up = height > 1 ? width * 4 : 0;      // bytes to the neighbours
    std::vector<uint32_t> half(size_t(columns * rows));
    uint32_t* to = half.data();
    for (int y = 0; y < rows; ++y)
        for (int x = 0; x < columns; ++x)
        {
            // Two channels are added at once, each with room to overflow.
            constexpr uint32_t everyOther = 0x00FF00FF, rounding = 0x00020002;
            // Adding 2 before the division by 4 rounds to the nearest: 10, 11, 11, 11 give 45 / 4,
            // so 11. The largest sum is 4 * 255 + 2 = 1022, which cannot reach the next channel 16
            // bits higher.
            uint32_t even = rounding, odd = rounding;
            for (const int neighbour : {0, right, up, up + right})
            {
                uint32_t pixel;
                // Copied, as bytes need not be aligned for a uint32_t. The factor 8 is two pixels
                // of 4 bytes: x and y count in the half picture, width in the full one.
                std::memcpy(&pixel, pixels.data() + (y * width + x) * 8 + neighbour, 4);
                even += pixel & everyOther;
                odd += pixel >> 8 & everyOther;
            }
            *to++ = (even >> 2 & everyOther) | (odd >> 2 & everyOther) << 8;
        }
    glTexSubImage2D(GL_TEXTURE_2D, level, 0, 0, columns, rows, GL_RGBA, GL_UNSIGNED_BYTE, half.data());
    // The next level is made from this one, not from the full picture, so the work shrinks to
    // about a quarter each time.
    AddHalves(std::as_bytes(std::span(half)), columns, rows, level + 1);
}

// OpenGL gets only a pointer and would read past the end of a span that is too short. Rows have no
// padding: 3 x 2 pixels of Rgb8 are 18 bytes.
void CheckSize(std::span<const std::byte> pixels, int width, int height, const CardFormat& format)
{
    if (pixels.size() != size_t(width) * size_t(height) * size_t(format.bytes))
        throw std::logic_error(fmt::format("A texture of {} x {} needs {} bytes, not {}", width, height,
                                           size_t(width) * size_t(height) * size_t(format.bytes), pixels.size()));
}

// The present settings. They are kept here for textures that are made later, and touch only those
// with mipmaps.
int textureLimit = 0, anisotropy = 1;

// The list may be null, for instance without a context; then the answer is no.
bool HasExtension(std::string_view name)
{
    const auto* extensions = reinterpret_cast<const char*>(glGetString(GL_EXTENSIONS));
    return extensions && std::string_view(extensions).find(name) != std::string_view::npos;
}

// Leaves the texture bound to unit 0. The wish is cut to what the card can do: 16 becomes 8 where
// 8 is the most.
void ApplyAnisotropy(const Texture& texture)
{
    constexpr GLenum wanted = 0x84FE, limit = 0x84FF;      // the extension's names for them
    if (!texture.handle() || !HasExtension("GL_EXT_texture_filter_anisotropic"))
        return;
    if (std::string_view(reinterpret_cast<const char*>(glGetString(GL_RENDERER))).starts_with("llvmpipe"))
        return;                                    // it offers them, but is slow with them and leaves speckles
    GLfloat most = 1;
    glGetFloatv(limit, &most);
    Graphics::BindTexture(0, texture.handle());
    glTexParameterf(GL_TEXTURE_2D, wanted, std::clamp(float(anisotropy), 1.0f, most));
}

// Plain pointers: the constructor adds a texture, the destructor takes it out. The list is never
// destroyed, so a texture in a static object can still do that when the program ends.
std::vector<const Texture*>& Mipmapped()
{
    static auto& textures = *new std::vector<const Texture*>;
    return textures;
}

// Keeps the largest levels from being sampled but does not free them: with 1, a picture of 1024
// pixels looks like one of 512. -1000 is OpenGL's own default, which means no limit.
void ApplyLimit(const Texture& texture)
{
    if (!texture.handle())
        return;
    Graphics::BindTexture(0, texture.handle());
    glTexParameterf(GL_TEXTURE_2D, GL_TEXTURE_MIN_LOD, textureLimit > 0 ? float(textureLimit) : -1000.0f);
}
}

// The new value is stored before the loop, because ApplyLimit reads it from there.
void SetTextureLimit(int halvings)
{
    if (std::exchange(textureLimit, halvings) != halvings)
        for (const Texture* texture : Mipmapped())
            ApplyLimit(*texture);
}

// Going back to 1 must also pass through the loop, or older textures would keep their former
// value.
void SetAnisotropy(int samples)
{
    if (std::exchange(anisotropy, samples) != samples)
        for (const Texture* texture : Mipmapped())
            ApplyAnisotropy(*texture);
}

// Clamped first, since a cast of too large a number would wrap: 1.2 is 306, which would become 50.
// 0.5 becomes 128.
Color32::Color32(const Color& color)
{
    const auto byte = [](float value) { return uint8_t(std::lround(Clamp01(value) * 255)); };
    r = byte(color.r);
    g = byte(color.g);
    b = byte(color.b);
    a = byte(color.a);
}

// Wrong sizes throw before anything is made on the card, and also when there is no session.
// Without pixels the storage is only reserved and its contents are undefined.
Texture::Texture(int width, int height, const TextureOptions& options, std::span<const std::byte> pixels)
    : m_width(width), m_height(height), m_options(options), m_session(Graphics::Session())
{
    if (width < 1 || height < 1 || width > 8192 || height > 8192)
        throw std::logic_error(fmt::format("A texture cannot be {} x {} pixels", width, height));
    const CardFormat format = FormatOf(options.format);
    if (!pixels.empty())
        CheckSize(pixels, width, height, format);
    if (!m_session)
        return;
    ++textureChanges;
    glGenTextures(1, &m_handle);
    Graphics::BindTexture(0, m_handle);
    // By default OpenGL expects rows to begin at multiples of 4 bytes: it would take 12 for a row
    // of 3 Rgb8 pixels, which has 9.
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    // All levels at once: a driver that learns of them one by one moves the picture to new memory, twice.
    const int levels = options.mipmaps ? std::bit_width(unsigned(std::max(width, height))) : 1;
    // Such storage cannot change its size or format later. 1024 x 512 pixels with mipmaps have 11
    // levels, from 1024 down to 1.
    glTexStorage2D(GL_TEXTURE_2D, levels, GLenum(format.internal), width, height);
    if (!pixels.empty())
        glTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, width, height, format.format, format.type, pixels.data());
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, SmallFilterOf(options));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, options.filter == TextureFilter::Point ? GL_NEAREST : GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, WrapOf(options.wrap));
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, WrapOf(options.wrap));
    if (!options.mipmaps)
        return;
    // AddHalves knows only pixels of four single bytes; other formats are left to the driver.
    // Without pixels the smaller levels stay unfilled.
    if (options.format == TextureFormat::Rgba8 && !pixels.empty())
        AddHalves(pixels, width, height);
    else if (!pixels.empty())
        glGenerateMipmap(GL_TEXTURE_2D);
    Mipmapped().push_back(this);
    ApplyLimit(*this);
    if (anisotropy > 1)
        ApplyAnisotropy(*this);
}

Texture::~Texture()
{
    if (m_options.mipmaps)
        std::erase(Mipmapped(), this);
    // Of an earlier session there is nothing to delete: its number may by now belong to a texture
    // of the present one.
    if (const unsigned onCard = handle())
    {
        Graphics::BindTexture(0, 0);
        glDeleteTextures(1, &onCard);
        Graphics::ForgetState();                   // the number may come back for another texture
    }
}

unsigned Texture::handle() const
{
    return m_session == Graphics::Session() ? m_handle : 0;
}

// A wrong number of bytes throws in the constructor, before this texture has changed. The old
// pixels go away with the local object. The handle is another one afterwards, so a number that was
// kept from before is no longer valid.
void Texture::Replace(std::span<const std::byte> pixels)
{
    Texture fresh(m_width, m_height, m_options, pixels);
    SwapPixels(fresh);
}

// Handle and session belong together, as handle() compares them. Size and options are not swapped,
// so both textures must agree in them.
void Texture::SwapPixels(Texture& other)
{
    std::swap(m_handle, other.m_handle);
    std::swap(m_session, other.m_session);
}

// Render textures

RenderTexture::RenderTexture(int width, int height, const TextureOptions& options, int depthBits, int samples)
    : Texture(width, height, options), m_samples(samples)
{
    if (!m_handle)
        return;
    Graphics::MakeFrame(*this, depthBits);
    // The storage is new and holds anything until it is cleared.
    Clear();
}

// Runs before the destructor of Texture, so the frames go first and then the picture attached to
// them.
RenderTexture::~RenderTexture()
{
    if (handle())
        Graphics::FreeFrame(*this);
}

// Makes one framebuffer around the texture and, for several samples, a second one around a buffer
// that holds them. The depth buffer is attached to the one bound last, which is the one with the
// samples if there is one.
void Graphics::MakeFrame(RenderTexture& texture, int depthBits)
{
    const DrawingInto before(nullptr);             // binds again what is being drawn into
    GLint most = 1;
    glGetIntegerv(GL_MAX_SAMPLES, &most);
    // Written back, so that the texture knows what it really got: 8 wanted with 4 possible is 4.
    texture.m_samples = std::min(texture.m_samples, most);
    const bool several = texture.m_samples > 1;
    const int width = texture.m_width, height = texture.m_height;
    // Colour and depth must have the same number of samples, or the framebuffer is not complete;
    // so both come from here.
    const auto makeStorage = [&](unsigned& buffer, GLenum format)
    {
        glGenRenderbuffers(1, &buffer);
        glBindRenderbuffer(GL_RENDERBUFFER, buffer);
        if (several)
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, texture.m_samples, format, width, height);
        else
            glRenderbufferStorage(GL_RENDERBUFFER, format, width, height);
    };
    glGenFramebuffers(1, &texture.m_frame);
    glBindFramebuffer(GL_FRAMEBUFFER, texture.m_frame);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture.m_handle, 0);
    if (several)
    {
        glGenFramebuffers(1, &texture.m_samplesFrame);
        glBindFramebuffer(GL_FRAMEBUFFER, texture.m_samplesFrame);
        makeStorage(texture.m_samplesColor, GLenum(FormatOf(texture.m_options.format).internal));
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_RENDERBUFFER, texture.m_samplesColor);
    }
    if (depthBits > 0)
    {
        // 1 to 16 bits become 16, anything above becomes 24.
        makeStorage(texture.m_depth, depthBits > 16 ? GL_DEPTH_COMPONENT24 : GL_DEPTH_COMPONENT16);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, GL_DEPTH_ATTACHMENT, GL_RENDERBUFFER, texture.m_depth);
    }
    if (glCheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        throw std::runtime_error("This graphics card cannot draw into such a texture");
}

void Graphics::FreeFrame(RenderTexture& texture)
{
    // A number is 0 where no such thing was made; OpenGL skips those.
    const unsigned frames[] = {texture.m_frame, texture.m_samplesFrame};
    const unsigned buffers[] = {texture.m_depth, texture.m_samplesColor};
    glDeleteFramebuffers(2, frames);
    glDeleteRenderbuffers(2, buffers);
}

void RenderTexture::Clear(const Color& color)
{
    if (!handle())
        return;
    const DrawingInto drawing(this);
    Graphics::Set({});                             // or the depth would stay
    glClearColor(color.r, color.g, color.b, color.a);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
}

// Tells the driver that it need not keep the colours. They are undefined until something is drawn
// again.
void RenderTexture::Discard()
{
    if (!handle())
        return;
    const DrawingInto before(nullptr);
    const GLenum color = GL_COLOR_ATTACHMENT0;
    glBindFramebuffer(GL_FRAMEBUFFER, m_frame);
    glInvalidateFramebuffer(GL_FRAMEBUFFER, 1, &color);
}

// Whoever shows what llvmpipe has drawn lately makes it finish all that it still draws, each time anew. So the picture moves to
// memory that nothing was ever drawn into, which costs one such wait.
void RenderTexture::Settle()
{
    if (!handle())
        return;
    Texture fresh(m_width, m_height, m_options);
    const DrawingInto before(nullptr);
    // The copy below reads from the bound framebuffer and writes into the bound texture, so both
    // must be set.
    glBindFramebuffer(GL_FRAMEBUFFER, m_frame);
    Graphics::BindTexture(0, fresh.handle());
    glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, m_width, m_height);
    if (m_options.mipmaps)
        glGenerateMipmap(GL_TEXTURE_2D);
    SwapPixels(fresh);
    // The frame still refers to the old texture, which dies with the local object, so the new one
    // has to be attached.
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_handle, 0);
}

// The lowest row comes first. Without a texture on the card the result still has its full size, so
// a caller may index it.
std::vector<Color32> RenderTexture::Read() const
{
    std::vector<Color32> pixels(size_t(m_width) * size_t(m_height));
    if (!handle())
        return pixels;
    const DrawingInto before(nullptr);
    glBindFramebuffer(GL_FRAMEBUFFER, m_frame);
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glReadPixels(0, 0, m_width, m_height, GL_RGBA, GL_UNSIGNED_BYTE, pixels.data());
    return pixels;
}

// In place of the screen

static TextureOptions LikeScreen()
{
    GLint alphaBits = 0;
    if (Graphics::Session())
    {
        // The number of alpha bits is that of the bound framebuffer, so the screen must be bound
        // for the question.
        const DrawingInto screen(nullptr);
        glGetIntegerv(GL_ALPHA_BITS, &alphaBits);
    }
    return {.format = alphaBits > 0 ? TextureFormat::Rgba8 : TextureFormat::Rgb8};
}

ScreenImage::ScreenImage(int width, int height, int depthBits, int samples)
    : RenderTexture(width, height, LikeScreen(), depthBits, samples)
{
    m_finishesLate = true;
}

// Brings the samples into the texture, which has to happen before anyone reads it as a picture.
void ScreenImage::Resolve()
{
    if (!handle())
        return;
    const DrawingInto before(nullptr);
    Graphics::ResolveSamples(*this, m_frame);
}

// Spares one pass over all pixels. Drivers refuse it unless the screen's format is exactly ours.
bool ScreenImage::TryShowSamples()
{
    // m_fitsScreen is empty until the first try and then keeps the answer; empty is not equal to
    // false, so the first try gets past this. The sizes must agree because samples cannot be
    // scaled while they are resolved.
    if (!m_samplesFrame || m_fitsScreen == false || Graphics::SizeOf(this) != Graphics::SizeOf(nullptr))
        return false;
    const DrawingInto screen(nullptr);
    if (!m_fitsScreen)
        glGetError();                              // of somebody else
    Graphics::ResolveSamples(*this, 0);
    // Only the first try asks whether it worked. A refusal drew nothing, so Show goes the longer
    // way.
    if (!m_fitsScreen)
        m_fitsScreen = glGetError() == GL_NO_ERROR;
    return *m_fitsScreen;
}

void ScreenImage::Show()
{
    if (!handle() || TryShowSamples())
        return;
    Resolve();
    CopyPicture(*this, nullptr);
}

void ScreenImage::CopyScreen(const Rect& part)
{
    if (!handle())
        return;
    const DrawingInto screen(nullptr);
    // Only the target changes: the screen stays bound for reading.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, m_frame);
    const GLint left = GLint(part.x), low = GLint(part.y), right = GLint(part.XMax()), high = GLint(part.YMax());
    glBlitFramebuffer(left, low, right, high, left, low, right, high, GL_COLOR_BUFFER_BIT, GL_NEAREST);
}

namespace
{
// The depth bits stand beside the texture because Fits does not compare them; Temporary does.
struct Pooled
{
    std::unique_ptr<RenderTexture> texture;
    int depthBits;
};

std::vector<Pooled>& Pool()
{
    static auto& pool = *new std::vector<Pooled>;  // never destroyed: a static object may hold a texture longer
    return pool;
}

// A texture from a lost session has no handle while a session runs, so it never fits again.
// Without any session those without a handle do fit.
bool Fits(const RenderTexture& texture, int width, int height, const TextureOptions& options)
{
    const TextureOptions& has = texture.options();
    return texture.width() == width && texture.height() == height && (texture.handle() != 0) == (Graphics::Session() != 0) && has.format == options.format &&
           has.filter == options.filter && has.wrap == options.wrap && has.mipmaps == options.mipmaps;
}
}

// The pointer gives the texture back to the pool instead of deleting it. A reused one still shows
// what was last drawn into it; only a new one is cleared.
std::shared_ptr<RenderTexture> RenderTexture::Temporary(int width, int height, const TextureOptions& options, int depthBits)
{
    constexpr size_t most = 16;                    // unused ones that are kept
    std::unique_ptr<RenderTexture> found;
    // Once one is found its slot is empty, and the test of found comes first so that the slot is
    // not looked into again.
    for (Pooled& pooled : Pool())
        if (!found && pooled.depthBits == depthBits && Fits(*pooled.texture, width, height, options))
            found = std::move(pooled.texture);
    // Empty slots must go before the next search, which would follow their null pointers.
    std::erase_if(Pool(), [](const Pooled& pooled) { return !pooled.texture; });
    if (!found)
        found = std::make_unique<RenderTexture>(width, height, options, depthBits);
    const auto giveBack = [depthBits](RenderTexture* texture)
    {
        // The newest is at the back, so a seventeenth pushes out the one that has lain unused
        // longest.
        Pool().push_back({std::unique_ptr<RenderTexture>(texture), depthBits});
        if (Pool().size() > most)
            Pool().erase(Pool().begin());
    };
    return {found.release(), giveBack};
}
