/*
 * Runs memory card work as tables of exchanges, each a request to the card library and a look at
 * its answer in a later call. A public task packs its arguments into a `Job` and calls `run`,
 * which finds its place in the table from `gMcCardStep`. Results gather in the port's
 * `McCardPort`, while the task and its step are shared by both ports, so only one task is under
 * way at a time. Names and checksums for save files are worked out here too.
 */
#include "modes/save/card.h"

#include "console/console.h"
#include "core/files/memory_card.h"
#include "core/real.h"
#include "sys/heap.h"
#include "sys/memory.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <span>

McCardPort gMcCardPort[2];
i32 gMcCardCmd;
i32 gMcCardStep;

namespace {

constexpr i32 kWait = 0, kDontWait = 1; // for the sync call
constexpr i32 kBusy = -200;
constexpr i32 kOpenCommand = 2;

constexpr i32 kReadOnly = 1;
constexpr i32 kReadAndWrite = kReadOnly | kCardWrite;
constexpr i32 kFromStart = 0, kFromEnd = 2;

constexpr char kCompany[] = "BASLUS-58203";
// Must equal the folder that `McCardFile_SetNames` builds for the progress save: `kCompany`, the
// code QXRA5 and no number.
constexpr char kSystemFolder[] = "BASLUS-58203QXRA5";

// The head of a save, for the console's card browser.
struct IconSys {
    char magic[4] = {'P', 'S', '2', 'D'};
    u16 unused4 = 0;
    u16 titleBreak = 0;
    u32 unused8 = 0;
    u32 transparency = 96;
    u32 corners[4][4] = {{255, 128, 0, 0}, {255, 128, 0, 0}, {128, 128, 128, 0}, {128, 128, 128, 0}};
    Real lights[3][4] = {{0.5_r, 0.5_r, 0.5_r}, {0.5_r, 0.5_r, 0.5_r}, {0.5_r, 0.5_r, 0.5_r}};
    Real lightColours[3][4] = {{0.3_r, 0.3_r, 0.03_r}, {0.3_r, 0.2_r, 0.2_r}, {0.14_r, 0.14_r, 0.2_r}};
    Real ambient[4] = {0.25_r, 0.25_r, 0.25_r};
    char title[68] = {};
    char icons[3][64] = {}; // as it lies there, while it is copied, while it is deleted
    u8 reserved[512] = {};
};
static_assert(sizeof(IconSys) == 964);

// Lives outside any function because the library gets its address in one call, and the write is
// only known to be over in a later one.
IconSys gMcCardIconSys;

// Built anew on each call of a task, so the caller has to pass the same arguments until the task
// is done.
struct Job {
    i32 port;
    const McCardFile *files = nullptr;
    void *data = nullptr;
    i32 length = 0;
    i32 replay = 0;
};

// An answer leads to the next exchange, to another one by its place, or nowhere.
constexpr i32 kNext = -1;
constexpr i32 kFailed = -2;

struct Exchange {
    i32 (*ask)(McCardPort &card, const Job &job);
    i32 (*answer)(McCardPort &card, const Job &job);
};

// A file left open would count against the card's eight for ever.
void dropFile(McCardPort &card)
{
    // An open may still be on its way when the task is abandoned. Waiting for it and taking over
    // its handle lets the close below reach that file as well.
    i32 command, result;
    if (Port_CardSync(kWait, &command, &result) == 1 && command == kOpenCommand && result >= 0)
        card.handle = result;
    if (card.handle == McCardPort::kNoFile)
        return;
    Port_CardClose(card.handle);
    Port_CardSync(kWait, nullptr, nullptr);
    card.handle = McCardPort::kNoFile;
}

// Lets the same task go on at its step. A different one starts from step 0, after the pending
// request has been waited for and the card's file closed.
void begin(McCardPort &card, McCardTask task)
{
    if (gMcCardCmd != kTaskNone && gMcCardCmd != task) {
        dropFile(card);
        gMcCardStep = 0;
    }
    gMcCardCmd = task;
}

i32 ask(McCardPort &card, const Job &job, const Exchange &exchange)
{
    if (gMcCardStep == 0)
        card.syncResult = 0;
    card.callResult = exchange.ask(card, job);
    // Only an accepted request moves the step on. After a refusal the step stays even, so the next
    // call makes the same request again.
    if (card.callResult >= 0)
        gMcCardStep++;
    else if (card.callResult == kBusy)
        Port_CardSync(kDontWait, nullptr, nullptr);
    return 0;
}

// An even step asks and an odd one waits for the answer, so step 5 is the answer of exchange 2.
// The result is 1 only in the call that takes in the last answer; after that the step lies past
// the table and the result is 0.
i32 run(McCardTask task, std::span<const Exchange> exchanges, const Job &job)
{
    McCardPort &card = gMcCardPort[job.port];
    begin(card, task);
    const i32 count = static_cast<i32>(exchanges.size());
    const i32 current = gMcCardStep / 2;
    if (current >= count)
        return 0;
    if (gMcCardStep % 2 == 0)
        return ask(card, job, exchanges[current]);

    i32 command;
    if (Port_CardSync(kDontWait, &command, &card.syncResult) != 1)
        return 0;
    const i32 next = exchanges[current].answer(card, job);
    if (next == kFailed) {
        dropFile(card);
        return 0;
    }
    // In `kWriteSave`, `kNext` at exchange 2 gives step 6, while a jump to `kWriteData` gives step
    // 4. Its ten exchanges are done at step 20.
    gMcCardStep = 2 * (next == kNext ? current + 1 : next);
    return gMcCardStep == 2 * count;
}

// For tasks that can start again at once.
i32 finish(i32 done)
{
    if (done) {
        // Back at rest, the next call finds step 0 and asks anew; otherwise it would keep
        // returning 0.
        gMcCardCmd = kTaskNone;
        gMcCardStep = 0;
    }
    return done;
}

i32 succeed(McCardPort &card, const Job &)
{
    return card.syncResult < 0 ? kFailed : kNext;
}

// What there is to know about a card is known without one, too.
i32 acceptAll(McCardPort &, const Job &)
{
    return kNext;
}

i32 askInfo(McCardPort &card, const Job &job)
{
    return Port_CardInfo(job.port, 0, &card.cardType, &card.freeKb, &card.formatted);
}

i32 askChange(McCardPort &, const Job &job)
{
    return Port_CardInfo(job.port, 0, nullptr, nullptr, nullptr);
}

const char *dataOf(const McCardFile &files)
{
    return files.dataPath;
}

const char *iconSysOf(const McCardFile &files)
{
    return files.iconSysPath;
}

const char *iconOf(const McCardFile &files)
{
    return files.iconPath[0];
}

template <auto pathOf, i32 mode>
i32 open(McCardPort &, const Job &job)
{
    return Port_CardOpen(job.port, 0, pathOf(*job.files), mode);
}

i32 opened(McCardPort &card, const Job &)
{
    if (card.syncResult < 0)
        return kFailed;
    card.handle = card.syncResult;
    return kNext;
}

i32 close(McCardPort &card, const Job &)
{
    return Port_CardClose(card.handle);
}

i32 closed(McCardPort &card, const Job &job)
{
    // Forgotten before the result is judged: after a failed close `run` calls `dropFile`, which
    // would otherwise close the same handle again.
    card.handle = McCardPort::kNoFile;
    return succeed(card, job);
}

template <i32 origin>
i32 seek(McCardPort &card, const Job &)
{
    return Port_CardSeek(card.handle, 0, origin);
}

i32 writeData(McCardPort &card, const Job &job)
{
    return Port_CardWrite(card.handle, job.data, job.length);
}

i32 writeIcon(McCardPort &card, const Job &job)
{
    return Port_CardWrite(card.handle, job.files->iconData, job.files->iconSize);
}

i32 writeIconSys(McCardPort &card, const Job &job)
{
    const McCardFile &files = *job.files;
    gMcCardIconSys = {};
    gMcCardIconSys.titleBreak = files.titleBreak;
    std::ranges::copy(files.title, gMcCardIconSys.title);
    std::memcpy(gMcCardIconSys.icons, files.iconName, sizeof files.iconName);
    return Port_CardWrite(card.handle, &gMcCardIconSys, sizeof gMcCardIconSys);
}

// A write that stored too little comes back as a plain count. It is turned into a negative result,
// so that the caller sees a failure; a real error keeps its own number.
i32 expectCount(McCardPort &card, i32 count)
{
    if (card.syncResult >= 0 && card.syncResult != count)
        card.syncResult = kCardShortWrite;
    return card.syncResult < 0 ? kFailed : kNext;
}

i32 dataWritten(McCardPort &card, const Job &job)
{
    return expectCount(card, job.length);
}

i32 iconWritten(McCardPort &card, const Job &job)
{
    return expectCount(card, job.files->iconSize);
}

i32 iconSysWritten(McCardPort &card, const Job &)
{
    return expectCount(card, sizeof gMcCardIconSys);
}

// A short read doesn't fail the task, as its count isn't negative. The caller has to look at
// `readFlags` to notice it.
void noteRead(McCardPort &card, i32 length)
{
    card.readFlags = card.syncResult == length ? McCardPort::kReadWhole : McCardPort::kReadShort;
}

constexpr Exchange kCreateSave[] = {
    {[](McCardPort &, const Job &job) { return Port_CardMakeFolder(job.port, 0, job.files->folder); },
     [](McCardPort &card, const Job &job) {
         if (card.syncResult == kCardMissing) // the folder is there already
             card.syncResult = 0;
         return succeed(card, job);
     }},
    {open<iconSysOf, kCardCreate | kCardWrite>, opened},
    {writeIconSys, iconSysWritten},
    {close, closed},
    {open<iconOf, kCardCreate | kCardWrite>, opened},
    {writeIcon, iconWritten},
    {close, closed},
};

// Answers in `kWriteSave` return these as places in the table, so both must keep the same order.
enum WriteExchange : i32 {
    kCreateData,
    kOpenData,
    kWriteData,
    kCloseData,
    kOpenIcon,
    kMeasureIcon,
    kRewindIcon,
    kWriteIcon,
    // Reached only by the jump from `kOpenIcon`, and left by a jump back to `kWriteIcon`, which in
    // turn jumps over it.
    kCreateIcon,
    kCloseIcon,
    kWriteExchanges,
};

// Writes the data first, then the icon only if it is missing or has the wrong size. A data file
// that can be created goes straight to `kWriteData`; otherwise it is opened as an existing one.
constexpr Exchange kWriteSave[kWriteExchanges] = {
    {open<dataOf, kCardCreate | kCardWrite>,
     [](McCardPort &card, const Job &job) -> i32 {
         if (opened(card, job) == kNext)
             return kWriteData;
         // There is still a second way to try. Left negative, the result would tell the caller
         // that the task had failed.
         card.syncResult = 0;
         return kOpenData;
     }},
    {open<dataOf, kCardWrite>, opened},
    {writeData, dataWritten},
    {close, closed},
    {open<iconOf, kReadAndWrite>,
     [](McCardPort &card, const Job &job) -> i32 {
         if (card.syncResult != kCardMissing)
             return opened(card, job);
         card.syncResult = 0;
         return kCreateIcon;
     }},
    {seek<kFromEnd>,
     [](McCardPort &card, const Job &job) -> i32 {
         // Seeking to the end answers with the file's length. If that is 40090 and so is
         // `iconSize`, the icon is closed untouched; another length leads through the rewind to a
         // full rewrite.
         return card.syncResult == job.files->iconSize ? kCloseIcon : succeed(card, job);
     }},
    {seek<kFromStart>, succeed},
    {writeIcon,
     [](McCardPort &card, const Job &job) -> i32 { return iconWritten(card, job) == kFailed ? kFailed : kCloseIcon; }},
    {open<iconOf, kCardCreate | kCardWrite>,
     [](McCardPort &card, const Job &job) -> i32 { return opened(card, job) == kFailed ? kFailed : kWriteIcon; }},
    {close, closed},
};

constexpr Exchange kReadFile[] = {
    {open<dataOf, kReadOnly>, opened},
    {[](McCardPort &card, const Job &job) { return Port_CardRead(card.handle, job.data, job.length); },
     [](McCardPort &card, const Job &job) {
         noteRead(card, job.length);
         return succeed(card, job);
     }},
    {close, closed},
};

constexpr Exchange kLoadFile[] = {
    {open<dataOf, kReadOnly>, opened},
    {seek<kFromEnd>,
     [](McCardPort &card, const Job &job) {
         card.sizeOrNeed = card.syncResult;
         return succeed(card, job);
     }},
    {seek<kFromStart>,
     [](McCardPort &card, const Job &job) {
         // The task gets the buffer itself, once the size is known, and doesn't free it, even when
         // the read fails. That is left to the caller.
         card.loadBuffer = static_cast<u8 *>(Heap_Alloc(card.sizeOrNeed, 32, 0, kHeapAnyRegion));
         return succeed(card, job);
     }},
    {[](McCardPort &card, const Job &) { return Port_CardRead(card.handle, card.loadBuffer, card.sizeOrNeed); },
     [](McCardPort &card, const Job &job) {
         noteRead(card, card.sizeOrNeed);
         return succeed(card, job);
     }},
    {close, closed},
};

constexpr Exchange kCheckFiles[] = {
    {open<dataOf, kReadOnly>, opened},    {close, closed}, //
    {open<iconSysOf, kReadOnly>, opened}, {close, closed}, //
    {open<iconOf, kReadOnly>, opened},    {close, closed},
};
constexpr i32 kDataChecked = 2 * 2; // steps

// By progress or replay, then by file.
constexpr i32 kClusters[2][3] = {{16, 1, 40}, {107, 1, 48}};

template <i32 file>
i32 measured(McCardPort &card, const Job &job)
{
    if (card.syncResult < 0)
        return kFailed;
    constexpr i32 kCluster = 1024;
    // Adds what the file still lacks, in clusters rounded up: for a progress data file of 10000
    // bytes, (10000 + 1023) / 1024 is 10, so 16 - 10 adds 6. A file of full size adds 0 and a
    // larger one takes away. The icon sizes in `McFlow_SetupRequest` fit the table: 40090 bytes
    // are 40 clusters and 48778 are 48.
    card.sizeOrNeed += kClusters[job.replay][file] - (card.syncResult + kCluster - 1) / kCluster;
    return kNext;
}

constexpr Exchange kCalcNeed[] = {
    {open<dataOf, kReadOnly>,
     [](McCardPort &card, const Job &job) {
         card.sizeOrNeed = 0;
         return opened(card, job);
     }},
    {seek<kFromEnd>, measured<0>},
    {seek<kFromStart>, succeed},
    {close, closed},
    {open<iconSysOf, kReadOnly>, opened},
    {seek<kFromEnd>, measured<1>},
    {seek<kFromStart>, succeed},
    {close, closed},
    {open<iconOf, kReadOnly>, opened},
    {seek<kFromEnd>, measured<2>},
    {seek<kFromStart>, succeed},
    {close, closed},
};

constexpr Exchange kGetInfo[] = {{askInfo, acceptAll}};
constexpr Exchange kCheckChange[] = {{askChange, acceptAll}};
constexpr Exchange kFormat[] = {{[](McCardPort &, const Job &job) { return Port_CardFormat(job.port); }, succeed}};
constexpr Exchange kReadDir[] = {
    {[](McCardPort &, const Job &job) { return Port_CardQuery(job.port, 0, "*"); }, succeed}};
constexpr Exchange kFindSave[] = {{[](McCardPort &, const Job &job) {
                                       return Port_CardQuery(job.port, 0,
                                                             job.files ? job.files->folder : kSystemFolder);
                                   },
                                   succeed}};

i32 waitForAnswer(McCardPort &card)
{
    i32 command;
    return Port_CardSync(kWait, &command, &card.syncResult);
}

} // namespace

i32 McCard_Init()
{
    for (McCardPort &card : gMcCardPort) {
        card = {};
        // 0 would count as an open file, since handles from 0 up are taken as valid.
        card.handle = McCardPort::kNoFile;
    }
    Port_CardInit();
    return McCard_Probe(0);
}

i32 McCard_Probe(i32 port)
{
    begin(gMcCardPort[port], kTaskProbe);
    askChange(gMcCardPort[port], {.port = port});
    return waitForAnswer(gMcCardPort[port]);
}

i32 McCard_GetInfoSync(i32 port)
{
    begin(gMcCardPort[port], kTaskGetInfoSync);
    askInfo(gMcCardPort[port], {.port = port});
    return waitForAnswer(gMcCardPort[port]);
}

i32 McCard_GetInfo(i32 port)
{
    return run(kTaskGetInfo, kGetInfo, {.port = port});
}

i32 McCard_CheckChange(i32 port)
{
    return run(kTaskCheckChange, kCheckChange, {.port = port});
}

i32 McCard_FindSystemSave(i32 port)
{
    return McCard_FindSave(port, nullptr);
}

i32 McCard_FindSave(i32 port, const McCardFile *request)
{
    return run(kTaskFindSave, kFindSave, {.port = port, .files = request});
}

i32 McCard_CheckFiles(i32 port, const McCardFile *request)
{
    return run(kTaskCheckFiles, kCheckFiles, {.port = port, .files = request});
}

i32 McCard_HasData()
{
    // A failed check keeps its step. If the head can't be opened, the step stays at 5 and the data
    // file counts as there; if the data file itself can't, it stays at 1.
    return gMcCardCmd == kTaskCheckFiles && gMcCardStep >= kDataChecked;
}

i32 McCard_CalcNeed(i32 port, const McCardFile *request, i32 replay)
{
    return run(kTaskCalcNeed, kCalcNeed, {.port = port, .files = request, .replay = replay});
}

i32 McCard_LoadFile(i32 port, const McCardFile *request)
{
    return run(kTaskLoadFile, kLoadFile, {.port = port, .files = request});
}

i32 McCard_ReadFile(i32 port, void *buffer, i32 length, const McCardFile *request)
{
    const i32 done = run(kTaskReadFile, kReadFile, {.port = port, .files = request, .data = buffer, .length = length});
    // The next call opens the file again, so reading is retried until it succeeds or the caller
    // stops. `run` has already dropped the old handle.
    if (gMcCardPort[port].syncResult < 0)
        gMcCardStep = 0;
    return done || gMcCardStep == 2 * std::size(kReadFile);
}

i32 McCard_Format(i32 port)
{
    return finish(run(kTaskFormat, kFormat, {.port = port}));
}

i32 McCard_ReadDir(i32 port)
{
    return finish(run(kTaskReadDir, kReadDir, {.port = port}));
}

i32 McCard_CreateSave(i32 port, const McCardFile *request)
{
    return finish(run(kTaskCreateSave, kCreateSave, {.port = port, .files = request}));
}

i32 McCard_WriteSave(i32 port, const void *data, i32 length, const McCardFile *request)
{
    const Job job = {.port = port, .files = request, .data = const_cast<void *>(data), .length = length};
    return finish(run(kTaskWriteSave, kWriteSave, job));
}

i32 McCard_GetStep()
{
    return gMcCardStep;
}

// Waits for a request that is still pending and closes open files before the step goes back.
// `syncResult` isn't touched, so the outcome can still be read afterwards.
void McCard_ResetStep()
{
    for (McCardPort &card : gMcCardPort)
        dropFile(card);
    gMcCardStep = 0;
}

// With the code QXRA5R and slot 3 the folder is `kCompany` followed by QXRA5R03, and the data file
// inside has the same name. The three icon states share one file.
void McCardFile_SetNames(McCardFile *request, const char *code, i32 slot, i32, i32 replay)
{
    char number[12] = "";
    if (slot >= 0)
        std::snprintf(number, sizeof number, "%02d", slot);
    std::snprintf(request->folder, sizeof request->folder, "%s%.16s%s", kCompany, code, number);

    const char *folder = request->folder;
    const char *icon = replay ? "qxrsmr.ico" : "qxrsm.ico";
    std::snprintf(request->iconSysPath, sizeof request->iconSysPath, "/%.40s/icon.sys", folder);
    std::snprintf(request->dataPath, sizeof request->dataPath, "/%.40s/%.40s", folder, folder);
    for (auto &path : request->iconPath)
        std::snprintf(path, sizeof path, "/%.40s/%s", folder, icon);
    for (auto &name : request->iconName)
        std::snprintf(name, sizeof name, "%s", icon);
}

// A new card (-1), a missing file (-4) and a short write (-8) lie outside these ranges, so they
// aren't fatal.
i32 McCard_IsFatalError(i32 code)
{
    return (code >= -19 && code <= -11) || (code >= -59 && code <= -40) || (code >= -79 && code <= -70);
}

i32 McCard_Checksum(void *record, i32 length, i32 store)
{
    constexpr i32 kHead = 8;
    if (length <= 0)
        return 1;
    const auto *bytes = static_cast<const u8 *>(record);
    u16 sum = 0;
    // Adds little-endian pairs modulo 65536: an even place is the low byte, an odd one the high
    // byte. The bytes 34 12 FF 01 in hexadecimal from place 8 on give 0x1234 + 0x01FF = 0x1433,
    // kept as the words 0x14 and 0x33. The first eight bytes are left out because the sum itself
    // goes there.
    for (i32 i = kHead; i < length; i++)
        sum += static_cast<u16>(i % 2 ? bytes[i] << 8 : bytes[i]);

    const u32 words[2] = {sum / 256u, sum % 256u};
    if (!store) // one of the words is enough: better a save with a scratch than none
        return Mem_ReadU32(bytes) != words[0] && Mem_ReadU32(bytes + 4) != words[1];
    std::memcpy(record, words, sizeof words);
    return 0;
}
