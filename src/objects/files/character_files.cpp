/*
 * Loads a character's disc files on demand and keeps them in one table by character and kind. The
 * first CharaFile_Get reads the file, and later ones hand out the same address until
 * CharaFile_FreeAll empties the table. CharaFile_GetParameters looks inside the first of these
 * files.
 */
#include "objects/files/character_files.h"

#include "actions/parameter_pack.h"
#include "core/memory_map.h"
#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "sys/heap.h"

#include <cstddef>

static Ref<u8> sKlxCharaPack[kCharacters][5];

// The order of kFirstFiles is that of CharaFile. For character 75 the lips are file 4725, or 4975
// when the language bit is set.
static i32 diskFileOf(i32 character, CharaFile file)
{
    constexpr u32 kSecondLanguage = 1;
    constexpr i32 kFirstFiles[] = {4150, 4400, 4650, 5150, 5400};
    constexpr i32 kSecondLips = 4900;
    const bool speaksSecond = file == kCharaLips && gSaveData->optFlags & kSecondLanguage;
    return character + (speaksSecond ? kSecondLips : kFirstFiles[file]);
}

u8 *CharaFile_Get(i32 character, CharaFile file)
{
    constexpr i32 kEndOfText = 4; // the lists' own may be missing
    Ref<u8> &data = sKlxCharaPack[character][file];
    const i32 id = diskFileOf(character, file);
    // A missing file leaves the slot null, so it is looked for again at the next call.
    if (!data && File_IsOnDisc(id))
        data = static_cast<u8 *>(File_LoadSync(id, Port_GameBigAlloc(File_GetSize(id) + kEndOfText)));
    return data;
}

void CharaFile_FreeAll()
{
    for (auto &files : sKlxCharaPack) {
        for (Ref<u8> &file : files) {
            Heap_Free(file);
            file = nullptr;
        }
    }
}

BtlParamPack *CharaFile_GetParameters(i32 character)
{
    constexpr i32 kParameters = 2;
    auto *pack = Pack_Find<BtlParamPack>(CharaFile_Get(character, kCharaPack), kParameters);
    return pack && File_GetRoom(pack) >= offsetof(BtlParamPack, cuts) ? pack : nullptr; // he may have few cuts
}
