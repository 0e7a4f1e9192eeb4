/*
 * Writes what goes wrong in a tag-team room to text files in a folder beside the program, and
 * partly to stderr. A failure of the connection gets a file named at that moment, while all sync
 * reports of one run go to a single file, whose name is made at its first use. A mismatch is
 * followed there by this player's own last report, so that the two can be read together. Refusals
 * and mismatches are counted apart and stop being written after a thousand each.
 */
#include "peer/tag/log.h"

#include "peer/tag/exchange.h"
#include "peer/tag_lobby.h"
#include "platform/file.h"
#include "platform/process.h"

#include <SDL3/SDL_filesystem.h>

#include <cstdarg>
#include <ctime>
#include <filesystem>
#include <memory>

namespace {

// Named by the time, so that players find the one that belongs to what happened.
std::string nameFile(const char *kind)
{
    const char *program = SDL_GetBasePath();
    // Without a base path the folder is relative to the working directory. If it can't be made,
    // nobody is told here; append() then finds no file to open and writes nothing.
    const std::string folder = std::string(program ? program : "") + "qvo/logs";
    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    // The time counts whole seconds, so the process number keeps two copies of the game that start
    // a file in the same second apart.
    return folder + "/" + kind + "-" + std::to_string(std::time(nullptr)) + "-" + std::to_string(Process_Id()) + ".txt";
}

void append(const std::string &path, const std::string &text)
{
    // Opened and closed for each text, so that it is handed over even if the game crashes soon
    // after.
    const std::unique_ptr<std::FILE, int (*)(std::FILE *)> file(File_Open(path.c_str(), "a"), std::fclose);
    if (file)
        std::fputs(text.c_str(), file.get());
}

[[gnu::format(printf, 1, 2)]] std::string format(const char *pattern, ...)
{
    // Longer texts are cut to 1023 characters, which is why TagLog_OwnReport formats its lines one
    // at a time.
    char text[1024];
    std::va_list values;
    va_start(values, pattern);
    std::vsnprintf(text, sizeof text, pattern, values);
    va_end(values);
    return text;
}

// Whoever coordinates the room mustn't fill the disk.
bool isLogged(i32 *count)
{
    constexpr i32 kMost = 1'000;
    // True for the first 1,000 calls. The count then stays at 1,000, so it can't overflow however
    // many follow.
    return *count < kMost && ++*count;
}

const std::string &syncFile()
{
    static const std::string file = nameFile("tag-sync");
    return file;
}

const char *nameField(i32 field)
{
    constexpr const char *kFields[TagSyncRecord::kWords] = {
        "position-x", "position-y", "position-z", "hp", "ki", "action", "target", "team", "character", "costume",
    };
    // The order of the names is that of the words in a sync record, which TagLog_OwnReport relies
    // on, too. Change both together.
    return field >= 0 && field < TagSyncRecord::kWords ? kFields[field] : "legacy-aggregate";
}

} // namespace

void TagLog_Failure(const std::string &reason)
{
    const TagClient &client = sTagClient;
    append(nameFile("tag-transport"),
           format("reason=%s\nphase=%d epoch=%u paced=%d ping_ms=%d relay_ping_ms=%d direct_route=%d next=%u latest=%u "
                  "backlog=%d rx_queue=%u tx_queue=%u seconds_since_reply=%lld\n",
                  reason.c_str(), client.room.phase, client.room.epoch, client.isPaced, Port_TagPing(),
                  client.ping.get(), client.transport->isDirect(), client.inputs.next, client.latestFrame,
                  TagExchange_Backlog(), client.transport->received(), client.transport->unsent(),
                  static_cast<long long>(client.heard.ms() / 1000)));
}

void TagLog_Refusal(const TagNews &news, const TagSentCommand &refused)
{
    static i32 count;
    if (isLogged(&count))
        std::fprintf(stderr, "tag request rejected: result=%d epoch=%u phase=%d ack=%u command=%u sent-epoch=%u\n",
                     news.result, news.room.epoch, news.room.phase, news.serial, static_cast<u32>(refused.number),
                     refused.epoch);
}

void TagLog_Mismatch(const TagMismatchRecord &found)
{
    // Shared by all rooms of this run, as it is never set back.
    static i32 count;
    if (!isLogged(&count))
        return;
    const std::string text =
        format("tag sync: epoch=%u frame=%u kind=%u streak=%u actor=%d field=%s peer-a=%d value-a=%d "
               "peer-b=%d value-b=%d local-last-sent-frame=%u\n",
               found.epoch, static_cast<u32>(found.frame), static_cast<u32>(found.kind), static_cast<u32>(found.streak),
               found.actor, nameField(found.field), found.seatA, static_cast<i32>(found.valueA), found.seatB,
               static_cast<i32>(found.valueB), static_cast<u32>(sTagClient.report.frame));
    std::fputs(text.c_str(), stderr);
    append(syncFile(), text);
    TagLog_OwnReport();
}

void TagLog_OwnReport()
{
    const TagSyncRecord &own = sTagClient.report;
    std::string text = format("local-last-sent epoch=%u frame=%d\n", own.epoch, own.frame);
    // The text is gathered first and appended at once, so the lines of one report stay together.
    // Positions are printed as signed numbers, since the words hold them unsigned.
    for (i32 actor = 0; actor < own.actors; actor++) {
        const u32 *words = own.words[actor];
        text += format("local-last-sent actor=%d pos16=%d,%d,%d hp=%u ki=%u action=%u target=%u team=%u char=%u "
                       "costume=%u\n",
                       actor, static_cast<i32>(words[0]), static_cast<i32>(words[1]), static_cast<i32>(words[2]),
                       words[3], words[4], words[5], words[6], words[7], words[8], words[9]);
    }
    append(syncFile(), text);
}
