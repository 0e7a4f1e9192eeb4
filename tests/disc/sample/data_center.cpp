// The data center's archive, with its menu.
#include "tests/disc/sample/data_center.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/guides.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/menu_rows.h"
#include "tests/disc/sample.h"
#include "tests/disc/sample/roster.h"
#include "tests/disc/sample/ultimate.h"
#include "tests/disc/sample/windows.h"

namespace {

// Builds sample file 460, an archive of four members. The first is the menu, put together here and
// packed as an archive within the archive; the stored characters, the password entry and the
// replay menu come from functions of their own. writeMovie knows the menu's pictures only by slot
// and size, so its sizes must match what writeMenu draws. kLines is the number of texts in
// writeDataCenterTexts, and nothing checks it against that list.
constexpr i32 kLines = 28;

Bytes writeMovie()
{
    enum Slot : i32 { kPlain = 0, kLit = 1, kGuide = 7, kSky = 10, kWords = 11 };
    std::vector<MovieClip> clips = {{.name = "mc_compane_3", .y = 56, .slot = kSky, .width = 512, .height = 12}};
    // Plates at y 110, 166 and 222, one for each of the three words in writeMenu.
    for (i32 i = 0; i < 3; i++)
        clips.push_back(rowClip("mc_menu_plate_" + std::to_string(i + 1), 22, 110 + 56 * i, {kPlain, kLit, 300, 42},
                                {"mc_menu_text_off", kWords, 512, 21}));
    // The guide takes three slots in a row, 7 to 9, so no other clip may use 8 or 9.
    clips.push_back(guideClip(1, 356, 120, kGuide, kGuide + 1, kGuide + 2));
    return writeMenuMovie({{kPlain, 512, 64}, {kLit, 512, 64}, {kGuide, 128, 128}, {kSky, 64, 64}, {kWords, 512, 128}},
                          clips, {{"fl_out"}});
}

// Waves that go on at both sides.
Canvas drawSky()
{
    Canvas art(64, 64);
    // The weight climbs from 0 at x = 0 to 1 at x = 32 and falls to 1/32 at x = 63, one step
    // before the 0 with which the next tile starts. The cast has to come before the division:
    // whole numbers would give 0 everywhere but at 32.
    for (i32 x = 0; x < 64; x++)
        art.fill(x, 0, x + 1, 64,
                 mix({255, 255, 255, 150}, {255, 255, 255, 20}, static_cast<float>(x < 32 ? x : 64 - x) / 32));
    return art;
}

Bytes writeMenu()
{
    const std::vector<std::u16string_view> words = {u"Password", u"Replays", u"Stored Fighters"};
    // Members are given without names, so their order is all that tells them apart. One added in
    // the middle moves those after it.
    return pack(writeArchive({
        writeLipTable(kLines),
        writeMessageWindow(),
        writeIconWindow(),
        writeDataCenterTexts(),
        writeMovie(),
        TextureSet().addScreen(drawMenuBackground()).write(),
        drawGuide(1).write(),
        writeRecords(2, {{0, drawWordStrip(words, 512, false)}, {1, drawWordStrip(words, 512, true)}}),
        writeIconWords(),
        writeRecords(4, {{0, drawSky()}}),
        writeRecords(7, {{0, drawPlate(512, 64, kPlatePlain)}, {1, drawPlate(512, 64, kPlateLit)}}),
        writeDialogArchive(cardMessages()),
    }));
}

// A static object, so it is set up as the program starts. It takes a function that makes the
// archive, not finished bytes.
const SampleFile archive(460, [] {
    return writeArchive({writeMenu(), writeStoredCharacters(), writePasswordEntry(), writeReplayMenu()});
});

} // namespace

Bytes writeDataCenterTexts()
{
    // A text is known by its position, and the count has to stay equal to kLines. The 34 letters
    // in one of them are the 34 places that passwordClips lays out.
    return writeTextTable({
        u"\uFEFFOh, a new face!\nWelcome to the data center.",
        u"\uFEFFHere we write down\nwhat nobody should forget.",
        u"\uFEFFFighters, for example.\nEach of them fits into a password.",
        u"\uFEFFYour friends can type it in\nand fight against him at home.",
        u"\uFEFFAnd great battles can be\nwatched here again.",
        u"\uFEFFWelcome back!",
        u"\uFEFFI kept your shelf dusted.",
        u"\uFEFFYou come here often.\nI like that.",
        u"\uFEFFShall I put the kettle on?",
        u"\uFEFFI know all passwords by heart.\nAlmost all.",
        u"\uFEFFWhat can I do for you?",
        u"\uFEFFTell me a password, and I will\nfind the fighter behind it.",
        u"\uFEFFMind capital and small letters.",
        u"\uFEFFThirty-four letters.\nTake a deep breath.",
        u"\uFEFFI never mistype. You might.",
        u"\uFEFFLook at old battles again.",
        u"\uFEFFThere is room for seven of them.",
        u"\uFEFFBring some popcorn.",
        u"\uFEFFYou can learn from them.\nFrom the lost ones above all.",
        u"\uFEFFHm, nobody answers\nto this password.",
        u"\uFEFFWhere shall he stay?\nChoose a place.",
        u"\uFEFFWritten down and put away!",
        u"\uFEFFThese are the fighters\nthat you have collected.",
        u"\uFEFFFourteen can stay here.",
        u"\uFEFFThey get on well, mostly.",
        u"\uFEFFEach has a password\nthat you can pass on.",
        u"\uFEFFWhom would you like to see?",
        u"\uFEFFGone. The shelf is free again.",
    });
}
