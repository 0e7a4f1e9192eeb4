/*
 * Writes the training page's lines from the current state of sTraining, so a line asked for again
 * shows the new setting. Training_Text splits the number into page and entry, writeLine and its
 * helpers compose translated UTF-8 in a local buffer, and the widened result goes to that number's
 * own place in sLines. The levels must have been built by Training_Init, since their counts decide
 * which numbers exist.
 */
#include "hud/menu/texts.h"
#include "hud/menu/training.h"
#include "hud/menu/training_work.h"
#include "menus/screen_texts.h"

#include <cstdio>

namespace {

constexpr i32 kLines = kTextTrainingPage - kTextTraining + 1, kLetters = 160, kBytes = 256;
char16_t sLines[kLines][kLetters]; // the font queue keeps their addresses

const char *onOff(i32 on)
{
    return Training_L(on ? "On" : "Off");
}

// Follows the numbering of chooseGauge: 5 is the percentage of gauge 2, blast stocks, and 6 its
// freeze.
void writeGauge(char *line, i32 index)
{
    constexpr const char *kNames[] = {"Health", "Ki", "Blast Stocks"};

    const TrainingSide &side = sTraining.sides[sTraining.shownSide];
    const i32 gauge = (index - 1) / 2;
    const char *name = Training_L(kNames[gauge]);
    if (index % 2 == 0)
        std::snprintf(line, kBytes, "%s %s  %s", Training_L("Freeze"), name, onOff(side.isFrozen[gauge]));
    else if (side.percent[gauge] == TrainingSide::kNormal)
        std::snprintf(line, kBytes, "%s  %s", name, Training_L("Normal"));
    else
        std::snprintf(line, kBytes, "%s  %d%%", name, side.percent[gauge]);
}

// Slots are shown from 1, so slot 0 with 120 frames reads "Slot 1  120/900". Entries 1 and 2 equal
// kTrainRecords and kTrainPlays, which is how the running one gets its star.
void writeRecording(char *line, i32 index)
{
    constexpr const char *kNames[] = {"Record", "Play loop", "Stop", "Clear slot"};

    if (index == 0) {
        std::snprintf(line, kBytes, "%s %d  %d/%d", Training_L("Slot"), sTraining.slot + 1,
                      sTraining.lengths[sTraining.slot], TrainingWork::kFrames);
        return;
    }
    const bool isRunning = sTraining.recording == index && index <= kTrainPlays;
    std::snprintf(line, kBytes, "%s%s", Training_L(kNames[index - 1]), isRunning ? " *" : "");
}

void writeLine(char *line, i32 page, i32 index)
{
    constexpr const char *kPages[] = {"Resources", "Opponent", "Record and Playback", "Input Delay Simulator"};

    // Translates the name only; the value has to come translated.
    const auto write = [=](const char *name, const char *value) {
        std::snprintf(line, kBytes, "%s  %s", Training_L(name), value);
    };
    // Tested first, because the last entry is the way back on each page and the branches below
    // don't exclude it.
    if (index == sTraining.levels[page].count - 1)
        std::snprintf(line, kBytes, "%s", Training_L("Back"));
    else if (page == kTrainTop)
        std::snprintf(line, kBytes, "%s", Training_L(kPages[index]));
    else if (page == kTrainGauges && index == 0)
        write("Fighter", Training_L(sTraining.shownSide ? "Opponent" : "Player"));
    else if (page == kTrainGauges)
        writeGauge(line, index);
    else if (page == kTrainOpponent && index == 0)
        write("Behavior", Training_BehaviorName());
    else if (page == kTrainOpponent)
        write("Control", Training_L(sTraining.isSwapped ? "Opponent" : "Player"));
    else if (page == kTrainRecord)
        writeRecording(line, index);
    else if (index == 0)
        std::snprintf(line, kBytes, "%s  %d", Training_L("Input Delay"), sTraining.delay);
    else
        write("Jitter", onOff(sTraining.hasJitter));
}

} // namespace

const char *Training_L(const char *word)
{
    return PortText_Line(word);
}

const char16_t *Training_Text(i32 text)
{
    // 0x7213 gives page 1, entry 3. The title's number gives page 5, one past the last page, so it
    // can't clash with an entry.
    const i32 number = text - kTextTraining, page = number / 16, index = number % 16;
    char line[kBytes];
    if (text == kTextTrainingPage)
        std::snprintf(line, sizeof line, "%s", Training_L("Training Settings"));
    else if (number >= 0 && page < kTrainPages && index < sTraining.levels[page].count)
        writeLine(line, page, index);
    else
        return nullptr;
    // Only numbers from 0 to 80 get this far, so the index stays within sLines. Asking again
    // overwrites the text behind a pointer given out earlier.
    BtlMenu_Widen(sLines[number], kLetters, line);
    return sLines[number];
}
