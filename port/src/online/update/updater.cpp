/*
 * Keeps the state that the updater's threads share with the display, and builds the paths they
 * use. The offer, the message and the hold on the folder are used here under gUpdater.lock, while
 * the state is atomic. Updater_Fail ends an attempt, and Update_Status copies a picture of it all
 * for the caller. The paths start from Updater_Folder, which is worked out on first use.
 */
#include "online/update/updater.h"

#include "core/environment.h"
#include "online/version.h"
#include "platform/process.h"
#include "text/cut.h"
#include "text/format.h"

#include <cstdio>
#include <filesystem>
#include <utility>

// Never destroyed, so a thread that still runs at exit doesn't find it gone.
Updater &gUpdater = *new Updater{};

namespace {

std::string findProgramFolder()
{
    char path[4096];
    if (!Process_ProgramPath(path, sizeof(path)))
        return "./";
    const std::string_view program = path;
    // "/opt/game/Klexane" gives "/opt/game/".
    return std::string(program.substr(0, program.rfind('/') + 1));
}

// So that pictures of the overlay show an update.
bool isPreview()
{
    return Port_GetTestEnv("KLX_UPDATE_NOTICE_TEST");
}

i64 downloadedSize()
{
    std::error_code error;
    const auto size = std::filesystem::file_size(Updater_PartFile(), error);
    return error ? 0 : static_cast<i64>(size);
}

} // namespace

// The sentence is kept as a pointer, so it must live as long as the object, as a literal does.
UpdateText::UpdateText(const char *sentence, std::string first, std::string second)
    : sentence(sentence), first(std::move(first)), second(std::move(second))
{
}

std::string UpdateText::read(UpdateTranslation translate) const
{
    const auto translated = [=](const char *english) { return translate ? translate(english) : english; };
    const std::string text = Text_Format(translated(sentence), first.c_str(), second.c_str());
    return *next ? text + " " + translated(next) : text;
}

ReleaseOffer Updater_Offer()
{
    const std::scoped_lock guard(gUpdater.lock);
    return gUpdater.offer;
}

// Must not be called with gUpdater.lock held, since the mutex isn't recursive.
void Updater_Fail(const UpdateText &message)
{
    std::fprintf(stderr, "klw: update: %s\n", message.read().c_str());
    const std::scoped_lock guard(gUpdater.lock);
    gUpdater.message = message;
    gUpdater.hold = {}; // first, since the overlay tries again at once
    gUpdater.state = kUpdateFailed;
}

std::string &Updater_Folder()
{
    static std::string &folder = *new std::string(findProgramFolder());
    return folder;
}

// Judges the text alone; the file needn't exist. "mods/a.txt" passes, "/a" fails on its empty
// first part and "a/../b" on its second.
bool Updater_IsInFolder(std::string_view name)
{
    constexpr std::size_t kLongest = 503;
    // Backslashes and colons have a meaning in Windows paths, and a newline would split a name in
    // the list of leftovers.
    if (name.empty() || name.size() > kLongest || name.find_first_of("\\:\t\n") != name.npos)
        return false;
    for (std::size_t start = 0; start < name.size();) {
        const std::size_t end = std::min(name.find('/', start), name.size());
        const std::string_view part = name.substr(start, end - start);
        if (part.empty() || part == "." || part == "..")
            return false;
        start = end + 1;
    }
    return true;
}

std::string Updater_File(const char *name)
{
    return Updater_Folder() + "update/" + name;
}

std::string Updater_PartFile()
{
    return Updater_File(kReleaseArchive) + ".part";
}

// The caller must ask isHeld, and keep the object for as long as it works in the folder.
FileLock Updater_TakeFolder()
{
    return FileLock(Updater_File("lock").c_str());
}

const char *Update_Version()
{
    static const std::string &version = *new std::string(UpdateVer_Display(kOwnVersion));
    return version.c_str();
}

void Update_Status(UpdateStatus *out, UpdateTranslation translate)
{
    *out = {};
    out->current = Update_Version();
    if (isPreview()) {
        out->state = kUpdateReady;
        out->isInstallable = 1;
        Text_Copy(out->offered, sizeof(out->offered), Update_Version());
        return;
    }
    // Held to the end, so translate must not call anything that takes the same lock.
    const std::scoped_lock guard(gUpdater.lock);
    const ReleaseOffer &offer = gUpdater.offer;
    // The lock doesn't guard the state, so the tests below use this one copy.
    out->state = gUpdater.state;
    if (out->state < kUpdateFound)
        return;
    Text_Copy(out->offered, sizeof(out->offered), UpdateVer_Display(offer.version));
    Text_Copy(out->page, sizeof(out->page), offer.page);
    Text_Copy(out->message, sizeof(out->message), gUpdater.message.read(translate));
    Text_Copy(out->note, sizeof(out->note), offer.obstacle.read(translate));
    out->isInstallable = !offer.version.empty() && offer.obstacle.empty();
    out->total = offer.archive.size;
    if (out->state == kUpdateDownloading)
        out->downloaded = downloadedSize();
    else if (out->state > kUpdateDownloading)
        out->downloaded = out->total;
}
