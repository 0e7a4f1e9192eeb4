// The fighters: the people of a harbour town.
#include "tests/disc/fighters/files.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/sample.h"

#include <list>
#include <utility>

namespace {

// The colours are shared by the rows of kFighters, so altering one changes the look of every
// fighter who wears it.
constexpr Colour kPale = {246, 208, 172}, kTanned = {224, 172, 124}, kDark = {142, 92, 62};
constexpr Colour kBlack = {44, 40, 48}, kBrown = {110, 70, 44}, kBlond = {236, 192, 96}, kRed = {198, 84, 44},
                 kGrey = {170, 172, 180}, kWhite = {238, 238, 232};
constexpr Colour kNavy = {44, 62, 116}, kSky = {96, 156, 214}, kGreen = {70, 138, 84}, kYellow = {244, 196, 60},
                 kCrimson = {190, 48, 52}, kViolet = {124, 82, 158}, kSand = {214, 184, 136}, kTeal = {48, 136, 140},
                 kOrange = {232, 132, 52}, kLeather = {120, 76, 48}, kCoal = {62, 60, 70}, kRose = {226, 128, 150};

// The first number is the character, from which listFiles works out the numbers of the fighter's
// files. It has to be unique, or two rows would claim the same files, and below 250, or the files
// would run into the next block. The rows needn't be sorted, but their order counts: foeRow goes
// by the position in this table, not by the character, so a row put in the middle moves the foes
// behind it.
constexpr Fighter kFighters[] = {
    {0, u"Sailor", 1, 1, 1, kTanned, Face::kCalm, Hair::kShort, kBrown, Hat::kSailor, kWhite, Top::kStriped, kWhite,
     kNavy, 0.95f, kNavy, kBlack, false, u"Anchor Throw"},
    {5, u"Cook", 0.96f, 1.05f, 1.7f, kPale, Face::kMoustache, Hair::kShort, kBlack, Hat::kCook, kWhite, Top::kApron,
     kSky, kWhite, 0.5f, kCoal, kBlack, false, u"Hot Soup"},
    {10, u"Fisherwoman", 0.95f, 0.85f, 0.9f, kPale, Face::kMerry, Hair::kLong, kRed, Hat::kRain, kYellow, Top::kCoat,
     kYellow, kCoal, 1, kTeal, kGreen, false, u"Rain Squall"},
    {23, u"Blacksmith", 1.1f, 1.3f, 1.2f, kDark, Face::kBearded, Hair::kNone, kBlack, Hat::kNone, kBlack, Top::kVest,
     kLeather, kSand, 0, kCoal, kLeather, false, u"Hammer Blow"},
    {25, u"Acrobat", 0.93f, 0.82f, 0.85f, kTanned, Face::kMerry, Hair::kBun, kBlack, Hat::kBand, kCrimson,
     Top::kSleeveless, kCrimson, kYellow, 0, kViolet, kCrimson, true, u"Somersault"},
    {30, u"Lighthouse Keeper", 1.04f, 1, 1.05f, kPale, Face::kBearded, Hair::kParted, kGrey, Hat::kNone, kGrey,
     Top::kCoat, kTeal, kYellow, 1, kCoal, kBlack, true, u"Lighthouse Beam"},
    {32, u"Captain", 1.06f, 1.1f, 1.15f, kTanned, Face::kMoustache, Hair::kLong, kBlack, Hat::kCap, kNavy, Top::kCoat,
     kNavy, kYellow, 1, kWhite, kBlack, false, u"Broadside"},
    {37, u"Messenger", 0.94f, 0.9f, 0.9f, kDark, Face::kMerry, Hair::kSpiky, kBlack, Hat::kBand, kOrange, Top::kJacket,
     kOrange, kWhite, 0.5f, kSand, kOrange, false, u"Express Letter"},
    {39, u"Gardener", 0.97f, 0.95f, 1, kPale, Face::kGlasses, Hair::kParted, kBlond, Hat::kNone, kBlond, Top::kApron,
     kWhite, kGreen, 0.4f, kGreen, kLeather, false, u"Hedge Cut"},
    {42, u"Chimney Sweep", 0.98f, 0.95f, 0.92f, kPale, Face::kStern, Hair::kSpiky, kRed, Hat::kTop, kCoal, Top::kJacket,
     kCoal, kWhite, 1, kCoal, kBlack, true, u"Soot Cloud"},
    {50, u"Diver", 1.02f, 1.12f, 0.95f, kDark, Face::kStern, Hair::kTuft, kYellow, Hat::kNone, kYellow,
     Top::kSleeveless, kTeal, kYellow, 0, kTeal, kCoal, false, u"Deep Dive"},
    {56, u"Harbour Master", 1.08f, 1.15f, 1.1f, kPale, Face::kBearded, Hair::kShort, kGrey, Hat::kCap, kCrimson,
     Top::kCoat, kCrimson, kYellow, 1, kWhite, kBlack, true, u"High Tide"},
    {66, u"Admiral", 1.05f, 1.2f, 1, kDark, Face::kStern, Hair::kParted, kWhite, Hat::kSailor, kYellow, Top::kCoat,
     kWhite, kYellow, 1, kNavy, kBlack, true, u"Full Salvo"},
    {73, u"Miller", 1.05f, 1.15f, 1.35f, kPale, Face::kBearded, Hair::kShort, kRed, Hat::kCap, kSand, Top::kPlain,
     kWhite, kSand, 0.45f, kSand, kLeather, false, u"Mill Wheel"},
    {91, u"Painter", 1, 0.95f, 0.95f, kTanned, Face::kMoustache, Hair::kLong, kBrown, Hat::kNone, kBrown, Top::kJacket,
     kViolet, kRose, 0.95f, kNavy, kLeather, true, u"Splash of Paint"},
    {92, u"Ropemaker", 1.02f, 1.2f, 1.05f, kTanned, Face::kStern, Hair::kSpiky, kBlond, Hat::kBand, kWhite, Top::kVest,
     kGreen, kWhite, 0, kSand, kLeather, false, u"Tight Knot"},
    {96, u"Postwoman", 0.96f, 0.85f, 0.9f, kDark, Face::kCalm, Hair::kBun, kBrown, Hat::kNone, kBrown, Top::kCoat,
     kCrimson, kYellow, 1, kNavy, kBlack, false, u"Registered Mail"},
    {108, u"Drummer", 0.94f, 0.95f, 1, kPale, Face::kMerry, Hair::kSpiky, kGreen, Hat::kNone, kGreen, Top::kStriped,
     kYellow, kCoal, 0.4f, kCoal, kYellow, false, u"Drum Roll"},
    {111, u"Watchman", 1.07f, 1.05f, 1, kPale, Face::kMoustache, Hair::kParted, kGrey, Hat::kTop, kViolet, Top::kCoat,
     kViolet, kSky, 1, kCoal, kBlack, true, u"Midnight Bell"},
    {114, u"Baker", 0.95f, 0.95f, 1.2f, kPale, Face::kMerry, Hair::kBun, kBlond, Hat::kNone, kBlond, Top::kApron, kRose,
     kWhite, 0.45f, kSky, kLeather, false, u"Flour Storm"},
    {147, u"Cabin Boy", 0.85f, 0.85f, 0.95f, kTanned, Face::kCalm, Hair::kSpiky, kBrown, Hat::kNone, kBrown,
     Top::kStriped, kWhite, kCrimson, 0.4f, kNavy, kLeather, true, u"Cannonball"},

    // Champions of the tournaments, whom the game knows by their numbers.
    {55, u"Pilot", 1.02f, 1.1f, 1, kTanned, Face::kStern, Hair::kShort, kBlack, Hat::kCap, kTeal, Top::kJacket, kTeal,
     kWhite, 1, kNavy, kBlack, true, u"Right of Way"},
    {107, u"Fire-Eater", 1, 1.05f, 0.95f, kDark, Face::kMoustache, Hair::kNone, kBlack, Hat::kBand, kYellow, Top::kVest,
     kOrange, kYellow, 0, kCrimson, kCoal, false, u"Open Flame"},
    {6, u"Lockkeeper", 1.05f, 1.15f, 1.2f, kPale, Face::kGlasses, Hair::kShort, kGrey, Hat::kRain, kGreen, Top::kCoat,
     kGreen, kSand, 1, kNavy, kGreen, false, u"Floodgate"},
    {61, u"Shipwright", 1.1f, 1.25f, 1.1f, kTanned, Face::kBearded, Hair::kTuft, kRed, Hat::kNone, kRed, Top::kApron,
     kSand, kLeather, 0.5f, kNavy, kLeather, false, u"Launching Day"},
    {26, u"Lady Mayor", 1.03f, 1, 1, kPale, Face::kStern, Hair::kBun, kGrey, Hat::kTop, kCoal, Top::kCoat, kViolet,
     kYellow, 1, kCoal, kBlack, true, u"Last Word"},

    // The online mode's first sparring partner.
    {31, u"Carpenter", 1.04f, 1.1f, 1.05f, kTanned, Face::kMerry, Hair::kShort, kBrown, Hat::kNone, kBrown, Top::kVest,
     kYellow, kLeather, 0, kSand, kLeather, false, u"Loose Plank"},
};

// In his alternate form he wears the colours of his clothes the other way round.
Fighter inOtherColours(Fighter fighter)
{
    // The fighter came in by value, so these swaps touch a copy and the row in kFighters keeps its
    // colours.
    std::swap(fighter.topColour, fighter.trimColour);
    std::swap(fighter.trouserColour, fighter.bootColour);
    return fighter;
}

// Both listFiles and dressUp count from these, so that the dressed-up fighters land on the very
// files that the plain ones have.
constexpr i32 kModels = 5650, kEffects = 5400;

// Gives each fighter eleven files, with the character as the offset into each block of numbers.
// Nothing is written yet: a file gets a callback that makes its bytes when called.
std::list<SampleFile> listFiles()
{
    // A list builds each SampleFile in a node of its own and leaves it there as more are added,
    // and returning the list hands the nodes over. A vector would have to move its elements
    // whenever it grew.
    std::list<SampleFile> files;
    for (const Fighter &fighter : kFighters) {
        const i32 n = fighter.character;
        const auto add = [&](i32 file, Bytes (*write)(const Fighter &)) {
            // The inner lambda copies both the writer and the fighter. Held by reference, the
            // writer would dangle as soon as add returned.
            files.emplace_back(file, [=] { return write(fighter); });
        };
        // Models come in pairs, hence the doubled character: the cook, number 5, has 5660 for his
        // usual form and 5661 for the alternate one.
        add(kModels + 2 * n, writeFighterModel);
        // This one can't go through add, which hands the writer the fighter just as he stands in
        // the table.
        files.emplace_back(kModels + 2 * n + 1, [=] { return writeFighterModel(inOtherColours(fighter)); });
        // The blocks from here on have room for 250 characters each: 3900 + 249 is 4149, and the
        // next block begins at 4150.
        add(3900 + n, writeShownMotion);
        add(4150 + n, writeCharacterPack);
        add(4400 + n, writeSkillList);
        add(5150 + n, writeMotions);
        add(kEffects + n, writeEffects);
        // Both blocks of shouts get the same content, 250 numbers apart.
        add(118802 + n, writeShouts);
        add(119052 + n, writeShouts);
        // The two faces of a pair are alike. The cook's are 3410 and 3411, and character 249 would
        // end at 3899, just before the shown motions.
        add(3400 + 2 * n, writeTeamFace);
        add(3401 + 2 * n, writeTeamFace);
    }
    return files;
}

// Built while the program starts and kept until it ends. The table it reads is constexpr, so it is
// ready whatever the order in which other globals are set up.
const std::list<SampleFile> files = listFiles();

// All in their Sunday best: as rich as a disc's fighters can be.
void dressUp(OtherDisc &disc, ThemeDraw &)
{
    // A copy again, so that the finery stays out of kFighters and of the ordinary sample files.
    for (Fighter fighter : kFighters) {
        fighter.beads = 91;
        fighter.hasSash = fighter.hasAllEffects = true;
        fighter.pictureSize = 128;
        // Only the two models and the effects are written anew, under the numbers that listFiles
        // gave them.
        disc.file(kModels + 2 * fighter.character) = writeFighterModel(fighter);
        // The colours are swapped on the copy that is already dressed up, so the alternate form
        // has the beads and the sash as well.
        disc.file(kModels + 2 * fighter.character + 1) = writeFighterModel(inOtherColours(fighter));
        disc.file(kEffects + fighter.character) = writeEffects(fighter);
    }
}

const DiscTheme richFighters("rich-fighters", dressUp, DiscTheme::kOnlyByName);

// The lockkeeper has the name of one of his rushes from somebody who isn't here.
constexpr i32 kSkillList = 4400, kSailor = 0, kAbsent = 3;
// This is file 4403, tied to the sailor's list at 4400. No row of kFighters has character 3, so
// listFiles makes no 4403 of its own; a fighter added with that number would clash with this line.
const SampleFile lentNames(kSkillList + kAbsent, kSkillList + kSailor);

} // namespace

// The span looks straight into the constant table, so it stays valid for as long as the program
// runs. Its index is the position of a row, which is not the character.
std::span<const Fighter> sampleFighters()
{
    return kFighters;
}
