/*
 * Draws the mods' PNG files, each loaded as a texture when an item first uses it.
 * HudPictures_Begin comes before the items and drops all textures once Mods_ImageGen has changed;
 * after that HudPicture_Draw tries each number once. A failure is remembered like a success, so
 * its message isn't printed again in every picture.
 */
#include "core/files/png.h"
#include "mods/lua/script.h"
#include "mods/overlay/canvas.h"
#include "mods/pictures.h"
#include "platform/file.h"
#include "ui/overlay/pictures.h"

#include <utility>

struct ModTexture {
    ImTextureID texture;
    bool isTried;
};

// All together. The picture that reaches the limit still counts.
static constexpr i64 kMostBytes = 256 << 20;

// Numbers start at 1, so the first slot stays empty.
static ModTexture sPictures[kModPictures + 1]; // by number
static i64 sBytes;
static i32 sImgGen;

// Only here: whatever was drawn with a picture must have been shown before it goes.
void HudPictures_Begin()
{
    if (sImgGen == Mods_ImageGen())
        return;
    sImgGen = Mods_ImageGen();
    sBytes = 0;
    for (ModTexture &picture : sPictures)
        Ui_TextureFree(std::exchange(picture, {}).texture);
}

static const char *whyRefused(const char *path)
{
    constexpr u32 kLongestSide = 4096;

    const std::optional<std::string> file = File_ReadWhole(path);
    // Asked without a limit first, to tell a PNG that is too large from a file that is no PNG. For
    // other failures the reason stays empty.
    const bool isPng = file && Png_Fits(file->data(), file->size(), ~0u);
    return isPng && !Png_Fits(file->data(), file->size(), kLongestSide) ? " (larger than 4096)" : "";
}

static ImTextureID load(i32 number)
{
    char path[kModPicturePath];
    if (!Mods_ImagePath(number, path, sizeof(path)))
        return ImTextureID_Invalid;
    i32 width = 0, height = 0;
    const bool hasRoom = sBytes < kMostBytes;
    const ImTextureID texture = hasRoom ? Ui_PngTexture(path, &width, &height) : ImTextureID_Invalid;
    // Four bytes a pixel, counted in 64 bits: a picture of 4096 by 4096 takes 64 MiB, and four of
    // them use up the limit.
    sBytes += i64{4} * width * height;
    if (texture == ImTextureID_Invalid)
        say(-1, "picture %s cannot be read%s", path,
            hasRoom ? whyRefused(path) : " (no memory is left for the mods' pictures)");
    return texture;
}

void HudPicture_Draw(const HudCanvas &canvas, const HudItem &item)
{
    if (item.ref < 1 || item.ref > kModPictures)
        return;
    ModTexture *picture = &sPictures[item.ref];
    if (!std::exchange(picture->isTried, true))
        picture->texture = load(item.ref);
    if (picture->texture == ImTextureID_Invalid)
        return;
    ImVec2 from = {item.p[0], item.p[1]}, to = {item.p[2], item.p[3]};
    // Swapping the texture's sides mirrors the picture, while its place stays the same.
    if (item.flags & HudItem::kFlip)
        std::swap(from.x, to.x);
    canvas.list->AddImage(picture->texture, canvas.place(item.x, item.y),
                          canvas.place(item.x + item.a, item.y + item.b), from, to, toImGui(item.colour));
}
