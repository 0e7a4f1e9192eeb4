// The sagas of the sample. Only the first one is told; the others have nothing but a name.
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"

#include <string>
#include <vector>

constexpr i32 kSagaCount = 8, kEndingEntry = 8;
constexpr i32 kChapterCounts[kSagaCount] = {3, 4, 7, 5, 16, 5, 4, 4};
constexpr i32 kToldSaga = 0;

struct SagaLook {
    std::u16string_view name, sign;
    Colour colour;
};
extern const SagaLook kSagaLooks[kSagaCount + 1]; // the ending is the last

std::u16string nameChapter(i32 saga, i32 chapter);

// Who meets whom in the told chapters, before which hills.
struct ChapterLook {
    std::u16string_view name;
    i32 fighters[2];
    i32 stage;
    Colour sky, ground;
};
extern const ChapterLook kChapterLooks[3];

// What a saga's guide says with the host, in the chapter menu and in the outro: 50 lines.
Bytes writeSagaTexts(i32 saga);

// Letters in the middle of a row of 512 x `height`.
Canvas drawStoryTitle(std::u16string_view text, u32 height, float size);
Canvas drawStoryTitles(const std::vector<std::u16string> &texts, u32 height, float size, u32 sheetHeight);

// 0 to 9 in cells, four in a row.
Canvas drawStoryDigits(i32 cell);
Canvas drawStoryBackground(Colour top, Colour bottom, Colour hills);

// Members of the story's archive.
Bytes writeSagaSelect();
Bytes writeChapterMenu();
Bytes writeChapterResult();
