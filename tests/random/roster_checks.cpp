// Who has changed must be himself in all of it.
#include "actions/ids.h"
#include "ai/data.h"
#include "audio/bank.h"
#include "audio/driver.h"
#include "audio/tag_sound.h"
#include "battle/fighter.h"
#include "battle/fighter/change.h"
#include "battle/fighter/partner.h"
#include "battle/load.h"
#include "battle/setup.h"
#include "menus/roster.h"
#include "objects/files/character_files.h"
#include "objects/object.h"
#include "objects/resources.h"
#include "platform/file.h"
#include "tests/disc/containers.h"
#include "tests/random/watch.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <map>
#include <string>

namespace {

// While he changes, his next files come in bit by bit.
bool hasFiles(const BtlChar &fighter, bool (*areHis)(const BtlResSlot &files, const BtlMember &member))
{
    // Whoever is changing passes without a comparison; the check at the end of this file limits
    // how long that may last.
    return BtlChange_GetPlayer() == fighter.actor ||
           areHis(*BtlRes_GetSlot(BattleSide_GetModelSlot(fighter.actor)), *BtlMember_GetActive(&fighter));
}

// One second is 30 frames, so the 31st wrong frame in a row fails; a single right one starts the
// count again.
const FightCheck looks("has another's looks", 1, [](const BtlChar &fighter) {
    return !hasFiles(fighter, [](const BtlResSlot &files, const BtlMember &member) {
        return files.model.id == Klx_ModelFile(member.character, member.costume, member.gauge.variant);
    });
});

// Both files must be his, unless he uses the common tables, which belong to no single character.
const FightCheck moves("has another's moves", 1, [](const BtlChar &fighter) {
    return !hasFiles(fighter, [](const BtlResSlot &files, const BtlMember &member) {
        return member.gauge.commonTables || (files.motion.id == kFirstMotionFile + member.character &&
                                             files.extra.id == kFirstExtraFile + member.character);
    });
});

// What the disc has in a file.
const std::string &contentOf(i32 file)
{
    // Each file is read once and kept until the program ends. Entries of a map don't move when
    // others are added, so the references given out stay valid.
    static std::map<i32, std::string> contents;
    const auto [entry, isNew] = contents.try_emplace(file);
    // A file that can't be read is kept as an empty one and isn't tried again.
    if (isNew)
        entry->second = File_ReadWhole((std::getenv("KLW_DATA") + ("/" + containerPath(file))).c_str()).value_or("");
    return entry->second;
}

BankPart voiceOf(i32 character)
{
    const std::string &file = contentOf(TagBattle_VoiceBank(character));
    const auto parts = bank_parts({reinterpret_cast<const u8 *>(file.data()), file.size()});
    // What isn't a bank gives an empty part, which the check below finds equal to whatever is
    // heard.
    return parts ? parts->body : BankPart();
}

const FightCheck voice("has another's voice", 1, [](const BtlChar &fighter) {
    constexpr i32 kFirstVoices = 4;
    const PortSeBankSlot *own = Port_SeActorBank(fighter.actor);
    // Without a bank of his own he speaks from the fixed ones: actor 1 from number 5.
    const BankPart heard = (own ? own : &sBanks[kFirstVoices + fighter.actor])->parts.body;
    const BtlMember &member = *BtlMember_GetActive(&fighter);
    const BankPart voice = voiceOf(member.character);
    // The loaded part may be longer than the file's, and its rest is ignored: of 1200 bytes, the
    // first 1000 are compared with a voice of 1000. One of only 800 differs in size and counts as
    // wrong.
    return BtlChange_GetPlayer() != fighter.actor && !member.gauge.commonTables &&
           !std::ranges::equal(voice, heard.first(std::min(voice.size(), heard.size())));
});

// In the team's panel, which those who come out of a pool don't have. The game changes the beginning of the file.
const FightCheck face("shows another's face", 1, [](const BtlChar &fighter) {
    constexpr i32 kFirstFace = 3400;
    constexpr std::size_t kPixels = 1024;
    const BtlMember &member = *BtlMember_GetActive(&fighter);
    // Two files for each character, one for each side: character 7 as actor 1 has 3400 + 14 + 1 =
    // 3415.
    const std::string &file = contentOf(kFirstFace + 2 * member.character + (fighter.actor & 1));
    const u8 *shown = BattleSide_GetMember(fighter.actor, fighter.activeMember)->facePicture;
    // The size must be tested before the comparison: for a missing or short file the unsigned
    // difference would wrap round to a huge length.
    return Battle_GetMode() != kModePool && BtlChange_GetPlayer() != fighter.actor && !member.gauge.commonTables &&
           file.size() > kPixels && std::memcmp(file.data() + kPixels, shown + kPixels, file.size() - kPixels) != 0;
});

// The character or other model beside him, -1 for none.
i32 partnerOf(const BtlChar &fighter)
{
    if (isBetween(fighter.action, kActionTransform, kActionSwitchLeave - 1))
        return fighter.formRequest.extra;
    // With -1 any object beside him is a fault, since no character has that number.
    return isBetween(fighter.action, kActionRushSequence, kActionRushSequence + 2) ? fighter.rush.partnerChara : -1;
}

// With 0 seconds, a single frame is enough to fail.
const FightCheck partner("has another beside him", 0, [](const BtlChar &fighter) {
    constexpr i32 kFirstOther = 256; // no fighters
    const BtlObj *object = BtlPartner_GetObj(&fighter);
    const i32 partner = partnerOf(fighter);
    return object && partner < kFirstOther && object->character != partner;
});

// The checks of files, voice and face leave out whoever is changing, so a change that hangs would
// hide all of their faults.
const FightCheck changes("changes for ever", 60,
                         [](const BtlChar &fighter) { return BtlChange_GetPlayer() == fighter.actor; });

} // namespace
