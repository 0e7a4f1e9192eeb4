/*
 * Turns measured labels into the text files of the label folder. ml_write first puts the labels
 * through LabelFormat_IsSound, then has the two tables built whole in memory and hands them to
 * File_Replace one after the other. Both tables grow through ml_put, which appends one formatted
 * piece at a time. A failure ends in ml_fail, with a message for the job, and the files that would
 * have followed aren't written.
 */
#include "text/labels/files.h"

#include "platform/file.h"
#include "text/archives/menu_work.h"
#include "text/labels/description.h"
#include "text/labels/label_format.h"
#include "text/labels/label_list.h"

#include <algorithm>
#include <cstdarg>
#include <cstdio>
#include <filesystem>
#include <system_error>

namespace {

[[gnu::format(printf, 2, 3)]] void ml_put(std::string *text, const char *format, ...)
{
    // A piece holds at most 255 characters; vsnprintf cuts off what goes beyond that.
    char piece[256];
    std::va_list arguments;
    va_start(arguments, format);
    std::vsnprintf(piece, sizeof piece, format, arguments);
    va_end(arguments);
    *text += piece;
}

std::string writeLabels(const std::vector<MlLabel> &labels)
{
    std::string text = "# " + std::string(kLabelVersion) + " hash";
    // The heading and the rows below both run over LabelFormat_Columns(), which keeps names and
    // values in the same order.
    for (const LabelColumn &column : LabelFormat_Columns())
        text += " " + std::string(column.name);
    text += " label_id quick\n";
    for (const MlLabel &label : labels) {
        ml_put(&text, "%016lx\t", label.row.hash);
        for (const LabelColumn &column : LabelFormat_Columns())
            ml_put(&text, column.base == 16 ? "%06x\t" : "%d\t", label.row.*column.field);
        ml_put(&text, "%s\t%016lx\n", label.id.c_str(), label.row.quick);
    }
    return text;
}

// How the game letters names that it doesn't have.
std::string writeNameStyles(const std::vector<MlLabel> &labels)
{
    static constexpr std::string_view kLike[kNameStyles] = {"song/0/0", "song-highlighted/0/0", "stage/0/0"};
    std::string text =
        "# kind (0 song, 1 selected song, 2 stage) cap_height baseline margin width_milli top bottom outline\n";
    for (i32 kind = 0; kind < kNameStyles; kind++) {
        // One label stands for its whole kind. A kind whose label is missing gets no line, so a
        // reader has to go by the number in front and not by the place of the line.
        const auto label = std::ranges::find(labels, kLike[kind], &MlLabel::id);
        if (label == labels.end())
            continue;
        const MenuTextLabel &row = label->row;
        ml_put(&text, "%d\t%d\t%d\t%d\t%d\t%06x\t%06x\t%06x\n", kind, row.cap_height, row.baseline, row.margin,
               row.width_milli, row.top, row.bottom, row.outline);
    }
    return text;
}

} // namespace

i32 ml_write(MlWork *work, const std::string &folder, const std::vector<MlLabel> &labels)
{
    const auto isSound = [](const MlLabel &label) { return LabelFormat_IsSound(label.row); };
    const auto wrong = std::ranges::find_if_not(labels, isSound);
    // Nothing is written before the whole list has passed, so one bad label leaves the earlier
    // files as they were.
    if (wrong != labels.end())
        return ml_fail(work, "%s: the label was measured outside its texture", wrong->id.c_str());

    std::error_code ignored;
    std::filesystem::create_directories(folder, ignored);
    const std::string description = folder + "/labels.json";
    // The list of labels comes last: it says that the files are there.
    if ((File_IsTaken(description.c_str()) || File_Replace(description.c_str(), Description_Read(labels))) &&
        File_Replace((folder + "/name-styles.tsv").c_str(), writeNameStyles(labels)) &&
        File_Replace((folder + "/labels.tsv").c_str(), writeLabels(labels)))
        return 1;
    return ml_fail(work, "%s cannot be written to", folder.c_str());
}
