/*
 * Builds the tables and pictures from which selection screens fill their fighters, stages,
 * costumes and songs. Numbers tie the parts together: a character's number is its row in the
 * roster, its line in a text table, its place among the chips and its distance from the first face
 * file, and a stage's id works likewise for icons and pictures. Drawing functions return a canvas,
 * which the writers turn into texture sets and archives. The numbered disc files are declared by
 * two namespace-scope objects, while the remaining writers return bytes to their callers.
 */
#include "tests/disc/sample/roster.h"

#include "menus/roster.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/fighters/portrait.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <list>
#include <string>

namespace {

constexpr i32 kCharacters = 250;
// These numbers lie within the 250 characters, so special cells share tables and chips with the
// fighters. A sample fighter must not take one of them.
constexpr i32 kRandom = 161, kLocked = 162, kStored = 163, kEmpty = 164;
// Added to a number: character 163 has its face in file 1983, stage 29 its picture in file 1750.
// The ranges touch, as 1820 - 1721 leaves room for the ids 0 to 98 only.
constexpr i32 kFirstFace = 1820, kFirstStagePicture = 1721;
constexpr i32 kChipSize = 64;

struct Stage {
    i32 id;
    Colour sky, haze, ground;
};
constexpr Colour kMeadow = {96, 152, 84}, kDusk = {88, 84, 72}, kDark = {30, 44, 60}, kLake = {58, 122, 170},
                 kSand = {226, 196, 136}, kNightSand = {78, 78, 98};
// Listed in the order in which listStages() offers them. Ids must be unique and below 99, and must
// avoid 0 and 35 to 37, which have pictures or icons of their own.
constexpr Stage kStages[] = {
    {1, {70, 140, 220}, {206, 232, 240}, kSand},     {2, {96, 60, 120}, {244, 170, 110}, kDusk},
    {5, {70, 140, 220}, {206, 232, 240}, kLake},     {6, {10, 14, 44}, {52, 70, 120}, kNightSand},
    {16, {96, 60, 120}, {244, 170, 110}, kMeadow},   {25, {10, 14, 44}, {52, 70, 120}, kDusk},
    {29, {120, 180, 230}, {230, 240, 240}, kMeadow}, {4, {90, 150, 210}, {240, 236, 200}, kLake},
    {27, {140, 70, 90}, {250, 190, 120}, kDark},
};
// Both are indices into writeStageChips() as well: 35 finds the question mark, 37 an empty icon.
constexpr i32 kRandomStage = 35, kNoStage = 37;

Canvas drawSign(std::u16string_view sign, Colour colour, u32 width, u32 height)
{
    Canvas picture(width, height, {30, 40, 66});
    // The shorter side sets the size, so a sign fits wide pictures too: 512 x 448 gives 313.6. The
    // baseline then lies 0.36 of that below the middle, at about 337, since text stands on its
    // baseline and would otherwise sit too high.
    const float size = static_cast<float>(std::min(width, height)) * 0.7f;
    const float left = (static_cast<float>(width) - Canvas::textWidth(size, sign, true)) / 2;
    picture.text(left, static_cast<float>(height) / 2 + size * 0.36f, size, sign, colour, true);
    return picture;
}

// The special cells; all others that nobody fights for are empty.
Canvas drawSpecialChip(i32 character)
{
    switch (character) {
    case kRandom:
        return drawSign(u"?", {255, 214, 110}, kChipSize, kChipSize);
    case kLocked:
        return drawSign(u"✖", {120, 130, 160}, kChipSize, kChipSize);
    case kStored:
        return drawSign(u"★", {150, 220, 250}, kChipSize, kChipSize);
    default:
        return Canvas(kChipSize, kChipSize, {24, 32, 54});
    }
}

Canvas drawStage(const Stage &stage, i32 width, i32 height)
{
    Canvas picture(static_cast<u32>(width), static_cast<u32>(height));
    // All measures derive from the canvas, so one drawing serves as picture and as icon: a height
    // of 448 puts the horizon at 280 and makes a unit 4.48, a height of 64 gives 40 and 0.64.
    const i32 horizon = height * 5 / 8;
    const float unit = static_cast<float>(height) / 100;
    picture.shade(0, 0, width, horizon, stage.sky, stage.haze);
    picture.disc(static_cast<float>(width) * 0.75f, 24 * unit, 8 * unit, {255, 250, 220});
    picture.shade(0, horizon, width, height, stage.ground, mix(stage.ground, {20, 24, 40}, 0.5f));
    for (i32 hill = 0; hill < 4; hill++) {
        const float x = static_cast<float>(width * (2 * hill + 1)) / 8;
        const Colour colour = mix(stage.ground, stage.haze, 0.5f - 0.1f * static_cast<float>(hill % 2));
        // The id varies the hills: stage 1 gets radii of 12, 17, 22 and 12 units, while ids
        // divisible by three get four equal ones of 12.
        picture.disc(x, static_cast<float>(horizon) + 6 * unit,
                     (12 + 5 * static_cast<float>(hill * stage.id % 3)) * unit, colour);
    }
    // Has to follow the hills, because it covers their lower parts; drawn earlier, it would leave
    // whole discs lying on the ground.
    picture.shade(0, horizon + height / 10, width, height, stage.ground, mix(stage.ground, {20, 24, 40}, 0.5f));
    return picture;
}

// Somebody whom one can't see yet.
Canvas drawStranger(i32 character)
{
    constexpr Colour kSuit = {58, 74, 122}, kHead = {74, 92, 146};
    const bool isStored = character == kStored;
    const std::u16string_view sign = isStored ? u"★" : u"?";
    Canvas picture(256, 512);
    picture.box(8, 246, 248, 600, 56, kSuit, mix(kSuit, {20, 26, 50}, 0.5f));
    picture.box(58, 66, 198, 264, 62, kHead, kHead);
    picture.text(128 - Canvas::textWidth(130, sign, true) / 2, 212, 130, sign,
                 isStored ? Colour{150, 220, 250} : Colour{255, 214, 110}, true);
    return picture;
}

Bytes writeStagePicture(const Canvas &picture)
{
    return pack(TextureSet().addScreen(picture).write());
}

// Its record lies where the battle's side panels look for it, too.
Bytes writeFace(const Canvas &picture)
{
    constexpr u32 kRecord = 32;
    return pack(TextureSet().add(writeMenuTexture(picture)).write(kRecord));
}

// The callables for fighters and stages hold references, so what they refer to must outlive the
// files. kStages does, being static; the fighters must as well.
std::list<SampleFile> listPictures()
{
    std::list<SampleFile> files;
    for (const Fighter &fighter : sampleFighters())
        files.emplace_back(kFirstFace + fighter.character, [&] { return writeFace(paintBust(fighter)); });
    // Copied into the callable, since the loop variable is gone after its step.
    for (const i32 special : {kRandom, kStored})
        files.emplace_back(kFirstFace + special, [=] { return writeFace(drawStranger(special)); });
    for (const Stage &stage : kStages)
        files.emplace_back(kFirstStagePicture + stage.id,
                           [&] { return writeStagePicture(drawStage(stage, 512, 448)); });
    for (const i32 other : {0, kRandomStage}) // also for stages that players add
        files.emplace_back(kFirstStagePicture + other, [] {
            return writeStagePicture(drawSign(u"?", {150, 190, 240}, 512, 448));
        });
    return files;
}

Bytes writeRoster()
{
    Bytes table;
    // Rows differ only in kind and cost: character 5 gets kind 2 and cost 4. Fields not set here
    // stay zero through the braces, among them experience[5].
    for (i32 i = 0; i < kCharacters; i++) {
        ChrTblEntry fighter{};
        fighter.kind = static_cast<u8>(1 + i % 2);
        fighter.costumes = 1;
        fighter.cost = static_cast<u16>(3 + i % 4);
        fighter.level = 2;
        constexpr i32 kExperience[] = {100, 300, 700, 1500, 3000};
        std::ranges::copy(kExperience, fighter.experience);
        fighter.experience[6] = 1; // model file
        std::ranges::fill(fighter.related, ChrTblEntry::kNobody);
        fighter.viewHeight = -9.0_r;
        fighter.viewDistance = fighter.nearestDistance = 34.0_r;
        table.put(fighter);
    }
    return table;
}

// Characters without a text keep an empty line. The count must exceed the number of each sample
// fighter, as only the special lines are checked against it. The views must stay valid until the
// table is written.
Bytes writeLines(i32 count, std::u16string_view random, std::u16string_view stored,
                 std::u16string_view (*line)(const Fighter &))
{
    std::vector<std::u16string_view> lines(static_cast<std::size_t>(count));
    for (const Fighter &fighter : sampleFighters())
        lines[static_cast<std::size_t>(fighter.character)] = line(fighter);
    const auto set = [&](i32 character, std::u16string_view text) {
        if (character < count)
            lines[static_cast<std::size_t>(character)] = text;
    };
    set(kRandom, random);
    set(kStored, stored);
    return writeTextTable(lines);
}

// A cell is the character, the number of forms and seven places, 36 bytes in all. Forms 0 and 32
// for character 0 give 0, 2, 0, 32 and five times 164. No more than seven forms may be passed, or
// the number would exceed the places written.
void putCell(Bytes *cells, i32 character, const std::vector<i32> &forms = {})
{
    constexpr std::size_t kForms = 7;
    cells->put(character).put(static_cast<i32>(forms.size()));
    for (std::size_t i = 0; i < kForms; i++)
        cells->put(i < forms.size() ? forms[i] : kEmpty);
}

const std::list<SampleFile> pictures = listPictures();
const SampleFile tables(4, [] { return writeArchive({writeRoster(), writeItemTable()}); });

} // namespace

Bytes writeFighterNames(i32 count)
{
    return writeLines(count, u"Anybody", u"My Fighters", [](const Fighter &fighter) { return fighter.name; });
}

Bytes writeFighterForms(i32 count)
{
    return writeLines(count, u"Who will it be?", u"As you equipped them",
                      [](const Fighter &fighter) { return fighter.technique; });
}

Bytes writeFighterChips(i32 count)
{
    const Bytes empty = TextureSet().addSmall(drawSpecialChip(kEmpty)).write();
    // Starting from empty chips leaves only fighters and special cells to be drawn; the rest share
    // the same bytes.
    std::vector<Bytes> chips(static_cast<std::size_t>(count), empty);
    for (const Fighter &fighter : sampleFighters())
        chips[static_cast<std::size_t>(fighter.character)] = TextureSet().addSmall(paintPortrait(fighter)).write();
    for (const i32 special : {kRandom, kLocked, kStored})
        chips[static_cast<std::size_t>(special)] = TextureSet().addSmall(drawSpecialChip(special)).write();
    return writeArchive(chips);
}

Bytes writeStageChips()
{
    // Indices here count from 0, archive entries from 1, hence index 36 for entry 37.
    constexpr std::size_t kStageIcons = 99, kLockedIcon = 36, kNoIcon = 37; // the entries 37 and 38
    const Bytes empty = TextureSet().addSmall(drawSpecialChip(kEmpty)).write();
    std::vector<Bytes> chips(kStageIcons, empty);
    for (const Stage &stage : kStages)
        chips[static_cast<std::size_t>(stage.id)] =
            TextureSet().addSmall(drawStage(stage, kChipSize, kChipSize)).write();
    chips[kRandomStage] = TextureSet().addSmall(drawSpecialChip(kRandom)).write();
    chips[kLockedIcon] = TextureSet().addSmall(drawSpecialChip(kLocked)).write();
    chips[kNoIcon] = empty;
    return writeArchive(chips);
}

Bytes writeCostumeNames()
{
    const Bytes names = writeTextTable({u"Everyday", u"Sunday Best", u"Old Clothes", u"Disguise"});
    return writeArchive(std::vector<Bytes>(kCharacters, names));
}

Bytes writeFighterGrid()
{
    constexpr i32 kSailor = 0, kCaptain = 32;
    Bytes cells;
    // Counts the three cells written outside the loop: the one with two forms, the stored and the
    // random one.
    i32 count = 3;
    putCell(&cells, kSailor, {kSailor, kCaptain});
    for (const Fighter &fighter : sampleFighters()) {
        // Both already stand in the first cell, so a cell of their own would offer them twice.
        if (fighter.character == kSailor || fighter.character == kCaptain)
            continue;
        putCell(&cells, fighter.character);
        count++;
    }
    putCell(&cells, kStored);
    putCell(&cells, kRandom);
    return Bytes().put(count).zeros(12).add(cells);
}

Bytes writeNumberList(const std::vector<i32> &numbers)
{
    Bytes list;
    list.put(static_cast<i32>(numbers.size())).zeros(12);
    for (const i32 number : numbers)
        list.put(number);
    return list;
}

std::vector<i32> listStages()
{
    constexpr std::size_t kPlaces = 66;
    std::vector<i32> stages;
    for (const Stage &stage : kStages)
        stages.push_back(stage.id);
    stages.push_back(kRandomStage);
    // Nine stages and the random one take ten places; the other 56 become 37. A list longer than
    // 66 would be cut here.
    stages.resize(kPlaces, kNoStage);
    return stages;
}

// The fighter selects drop the last four.
std::vector<i32> listSongs()
{
    constexpr i32 kRandomSong = 24;
    return {0, 1, 2, 3, 4, 5, kRandomSong, 25, 25, 25};
}

Bytes writeLipTable(i32 lines)
{
    constexpr u32 kKeys = 27, kHold = 5;
    const u32 words = static_cast<u32>(2 * lines + 1);
    Bytes table;
    // Word 0 is zero and the others hold the size of this list, which is where the block behind it
    // begins. Three lines make seven words, six of them 28, so all lines share one set of
    // movements.
    for (u32 word = 0; word < words; word++)
        table.put(word ? words * 4 : 0u);
    table.u32s({0, 0, kKeys, 0});
    // Pairs of a time and a state: 0, 5, 10 and so on up to 130, with the states 1, 1, 0
    // repeating.
    for (u32 key = 0; key < kKeys; key++)
        table.put(static_cast<u16>(key * kHold)).put(static_cast<u16>(key % 3 != 2));
    return table;
}

Bytes writeEmptyPictures(i32 count)
{
    TextureSet set;
    for (i32 i = 0; i < count; i++)
        set.addEmpty();
    return set.write();
}
