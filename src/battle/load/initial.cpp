// What a battle loads before its first frame.
#include "battle/load.h"
#include "battle/load/jobs.h"

#include "battle/script/story.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/files/content.h"
#include "core/memory_map.h"
#include "modes/save/save_data.h"
#include "objects/resources.h"
#include "sound/sound.h"
#include "sys/files/common.h"
#include "sys/files/file.h"
#include "sys/gfx/texture_set.h"
#include "sys/heap.h"
#include "sys/tasks/script.h"

#include <iterator>

namespace {

constexpr i32 kFaceSize = 4096;
// The buffer of this size stays for the whole battle, and requestVoices overwrites it at a change
// of fighter.
constexpr i32 kVoiceBankSize = 591872;

void requestBank(i32 bank, i32 file)
{
    gCommonRes->soundBanks[bank] = static_cast<SndBankImage *>(File_TryRequest(file));
}

BtlStepResult requestScript(BtlJob *)
{
    gCommonRes->storyScript = static_cast<u8 *>(File_Request(BtlLoad_GetScriptFile(Battle_GetScript()), nullptr));
    return kStepDone;
}

// Runs the script's setup action before anything else is requested, because the later steps ask
// for the start stage and the start characters.
BtlStepResult runScript(BtlJob *job)
{
    constexpr i32 kSetsUpBattle = 1000; // action

    if (BtlLoad_WaitForFiles(job) == kStepWaits)
        return kStepWaits;
    const u32 file = Gsc_LoadFile(gCommonRes->storyScript);
    if (file == kGscNone)
        File_Refuse(gCommonRes->storyScript);
    Gsc_RunAction(file, kSetsUpBattle);
    // The script's rules begin with an empty battle.
    Battle_GetEventWork()->scriptFile = file;
    Battle_GetWork()->running = 1;
    BtlScript_ScanEvents(file);
    BattleSetup_FinishEx(0);
    return kStepDone;
}

// Requests the common bank, the bank of the start stage and the voices of actors 0 and 1, one for
// each side.
BtlStepResult requestSoundBanks(BtlJob *)
{
    constexpr i32 kCommonBankFile = 330;
    requestBank(kCommonBank, kCommonBankFile);
    BtlLoad_RequestStageBank(Battle_GetStartStage());
    for (i32 side = 0; side < 2; side++)
        requestBank(kVoicesBank + side, TagBattle_VoiceBank(BattleSide_GetStartChara(side)));
    return kStepDone;
}

BtlStepResult sendSoundBanks(BtlJob *)
{
    for (i32 bank = 0; bank < kBattleBanks; bank++)
        Snd_LoadBank(BtlLoad_GetBankFlag(bank), gCommonRes->soundBanks[bank], 0);
    return kStepDone;
}

// The buffers were handed to the upload a step earlier, so they are kept until it is done.
BtlStepResult freeSoundBanks(BtlJob *)
{
    if (!Snd_IsUploadDone())
        return kStepWaits;
    BtlLoad_FreeSoundBanks();
    return kStepDone;
}

void requestModel(i32 actor)
{
    const i32 slot = BtlObj_RequestCharaModel(actor, BattleSide_GetStartChara(actor), BattleSide_GetStartCostume(actor),
                                              BattleSide_GetStartVariant(actor));
    // requestFiles later reloads a changed fighter into this same slot.
    BattleSide_SetModelSlot(actor, slot);
}

// One buffer serves the whole battle: BtlLoad_RequestStage reads later stages over the first, so
// it must hold the largest that may come. A size of exactly 7124992 still comes from the heap, one
// byte more from Port_GameBigAlloc.
void allocStage()
{
    constexpr i32 kMostInHeap = 7124992; // the largest stage of the disc
    CommonRes *common = gCommonRes;
    common->stageSize = Port_StageBufSize();
    if (common->stageSize > kMostInHeap)
        common->stage = static_cast<u8 *>(Port_GameBigAlloc(common->stageSize));
    else
        common->stage = Heap_New<u8>(static_cast<u32>(common->stageSize));
}

// Gives a member two buffers: the first for the face he starts with, the second for the one after
// a change. facePicture only points at one of them and owns nothing, so BtlLoad_FreeAll just
// clears it.
void allocFaces(BattleSetupMember *member)
{
    member->firstFaceBuffer = Heap_New<u8>(kFaceSize);
    member->secondFaceBuffer = Heap_New<u8>(kFaceSize);
    member->facePicture = member->firstFaceBuffer;
}

// Visits only as many members as the side's count says, unlike the loop that allocates the faces.
template <class Function>
void eachMember(Function function)
{
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        for (i32 i = 0; i < BattleSide_GetMemberCount(actor); i++)
            function(actor, BattleSide_GetMember(actor, i));
    }
}

BtlStepResult requestFightersAndStage(BtlJob *)
{
    constexpr i32 kBattleMenuFile = 6;
    CommonRes *common = gCommonRes;

    for (i32 actor = 0; actor < TagBattle_Count(); actor++)
        requestModel(actor);
    allocStage();
    common->voiceBankSize = kVoiceBankSize;
    common->voiceBank = Heap_New<u8>(kVoiceBankSize);
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        // Entries beyond the member count get buffers too, because BtlLoad_FreeAll releases those
        // of each entry in the array.
        for (BattleSetupMember &member : BattleSide_Get(actor)->members)
            allocFaces(&member);
    }
    BtlLoad_RequestStage(Battle_GetStartStage());
    eachMember([](i32 actor, const BattleSetupMember *member) {
        BtlLoad_RequestFace(actor, member->character, member->firstFaceBuffer);
    });
    common->battleMenu = static_cast<u8 *>(File_Request(kBattleMenuFile, nullptr));
    return kStepDone;
}

// Waits for everything that the step before has requested, models and stage included, so the job
// ends only when the whole battle is there.
BtlStepResult bindFaces(BtlJob *job)
{
    if (BtlLoad_WaitForFiles(job) == kStepWaits)
        return kStepWaits;
    eachMember([](i32, const BattleSetupMember *member) { BtlLoad_BindFace(member->firstFaceBuffer); });
    return kStepDone;
}

// The sound banks are sent and freed before the fighters and the stage are requested, so their
// buffers aren't held at the same time as the large ones.
constexpr BtlLoadStep *kSteps[] = {
    requestScript,  runScript,      requestSoundBanks,       BtlLoad_WaitForFiles,
    sendSoundBanks, freeSoundBanks, requestFightersAndStage, bindFaces,
};
// Must equal the number of script steps at the head of kSteps.
constexpr i32 kStepsOfStory = 2;

} // namespace

i32 BtlLoad_StepInitial(Job *job)
{
    return BtlJob_RunSteps(static_cast<BtlJob *>(job), kSteps);
}

void BtlLoad_PushInitialJob()
{
    BtlJob_InitPool();
    BtlJob *job = BtlJob_Alloc();
    job->step = BtlLoad_StepInitial;
    // A negative script number means no story: the job begins at position 2, with
    // requestSoundBanks. Script 0 and above begin at position 0.
    job->position = Battle_GetScript() < 0 ? kStepsOfStory : 0;
    Job_Push(job);
}

i32 BtlLoad_GetScriptFile(i32 script)
{
    constexpr i32 kFirstScript = 511;
    return kFirstScript + script;
}

// Character 5 has file 118807, or 119057 when the save data selects the second voices.
i32 TagBattle_VoiceBank(i32 character)
{
    constexpr i32 kFirstBank = 118802, kFirstSecondBank = 119052;
    return character + (gSaveData->optFlags & SaveData::kSecondVoices ? kFirstSecondBank : kFirstBank);
}

void BtlLoad_RequestFace(i32 actor, i32 character, u8 *buffer)
{
    constexpr i32 kFirstFace = 3400; // each character has one for either side
    // For character 5 and actor 3 this is 3400 + 10 + 1 = 3411. Actors on the same side share a
    // picture.
    File_Request(kFirstFace + 2 * character + (actor & 1), buffer);
}

void BtlLoad_BindFace(u8 *face)
{
    TexSet_Open(face);
}

void BtlLoad_FreeSoundBanks()
{
    for (Ref<SndBankImage> &bank : gCommonRes->soundBanks) {
        Heap_Free(bank);
        // The pointers are cleared because this is called again after a stage swap and when the
        // battle is freed.
        bank = nullptr;
    }
}
