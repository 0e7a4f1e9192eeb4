/*
 * Turns the lines that an installer writes into gRun, the state of the run, and speaks its news.
 * Steps_Take splits a line such as "@ok verified" into a name and an argument and gives the
 * argument, with the running step, to the handler that kKinds has for the name. A "@step" line
 * makes a row the running one; "@ok", "@skip" and "@fail" end it. Steps_RunPercent weighs all rows
 * into one percentage.
 */
#include "setup/window/steps.h"

#include "setup/window/step_kinds.h"
#include "setup/window/words.h"
#include "speech/speech.h"

#include <algorithm>
#include <array>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <optional>
#include <string_view>

SetupRun gRun;

namespace {

// Line breaks travel as a backslash and "n".
std::string decode(std::string_view argument)
{
    std::string text;
    while (!argument.empty()) {
        // Without another break find gives npos, which min turns into the whole rest.
        const std::size_t end = std::min(argument.find("\\n"), argument.size());
        text += argument.substr(0, end);
        argument.remove_prefix(end);
        if (argument.empty())
            break;
        text += '\n';
        argument.remove_prefix(2);
        // Blanks after a break are dropped, too, so that the next line begins with its first word.
        argument.remove_prefix(std::min(argument.find_first_not_of(' '), argument.size()));
    }
    return text;
}

// Exactly so many numbers with blanks between them.
template <std::size_t kCount>
std::optional<std::array<u64, kCount>> numbers(const std::string &text)
{
    std::array<u64, kCount> values;
    const char *at = text.data(), *const end = at + text.size();
    for (u64 &value : values) {
        while (at < end && *at == ' ')
            at++;
        const auto [stop, error] = std::from_chars(at, end, value);
        // from_chars refuses a minus sign and a number too large for u64. The digits must also end
        // at a blank or at the end of the text, so "12x" spoils the whole argument.
        if (error != std::errc{} || (stop < end && *stop != ' '))
            return std::nullopt;
        at = stop;
    }
    return std::all_of(at, end, [](char letter) { return letter == ' '; }) ? std::optional(values) : std::nullopt;
}

// A player who only listens hears of every tenth part.
void hearPercent(i32 percent, const std::string &text)
{
    // Whole tens are compared: a step from 19 to 20 is spoken, one from 20 to 29 isn't, and a jump
    // from 9 to 45 is spoken once.
    if (percent / 10 > gRun.percentHeard / 10)
        Words_Tell(text);
    gRun.percentHeard = percent;
}

void reach(StepRow *row, double part)
{
    // A lower report than before changes nothing, so a step's progress doesn't run backwards.
    row->best = std::max(row->best, part);
    const i32 percent = static_cast<i32>(100 * row->best);
    hearPercent(percent, std::to_string(percent) + " %");
}

void takeFiles(StepRow *row, u64 done, u64 total)
{
    row->files = static_cast<u32>(done);
    row->filesTotal = static_cast<u32>(total);
}

void onActivity(const std::string &argument, StepRow *)
{
    gRun.activity = argument;
}

void onProgress(const std::string &argument, StepRow *row)
{
    const auto values = numbers<4>(argument);
    if (!values)
        return;
    const auto [bytes, bytesTotal, files, filesTotal] = *values;
    // A total of zero would be divided by below, and more than the total would lift the part above
    // 1. Such a line is dropped whole, before the row is touched.
    if (bytesTotal == 0 || bytes > bytesTotal || filesTotal == 0 || files > filesTotal)
        return;
    row->bytes = bytes;
    row->bytesTotal = bytesTotal;
    takeFiles(row, files, filesTotal);
    // Only the bytes decide the part: "50 200 3 4" gives 0.25, although three of four files are
    // done.
    reach(row, static_cast<double>(bytes) / static_cast<double>(bytesTotal));
}

void onFiles(const std::string &argument, StepRow *row)
{
    const auto values = numbers<2>(argument);
    if (values && (*values)[1] != 0 && (*values)[0] <= (*values)[1])
        takeFiles(row, (*values)[0], (*values)[1]);
}

void onPackage(const std::string &argument, StepRow *row)
{
    gRun.isPackage = true;
    gRun.githubCode.clear();
    // This line is taken between steps as well, so there may be no row. Text that isn't a number
    // counts as 0, which reach ignores in favour of the best part so far.
    if (row)
        reach(row, std::clamp(std::atoi(argument.c_str()), 0, 100) / 100.0);
}

void onGithub(const std::string &argument, StepRow *)
{
    gRun.githubCode = argument;
}

void onStep(const std::string &argument, StepRow *)
{
    constexpr i32 kMostSteps = 32;
    i32 number = 0, total = 0, name = 0;
    // sscanf doesn't count %n, so 2 means that both numbers were read, and name is then the offset
    // of the step's name: "2 4 Game data" gives 2, 4 and 4. A line without a name isn't whole.
    const bool isWhole = std::sscanf(argument.c_str(), "%d %d %n", &number, &total, &name) == 2 && argument[name];
    if (number < 1)
        return;
    // A whole line overrules the rows that were expected: there are now total of them, and this
    // one gets the name sent. Any other line can only start a row that exists already. Resizing
    // may move the rows, so pointers from Steps_Running don't outlast it.
    if (isWhole && number <= total && total <= kMostSteps) {
        gRun.rows.resize(total);
        gRun.rows[number - 1].name = argument.substr(name);
    }
    const i32 count = static_cast<i32>(gRun.rows.size());
    if (number > count)
        return;
    gRun.isPackage = false;
    gRun.activity.clear();
    gRun.percentHeard = 0;
    StepRow &row = gRun.rows[number - 1];
    // Only the name is kept; bytes, files and the best part begin again at zero.
    row = {.name = row.name, .state = kStepRunning};
    char line[256];
    // A translated format has to keep %s and both %d in this order. Text that doesn't fit into the
    // 256 bytes is cut off.
    std::snprintf(line, sizeof(line), PortA11y_Tr("%s, step %d of %d"), PortA11y_Tr(row.name.c_str()), number, count);
    Words_Tell(line);
}

void onNote(const std::string &argument, StepRow *)
{
    // An empty argument is allowed, since its first character reads as the closing zero. The cast
    // is for letters beyond ASCII, whose negative values isdigit doesn't accept.
    const bool isPercentage = std::isdigit(static_cast<u8>(argument[0])) && argument.find('%') != argument.npos;
    if (isPercentage)
        hearPercent(std::atoi(argument.c_str()), argument);
    else
        Words_Tell(PortA11y_Tr(argument.c_str()));
}

// Counts come first.
std::string translated(const std::string &argument)
{
    // "25000 files" keeps "25000 " and has only "files" translated, so no number needs an entry of
    // its own.
    const std::size_t words = std::min(argument.find_first_not_of("0123456789 "), argument.size());
    return argument.substr(0, words) + PortA11y_Tr(argument.c_str() + words);
}

void finish(StepRow *row, StepState state, const char *format, const std::string &argument)
{
    row->state = state;
    char line[256];
    std::snprintf(line, sizeof(line), PortA11y_Tr(format), PortA11y_Tr(row->name.c_str()));
    Words_Tell(argument.empty() ? line : line + std::string(": ") + translated(argument));
}

void onOk(const std::string &argument, StepRow *row)
{
    finish(row, kStepOk, "%s done", argument);
}

void onSkip(const std::string &argument, StepRow *row)
{
    finish(row, kStepSkipped, "%s skipped", argument);
}

void onFail(const std::string &, StepRow *row)
{
    row->state = kStepFailed;
}

void onStopped(const std::string &argument, StepRow *)
{
    gRun.error = argument;
}

void onDone(const std::string &argument, StepRow *)
{
    // This is what marks success: from here on Steps_RunPercent gives 100, and an empty argument
    // leaves the run unfinished.
    gRun.launcher = argument;
}

struct LineKind {
    std::string_view name;
    bool needsStep; // ignored between steps
    void (*apply)(const std::string &argument, StepRow *row);
};
// The handlers marked true use their row without a check, because Steps_Take calls them only while
// a step runs. One that can do without a step has to expect null.
constexpr LineKind kKinds[] = {
    {"activity", false, onActivity}, {"progress", true, onProgress},
    {"files", true, onFiles},        {"package", false, onPackage},
    {"github", false, onGithub},     {"step", false, onStep},
    {"note", true, onNote},          {"ok", true, onOk},
    {"skip", true, onSkip},          {"fail", true, onFail},
    {"stopped", false, onStopped},   {"done", false, onDone},
};

} // namespace

void Steps_Take(const std::string &line)
{
    if (!line.starts_with('@'))
        return;
    // A line without a blank, such as "@done", is all name; the second min below then gives it an
    // empty argument.
    const std::size_t end = std::min(line.find(' '), line.size());
    const std::string_view name = std::string_view(line).substr(1, end - 1);
    const std::string argument = decode(std::string_view(line).substr(std::min(end + 1, line.size())));
    const LineKind *kind = std::ranges::find(kKinds, name, &LineKind::name);
    StepRow *row = Steps_Running();
    if (kind != std::end(kKinds) && (row || !kind->needsStep))
        kind->apply(argument, row);
}

StepRow *Steps_Running()
{
    const auto row = std::ranges::find(gRun.rows, kStepRunning, &StepRow::state);
    return row == gRun.rows.end() ? nullptr : &*row;
}

double Steps_RunPercent()
{
    constexpr double kMost = 99.9; // until the run says that it is done
    if (!gRun.launcher.empty())
        return 100;
    double done = 0, total = 0;
    for (const StepRow &row : gRun.rows) {
        const bool isOver = row.state == kStepOk || row.state == kStepSkipped;
        const double weight = StepKind_Of(row.name).weight;
        // A step that is over counts in full, whatever part it last reported; a failed one keeps
        // its best part. With weights 2, 90, 3 and 5, the first step done and the second at half
        // give (2 + 45) / 100, so 47 percent.
        done += weight * (isOver ? 1 : row.best);
        total += weight;
    }
    return total > 0 ? std::min(100 * done / total, kMost) : 0;
}
