// Puts a verified release in the place of the program's files, while the game runs. Either all of them are replaced or
// none.
#include "online/digest.h"
#include "online/update/changes.h"
#include "online/update/players_files.h"
#include "online/update/updater.h"
#include "platform/archive.h"
#include "platform/clock.h"
#include "platform/file.h"
#include "platform/thread.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <utility>

namespace {

namespace fs = std::filesystem;

constexpr char kTopFolder[] = "Klexane/"; // of the archive

// Carries out one install in passes over all files: choose, prepare, write, replace. Each pass
// ends before the next begins, so a damaged entry or a full disk shows while the old files are
// still in place. The first problem stops everything, and run() then undoes what changes_ lists.
// An object is for one run only, as its lists aren't emptied.
class Install {
public:
    explicit Install(const Archive &archive) : archive_(archive) {}

    // Returns why everything is as it was before, or nothing.
    UpdateText run();
    i32 fileCount() const { return static_cast<i32>(files_.size()); }
    i32 keptCount() const { return keptCount_; }

private:
    struct File {
        u32 index; // in the archive
        std::string name;
        u32 permissions;       // 0: unknown
        std::string copy = {}; // of the old file
    };

    bool choose();
    bool chooseEntry(u32 index);
    bool prepare(File &file);
    bool write(File &file);
    bool replace(File &file);
    bool forEach(bool (Install::*step)(File &));
    bool stop(UpdateText problem); // returns false

    const Archive &archive_;
    // One time for the whole install. It is part of each backup's name and keeps it apart from
    // those of other installs.
    const u64 time_ = Clock_Now();
    std::vector<File> files_;
    FolderChanges changes_;
    i32 keptCount_ = 0;
    // Empty as long as nothing has failed; run() decides by it whether to undo.
    UpdateText problem_;
};

// Always false, so a step can note its problem and end in one statement.
bool Install::stop(UpdateText problem)
{
    problem_ = std::move(problem);
    return false;
}

// True means that the choice goes on, also for an entry that is passed over. Only a false ends the
// install, and nothing on the disk has been touched by then.
bool Install::chooseEntry(u32 index)
{
    constexpr std::size_t kMostFiles = 4096;
    const std::optional<ArchiveEntry> entry = archive_.entry(index);
    if (!entry)
        return stop(UpdateText("The archive's list of files is damaged."));
    if (!entry->name.starts_with(kTopFolder))
        return stop(
            UpdateText("The archive is not a release of the game (a file outside its folder: %s).", entry->name));
    // Folders aren't noted, since prepare() makes those that the files need. An empty folder in
    // the archive is therefore not created.
    if (entry->isFolder)
        return true;
    const std::string name = entry->name.substr(std::strlen(kTopFolder));
    if (!Updater_IsInFolder(name))
        return stop(UpdateText("The archive has a file that would land outside the game's folder: %s", entry->name));
    // The search starts behind "mods/", which has 5 characters: "mods/a/b.txt" has a slash at 6
    // and lies in a mod's folder, "mods/b.txt" has none. Such a file is written if nothing has its
    // name yet, even where PlayersFiles_Has would keep it back.
    const bool isNewMod =
        name.starts_with("mods/") && name.find('/', 5) != name.npos && !File_IsTaken((Updater_Folder() + name).c_str());
    if (PlayersFiles_Has(name) && !isNewMod) {
        std::fprintf(stderr, "klw: update: kept yours (the archive has it, it is not written): %s\n", name.c_str());
        keptCount_++;
        return true;
    }
    if (files_.size() == kMostFiles)
        return stop(UpdateText("The archive has too many files."));
    files_.push_back({index, name, entry->permissions});
    return true;
}

bool Install::choose()
{
    for (u32 i = 0; i < archive_.count(); i++) {
        if (!chooseEntry(i))
            return false;
    }
    // Without the program among the files the install ends here, so an archive for another system
    // changes nothing.
    return std::ranges::find(files_, kProgram, &File::name) != files_.end() ||
           stop(UpdateText("The archive is not a release for this system (it has no %s).", kProgram));
}

// Makes the file's folders, and notes what is going to change.
bool Install::prepare(File &file)
{
    const std::string path = Updater_Folder() + file.name;
    std::error_code error;
    const bool isThere = fs::exists(path, error);
    if (isThere && !fs::is_regular_file(path, error))
        return stop(UpdateText("A folder is in the place of a file of the update: %s.", file.name));
    // For "mods/a/b.txt" this goes through "mods/" and then "mods/a/". A folder that exists
    // already gives false without an error and isn't listed, so an undo doesn't try to remove it.
    // New folders are listed ahead of their file; the undo runs backwards and finds them emptied.
    for (std::size_t slash = 0; (slash = file.name.find('/', slash)) != std::string::npos; slash++) {
        const std::string folder = file.name.substr(0, slash + 1);
        if (fs::create_directory(Updater_Folder() + folder, error))
            changes_.push_back({folder, ""});
        else if (error)
            return stop(UpdateText("The folder of %s could not be made (%s).", file.name, error.message()));
    }
    if (isThere) {
        char copy[64];
        // The number is the file's place in files_, which no longer grows after choose(). The
        // third file's name ends in "-0002.bak", and the last possible place is 4095, so four
        // digits do. The whole name has 41 characters.
        std::snprintf(copy, sizeof(copy), "update/rollback-%016llx-%04d.bak", static_cast<unsigned long long>(time_),
                      static_cast<i32>(&file - files_.data()));
        file.copy = copy;
    }
    // An empty copy marks a file that is new, which an undo removes instead of putting an old one
    // back.
    changes_.push_back({file.name, file.copy});
    return true;
}

bool Install::write(File &file)
{
    std::optional<std::string> content = archive_.unpack(file.index);
    if (!content)
        return stop(UpdateText("The archive's %s could not be unpacked.", file.name));
    // The new content goes beside the old file, which stays untouched until replace(). Both lie in
    // the same folder, so a renaming is enough to swap them.
    const std::string path = Updater_Folder() + file.name, newPath = path + kNewFile;
    // The font list is merged with the one on the disk instead of replacing it; a missing one
    // counts as empty.
    if (file.name == "fonts/fonts.tsv")
        content = PlayersFiles_MergeFonts(*content, File_ReadWhole(path.c_str()).value_or(""));

    std::FILE *const out = File_Open(newPath.c_str(), "wb");
    if (out)
        std::fwrite(content->data(), 1, content->size(), out);
    if (!out || !File_Finish(out))
        return stop(UpdateText("%s could not be written (%s).", newPath, std::generic_category().message(errno)));

    std::error_code error;
    // A new file gets the archive's permissions, and a replaced one keeps those of the old file.
    // When the archive gives none, the file stays as it was created. A failure to set them doesn't
    // stop the install.
    const auto mode = file.copy.empty() ? fs::perms(file.permissions) : fs::status(path, error).permissions();
    if (mode != fs::perms::none)
        fs::permissions(newPath, mode, error);
    return true;
}

bool Install::replace(File &file)
{
    // Lets a test break off midway: with 3, the files 0 to 2 are replaced and the fourth fails, so
    // the undo has real work.
    const char *const failAt = std::getenv("KLW_UPDATE_FAIL_AT");
    if (failAt && std::atoi(failAt) == &file - files_.data())
        return stop(UpdateText("%s could not be replaced (KLW_UPDATE_FAIL_AT, a test).", file.name));
    const std::string path = Updater_Folder() + file.name, copy = Updater_Folder() + file.copy;
    std::error_code error;
    if (!file.copy.empty()) {
        // A second name, so that there is a program at every moment. Not every disk has them.
        fs::create_hard_link(path, copy, error);
        // The renaming sets the error anew, so the next test fails only when neither way has
        // worked.
        if (error)
            fs::rename(path, copy, error);
        if (error)
            return stop(UpdateText("%s could not be renamed (%s).", file.name, error.message()));
    }
    // The renaming takes the place of a file that is still there under its second name, so the
    // path isn't empty in between.
    fs::rename(path + kNewFile, path, error);
    return !error || stop(UpdateText("%s could not be put in place (%s).", file.name, error.message()));
}

bool Install::forEach(bool (Install::*step)(File &))
{
    // Goes in the order of files_ and ends at the first false, so no later file is touched after a
    // problem.
    return std::ranges::all_of(files_, [&](File &file) { return (this->*step)(file); });
}

UpdateText Install::run()
{
    if (choose() && forEach(&Install::prepare)) {
        // The list has to be on the disk before the first file is written or replaced; otherwise
        // an install cut off after that could not be undone at the next start.
        if (!Changes_Begin(changes_))
            stop(UpdateText("The update folder could not be written to."));
        else if (forEach(&Install::write) && forEach(&Install::replace) && !Changes_Keep(changes_))
            stop(UpdateText("The update could not be finished."));
    }
    // Also reached when choose() or prepare() fails. The undo then handles only what is listed so
    // far, and leaves a file alone whose backup was never made.
    if (!problem_.empty())
        problem_.next = Changes_Undo(changes_) ? "Everything was put back: this version goes on as it was."
                                               : "Not everything could be put back: install the game anew.";
    return problem_;
}

// Nothing when it isn't what was verified.
std::optional<std::string> readArchive(const std::string &path)
{
    std::optional<std::string> content = File_ReadWhole(path.c_str());
    // Hashed before the lock is taken, as that takes a while for a large archive.
    const std::string digest = content ? UpdSha256_Hex(*content) : "";
    const std::scoped_lock guard(gUpdater.lock); // which the overlay takes in every frame
    if (digest != gUpdater.verified)
        content.reset();
    return content;
}

void install()
{
    const std::string path = Updater_File(kReleaseArchive), version = Updater_Offer().version;
    const std::optional<std::string> content = readArchive(path);
    // The archive is made from a view of the content, so the content is declared first and is
    // destroyed after both the archive and the install.
    const Archive archive = Archive::inMemory(content ? std::string_view(*content) : "");
    if (!content || !archive.isOpen())
        return Updater_Fail(UpdateText("The downloaded archive could not be read again, or it changed since it was "
                                       "checked. Nothing was changed."));
    Install install(archive);
    if (const UpdateText problem = install.run(); !problem.empty())
        return Updater_Fail(problem);
    // Written only after run() has succeeded, as "ok 1.4.0" for example. The files are in place by
    // then, so a failure here doesn't undo the update.
    File_Replace(Updater_File("result.txt").c_str(), "ok " + version + "\n");
    std::remove(path.c_str());
    std::fprintf(stderr, "klw: update: installed %s: %d files (%d of the player's left alone)\n", version.c_str(),
                 install.fileCount(), install.keptCount());
    const std::scoped_lock guard(gUpdater.lock);
    // The folder, held since the download began, is free for other copies before kUpdateInstalled
    // shows.
    gUpdater.hold = {};
    gUpdater.state = kUpdateInstalled;
}

} // namespace

i32 Update_Install()
{
    i32 state = kUpdateReady;
    // Only a ready update starts. Otherwise the exchange puts the actual state into the variable,
    // and the caller gets that: 4 while downloading. A 0 says that the install was handed on, not
    // that it succeeded.
    if (!gUpdater.state.compare_exchange_strong(state, kUpdateInstalling))
        return state;
    if (!Thread_Start("klw-install", install))
        Updater_Fail(UpdateText("The install could not be started."));
    return 0;
}
