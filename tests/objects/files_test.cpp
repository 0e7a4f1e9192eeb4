/*
 * Builds fighters from the sample data and checks what their file packs yield. A pack is read by
 * entry number, and a fighter's creation gathers his models, skills, motions and skill list from
 * such entries. Several tests change the loaded bytes between load and BtlObj_CreateChara, because
 * creation is what reads them.
 */
#include "objects/files.h"

#include "actions/parameter_pack.h"
#include "objects/files/character_files.h"
#include "objects/resources.h"
#include "sys/gfx/texture_set.h"
#include "tests/disc/archive.h"
#include "tests/objects/object_scene.h"
#include "tests/sys/game_data.h"

#include <string>

namespace {

using FighterFiles = ObjectScene;

TEST_F(FighterFiles, APacksEntriesEndWithThePack)
{
    const Bytes byte = Bytes().u8s({7});
    const void *pack = loadSample(writeArchive({byte, {}, byte}));
    // Entries are counted from 1, so 1 and 3 are the two filled ones and 2 is the empty one
    // between them, which gives null just as a number behind the pack does.
    EXPECT_EQ(*BObjFile_GetEntry(pack, 1), 7);
    EXPECT_EQ(BObjFile_GetEntry(pack, 2), nullptr);
    EXPECT_EQ(*BObjFile_GetEntry(pack, 3), 7);
    for (const i32 behind : {4, 5, 52})
        EXPECT_EQ(BObjFile_GetEntry(pack, behind), nullptr);
    EXPECT_EQ(BObjFile_GetEntry(nullptr, 1), nullptr);
}

TEST_F(FighterFiles, NobodysFilesAreNull)
{
    constexpr i32 kNotInTheSample = 54;
    for (const CharaFile file : {kCharaPack, kCharaSkillList, kCharaLips, kCharaMotions, kCharaExtra})
        EXPECT_EQ(CharaFile_Get(kNotInTheSample, file), nullptr);
}

TEST_F(FighterFiles, AModelThatCallsItselfReadyIsNot)
{
    constexpr i32 kModel = 3;
    const BtlObj *first = create(0, 0);
    const i32 key = load(1, 5);
    auto *model = reinterpret_cast<ModelHeader *>(BObjFile_GetEntry(BtlRes_GetSlot(key)->model.data, kModel));
    // The flag is set in the file's own bytes before the object exists. Creation must still bind
    // the model and give it a visibility bit of its own, or both fighters would be switched by the
    // same bit.
    model->flags |= ModelHeader::kBound;
    const BtlObj *second = BtlObj_Get(BtlObj_CreateChara(key));
    ASSERT_EQ(second->model.get(), model);
    EXPECT_NE(model->visibilityBit, first->model->visibilityBit);
    EXPECT_EQ(model->imageBlock, first->model->imageBlock);
}

TEST_F(FighterFiles, AModelsSecondLookMayHaveFewerTextures)
{
    constexpr i32 kModel = 3, kSecondLook = 26;
    constexpr u32 kBehind = 900000, kRecord = 32; // the file's buffer is longer than the sample's models
    const i32 key = load(0, 0);
    u8 *file = BtlRes_GetSlot(key)->model.data;
    auto *model = reinterpret_cast<ModelHeader *>(BObjFile_GetEntry(file, kModel));
    // A copy, since creation writes to the header in place and the counts are compared with it
    // afterwards.
    const ModelHeader before = *model;
    *reinterpret_cast<TexSet *>(file + kBehind) = {1, kRecord / 4, {}, nullptr};
    u32 *entries = reinterpret_cast<u32 *>(file);
    // The words at the start of the file are offsets by entry number. Entry 26 now begins at
    // 900000 and the next one 32 + sizeof(TexRecord) bytes later, which leaves room for a set with
    // one record: the set names word 8, which is byte 32.
    entries[kSecondLook] = kBehind;
    entries[kSecondLook + 1] = kBehind + kRecord + u32{sizeof(TexRecord)};
    const BtlObj *object = BtlObj_Get(BtlObj_CreateChara(key));
    // The smaller set is accepted as the second look, but the model's own counts and its glow must
    // not shrink to fit it.
    EXPECT_TRUE(object->files.dangerTextures);
    EXPECT_EQ(model->textureCount, before.textureCount);
    EXPECT_EQ(model->paletteCount, before.paletteCount);
    EXPECT_EQ(model->flags & ModelHeader::kGlows, before.flags & ModelHeader::kGlows);
}

// Character 73 has his first skill from 32, and other costs than his own file says.
TEST_F(FighterFiles, ABorrowedSkillComesWithItsMotionAndItsRowInTheList)
{
    const BtlObj *borrower = create(0, 73), *lender = create(1, 32);
    EXPECT_EQ(borrower->files.skills->skillId[0], lender->files.skills->skillId[0]);
    EXPECT_TRUE(borrower->files.skills->flags[0] & BtlSkillBlock::kMaxPower);
    // The borrowed skill needs a motion that has to be put among the borrower's own ones.
    EXPECT_NE(borrower->files.motions[259], nullptr);

    const auto *text = reinterpret_cast<const char16_t *>(borrower->files.skillList.get());
    const std::u16string list(text);
    EXPECT_NE(list.find(u"!F*004Second Wind\n"), list.npos);       // four stocks
    EXPECT_NE(list.find(u"!F*030Double Mill Wheel\n"), list.npos); // three bars
    EXPECT_NE(list.find(u"\n!F%0Base damage: 6225\n"), list.npos);
    // A second fighter of the same character shares the pointer, so the text is not built again.
    EXPECT_EQ(create(2, 73)->files.skillList, borrower->files.skillList); // made once
}

} // namespace
