// Whole chapters: who fights, what happens on the way, and who comes when somebody has fallen. Each can be ended: after
// any event somebody's fall still leads on, to the next round or to the result.
#include "actions/parameter_pack.h"
#include "battle/events.h"
#include "tests/disc/archive.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/script.h"
#include "tests/disc/story_commands.h"

#include <functional>
#include <utility>

namespace {

// Writes three chapters into the disc: for each a script, a table of texts and two copies of a
// sample fighter's lips. A chapter is drawn from front to back: the teams first, since later
// commands pick members from them, then the opening, the events of the rounds and the helpers they
// may start. An event arms later events of its round; the two endings of a round either call the
// next member and arm the next round, or set the result. Triggers for falls and the endings of
// rounds are written in any case, while many other commands pass through maybe() and can be left
// out.
constexpr i32 kChapters = 3, kLines = 12, kMostRounds = 4, kMostMembers = 5, kLongScene = 40, kNobody = -1;
constexpr i32 kAtOnce = 0xFFFF;
// The highest event of a round is 10000 + 10 * 4 + 9 = 10049, so this number is free.
constexpr i32 kMeeting = 10051;

class Chapter {
public:
    Chapter(OtherDisc *disc, ThemeDraw *draw, i32 number) : disc_(*disc), d(*draw), number_(number) {}

    // For one call only: setUp() appends to the teams, and file_ goes on growing.
    Bytes write()
    {
        // Drawn before setUp(), which gives both sides at least this many members.
        rounds_ = d.between(1, kMostRounds);
        isTalkative_ = d.chance(20);
        firstRow_ = d.between(0, kEventRows - 1);
        setUp();
        file_.action(-1);
        if (d.chance(70))
            file_.startAndWait(kMeeting);
        // hasCommanded_ is still true here, so a battle command gets through in just 40 of 100
        // tries.
        happen(d.between(0, 2));
        tidyUp();
        file_.command(kBattle, {1, 0});
        arm(0);
        for (i32 round = 0; round < rounds_; round++)
            writeRound(round);
        // While a helper is written, change() can start later ones only, so helpers cannot wait
        // for each other in a circle.
        for (helper_ = kFirstHelper; helper_ < kFirstHelper + kHelpers; helper_++) {
            file_.action(helper_);
            happen(d.between(1, 4));
        }
        // The loop leaves helper_ at 23, where chains of helpers end. change() must not be called
        // from here on, as no later number would be left to draw.
        file_.action(helper_); // does nothing
        // change() starts this without waiting for it. It starts no other action itself.
        file_.action(kChatter);
        talk();
        add(kWait, {number(d.between(0.f, 5.f))});
        talk();
        if (d.chance(30)) {
            playMotion();
            tidyUp();
        }
        // Made of show() alone, which starts no action and gives no battle command, so the opening
        // can wait for it.
        file_.action(kMeeting);
        playScene(d.between(1, 8));
        return file_.write();
    }

private:
    // A round's events: what may happen in it, and what follows when one side has fallen.
    static constexpr i32 kEvents = 8, kWon = 8, kLost = 9, kFirstHelper = 20, kHelpers = 3, kChatter = 30;
    static constexpr i32 kEventRows = 5; // of which some come before others

    // With firstRow_ at 3, round 0 has 10030 to 10039 and round 2 has 10000 to 10009. There are
    // four rounds at most and five rows, so no two rounds share one.
    i32 event(i32 round, i32 place) const { return 10000 + 10 * ((firstRow_ + round) % kEventRows) + place; }

    // What can be left out, to find the command that a fault needs.
    void maybe(const std::function<void()> &write)
    {
        // Stays false if the draw withholds the setting, and then nothing is written.
        bool isWanted = false;
        d.set(&isWanted, true);
        if (isWanted)
            write();
    }

    // The caller has drawn the operands by now, so leaving the command out does not shift the
    // draws that follow.
    void add(u32 command, std::initializer_list<i32> operands = {})
    {
        maybe([&] { file_.command(command, operands); });
    }

    // Callers join this by | with a member, a command or an event, so those numbers must keep
    // clear of the bits of kOpponent.
    i32 side() { return d.chance(50) ? 0 : kOpponent; }
    i32 coordinate(float most) { return number(d.between(-most, most)); }
    // Needs a team that setUp() has filled; an empty one would give the range 0 to -1.
    i32 drawMember(i32 team) { return d.between(0, static_cast<i32>(members_[team].size()) - 1); }
    i32 item() { return d.chance(60) ? kNobody : d.between(0, 349); }

    void setUp()
    {
        constexpr i32 kStages[] = {1, 2, 4, 5, 6, 16, 25, 27, 29};
        file_.action(1000).command(kSetStory, {number_});
        file_.command(kSetRule, {d.any(kStages), d.between(0, 20), d.between(0, 4), d.between(0, 4), d.between(0, 1)});
        for (i32 team = 0; team < 2; team++) {
            // A fall in round r calls member r + 1, so no team may be smaller than the number of
            // rounds: three rounds need members 0 to 2.
            const i32 members = d.between(rounds_, kMostMembers);
            file_.command(kSetSide, {team, members});
            for (i32 member = 0; member < members; member++) {
                // The same fighter may be drawn more than once, even within a team.
                members_[team].push_back(d.any(sampleFighters()).character);
                file_.command(kSetMember,
                              {team * kOpponent | member, members_[team].back(), 0, d.between(0, 1), d.between(0, 20),
                               item(), d.between(1, 100), item(), item(), item(), item(), item(), item(), item()});
            }
            // Behind the loop, because partners are drawn from the whole team.
            meetPartners(members_[team]);
        }
        // The draws that end at kChapters - 1 give -1 to 2, so they do not go beyond the chapters
        // that are written.
        file_.command(kSetRewards,
                      {100, 200, 300, item(), item(), item(), d.between(-1, 30), kNobody, kNobody, d.between(-1, 20),
                       kNobody, kNobody, d.between(-1, kChapters - 1), kNobody, d.between(-1, kChapters - 1)});
        file_.command(kSetSpeakers);
        for (i32 line = 0; line < kLines; line++)
            if (d.chance(70))
                file_.option('v', {line, side() | d.between(0, 2)});
        file_.command(kLoadTexts).command(kLoadLips);
        for (i32 window = 0; window < 2; window++)
            setWindow(window);
    }

    void setWindow(i32 window)
    {
        // Drawn before maybe(), so that later draws stay the same whether or not the options are
        // written.
        const i32 x = number(d.between(0.5f, 2.f)), y = number(d.between(0.5f, 2.f)), align = d.between(0, 2);
        // Options belong to the command written last, so no other command may come between. Window
        // 0 gets 380 here and window 1 gets 410.
        file_.command(kSetWindow).option('l', {1}).option('n', {window}).option('d', {256, 380 + 30 * window});
        maybe([&] { file_.option('a', {x, y}).option('w', {align}); });
        const i32 red = d.between(0, 255), space = d.between(-2, 10), mode = d.between(0, 3), offset = d.between(0, 3);
        maybe([&] {
            file_.option('c', {red, 255, 255}).option('p', {space, space}).option('T', {mode}).option('O', {offset});
        });
    }

    BtlParamBlock *parametersOf(i32 character)
    {
        constexpr i32 kPacks = 4150, kParameters = 2;
        // Points into the pack on the disc, so what is set through it changes the disc.
        return &disc_.record<BtlParamPack>(kPacks + character, kParameters)->parameters;
    }

    // With whom they can fuse.
    void meetPartners(const std::vector<i32> &members)
    {
        // A fighter who is in both teams has one pack, and partners set for the second team
        // replace those of the first. He may also be drawn as his own partner.
        for (const i32 member : members) {
            for (auto &partners : parametersOf(member)->fusionPartner)
                d.set(&partners[0], d.any(members));
        }
    }

    // Triggers for what may happen, and for the falls.
    void arm(i32 round, i32 first = 0)
    {
        // Together with 8 events and 4 falls this makes 50 triggers at most.
        constexpr i32 kMostLines = 38; // besides all events
        const auto drawTrigger = [&] {
            constexpr i32 kSoon[] = {0, 22, 23, 31, 34, 60, 61, 80, 89};
            // The range of any is shorter by this number, and draws from the first fall on skip
            // over them: were the falls 40 to 42, a 40 would become 43. armFalls() sets those
            // itself.
            constexpr i32 kFalls = 3; // which follow one another
            const i32 any = d.between(0, kEventMemberReady - kFalls), soon = d.any(kSoon), who = side();
            if (d.chance(10))
                return kAtOnce;
            return who | (d.chance(60) ? soon : any < kEventKnockedOutOther ? any : any + kFalls);
        };
        // The falls may stand first or last, but they do not go through maybe(): whichever event
        // armed last, a fall has somewhere to lead.
        const bool armsFallsFirst = d.chance(50);
        file_.command(kSetTriggers);
        if (armsFallsFirst)
            armFalls(round);
        // Beginning behind the event that arms keeps events from calling themselves or earlier
        // ones of their round. The one at place 7 arms just falls and lines.
        for (i32 place = first; place < kEvents; place++) {
            const i32 trigger = drawTrigger();
            if (d.chance(60))
                maybe([&] { file_.option('a', {trigger, event(round, place)}); });
        }
        for (i32 lines = d.between(0, isTalkative_ ? kMostLines : 2); lines > 0; lines--) {
            const i32 trigger = drawTrigger(), line = d.between(0, kLines - 1);
            maybe([&] { file_.option('v', {trigger, line}); });
        }
        if (!armsFallsFirst)
            armFalls(round);
    }

    void armFalls(i32 round)
    {
        // The opponent's ring-out wins and one's own loses. The casts give the entries of the list
        // one type.
        for (const i32 fall : {i32{kEventKnockedOutOther}, kOpponent | kEventRingOut})
            file_.option('a', {fall, event(round, kWon)});
        for (const i32 fall : {i32{kEventKnockedOut}, i32{kEventRingOut}})
            file_.option('a', {fall, event(round, kLost)});
    }

    void writeRound(i32 round)
    {
        for (i32 place = 0; place < kEvents; place++) {
            file_.action(event(round, place));
            // Lets the first battle command of this event through; command() sets it again.
            hasCommanded_ = false;
            // An event that may end the fight has its triggers written before the result.
            const bool ends = d.chance(5), armsFirst = ends || d.chance(50);
            if (armsFirst)
                arm(round, place + 1);
            if (ends) // whatever they do
                maybe([&] { endFight(d.between(0, 1)); });
            // A scene holds no battle command, so after one the call below is the first and passes
            // without a draw.
            if (d.chance(40))
                playScene(d.between(0, d.chance(10) ? kLongScene : 6));
            else
                happen(d.between(1, 5));
            if (d.chance(50))
                command();
            tidyUp();
            if (!armsFirst)
                arm(round, place + 1);
        }
        hasCommanded_ = true; // there is one
        endRound(round, event(round, kWon), kOpponent);
        endRound(round, event(round, kLost), 0);
    }

    // The next member comes, or the chapter is over.
    void endRound(i32 round, i32 action, i32 loser)
    {
        // Added to a member's number to call him: the opponent's fall in round 0 gives kOpponent |
        // 17. The round counts, not the losses of that side: after a won round 0 and a lost round
        // 1, the own side sends member 2 and leaves out 1.
        constexpr i32 kCallsFirst = 16;

        file_.action(action);
        if (d.chance(30))
            talk();
        if (round + 1 < rounds_) {
            // The next round's row of events comes into use here, just before or after its member
            // is called.
            const bool armsFirst = d.chance(30);
            if (armsFirst)
                arm(round + 1);
            file_.command(kBattle, {loser | (kCallsFirst + round + 1), 0});
            happen(d.between(0, 2));
            tidyUp();
            if (!armsFirst)
                arm(round + 1);
            return;
        }
        const bool isScene = d.chance(50);
        // From the side that lost to the number of the winner: a fallen opponent gives 1.
        endFight(loser ? 1 : 0);
        if (isScene)
            playScene(d.between(0, 6));
        else
            happen(d.between(0, 2));
        if (d.chance(50))
            add(kBattle, {2, 0});
    }

    // By a knock-out, or because somebody has left the ring.
    void endFight(i32 winner)
    {
        if (d.chance(30))
            playMotion();
        // Winner 1 gives 1 or 3 and winner 0 gives 0 or 2, so the lowest bit names the winner.
        file_.command(kSetResult, {winner + (d.chance(50) ? 0 : 2)});
    }

    void playScene(i32 length)
    {
        // Begin and end do not pass through maybe(), so they stay a pair even if all between them
        // is left out or length is 0.
        file_.command(kBeginScene);
        for (i32 i = 0; i < length; i++)
            show();
        file_.command(kEndScene);
        tidyUp();
    }

    // As everybody would who writes an event.
    void tidyUp()
    {
        // Takes back what show() may leave behind: both fades, hidden fighters, a shake that goes
        // on, motions and the camera. None of it passes through maybe(), since an event could
        // otherwise leave the picture dark.
        file_.command(kFadeIn, {number(0.2F)}).command(kFadeIn, {number(0.2F)}).option('W');
        file_.command(kShow, {0}).command(kShow, {kOpponent}).command(kStopShake);
        file_.command(d.chance(50) ? kEndEvent : kStopMotions).command(kStopMotions).command(kClearCamera);
    }

    void happen(i32 length)
    {
        // Two of the ten cases in change() show something too, so about 52 of 100 steps do: 40 +
        // 60 * 0.2.
        for (i32 i = 0; i < length; i++) {
            if (d.chance(40))
                show();
            else
                change();
        }
    }

    void talk()
    {
        const i32 speaker = side() | d.between(0, 2), line = d.between(0, kLines - 1), voice = d.between(0, 1);
        const bool waits = d.chance(70);
        maybe([&] {
            file_.command(kTalk, {speaker, line}).option('h', {voice});
            if (waits)
                file_.option('w');
        });
    }

    void fade(u32 command)
    {
        const i32 seconds = number(d.between(0.f, 1.f));
        // The options differ by case alone: W is for the other fade, w waits.
        const bool isOther = d.chance(50), waits = d.chance(50);
        maybe([&] {
            file_.command(command, {seconds});
            if (isOther)
                file_.option('W');
            if (waits)
                file_.option('w');
        });
    }

    void playMotion()
    {
        const i32 who = side(), motion = d.between(0, 400);
        // Drawn even if isLate turns out false, so the number of draws does not depend on it.
        const i32 frame = number(d.between(0.f, 100.f));
        const bool loops = d.chance(50), waits = d.chance(50), isLate = d.chance(30);
        maybe([&] {
            file_.command(kPlayMotion, {who, motion});
            if (isLate)
                file_.option('t', {frame});
            if (loops)
                file_.option('l', {1});
            if (waits)
                file_.option('w');
        });
    }

    void moveCamera()
    {
        const i32 keys = d.between(1, 8), seconds = number(d.between(0.f, 1.5f));
        const bool waits = d.chance(50);
        const i32 x = coordinate(60), y = number(d.between(-40.f, -5.f)), z = coordinate(60), turn = coordinate(180);
        // The start and the move can be left out independently of each other.
        add(kSetCamera, {x, y, z, 0, turn, 0});
        maybe([&] {
            file_.command(kMoveCamera);
            // The keys share one place, with x and z exchanged against the start, so the camera
            // goes there and stays. Times alternate: four keys with 1.2 drawn have 0.5, 1.2, 0.5
            // and 1.2.
            for (i32 key = 0; key < keys; key++)
                file_.option('l', {key % 2 ? seconds : number(0.5F), z, y, x, 0, turn, 0});
            if (waits)
                file_.option('w');
        });
    }

    // What players see and hear.
    void show()
    {
        // Talk and motions have two of the 17 cases each; 16 falls to the default.
        switch (d.between(0, 16)) {
        case 0:
        case 1:
            return talk();
        case 2:
            return add(kWait, {number(d.between(0.f, 3.f))});
        case 3:
            return fade(kFadeOut);
        case 4:
            return fade(kFadeIn);
        case 5:
        case 6:
            return playMotion();
        case 7:
            return moveCamera();
        case 8: {
            const i32 who = side(), x = coordinate(60), z = coordinate(60), turn = coordinate(180);
            // 2 and 3 both go to the default, so half of these place the fighter.
            switch (d.between(0, 3)) {
            case 0:
                return add(kMoveFighter, {who, x, 0, z});
            case 1:
                return add(kTurnFighter, {who, 0, turn, 0});
            default:
                return add(kPlaceFighter, {who, x, 0, z, 0, turn, 0});
            }
        }
        case 9: {
            constexpr u32 kSwitches[] = {kShow, kHide, kSwitchAuraOn, kSwitchAuraOff, kStartCharge, kEndCharge, kBurst};
            const u32 chosen = d.any(kSwitches);
            return add(chosen, {side()});
        }
        case 10: {
            const i32 amount = number(d.between(0.f, 3.f));
            // One that stays goes on until tidyUp() stops it.
            const bool stays = d.chance(50);
            return maybe([&] {
                file_.command(kShakeCamera, {amount});
                if (stays)
                    file_.option('l', {1});
            });
        }
        case 11:
            return add(kPlayMusic, {d.between(0, 20)});
        case 12: {
            const bool waits = d.chance(50);
            return maybe([&] {
                file_.command(kStopMusic);
                if (waits)
                    file_.option('w');
            });
        }
        case 13:
            return add(kPlaySound, {d.between(0, 20)});
        case 14: {
            const i32 line = d.between(0, kLines - 1);
            return maybe([&] { file_.command(kPlayVoice, {line}).option('w'); });
        }
        case 15:
            return add(kResetFades);
        default: {
            constexpr i32 kButtons[] = {8, 9, 10, 11};
            return add(kWaitForButton, {d.any(kButtons)});
        }
        }
    }

    void setStatus()
    {
        struct Gauge {
            char raised, added; // options
            i32 most;
        };
        // The last number bounds both options of a gauge: h and H stay within -100 and 100, the
        // others within -5 and 5.
        constexpr Gauge kGauges[] = {{'h', 'H', 100}, {'f', 'F', 5}, {'b', 'B', 5}};
        const u32 whose = d.chance(50) ? kSetStatus0 : kSetStatus1;
        const auto option = [&](u32 percent, char name, i32 value) {
            if (d.chance(percent))
                maybe([&] { file_.option(name, {value}); });
        };
        const bool isForAnother = d.chance(20); // who must be alive when he comes
        file_.command(whose);
        // Not left to maybe(): amounts drawn for another member must not lose the one they are
        // meant for.
        if (isForAnother)
            file_.option('C', {drawMember(whose == kSetStatus0 ? 0 : 1)});
        for (const Gauge &gauge : kGauges) {
            // A fall sets h to 0. Another member never gets that, nor a negative H. Otherwise it
            // is drawn in 10 of 100 cases and then offered in 20 of 100, so in about 2 of 100.
            const bool isFall = gauge.raised == 'h' && !isForAnother && d.chance(10);
            const i32 bound = d.between(1, gauge.most);
            option(20, gauge.raised, isFall ? 0 : d.chance(50) ? bound : -bound);
            option(20, gauge.added, d.between(isForAnother ? 0 : -gauge.most, gauge.most));
        }
        for (char slot = '0'; slot <= '6'; slot++)
            option(15, slot, item());
        if (whose == kSetStatus1) {
            option(30, 'l', d.between(0, 29));
            option(15, 'a', item());
        }
    }

    // What the fight goes on with.
    void change()
    {
        // helper_ is 19 until the first helper is begun, so events draw from 20 to 23, while
        // helper 21 draws from 22 and 23.
        const i32 helper = d.between(helper_ + 1, kFirstHelper + kHelpers);
        switch (d.between(0, 9)) {
        case 0:
        case 1:
            return setStatus();
        case 2:
            return maybe([&] { file_.start(kChatter); });
        case 3:
            return maybe([&] { file_.startAndWait(helper); });
        case 4:
        case 5:
        case 6:
        case 7:
            return command();
        default:
            return show();
        }
    }

    // Seldom more than one in an event: both fighters take part in most of them.
    void command()
    {
        constexpr i32 kForBoth[] = {3, 4, 5, 8, 9, 10, 11, 12};
        // exchange() notes that the event has its command and tells whether it had one before: the
        // first call passes, later ones in 40 of 100 cases. A command that maybe() drops counts as
        // well.
        if (std::exchange(hasCommanded_, true) && !d.chance(40))
            return;
        switch (d.between(0, 3)) {
        case 0:
            return add(kBattle, {d.any(kForBoth), 0});
        case 1:
            return changeForm();
        case 2:
            return add(kBattle, {side() | d.between(24, 29), 0});
        default:
            const i32 who = side();
            // 16 plus the member's index, as in endRound(): 19 calls the fourth.
            return add(kBattle, {who | (16 + drawMember(who ? 1 : 0)), 0});
        }
    }

    // Of somebody who may be fighting then.
    void changeForm()
    {
        constexpr i32 kFuse = 23;
        const i32 who = side(), change = d.between(21, kFuse);
        const std::vector<i32> &members = members_[who ? 1 : 0];
        const i32 any = d.any(members);
        // Later members have to be called, so member 0 is the likeliest to be fighting. He is
        // taken in 60 of 100 cases, and any may be him again.
        const BtlParamBlock *p = parametersOf(d.chance(60) ? members[0] : any);
        // The target comes from that fighter's own parameters: 23 uses the table of fusions, 21
        // and 22 the one of transformations.
        add(kBattle, {who | change, change == kFuse ? d.any(p->fusionTarget) : d.any(p->transformTarget)});
    }

    OtherDisc &disc_;
    ThemeDraw &d;
    i32 number_, rounds_ = 1, firstRow_ = 0;
    // Characters of the own side at 0 and of the opponent's at 1, in the order in which they are
    // called.
    std::vector<i32> members_[2];
    bool isTalkative_ = false;
    i32 helper_ = kFirstHelper - 1; // that is being written
    bool hasCommanded_ = true;
    ScriptFile file_;
};

void drawStories(OtherDisc &disc, ThemeDraw &draw)
{
    constexpr i32 kFirstScript = 511, kFirstTexts = 623, kFirstLips = 734, kFirstOtherLips = 846;
    constexpr i32 kFightersLips = 4650;
    const std::vector<std::u16string_view> lines(kLines, u"Who has drawn this chapter?\nNobody knows.");
    for (i32 chapter = 0; chapter < kChapters; chapter++) {
        disc.file(kFirstScript + chapter) = Chapter(&disc, &draw, chapter).write();
        disc.file(kFirstTexts + chapter) = writeTextTable(lines);
        // Uses the first three sample fighters, so there must be that many. Chapter 2 fills files
        // 736 and 848.
        for (const i32 lips : {kFirstLips, kFirstOtherLips})
            disc.file(lips + chapter) = Bytes(disc.file(kFightersLips + sampleFighters()[chapter].character));
    }
}

const DiscTheme stories("stories", drawStories);

} // namespace
