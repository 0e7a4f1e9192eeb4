/*
 * Reads names.txt once, when either list is first asked for, and sorts its lines into stages and
 * songs, with names and rows side by side.
 */
#include "text/disc_names.h"

#include "core/files/host_files.h"
#include "text/catalogues/table_file.h"

#include <deque>
#include <vector>

namespace {

struct NameList {
    std::deque<std::string> texts; // which keep their places
    std::vector<const char *> names;
    std::vector<i32> rows;
    DiscNames list;

    void add(i32 row, std::string_view name)
    {
        names.push_back(texts.emplace_back(name).c_str());
        rows.push_back(row);
        // The spans are renewed after every addition, since a growing vector moves its contents.
        list = {names, rows};
    }
};

struct NameLists {
    NameList stages, songs;

    NameLists()
    {
        TableFile_ForEachRow(Disc_NamesPath(), [this](std::string_view line) {
            const std::string_view kind = TableFile_TakePiece(&line, '\t');
            i32 row;
            NameList *list = kind == "stage" ? &stages : kind == "song" ? &songs : nullptr;
            // Lines of another kind, with a bad or negative row, or without a name are passed
            // over. What is left of the line after two pieces is the name.
            if (list && TableFile_ReadNumber(TableFile_TakePiece(&line, '\t'), 10, &row) && row >= 0 && !line.empty())
                list->add(row, line);
        });
    }
};

// Read when they are first needed. Never freed: threads may still ask when the program ends.
const NameLists &lists()
{
    static const NameLists &lists = *new NameLists;
    return lists;
}

} // namespace

std::string Disc_NamesPath()
{
    return std::string(Port_FileRoot()) + "/names.txt";
}

const DiscNames &Disc_StageNames()
{
    return lists().stages.list;
}

const DiscNames &Disc_SongNames()
{
    return lists().songs.list;
}
