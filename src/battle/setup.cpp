#include "battle/setup.h"

#include "battle/work.h"
#include "console/console.h"
#include "core/files/content.h"
#include "menus/select/grids.h"
#include "modes/save/save_data.h"
#include "net/session.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <iterator>

namespace {

constexpr char kMagic[4] = {'b', 't', 'l', 's'};
constexpr u32 kVersion = 7;

void clearOptions(BattleSetup *setup)
{
    constexpr size_t kFirst = offsetof(BattleSetup, optionsSet), kEnd = offsetof(BattleSetup, storyScript);
    std::memset(reinterpret_cast<u8 *>(setup) + kFirst, 0, kEnd - kFirst);
}

void takeSavedOptions(BattleSetup *setup)
{
    std::fill(std::begin(setup->cameraTypes), std::end(setup->cameraTypes), gSaveData->screenType);
    std::fill(std::begin(setup->screenShakes), std::end(setup->screenShakes), gSaveData->screenShake);
}

i32 unlessTested(i32 value, i32 test)
{
    return test >= 0 ? test : value;
}

} // namespace

void BattleSetup_Clear()
{
    BattleSetup *setup = Battle_GetSetup();
    *setup = {};
    std::memcpy(setup->magic, kMagic, sizeof kMagic);
    setup->version = kVersion;
}

i32 BattleSetup_IsValid(const BattleSetup *setup)
{
    return std::memcmp(setup->magic, kMagic, sizeof kMagic) == 0 && setup->version == kVersion;
}

void BattleSetup_SetRule(i32 split, i32 mode, i32 music, i32 timeLimit, i32 announcer, i32 stage, i32 stageChange)
{
    BattleSetup *setup = Battle_GetSetup();
    setup->splitScreen = unlessTested(split, Port_TestScreen());
    setup->mode = mode;
    setup->music = unlessTested(music, Port_TestBgm());
    if (setup->music == kRandomMusic)
        setup->music = Port_Rand() % kRandomMusic;
    setup->timeLimit = 0 <= timeLimit && timeLimit < kBattleTimeLimits ? timeLimit : 0; // it may be from a disc file
    setup->announcer = announcer;
    setup->stageChange = stageChange;
    setup->startStage = setup->stage = unlessTested(stage, Port_TestStage());
}

void BattleSetup_SetSide(i32 side, i32 control, i32 pad, i32 memberCount, i32 changePermission, i32 switchOption,
                         i32 activeMember, const u64 *usableCharacters)
{
    BattleSide *to = BattleSide_Get(side);
    to->control = control;
    to->pad = pad;
    to->memberCount = memberCount;
    to->changePermission = changePermission;
    to->switchOption = switchOption;
    to->activeMember = activeMember;
    BattleSetup_InitCharaBits(to->usableCharacters, usableCharacters);
}

void BattleSetup_InitCharaBits(u64 *bits, const u64 *source)
{
    constexpr i32 kWords = std::size(BattleSide{}.usableCharacters);
    if (source) {
        std::copy_n(source, kWords, bits);
        return;
    }
    std::fill_n(bits, kWords, 0);
    std::copy(std::begin(gSaveData->charUnlock), std::end(gSaveData->charUnlock), bits);
}

void BattleSetup_SetMember(i32 side, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                           Real startHealth, const ItemSet *items)
{
    BtlMember_Init(BattleSide_GetMember(side, index), character, costume, alternateForm, cpuLevel, startHealth, items);
}

void BattleSetup_SetMemberByItemIds(i32 side, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                                    Real startHealth, const i32 *itemIds)
{
    ItemSet items;
    std::transform(itemIds, itemIds + std::size(items.items), items.items,
                   [](i32 id) { return static_cast<u16>(id + 1); });
    BattleSetup_SetMember(side, index, character, costume, alternateForm, cpuLevel, startHealth, &items);
}

void BattleSetup_SetPoolMember(i32 poolCount, i32 index, i32 character, i32 costume, i32 alternateForm, i32 cpuLevel,
                               Real startHealth, const ItemSet *items)
{
    BattlePool *pool = Battle_GetPool();
    pool->count = poolCount;
    pool->index = 0;
    BtlMember_Init(&pool->members[index], character, costume, alternateForm, cpuLevel, startHealth, items);
}

void BattleSetup_SetScript(i32 script)
{
    Battle_GetSetup()->storyScript = script + 1;
}

void BattleSetup_SetOptions(i32 camera0, i32 camera1, i32 shake0, i32 shake1)
{
    BattleSetup *setup = Battle_GetSetup();
    clearOptions(setup);
    setup->optionsSet = 1;
    setup->cameraTypes[0] = camera0;
    setup->cameraTypes[1] = camera1;
    setup->screenShakes[0] = shake0;
    setup->screenShakes[1] = shake1;
}

void BattleSetup_SetExtraOption(i32 value)
{
    BattleSetup *setup = Battle_GetSetup();
    clearOptions(setup);
    setup->optionsSet = 1;
    setup->extraOption = value;
    takeSavedOptions(setup);
}

void BattleSetup_DefaultOptions()
{
    BattleSetup *setup = Battle_GetSetup();
    if (setup->optionsSet)
        return;
    clearOptions(setup);
    takeSavedOptions(setup);
    Port_NetSideOptions(setup->cameraTypes, setup->screenShakes);
}
