/*
 * Reads a packed picture into one buffer and unpacks it into a second, checking the size before
 * each step. MenuPicture_Load does it all at once; MenuPicture_Request only queues the read, and
 * MenuPicture_Unpack must wait until that is done. The `file` field links the steps: a refused
 * file leaves 0 there, and unpacking then returns null.
 */
#include "menus/picture.h"

#include "sys/files/bpe.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/memory.h"

#include <cstdio>

namespace {

Ref<u8> allocBuffer(i32 size, u32 align)
{
    return static_cast<u8 *>(Heap_Alloc(size, align, 0, kHeapAnyRegion));
}

TexSet *refuse(i32 file, const char *why)
{
    std::fprintf(stderr, "klw: picture %d is %s and isn't shown\n", file, why);
    return nullptr;
}

// Remembers the file when it fits into its buffer.
bool choose(MenuPicture *picture, i32 file)
{
    const i32 size = File_IsOnDisc(file) ? File_GetSize(file) : 0;
    const bool fits = 0 < size && size <= picture->room.file;
    if (!fits)
        refuse(file, size > 0 ? "too large" : "missing");
    picture->file = fits ? file : 0;
    return fits;
}

} // namespace

void MenuPicture_Init(MenuPicture *picture, const MenuPictureRoom &room)
{
    picture->room = room;
    picture->packed = allocBuffer(room.file, 64);
    picture->unpacked = allocBuffer(room.textures, 32);
    picture->file = 0;
}

void MenuPicture_Term(MenuPicture *picture)
{
    // A read still under way would write into the freed buffer. The call names no picture, so it
    // isn't limited to this one's requests.
    File_CancelRequests();
    Heap_Free(picture->packed);
    Heap_Free(picture->unpacked);
    picture->packed = picture->unpacked = nullptr;
}

TexSet *MenuPicture_Load(MenuPicture *picture, i32 file)
{
    if (!choose(picture, file))
        return nullptr;
    File_LoadSync(file, picture->packed);
    return MenuPicture_Unpack(picture);
}

void MenuPicture_Request(MenuPicture *picture, i32 file)
{
    if (choose(picture, file))
        File_Request(file, picture->packed);
}

TexSet *MenuPicture_Unpack(MenuPicture *picture)
{
    if (!picture->file)
        return nullptr;
    // The size comes from the packed file's header and must be checked before Bpe_Decode writes
    // into the buffer.
    if (Mem_Read<BpeHeader>(picture->packed.get()).unpackedSize > picture->room.textures)
        return refuse(picture->file, "too large");
    // The set lies in the `unpacked` buffer, so it is valid only until the next unpacking or
    // MenuPicture_Term.
    auto *set = static_cast<TexSet *>(Bpe_Decode(picture->packed, picture->unpacked, nullptr));
    return set && TexSet_Bind(set, set) && set->count > 0 ? set : refuse(picture->file, "damaged");
}
