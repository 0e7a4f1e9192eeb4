/*
 * Carries short chat lines between two players and keeps the latest for display. PortChat_Say
 * cleans a line, shows it locally and queues it, and PortChat_Outgoing hands it out several times
 * for sending. PortChat_Heard recognises the repeats by their number, so a line appears once. One
 * mutex guards the chat and the line number, while the two switches are atomic.
 */
#include "net/chat.h"

#include "core/settings.h"
#include "menus/screen_texts.h"
#include "net/session.h"
#include "platform/clock.h"
#include "speech/speech.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <mutex>
#include <string>
#include <string_view>

namespace {

constexpr u32 kMostBytes = 160;
constexpr u64 kSayPause = 1000, kHearPause = 500; // milliseconds
constexpr u32 kRepeatPause = 120;
constexpr i32 kSends = 3; // a lost datagram doesn't lose a line

struct Outgoing {
    u32 number;
    // Compared through a signed difference, so the clock may wrap around.
    u32 next; // milliseconds
    i32 sendsLeft;
    bool isNew;
    u32 length;
    char text[kMostBytes];
};

// The session adds lines, the overlay shows and types them.
struct Chat {
    Outgoing outgoing[4];
    // A 0 marks an unused place, which works because no line has the number 0.
    u32 heard[8]; // the newest numbers
    u32 heardCount;
    u64 lastSaid, lastHeard; // 0 for never
    ChatLine lines[kChatLinesKept];
    // All lines since the reset, not just those still kept.
    i32 count;
};

std::mutex sLock;
Chat sChat;
u32 sNumber; // of the last line; the other side may remember those of the match before
std::atomic<i32> sIsMuted;

std::atomic<i32> &enabled()
{
    static std::atomic<i32> sIsEnabled = Port_Setting("chat", 1);
    return sIsEnabled;
}

// The length of the printable character that a text begins with, 0 for anything else.
u32 measureCharacter(std::string_view text)
{
    // Allowed ranges for the first and second byte of a UTF-8 character. The second byte's range
    // shuts out control characters after 0xC2, overlong forms after 0xE0 and 0xF0, surrogates
    // after 0xED, and all beyond U+10FFFF after 0xF4. The bytes C3 A9 give 2, and C3 alone gives
    // 0. The text must not be empty.
    struct Form {
        u8 first, last, leastSecond, mostSecond;
        u32 length;
    };
    constexpr Form kForms[] = {{0x20, 0x7E, 0, 0, 1},       {0xC2, 0xC2, 0xA0, 0xBF, 2}, {0xC3, 0xDF, 0x80, 0xBF, 2},
                               {0xE0, 0xE0, 0xA0, 0xBF, 3}, {0xE1, 0xEC, 0x80, 0xBF, 3}, {0xED, 0xED, 0x80, 0x9F, 3},
                               {0xEE, 0xEF, 0x80, 0xBF, 3}, {0xF0, 0xF0, 0x90, 0xBF, 4}, {0xF1, 0xF3, 0x80, 0xBF, 4},
                               {0xF4, 0xF4, 0x80, 0x8F, 4}};

    const auto byte = [=](u32 i) { return static_cast<u8>(text[i]); };
    const auto form =
        std::ranges::find_if(kForms, [=](const Form &f) { return byte(0) >= f.first && byte(0) <= f.last; });
    if (form == std::end(kForms) || form->length > text.size())
        return 0;
    if (form->length > 1 && (byte(1) < form->leastSecond || byte(1) > form->mostSecond))
        return 0;
    for (u32 i = 2; i < form->length; i++)
        if ((byte(i) & 0xC0) != 0x80)
            return 0;
    return form->length;
}

// What is left of a line when all that can't be shown is gone; returns its length.
u32 clean(std::string_view text, char *out)
{
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    u32 length = 0;
    while (!text.empty()) {
        const u32 size = measureCharacter(text);
        // Only whole characters are kept: after 159 bytes, one of two bytes no longer fits and
        // ends the line.
        if (length + size > kMostBytes)
            break;
        std::memcpy(out + length, text.data(), size);
        length += size;
        // An unusable byte has size 0 and is skipped alone, so reading picks up again at the next
        // valid character.
        text.remove_prefix(std::max(size, 1u));
    }
    while (length > 0 && out[length - 1] == ' ')
        length--;
    return length;
}

// Lines go round in a ring, the newest over the oldest. The caller holds the lock.
void keep(std::string_view text, const char *sender, i32 isOwn)
{
    ChatLine &line = sChat.lines[sChat.count++ % kChatLinesKept];
    line = {};
    text.copy(line.text, sizeof(line.text) - 1);
    std::snprintf(line.sender, sizeof(line.sender), "%s", sender);
    line.time = Clock_Ms();
    line.isOwn = isOwn;
}

// A free one, else the one with the oldest line.
Outgoing &chooseSlot()
{
    // Free slots sort first, then the lowest number. The signed difference keeps that right across
    // the wrap: 0xFFFFFFFF counts as older than 1. If all slots are busy, the oldest line loses
    // its remaining sends.
    return *std::ranges::min_element(sChat.outgoing, [](const Outgoing &a, const Outgoing &b) {
        if (!a.sendsLeft || !b.sendsLeft)
            return !a.sendsLeft && b.sendsLeft;
        return static_cast<i32>(a.number - b.number) < 0;
    });
}

u32 takeNumber()
{
    // Starts from the clock and not from 1, so that numbers from an earlier run are unlikely to
    // come again.
    if (!sNumber)
        sNumber = static_cast<u32>(Clock_Now() >> 4);
    // After 0xFFFFFFFF comes 1, because PortChat_Heard turns down 0.
    return sNumber = std::max(sNumber + 1, 1u);
}

bool isTooSoon(u64 last, u64 pause)
{
    return last && Clock_Ms() - last < pause;
}

} // namespace

i32 PortChat_Enabled()
{
    return enabled();
}

void PortChat_EnabledSet(i32 on)
{
    enabled() = on;
    Port_SettingSave("chat", on);
    Port_SettingsWrite();
}

i32 PortChat_Muted()
{
    return sIsMuted;
}

void PortChat_MutedSet(i32 on)
{
    sIsMuted = on;
}

i32 PortChat_Say(const char *text)
{
    if (!text || !enabled())
        return 0;
    const std::lock_guard lock(sLock);
    char cleaned[kMostBytes];
    const u32 length = clean(text, cleaned);
    // An empty line is turned down before the time is noted, so it doesn't hold up the next one.
    if (!length || isTooSoon(sChat.lastSaid, kSayPause))
        return 0;
    sChat.lastSaid = Clock_Ms();

    char sender[sizeof(ChatLine::sender)];
    const char *name = Port_NetName(Port_NetMe());
    // If both players have the same name, the own lines are marked to tell them apart.
    const bool isShared = name[0] && !std::strcmp(name, Port_NetName(!Port_NetMe()));
    std::snprintf(sender, sizeof(sender), isShared ? PortOnline_Text("%s (you)") : "%s", name);
    keep({cleaned, length}, sender, 1);

    Outgoing &slot = chooseSlot();
    slot = {takeNumber(), 0, kSends, true, length, {}};
    std::memcpy(slot.text, cleaned, length);
    return 1;
}

// Gives out one line per call and returns its length, or -1 if none is due. The text gets no final
// zero, and its buffer must hold kMostBytes. A line first sent at 1000 is due again at 1120 and,
// if sent then, at 1240.
i32 PortChat_Outgoing(u32 now, u32 *number, char *text)
{
    const std::lock_guard lock(sLock);
    const auto isDue = [=](const Outgoing &slot) {
        return slot.sendsLeft && (slot.isNew || static_cast<i32>(now - slot.next) >= 0);
    };
    const auto slot = std::ranges::find_if(sChat.outgoing, isDue);
    if (slot == std::end(sChat.outgoing))
        return -1;
    slot->isNew = false;
    slot->sendsLeft--;
    slot->next = now + kRepeatPause;
    *number = slot->number;
    std::memcpy(text, slot->text, slot->length);
    return static_cast<i32>(slot->length);
}

void PortChat_Heard(u32 number, const char *text, u32 length)
{
    if (!number || !length || !enabled() || sIsMuted)
        return;
    const std::lock_guard lock(sLock);
    if (std::ranges::count(sChat.heard, number))
        return;
    // Noted before the checks below. Otherwise a line dropped for coming too soon could still
    // appear through one of its repeats.
    sChat.heard[sChat.heardCount++ % std::size(sChat.heard)] = number;
    char cleaned[kMostBytes];
    const u32 left = clean({text, length}, cleaned);
    if (!left || isTooSoon(sChat.lastHeard, kHearPause))
        return;
    sChat.lastHeard = Clock_Ms();
    const char *sender = Port_NetName(!Port_NetMe());
    keep({cleaned, left}, sender, 0);
    PortA11y_Say((std::string(sender) + ": " + std::string(cleaned, left)).c_str(), 0);
}

i32 PortChat_Count()
{
    const std::lock_guard lock(sLock);
    return sChat.count;
}

i32 PortChat_Line(i32 index, ChatLine *out)
{
    const std::lock_guard lock(sLock);
    // An index counts from the reset and stays with its line. It fails once newer lines have taken
    // the place: with 10 lines and room for 8, only 2 to 9 would remain.
    if (index < 0 || index >= sChat.count || index < sChat.count - kChatLinesKept)
        return 0;
    *out = sChat.lines[index % kChatLinesKept];
    return 1;
}

void PortChat_Reset()
{
    const std::lock_guard lock(sLock);
    // Unsent lines and the pauses go too, but sNumber stays, so new lines don't repeat numbers
    // that the other side still remembers.
    sChat = {};
}
