/*
 * Copies a fighter's state into the plain records that the panels show: members with their
 * portraits, gauges, and the names and costs of skills. Panels_HasMember comes first, as the
 * functions for members and gauges index the fighter's members without checking. Names are parsed
 * from the character's own skill list, and their order there decides which slot's cost belongs to
 * them.
 */
#include "watch/panels/fill.h"

#include "actions/skills.h"
#include "actions/super/records.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "core/files/host_files.h"
#include "objects/object.h"
#include "text/unicode.h"

#include <cstring>

constexpr i32 kLastCharacter = 255;

const char *PanelPortrait::find(i32 character, i32 costume)
{
    constexpr i32 kPartition = 1, kFirstPortrait = 1819;

    // Character 2 in costume 3 has key 516 and file 1821. Adding 1 keeps character 0 in costume 0
    // from having key 0.
    const i32 key = (character * 256 + (costume & 0xFF)) + 1;
    if (key == key_)
        return path_;
    key_ = key;
    path_[0] = 0;
    // A failure is remembered as an empty path, so the file is not looked for again until the key
    // changes.
    if (character < 0 || character > kLastCharacter ||
        !Port_FilePath(kPartition, kFirstPortrait + character, nullptr, path_, sizeof path_))
        path_[0] = 0;
    return path_;
}

// The count is compared with the array's size first, so an active member that passes is a valid
// index.
bool Panels_HasMember(const BtlChar *fighter)
{
    return fighter && fighter->memberCount <= BtlChar::kMembers && fighter->activeMember >= 0 &&
           fighter->activeMember < fighter->memberCount;
}

// One who fights is shown as he looks now, also when he has transformed.
static i32 shownCharacter(const BtlChar *fighter, i32 member)
{
    // Only the active member has an object to ask; the others, and an object with a character out
    // of range, show the one from the record.
    const BtlObj *object = member == fighter->activeMember ? BtlChar_GetObj(fighter) : nullptr;
    const bool isKnown = object && object->character >= 0 && object->character <= kLastCharacter;
    return isKnown ? object->character : fighter->members[member].character;
}

void Panels_FillMember(PortPanelsMember *out, const BtlChar *fighter, i32 member, PanelPortrait *portrait)
{
    const BtlMember &source = fighter->members[member];
    out->present = source.present;
    out->character = shownCharacter(fighter, member);
    out->costume = source.costume;
    out->health = source.gauge.health;
    out->maxHealth = source.gauge.maxHealth;
    // Copied because the path lies in the portrait's own buffer, which the next lookup overwrites.
    // An absent member's portrait is left as it was.
    if (out->present)
        std::memcpy(out->portrait, portrait->find(out->character, out->costume), sizeof out->portrait);
}

void Panels_FillGauges(PortPanelsGauges *out, const BtlChar *fighter)
{
    const BtlGauge &gauge = fighter->members[fighter->activeMember].gauge;
    *out = {gauge.ki,       gauge.maxKi,    gauge.blast,
            gauge.maxBlast, gauge.maxPower, BtlChar_TestFlag(fighter, kFlagMaxPower)};
}

static bool endsLine(u16 letter)
{
    return !letter || letter == '\r' || letter == '\n';
}

// Over so many letters, but never past the line's end.
static const u16 *skip(const u16 *text, i32 letters)
{
    while (letters-- > 0 && !endsLine(*text))
        text++;
    return text;
}

static void copyName(PortPanelsSkill *out, const u16 *text)
{
    constexpr u32 kLongest = 60;

    // Shared by all calls, so only one thread may fill skills at a time.
    static std::string name; // keeps its room
    name.clear();
    // The limit counts bytes and is checked before each letter: after 59 bytes a letter of three
    // still fits, which makes 62 and the final zero.
    for (; !endsLine(*text) && name.size() < kLongest; text++)
        Utf8_Append(&name, *text);
    // For a name of nothing but spaces the search gives npos, and adding 1 wraps to 0, an empty
    // name.
    name.resize(name.find_last_not_of(' ') + 1);
    std::memcpy(out->name, name.c_str(), name.size() + 1);
}

// A line is a sign, the pads that it is for, perhaps "&" and three digits, and what kind of line it is.
static void readNames(PortPanelsSkill *out, const u16 *list)
{
    constexpr i32 kHead = 2, kLock = 4, kEntryHead = 4;

    i32 count = 0;
    // The list's first letter belongs to no line. An empty list is not stepped into, as its end is
    // already here.
    const u16 *at = *list ? list + 1 : list;
    while (*at && count < kPanelSkills) {
        const u16 *line = skip(at, kHead);
        if (*line == '&')
            line = skip(line, kLock);
        // The first such line ends the search, whatever follows it.
        if (*line == '@')
            return;
        if (*line == '*')
            copyName(&out[count++], skip(line, kEntryHead));
        // Goes on from the line's start. After "\r\n" the "\n" is left as an empty line of its
        // own, which yields no name.
        while (!endsLine(*at))
            at++;
        if (*at)
            at++;
    }
}

void Panels_FillSkills(PortPanelsSkill *out, const BtlChar *fighter)
{
    constexpr i32 kSkills = 2; // techniques follow

    const BtlObj *object = BtlChar_GetObj(fighter);
    if (!object || !object->files.skillList)
        return;
    // Writes only the names that it finds; the rest of the records stay as the caller passed them.
    readNames(out, object->files.skillList);
    for (i32 slot = 0; slot < kPanelSkills; slot++)
        if (out[slot].name[0])
            out[slot].cost = slot < kSkills ? BtlSkill_GetBlastCost(fighter, slot) : BtlSuper_GetKiCost(fighter, slot);
}
