/*
 * Writes what the team select offers to stderr and then ends the program. It reads the picker of
 * the first side, so the team select must be set up before. The grid cells come first, then a name
 * and a form for each character, then the costumes of two chosen characters. All text is converted
 * to UTF-8 on its way out.
 */
#include "core/start/exit.h"
#include "menus/roster.h"
#include "menus/select/tag/test.h"
#include "menus/select/team_select.h"
#include "objects/files/character_files.h"
#include "speech/speech.h"
#include "sys/files/archive.h"

#include <cstdio>
#include <span>

namespace {

constexpr i32 kCostumesShown[] = {104, 154};

struct Utf8Text {
    char text[256];
};

// Returns the text by value, so that two results can be used in one print call without sharing a
// buffer. The conversion is given the buffer's size of 256 bytes as its limit.
Utf8Text getLine(const TextTable *table, i32 line)
{
    Utf8Text out = {};
    PortA11y_Utf8(out.text, sizeof out.text, TextTable_GetLine(table, line));
    return out;
}

void printCells(std::span<const GridCell> cells)
{
    for (size_t i = 0; i < cells.size(); i++) {
        std::fprintf(stderr, "catalog grid cell=%d id=%d forms=", static_cast<i32>(i), cells[i].id);
        // The second limit keeps the loop inside the array, even when a cell counts more forms
        // than it can hold.
        for (i32 form = 0; form < cells[i].formCount && form < GridCell::kMaxForms; form++)
            std::fprintf(stderr, "%d,", cells[i].forms[form]);
        std::fputc('\n', stderr);
    }
}

void printFighters(const FighterPicker &picker)
{
    for (i32 character = 0; character < kCharacters; character++)
        std::fprintf(stderr, "catalog fighter=%d costumes=%d name=%s | %s\n", character,
                     ChrTbl_WrapCostume(character, nullptr), getLine(picker.name.table, character).text,
                     getLine(picker.form.table, character).text);
}

void printCostumes(const FighterPicker &picker)
{
    for (i32 character : kCostumesShown) {
        // The names of character n are at entry n + 1, so those of 104 are at entry 105.
        const auto *names = Archive_GetEntry<const TextTable>(picker.costumeNames, character + 1);
        for (i32 costume = 0; costume < ChrTbl_WrapCostume(character, nullptr); costume++)
            std::fprintf(stderr, "catalog costume chara=%d costume=%d text=%s\n", character, costume,
                         getLine(names, costume).text);
    }
}

} // namespace

void TagDraft_PrintCatalog()
{
    const FighterPicker &picker = gTeamSel->sides[0].picker;
    std::fprintf(stderr, "catalog base-file=%d stages=%d\n", Klx_ModelFile(0, 0, 0), gTeamSel->stage.stageCount);
    printCells({picker.cells, static_cast<size_t>(picker.cellCount)});
    printFighters(picker);
    printCostumes(picker);
    Port_Exit(0);
}
