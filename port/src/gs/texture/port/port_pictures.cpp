/*
 * Turns a picture number into a texture, making it on demand. qvo_texture picks the source by
 * range: files, languages and orbs are made once and kept in slots, lettering likewise in pairs,
 * while text lines and the movie are renewed when their content changes. A replaced texture goes
 * through Texture_Retire, because recorded draws may still name it. Whatever can't be made shows
 * as gsWhite, except the movie, which falls back to a still picture.
 */
#include "gs/texture/port/port_pictures.h"

#include "audio/menu_movie.h"
#include "core/environment.h"
#include "gs/chain.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/texture/mipmaps.h"
#include "gs/texture/port/mode_names.h"
#include "gs/texture/port/port_artwork.h"
#include "gs/texture/port/rank_orb.h"
#include "gs/texture/retired.h"
#include "menus/port_screen.h"
#include "menus/text_lines.h"
#include "platform/clock.h"
#include "text/labels/menu_labels.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

// Numbers below kArtworkFiles are files and need no name here, but for the still that stands in
// for the movie.
enum Number : i32 {
    kMovieStill = 25,
    kLettering = 54, // two pictures for each mode's name
    kMovie = 58,
    kEmblem = 59,
    kHudLettering = 60, // likewise, for the options
    kLanguages = 512,
    kOrbs = 544, // without a star, with one to seven
};
constexpr const char *kLetteringNames[] = {"Mirovane Talvesh Online", "Zuv Urav", "Zuv Urav HUD"};
constexpr i32 kMenuNames = 2;
constexpr i32 kLanguageCount = 3;
constexpr i32 kOrbCount = 8;

// A picture that is made when it is first asked for, and never tried again.
struct Slot {
    GsTexture texture;
    bool tried;
};

template <class Make>
GsTexture get(Slot *slot, Make make)
{
    // Without a free slot in the back end nothing is tried, so a later request gets another
    // chance. Once make has run, even a failure is final.
    if (!slot->tried && sBackend->slots() > 0) {
        slot->texture = make();
        slot->tried = true;
    }
    return slot->texture ? slot->texture : gsWhite;
}

GsTexture upload(Artwork artwork)
{
    // Read before the pixels are moved away, for the message below.
    const auto width = static_cast<u32>(artwork.pixels.width), height = static_cast<u32>(artwork.pixels.height);
    const GsTexture texture = qvo_upload(std::move(artwork.pixels));
    if (texture)
        std::fprintf(stderr, "klw: artwork: %s (%ux%u)\n", artwork.source.c_str(), width, height);
    else
        std::fprintf(stderr, "klw: artwork: cannot read %s\n", artwork.source.c_str());
    return texture;
}

GsTexture file(i32 number)
{
    // One slot more than there are files, for the emblem.
    static Slot slots[kArtworkFiles + 1];
    return get(&slots[number], [number] { return upload(Artwork_Read(number)); });
}

GsTexture rankOrb(i32 stars)
{
    static Slot slots[kOrbCount];
    return get(&slots[stars], [stars] { return qvo_upload(RankOrb_Draw(stars)); });
}

Artwork readLanguage(i32 index)
{
    u8 *bytes = nullptr;
    i32 width = 0, height = 0;
    if (!MenuLabels_LanguageArtPixels(kLanguages + index, &bytes, &width, &height))
        return {{}, "EU disc selector textures"};
    Pixels pixels(bytes, width, height);
    // All but the first come with the console's alpha.
    for (u32 i = 0; index > 0 && i < pixels.count(); i++) {
        u32 &pixel = pixels.words[i];
        // Doubles the alpha to an ordinary one, so that the conversion below suits every index:
        // 0x80 becomes 255 and then 128 again, 0x40 becomes 128 and then 64.
        pixel = (pixel & 0xFFFFFF) | std::min((pixel >> 24) * 2, 255u) << 24;
    }
    Artwork_ToGsAlpha(&pixels);
    return {std::move(pixels), "EU disc ZUQ3EU0.AFS selector texture " + std::to_string(index)};
}

GsTexture language(i32 index)
{
    static Slot slots[kLanguageCount];
    return get(&slots[index], [index] { return upload(readLanguage(index)); });
}

// In the game's own lettering if its data has one that can be used, else in a font. Clear without either.
struct Lettering {
    GsTexture textures[2];
    bool tried;

    // Makes both pictures of a name at once, the plain one first and the lit one second. The
    // game's data gives either both or none.
    void make(const char *mode)
    {
        constexpr i32 kWidth = 512, kHeight = 32;
        const char *data = Port_GetEnv("KLW_DATA");
        u8 *drawn[2] = {};
        const i32 made = MenuLabels_KlxMainItem(data ? data : "gamedata", mode, drawn);
        for (i32 i = 0; i < 2; i++) {
            Pixels pixels = made ? Pixels(drawn[i], kWidth, kHeight) : ModeName_Draw(mode, i == 1);
            // One clear pixel takes the place of a missing picture. Without it the texture would
            // be 0 and lettering() would show a white box.
            if (!pixels.words)
                pixels = Pixels(std::calloc(1, 4), 1, 1);
            Artwork_ToGsAlpha(&pixels);
            textures[i] = qvo_upload(std::move(pixels));
        }
        tried = true;
    }
};

GsTexture lettering(i32 index)
{
    static Lettering names[std::size(kLetteringNames)];
    Lettering &mode = names[index / 2];
    if (!mode.tried && sBackend->slots() > 0)
        mode.make(kLetteringNames[index / 2]);
    // Index 5 is the second picture of the third name.
    return mode.textures[index % 2] ? mode.textures[index % 2] : gsWhite;
}

struct TextLine {
    GsTexture texture;
    u32 version;
    u32 frame;
};

// Replaces the line's texture only when the new one exists. Each early return leaves the old
// picture, and its old version, in place, so a later request tries again.
void drawLine(i32 number, TextLine *line)
{
    static const bool plain = Port_EnvIsZero("KLX_TEXT_MIPS");
    // Room for the old texture is made sure of first, since after the upload there is no way back.
    if (sBackend->slots() < 1 || !Texture_CanRetire())
        return;
    u32 version = 0;
    i32 width = 0, height = 0;
    u8 *drawn = QvoText_Pixels(number, &version, &width, &height);
    if (!drawn)
        return;
    Pixels pixels(drawn, width, height);
    const GsTexture texture = plain ? Mipmaps_UploadPlain(std::move(pixels)) : qvo_upload(std::move(pixels));
    if (!texture)
        return;
    if (line->texture)
        Texture_Retire(line->texture);
    *line = {texture, version, gGsFrame};
}

GsTexture textLine(i32 number)
{
    static TextLine lines[kTextLineCount];
    TextLine *line = &lines[number - kFirstTextLine];
    // A line drawn in this frame is kept even if its text has changed since, so it uses up at most
    // one retired texture a frame.
    const bool current = line->texture && (line->frame == gGsFrame || line->version == QvoText_Version(number));
    if (!current)
        drawLine(number, line);
    return line->texture ? line->texture : gsWhite;
}

GsTexture sTagMovieTex;
u32 sTagMovieSerial;
u64 sTagMovieSeen;
u32 sTagMovieFrame; // of the last draw that showed it

// Tests look at the movie at every other picture.
void captureMovie()
{
    constexpr i32 kFirstCapture = 200, kMostCaptures = 240;
    static i32 captures;
    static u32 lastSerial;
    // Waits until the serial has moved on by two. The requests are numbered from 200 to 439 and
    // then stop.
    if (captures >= kMostCaptures || sTagMovieSerial < lastSerial + 2 || !Port_GetTestEnv("KLX_TAG_MOVIE_CAPTURE"))
        return;
    lastSerial = sTagMovieSerial;
    gPortTagUiCaptureRequest = kFirstCapture + captures++;
}

// Brings the movie's texture up to date. When there is no new picture the last one stays; when the
// size has changed, the old texture is retired and another created.
void takeMoviePicture()
{
    static i32 textureWidth, textureHeight;
    i32 width = 0, height = 0;
    u8 *bytes = TagMenuMovie_Pixels(&width, &height, &sTagMovieSerial);
    if (!bytes)
        return;
    Pixels pixels(bytes, width, height);
    // Pixels already owns the bytes here, so the return below frees them.
    if (sTagMovieTex && (width != textureWidth || height != textureHeight)) {
        if (!Texture_CanRetire())
            return;
        Texture_Retire(std::exchange(sTagMovieTex, 0));
    }
    if (!sTagMovieTex)
        sTagMovieTex = sBackend->tex_create(static_cast<u32>(width), static_cast<u32>(height), 0, 1);
    textureWidth = width;
    textureHeight = height;
    // The words are released to the back end. The byte count comes from width and height alone, so
    // it doesn't matter which argument is evaluated first.
    if (sTagMovieTex)
        sBackend->tex_upload(sTagMovieTex, 0, static_cast<u32>(width), static_cast<u32>(height), 0,
                             pixels.words.release(), pixels.count() * 4);
    else
        sTagMovieSerial = 0;
}

GsTexture movie()
{
    if (Port_GetTestEnv("KLX_TAG_MOVIE_DISABLE"))
        return file(kMovieStill);
    // Noted before anything can fail, because TagMenuMovie_RetireTexture goes by when the movie
    // was asked for, not by whether it had a picture.
    sTagMovieSeen = Clock_Now();
    sTagMovieFrame = gGsFrame;
    takeMoviePicture();
    captureMovie();
    return sTagMovieTex && sTagMovieSerial ? sTagMovieTex : file(kMovieStill);
}

bool isIn(i32 number, i32 first, i32 count)
{
    return number >= first && number < first + count;
}

} // namespace

GsTexture qvo_texture(i32 number)
{
    if (isIn(number, 0, kArtworkFiles))
        return file(number);
    if (isIn(number, kLettering, 2 * kMenuNames))
        return lettering(number - kLettering);
    // The HUD pair follows the menu names in the table, so 60 becomes index 4.
    if (isIn(number, kHudLettering, 2))
        return lettering(number - kHudLettering + 2 * kMenuNames);
    if (number == kMovie)
        return movie();
    if (number == kEmblem)
        return file(kArtworkEmblem);
    if (isIn(number, kFirstTextLine, kTextLineCount))
        return textLine(number);
    if (isIn(number, kLanguages, kLanguageCount))
        return language(number - kLanguages);
    if (isIn(number, kOrbs, kOrbCount))
        return rankOrb(number - kOrbs);
    return gsWhite;
}

// Destroys the texture at once instead of retiring it, so it must not have been asked for in this
// frame, and the patience must have run out as well.
void TagMenuMovie_RetireTexture()
{
    constexpr u64 kPatience = 600'000'000;
    // A slow frame may end long after it asked, and still shows the picture.
    if (!sTagMovieTex || sTagMovieFrame == gGsFrame || Clock_Now() - sTagMovieSeen <= kPatience)
        return;
    sBackend->tex_destroy(sTagMovieTex);
    sTagMovieTex = 0;
    // With texture and serial gone, the next request starts over, with the still until a picture
    // arrives.
    sTagMovieSerial = 0;
}
