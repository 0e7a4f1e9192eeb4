/*
 * Checks the slots that hold a fighter's files: how keys are given out, how a running slot changes
 * its files, and how a file that does not fit is reported. Loads finish only while
 * File_UpdateRequests is called, so finishLoads has to come before a commit.
 */
#include "objects/resources.h"

#include "battle/tag/state.h"
#include "menus/roster.h"
#include "sys/files/file.h"
#include "tests/objects/object_scene.h"
#include "tests/run/folder.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>

namespace {

using Resources = ObjectScene;

void finishLoads()
{
    while (!File_UpdateRequests())
        ;
}

TEST_F(Resources, SlotsAreTakenInOrder)
{
    EXPECT_EQ(BtlRes_Request(1, -1, -1, -1), 0);
    EXPECT_EQ(BtlRes_Request(1, -1, -1, -1), 1);
    // Fixed slots have only the keys 0 and 1. The others share the twelve keys from 2 to 13, and
    // -1 means that none is left.
    EXPECT_EQ(BtlRes_Request(1, -1, -1, -1), -1);
    for (i32 key = 2; key < 14; key++)
        EXPECT_EQ(BtlRes_Request(0, -1, -1, -1), key);
    EXPECT_EQ(BtlRes_Request(0, -1, -1, -1), -1);
    BtlRes_Free(0); // is kept for the battle
    EXPECT_EQ(BtlRes_Request(1, -1, -1, -1), -1);
    BtlRes_Free(5);
    EXPECT_EQ(BtlRes_Request(0, -1, -1, -1), 5);
}

TEST_F(Resources, AReloadKeepsTheOldModelUntilItIsCommitted)
{
    load(0, 0);
    const BtlResSlot *slot = BtlRes_GetSlot(0);
    // A copy, as the slot behind the pointer changes with the commit.
    const BtlResFile old = slot->model;
    const i32 motion = slot->motion.id, model = Klx_ModelFile(5, 0, 0);
    BtlRes_Reload(0, model, -1, -1);
    // While the first reload is pending this one is ignored, so the commit brings model 5 and not
    // 10. An id of -1 leaves that file as it is.
    BtlRes_Reload(0, Klx_ModelFile(10, 0, 0), -1, -1); // one at a time
    finishLoads();
    EXPECT_EQ(slot->model.id, old.id);
    BtlRes_CommitReload();
    EXPECT_EQ(slot->model.id, model);
    EXPECT_EQ(slot->motion.id, motion);
    EXPECT_NE(slot->model.data, old.data);

    BtlRes_Reload(0, old.id, 5150 + 5, 5400 + 5);
    finishLoads();
    BtlRes_CommitReload();
    // The model has two buffers that take turns, so the second commit is back at the first
    // address.
    EXPECT_EQ(slot->model.data, old.data);
    EXPECT_EQ(slot->motion.id, 5150 + 5);
}

TEST_F(Resources, AFileThatIsTooLargeIsNamed)
{
    constexpr i32 kMotion = 5150;
    constexpr struct {
        i32 isFixed, fighters;
        u64 size;
    } kCases[] = {{1, 2, 1443841}, {0, 2, 300'000'000}, {0, 4, 300'000'000}};
    const DiscPlace place = File_GetPlace(kMotion);
    char key[32];
    std::snprintf(key, sizeof key, "zuq4us%d/%05d.bin", place.partition, place.index);
    const TestFolder folder;
    const std::string path = folder.write(std::string("gamedata/mods/") + key, "");
    // The folder must be known before the request, which looks there for a file to use in place of
    // the disc's.
    setenv("KLX_PTBR_ROOT", folder.path().c_str(), 1);
    for (const auto &[isFixed, fighters, size] : kCases) {
        // Only the size counts here, so the empty file is stretched and not filled.
        std::filesystem::resize_file(path, size);
        sTagActors = fighters;
        EXPECT_EXIT(BtlRes_Request(isFixed, -1, kMotion, -1), testing::ExitedWithCode(2),
                    std::string("it is too large \\(.*/mods/") + key + "\\)\n.*Take this file away");
    }
}

} // namespace
