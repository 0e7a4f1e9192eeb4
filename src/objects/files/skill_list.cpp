/*
 * Hands out a character's skill list: the file's text as it is, or a rewritten one when loans or
 * balance rules change something that it shows. rebuild walks the text line by line, counts the
 * rows, and puts in lenders' rows, new costs and damage. The row number links text, loans and
 * rules, so the rows of the files must keep their order. A rewritten text is made once for each
 * character and kept until SkillList_FreeAll.
 */
#include "objects/files/skill_list.h"

#include "actions/balance.h"
#include "core/environment.h"
#include "core/files/profile.h"
#include "core/memory_map.h"
#include "core/ref.h"
#include "objects/files.h"
#include "objects/files/character_files.h"
#include "objects/files/loans.h"
#include "sys/heap.h"

#include <algorithm>
#include <cstring>
#include <string>
#include <string_view>

static Ref<u16> sBalanceText[kCharacters];

namespace {

constexpr u16 kByteOrderMark = 0xFEFF;
constexpr std::size_t kMostLetters = 32768;

// "!" and two letters that say what the line is, then the costs, then the name.
constexpr std::size_t kKind = 2, kHead = 3, kCosts = 6;
constexpr char16_t kRow = '*', kExplanation = '%';

// Without the mark at its start a text counts as empty, and SkillList_Get then returns the file as
// it is. The length is found by the closing zero.
std::u16string_view textOf(i32 character)
{
    const auto *text = reinterpret_cast<const char16_t *>(CharaFile_Get(character, kCharaSkillList));
    return text && text[0] == kByteOrderMark ? text + 1 : std::u16string_view();
}

bool isEndOfLine(char16_t letter)
{
    return letter == '\n' || letter == '\r';
}

// At least six letters are asked for, because rowWithCosts writes to places 4 and 5 without a
// check.
bool isRow(std::u16string_view line)
{
    return line.size() >= kCosts && line[0] == '!' && line[kKind] == kRow;
}

// Takes the first line off a text. The end is an empty line.
std::u16string_view takeLine(std::u16string_view *text)
{
    // Leading line ends are skipped, so blank lines don't come back as lines, and an empty result
    // means that the text is used up.
    const auto begin = std::find_if_not(text->begin(), text->end(), isEndOfLine);
    const auto end = std::find_if(begin, text->end(), isEndOfLine);
    *text = {end, text->end()};
    return {begin, end};
}

std::u16string_view findRow(i32 character, i32 row)
{
    std::u16string_view text = textOf(character);
    for (std::u16string_view line = takeLine(&text); !line.empty(); line = takeLine(&text)) {
        if (isRow(line) && row-- == 0)
            return line;
    }
    return {};
}

struct ListPlace {
    i32 character, row;
};

// Whose row stands for this one, because the fighter has borrowed the skill or technique. -1 for nobody.
ListPlace lenderOf(i32 character, i32 row)
{
    constexpr ListPlace kNobody = {-1, 0};
    constexpr i32 kFirstTechnique = 2, kFirstRush = 5;
    const MoveLoans *loans = MoveLoans_Get(character);
    if (row == 0 && loans->skill)
        return {loans->skill - 1, 0};
    // 226 borrows technique 1, which is row 3, and so shows row 3 of fighter 36.
    if (loans->technique && row == kFirstTechnique + loans->techniqueNumber)
        return {loans->technique - 1, row};
    if (row < kFirstRush || row >= kFirstRush + 4)
        return kNobody;
    const i32 option = loans->rushOptions[row - kFirstRush];
    if (character == 228 && option)
        return {227, row};
    // The option decides the row, not the place where it is put: 134 has option 4 in his second
    // place, row 6, and shows row 5 of fighter 54. An option without a case here leaves his own
    // row in the list.
    switch (option) {
    case 1:
        return {3, 5};
    case 2:
        return {3, 6};
    case 4:
        return {54, 5};
    case 6:
        return {36, 6};
    default:
        return kNobody;
    }
}

std::u16string rowWithCosts(std::u16string_view own, std::u16string_view shown, const KlxBalanceRow &rule, i32 row)
{
    std::u16string line(own.substr(0, kHead));
    line += shown.substr(kHead);
    // Rows 0 and 1 have the changed cost at place 5, rows 2 and 3 at place 4. A cost of 0 keeps
    // what the shown row says. A new one is a single digit, so it must not pass 9.
    const i32 cost = row < 2 ? rule.skillStocks[row] : row < 4 ? rule.superKiBars[row - 2] : 0;
    if (cost)
        line[row < 2 ? 5 : 4] = static_cast<char16_t>('0' + cost);
    return line + u'\n';
}

std::u16string damageLine(i32 damage)
{
    std::u16string line = u"!F%0Base damage: ";
    if (Port_GetEnv("KLX_PTBR_ROOT"))
        line = u"!F%0Dano base: ";
    else if (!Port_GameProfileEnglish())
        line = u"!F%0Daño base: ";
    // There are always four digits: 850 becomes 0850, and 12345 would become 2345.
    for (const i32 unit : {1000, 100, 10, 1})
        line += static_cast<char16_t>('0' + damage / unit % 10);
    return line + u'\n';
}

std::u16string rebuild(i32 character, const KlxBalanceRow &rule)
{
    std::u16string list(1, kByteOrderMark);
    std::u16string_view text = textOf(character);
    i32 row = -1;
    bool isOthers = false; // then the own explanation is wrong
    for (std::u16string_view line = takeLine(&text); !line.empty(); line = takeLine(&text)) {
        if (!isRow(line)) {
            // Explanations are dropped until the next row, and the lender's isn't put in their
            // place, as findRow brings only his row. Other lines stay.
            if (!isOthers || line.size() < kHead || line[kKind] != kExplanation)
                list += std::u16string(line) + u'\n';
            continue;
        }
        row++;
        const ListPlace lender = lenderOf(character, row);
        const std::u16string_view borrowed =
            lender.character < 0 ? std::u16string_view() : findRow(lender.character, lender.row);
        list += rowWithCosts(line, borrowed.empty() ? line : borrowed, rule, row);
        isOthers = !borrowed.empty() || (character == 150 && row == 2);
        if ((row == 2 || row == 3) && rule.superDamage[row - 2])
            list += damageLine(rule.superDamage[row - 2]);
    }
    return list;
}

// Must cover whatever rebuild can alter, or the file's text is shown unchanged. Combos, throws and
// finishes are left out, as rebuild doesn't use them.
bool isChanged(i32 character, const KlxBalanceRow &rule)
{
    const MoveLoans *loans = MoveLoans_Get(character);
    return loans->skill || loans->technique || loans->changesRush() || rule.superDamage[0] || rule.superDamage[1] ||
           rule.superKiBars[0] || rule.superKiBars[1] || rule.skillStocks[0] || rule.skillStocks[1];
}

} // namespace

const u16 *SkillList_Get(i32 character)
{
    const KlxBalanceRow &rule = *KlxBalance_Rule(character);
    const std::size_t length = textOf(character).size();
    if (!length || length >= kMostLetters || !isChanged(character, rule))
        return reinterpret_cast<const u16 *>(CharaFile_Get(character, kCharaSkillList));
    Ref<u16> &text = sBalanceText[character];
    if (!text) {
        const std::u16string list = rebuild(character, rule);
        // One more letter for the closing zero that c_str() supplies.
        const std::size_t size = (list.size() + 1) * sizeof(u16);
        text = static_cast<u16 *>(Port_GameBigAlloc(static_cast<i32>(size)));
        std::memcpy(text, list.c_str(), size);
    }
    return text;
}

void SkillList_FreeAll()
{
    for (Ref<u16> &text : sBalanceText) {
        Heap_Free(text);
        text = nullptr;
    }
}
