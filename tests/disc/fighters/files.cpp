/*
 * Writes the files of one sample fighter as bytes: his model with hit boxes, motions and cameras,
 * his parameters with cuts and gauge face, his motions, skill list, team face and shouts.
 * Functions share no state; they work from the Fighter, and those that need costs or rules look up
 * the parameters by his character number. Body, boxes, motions and close-ups all take the same
 * height, so that they fit each other. Entries are found by their position, so an unused one stays
 * in its place, empty.
 */
#include "tests/disc/fighters/files.h"

#include "battle/member.h"
#include "objects/model.h"
#include "objects/object.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/cuts.h"
#include "tests/disc/fighters/figure.h"
#include "tests/disc/fighters/motions.h"
#include "tests/disc/fighters/outfit.h"
#include "tests/disc/fighters/parameters.h"
#include "tests/disc/fighters/portrait.h"
#include "tests/disc/hud/gauges.h"
#include "tests/disc/sound_bank.h"
#include "tests/disc/texture.h"

#include <cstring>
#include <iterator>
#include <string>

namespace {

Real real(float value)
{
    return Real(value);
}

// A box that can be hit, and its middle in the usual model.
struct BodyBox {
    i32 node;
    ModelPoint center, half;
};
// Heights are negative because the model's y grows downwards. The nodes are those of the skeleton
// in figure.cpp: hips, chest, head and the two shins.
constexpr BodyBox kBodyBoxes[] = {
    {3, {0, -9.8f, 0}, {1.8f, 1.6f, 1.4f}},   {17, {0, -13, 0}, {2.2f, 2, 1.5f}},
    {47, {0, -16.8f, 0}, {1.4f, 1.5f, 1.5f}}, {10, {1.3f, -3.2f, 0}, {0.9f, 2.6f, 1}},
    {14, {-1.3f, -3.2f, 0}, {0.9f, 2.6f, 1}},
};

BtlBodyPart makeBodyPart(const BodyBox &box, float size)
{
    const float x = box.half.x * size, y = box.half.y * size, z = box.half.z * size;
    BtlBodyPart part{};
    part.node = box.node;
    part.offset = {real(box.center.x * size), real(box.center.y * size), real(box.center.z * size), real(1)};
    // The sphere takes half the box's height as its radius. The square is stored beside it, so the
    // two have to change together.
    part.sphere.radius = real(y);
    part.sphere.radiusSq = real(y * y);
    part.box.half = {real(x), real(y), real(z), real(1)};
    // The three bits of i choose the signs of x, y and z, which gives all eight corners: 0 is (x,
    // y, z), and 5, binary 101, is (-x, y, -z).
    for (u32 i = 0; i < 8; i++)
        part.box.localCorner[i] = {real(i & 1 ? -x : x), real(i & 2 ? -y : y), real(i & 4 ? -z : z), real(1)};
    return part;
}

Bytes writeBodyTable(const Fighter &fighter)
{
    constexpr u32 kParts = std::size(kBodyBoxes);
    Bytes table;
    // The second word is the number of parts that follow.
    table.u32s({0, kParts, 0, 0});
    for (const BodyBox &box : kBodyBoxes) {
        BtlBodyPart part = makeBodyPart(box, fighter.height);
        // Compares addresses, so the loop has to go by reference; a copy would never be the last
        // element, and the table would have no end mark.
        part.flags = &box == std::end(kBodyBoxes) - 1 ? BtlBodyPart::kLast : 0;
        table.put(part);
    }
    return table;
}

// Archives count their entries from 1.
class Pack {
public:
    // Entries that are never set are written empty, which keeps the later ones at their numbers.
    explicit Pack(u32 entries) : entries_(entries) {}

    Pack &set(u32 index, const Bytes &entry)
    {
        // The index runs from 1 to the number of entries. 0 would wrap round to a huge index
        // outside the vector.
        entries_[index - 1] = entry;
        return *this;
    }
    Bytes write() const { return writeArchive(entries_); }

private:
    std::vector<Bytes> entries_;
};

} // namespace

Bytes writeFighterModel(const Fighter &fighter)
{
    constexpr Colour kShade = {70, 74, 52};
    constexpr u32 kFirstKindOfJaw = 1 << 22;
    Pack pack(52);
    // Entry 3 gets its flags after the model is written: the value goes over the header's field at
    // its offset. The pictures in entry 12 have to come in the order of FigurePicture, because
    // surfaces name them by number. Without a scarf there are no nodes 71 to 73 unless something
    // else adds them, and entry 23 stays empty.
    pack.set(2, writeBodyTable(fighter))
        .set(3, makeFigure(fighter)
                    .write(static_cast<i32>(FigurePicture::kCount))
                    .set(offsetof(ModelHeader, flags), kFirstKindOfJaw))
        .set(12, writeModelTextures(paintFigure(fighter), kShade))
        .set(13, writeFacePictures({paintClosedEyes(fighter)}))
        .set(23, fighter.hasScarf ? writeFigureChains() : Bytes());
    // His own motions are numbered on from the shared ones that writeMotions() writes. They start
    // at entry 29 and the cameras at 37, so there is room for eight; a ninth would be overwritten
    // by the first camera. The cameras' sides alternate, beginning with 1.
    for (i32 i = 0; i < BtlObjFiles::kOwnMotions; i++)
        pack.set(29 + static_cast<u32>(i), writeMotion(BtlObjFiles::kMotions + i, fighter.height));
    // Entrance, win, lose.
    for (u32 i = 0; i < std::size(BtlObjFiles{}.cameras); i++)
        pack.set(37 + i, writeCloseUp(i % 2 ? -1.0f : 1.0f, fighter.height));
    return pack.write();
}

Bytes writeCharacterPack(const Fighter &fighter)
{
    // There are more cuts than the record has room for.
    BtlParamPack pack = makeFighterParameters(fighter.character);
    const Bytes cuts = writeOwnCuts();
    // Fills the record's field with the first cuts, so there must be at least that many bytes.
    // This has to happen before the record is put into the parameters, which take its bytes as
    // they are then.
    std::memcpy(pack.cuts, cuts.data(), sizeof pack.cuts);
    Bytes parameters = Bytes().put(pack);
    // Goes on with the first byte that did not fit, so the remaining cuts follow right behind the
    // record.
    for (u32 i = sizeof pack.cuts; i < cuts.size(); i++)
        parameters.put(cuts.data()[i]);
    // The third entry stays empty.
    return Pack(3).set(1, writeGaugeFaces(paintPortrait(fighter))).set(2, parameters).write();
}

Bytes writeMotions(const Fighter &fighter)
{
    std::vector<Bytes> motions;
    // In the order of their numbers. Each one is wrapped by packAsItIs(), unlike his own motions
    // in the model's archive.
    for (i32 motion = 0; motion < BtlObjFiles::kMotions; motion++)
        motions.push_back(packAsItIs(writeMotion(motion, fighter.height)));
    return writeArchive(motions);
}

Bytes writeShownMotion(const Fighter &fighter)
{
    constexpr i32 kReady = 0;
    // The same motion as the first of writeMotions(), but alone and not wrapped.
    return writeMotion(kReady, fighter.height);
}

namespace {

struct SkillRow {
    // A string of its own, since some names are joined from parts while the list is made. The
    // other two are views, so their text has to outlive the row, as literals do.
    std::u16string name;
    std::u16string_view how, more;
    i32 bars = 0, stocks = 0; // of ki and of blast, that it costs
    bool isForFullPower = false;
};

// For all pads: "$" a page, "*" a row with its costs, "#" what it does, "@" the end.
std::u16string writeSkillPage(i32 number, std::u16string_view title, const std::vector<SkillRow> &rows)
{
    // Makes one character, so page numbers and costs have to be from 0 to 9; 10 would come out as
    // a colon.
    const auto digit = [](i32 value) { return static_cast<char16_t>('0' + value); };
    std::u16string page = u"!F$";
    page.append(1, digit(number)).append(title).append(1, '\n');
    for (const SkillRow &row : rows) {
        // The three digits are full power, bars and stocks, in this order. A row that costs one
        // stock and nothing else starts with "!F*001".
        page += {'!', 'F', '*', digit(row.isForFullPower), digit(row.bars), digit(row.stocks)};
        page.append(row.name).append(u"\n!F#").append(row.how).append(u"\n!F#").append(row.more).append(1, '\n');
    }
    return page;
}

} // namespace

// The texts of the first nine rows are also those that the game shows and lends by their numbers.
Bytes writeSkillList(const Fighter &fighter)
{
    const BtlParamPack pack = makeFighterParameters(fighter.character);
    const std::u16string name(fighter.technique);
    // Whole bars: the division drops what is left over.
    const auto bars = [&pack](i32 technique) { return pack.techniques.kiCost[technique] / BtlGauge::kKiBar; };
    const auto stocks = [&pack](i32 skill) { return pack.skills.blastCost[skill]; };
    std::vector<SkillRow> common = {
        {u"Smash", u"Hold <pad=S> and let go.", u"The longer, the harder."},
        {u"Large Shot", u"Hold <pad=T> and let go.", u"It needs more ki than a small one."},
        {u"Throw", u"Beside your opponent, press <pad=X> twice.", u"No guard helps against it."},
        {u"Burst", u"While you are hit, press L1 twice.", u"It throws off whoever is near, and hurts."},
        {u"Full Power", u"Hold L2, and go on when the gauge is full.", u"You hit harder for a while.", 0, 1},
    };
    // The row is there just for fighters who have a form to change into.
    if (pack.parameters.transformTarget[0] != BtlParamBlock::kNobody)
        common.push_back(
            {u"Another Form", u"Press R3.", u"On the keyboard, F1 gives R3 a key.", pack.parameters.transformCost[0]});
    // The byte order mark comes first and the end mark last. Two skills, three techniques and four
    // rushes make up the nine rows that are known by number, so a new row must not go before or
    // among them.
    return writeText(
        u"\xFEFF" +
        writeSkillPage(
            1, u"Skills",
            {{u"Second Wind", u"Hold L2 and press <pad=O>.", u"A quarter of his health comes back.", 0, stocks(0)},
             {u"Full Sail", u"Hold L2 and <pad=U>, then press <pad=O>.", u"He has his full power at once.", 0,
              stocks(1)}}) +
        writeSkillPage(2, u"Techniques",
                       {{name, u"Hold L2 and press <pad=T>.", u"What he is known for in the harbour.", bars(0)},
                        {u"Double " + name, u"Hold L2 and <pad=U>, then press <pad=T>.",
                         u"The same once more, for good measure.", bars(1)},
                        {u"Grand " + name, u"Hold L2 and <pad=D>, then press <pad=T>.",
                         u"At full power only. The town still talks of it.", bars(2), 0, true}}) +
        writeSkillPage(3, u"Rushes",
                       {{u"High Kick", u"After your first blow, press <pad=T>.", u"It is hard on hats."},
                        {u"Sweep", u"After your second blow, press <pad=T>.", u"He has it from his broom."},
                        {u"Elbow", u"After your third blow, press <pad=T>.", u"Taverns are narrow."},
                        {u"Headbutt", u"After your fourth blow, press <pad=T>.", u"It hurts both, but him less."}}) +
        writeSkillPage(4, u"What Everybody Can", common) +
        writeSkillPage(5, u"Controls",
                       {{u"W A S D: Walk", u"On a controller, the left stick.", u"In menus, the arrow keys choose."},
                        {u"K: Dash", u"On a controller, <pad=X>.", u"In menus, it says yes."},
                        {u"J: Hit", u"On a controller, <pad=S>.", u"It reaches who is near."},
                        {u"I: Shoot", u"On a controller, <pad=T>.", u"In menus, it leads back."},
                        {u"L: Guard", u"On a controller, <pad=O>.", u"It holds what comes from the front."},
                        {u"O, 9: Rise, Sink", u"On a controller, R1 and R2.", u"Press twice to be faster."},
                        {u"7: Gather Energy", u"On a controller, L2.", u"Most techniques need it."},
                        {u"U: Throw Off", u"On a controller, L1.", u"Press it twice while you are hit."},
                        {u"No Key Yet: Another Form", u"On a controller, R3.", u"F1, \"Controls\" gives it a key."},
                        {u"No Key Yet: Next in Your Team", u"On a controller, L3 and R3 together.",
                         u"F1, \"Controls\" gives them keys."}}) +
        u"!F@\n");
}

Bytes writeTeamFace(const Fighter &fighter)
{
    return writeCardFace(paintPortrait(fighter));
}

Bytes writeShouts(const Fighter &fighter)
{
    constexpr i32 kRate = 11025;
    // Falls with the square of the height: 230 for the usual fighter, about 190 for one of 1.1.
    // The second note is a quarter higher than the first.
    const float pitch = 230 / (fighter.height * fighter.height);
    // The notes are made at the same rate that the bank is told; if the two differed, the shout
    // would play too fast or too slow.
    const Samples shout = playNotes({{pitch, 0, 0.14f}, {pitch * 1.25f, 0.04f, 0.2f}}, kRate);
    return SoundBank().add(0, {shout, kRate}).write();
}
