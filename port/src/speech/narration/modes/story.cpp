/*
 * Speaks the story mode's menus: the choice of level and saga, the episodes of a saga, and the end
 * of a saga. Each narrator remembers its last position in statics and is silent until that
 * changes; for the two menus that memory is dropped when the menu closes. Both menus show lists
 * padded with fillers, which are left out of the spoken count. The chapter menu also reads the
 * story text, through sayStory, before it looks at its own cursor.
 */
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "modes/story/chapter_menu.h"
#include "modes/story/outro.h"
#include "modes/story/saga_select.h"
#include "speech/narration/narration.h"
#include "speech/narration/screens.h"

#include <algorithm>
#include <bit>
#include <span>
#include <utility>

namespace {

constexpr const char *kHistLevels[] = {"Easy", "Normal", "Hard"};
constexpr i32 kNone = -1;

void sayPlate(i32 plate)
{
    constexpr const char *kPlates[] = {"Choose a saga", "Level"};
    std::string text = word(kPlates, plate);
    // The level is added only if there is save data and its number has a name; otherwise the plate
    // is spoken alone.
    if (plate == kPlateDifficulty && gSaveData)
        if (const std::string level = word(kHistLevels, gSaveData->storyLevel); !level.empty())
            text += phrase(": %s", level.c_str());
    say_item(text, plate, 2);
}

std::string readSaga(i32 saga)
{
    std::string text = "Saga " + std::to_string(saga + 1);
    // Without a record to look up, the number of the saga is all that can be told.
    if (!gSaveData || saga < 0 || saga >= kSagas)
        return text;
    const SagaRecord &record = gSaveData->sagas[saga];
    if (record.flags & kSagaIsNew)
        text += phrase(", new");
    // Each cleared episode is one set bit, so a mask of binary 10110 counts as 3.
    return text +
           phrase(", %d of %d episodes cleared", std::popcount(record.episodes[kCleared]), kStorySagas[saga].chapters);
}

// Fillers of the carousel don't count.
void saySaga(i32 place)
{
    // The count is clamped to 0 to 9 before the span is made, so the place can then be checked
    // against its size.
    const std::span list(gHistSel->list, static_cast<std::size_t>(std::clamp(gHistSel->count, 0, 9)));
    if (place < 0 || place >= static_cast<i32>(list.size()))
        return;
    const i32 saga = list[static_cast<std::size_t>(place)];
    // A list of 9 places with 2 fillers is told as 7.
    const i32 count = static_cast<i32>(list.size() - std::ranges::count(list, HistSelWork::kFiller));
    if (saga == HistSelWork::kFiller)
        say_item(phrase("Empty"));
    else
        say_item(saga == kEnding ? phrase("Watch the ending") : readSaga(saga), place, count);
}

std::string readChapter(i32 chapter)
{
    std::string text = phrase("Episode %d", chapter + 1);
    const i32 saga = gProgress ? gProgress->story.saga : kNone;
    if (!gSaveData || saga < 0 || saga > kEnding)
        return text;
    // One bit for each chapter: chapter 3 is bit value 8, in the mask of new episodes as well as
    // in that of cleared ones. Both can be set.
    const u32 *masks = gSaveData->sagas[saga].episodes, bit = 1u << chapter;
    if (masks[kNew] & bit)
        text += phraseOf("episode", ", new");
    if (masks[kCleared] & bit)
        text += phraseOf("episode", ", cleared");
    return text;
}

// What the chapter is about, where its narrator has no words for it.
void sayStory(const Narration &narration)
{
    static i32 said = kNone;
    // When the narrator stops, this becomes kNone, so the same line is told again if it starts
    // over.
    const i32 line = narration.step == kNarrationSpeaks ? narration.text.firstLine + narration.line : kNone;
    // The line is stored before the voice is asked about, so one that was left to the voice isn't
    // read later.
    if (std::exchange(said, line) != line && line != kNone && !isReadByVoice(gNarration.blank))
        PortA11y_Say(text_line(narration.boxes[0].table, line).c_str(), 0);
}

} // namespace

void narrateSagaSelect()
{
    static std::pair said = {kNone, kNone}; // level and cursor
    static bool isCompletionTold;
    const HistSelWork *menu = gHistSel;
    if (!menu) {
        said = {kNone, kNone};
        isCompletionTold = false;
        return;
    }
    if (!hasTurn(*menu) || menu->guideStep)
        return;
    // The level is part of the pair because cursor 0 on one level isn't the same line as cursor 0
    // on another.
    const std::pair now = {menu->level, menu->cursors[menu->level]};
    if (std::exchange(said, now) == now)
        return;
    const i32 cursor = now.second;
    if (menu->level == kLevelSagas)
        return saySaga(cursor);
    if (menu->level == kLevelDifficulty)
        return say_item(phrase("Level: %s", word(kHistLevels, cursor).c_str()), cursor, 3);
    sayPlate(cursor);
    // Told once for each opening of the menu, after the first plate, and not again on coming back
    // from a deeper level.
    if (!std::exchange(isCompletionTold, true))
        PortA11y_Say(phrase("Completed: %d percent", menu->completion).c_str(), 0);
}

void narrateChapterMenu()
{
    static i32 said = kNone;
    const ModeMenuWork *menu = gModeMenu;
    if (!menu) {
        said = kNone;
        return;
    }
    sayStory(menu->narration);
    // The exchange stands last, so the cursor isn't marked as told while the turn, a deeper level
    // or the confirmation holds the menu back.
    if (!hasTurn(*menu) || menu->level || menu->confirmStep || std::exchange(said, menu->cursor) == menu->cursor)
        return;
    const std::span list(menu->list, static_cast<std::size_t>(std::clamp(menu->count, 0, ModeMenuWork::kMostChapters)));
    if (said < 0 || said >= static_cast<i32>(list.size()))
        return;
    const i32 chapter = list[static_cast<std::size_t>(said)];
    // An entry equal to the number of chapters is a filler, as real ones lie below it. With 6
    // chapters the list 0, 1, 6 counts 2, and the 6 stays silent.
    if (chapter != menu->chapters)
        say_item(readChapter(chapter), said, static_cast<i32>(list.size() - std::ranges::count(list, menu->chapters)));
}

// Its text stays until the player goes on.
void narrateSagaEnding()
{
    static bool isSaid;
    const HistOutroWork *ending = gHistOutro;
    const bool isOver = ending && ending->flags & HistOutroWork::kTalkStarted && ending->step == kOutroRests;
    // The flag is renewed on each call and drops when the ending closes, which makes the next
    // ending speak again.
    if (!std::exchange(isSaid, isOver) && isOver && hasTurn(*ending))
        PortA11y_Say(phrase("%s. X goes on", phrase("Saga ending").c_str()).c_str(), 0);
}
