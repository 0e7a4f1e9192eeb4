/*
 * Keeps the paths of the pictures in a table whose index plus 1 is the picture's number, which
 * leaves 0 for none. The table is used under the mods' lock, while the generation is atomic and is
 * read without it.
 */
#include "mods/pictures.h"

#include "mods/info.h"
#include "platform/time_limit.h"

#include <atomic>
#include <cstdio>
#include <cstring>

static char sImg[kModPictures][kModPicturePath];
static i32 sImgCount;
static std::atomic<i32> sImgGen{1};

static i32 find(const char *path)
{
    for (i32 i = 0; i < sImgCount; i++) {
        if (!std::strcmp(sImg[i], path))
            return i + 1;
    }
    return 0;
}

i32 ModPictures_Add(const char *path)
{
    // Made before the lock is taken, so it also covers the wait for it.
    const TimeLimitPause pause;
    Mods_Lock();
    i32 picture = find(path);
    if (!picture && sImgCount < kModPictures) {
        std::snprintf(sImg[sImgCount], kModPicturePath, "%s", path);
        picture = ++sImgCount;
    }
    Mods_Unlock();
    return picture;
}

void ModPictures_Forget()
{
    sImgCount = 0;
    sImgGen++;
}

const char *Mods_ImagePath(i32 picture, char *path, i32 size)
{
    Mods_Lock();
    const bool isKnown = picture >= 1 && picture <= sImgCount;
    if (isKnown)
        std::snprintf(path, static_cast<u32>(size), "%s", sImg[picture - 1]);
    Mods_Unlock();
    return isKnown ? path : nullptr;
}

i32 Mods_ImageGen()
{
    return sImgGen;
}
