// Asks the release service for the newest release.
#include "online/fetch.h"
#include "online/json.h"
#include "online/release_key.h"
#include "online/services.h"
#include "online/update/updater.h"
#include "online/version.h"
#include "platform/file.h"
#include "platform/thread.h"

#include <cstdio>
#include <filesystem>

using online::json;

namespace {

// 536,870,912 bytes. An archive of just this size still passes, as findObstacle refuses only
// larger ones.
constexpr i64 kLargestArchive = 512 << 20; // it has to fit into memory whole, beside the game

void failWithoutAnswer()
{
    Updater_Fail(UpdateText("Could not check for updates. Check your connection and try again."));
}

// The folder must end with a slash, since the test file's name is put right behind it. A failed
// create_directory doesn't matter by itself, because the folder may be there already. What counts
// is that a file can be both made and removed.
bool isWritable(const std::string &folder)
{
    std::error_code error;
    std::filesystem::create_directory(folder, error);
    const std::string path = folder + "write-test.tmp";
    std::FILE *const file = File_Open(path.c_str(), "wb");
    if (!file)
        return false;
    std::fclose(file);
    return !std::remove(path.c_str());
}

// Why the game can't install a release by itself.
UpdateText findObstacle(const ReleaseOffer &offer)
{
    // The first obstacle found is the one reported. The write test comes last, as it leaves the
    // update folder behind on the disk.
    const std::string program = kProgram, &folder = Updater_Folder();
    if (!ReleaseKey_IsThere())
        return UpdateText("This build has no update key: it cannot install updates itself. Download the release by "
                          "hand.");
    if (offer.archive.url.empty())
        return UpdateText("The release has no %s: download it by hand.", kReleaseArchive);
    if (offer.archive.size > kLargestArchive)
        return UpdateText("The release is too large to be installed from here: download it by hand.");
    if (offer.signature.url.empty())
        return UpdateText(
            "The release is not signed (no %s.sig), so the game will not install it. Download it by hand.",
            kReleaseArchive);
    if (!File_Exists((folder + program + ".dat").c_str()))
        return UpdateText("This copy is not a release's folder (no %s.dat beside the program): update it by hand.",
                          program);
    if (!File_Exists((folder + program).c_str()))
        return UpdateText("The program is not named %s: update it by hand.", program);
    if (!isWritable(Updater_File("")))
        return UpdateText("The game's folder cannot be written to (%s): update it by hand.", folder);
    return {};
}

std::string pageOf(const json &release)
{
    const std::string page = online::text(release, "html_url");
    // The address comes from the service's answer, so one that isn't https gives way to the
    // service's own page for the newest release.
    return page.starts_with("https://") ? page : std::string(Service_Address(Service::kReleasePage)) + "/latest";
}

ReleaseOffer readOffer(const json &release, const std::string &tag)
{
    const bool hasPrefix = tag.starts_with('v') || tag.starts_with('V');
    // The bool counts as 0 or 1 here: "v1.4.0" becomes "1.4.0", and "1.4.0" stays whole.
    ReleaseOffer offer = {.version = tag.substr(hasPrefix),
                          .page = pageOf(release),
                          .notes = online::text(release, "body"),
                          .archive = js_asset(release, kReleaseArchive),
                          .signature = js_asset(release, std::string(kReleaseArchive) + ".sig")};
    // This has to follow the other fields, because findObstacle reads the archive and signature
    // from the offer. An obstacle doesn't withdraw the offer: check() still reports kUpdateFound.
    offer.obstacle = findObstacle(offer);
    if (!offer.obstacle.empty())
        std::fprintf(stderr, "klw: update: %s\n", offer.obstacle.read().c_str());
    return offer;
}

void check()
{
    constexpr i64 kLongestDocument = 4 << 20;
    const auto document =
        http_get(std::string(Service_Address(Service::kReleaseApi)) + "/repos/Quillan/klexane-tag-team/releases/latest",
                 kLongestDocument, "application/vnd.github+json");
    // A failed request goes on as an empty document, so the test for an empty tag covers it
    // together with an answer that names no release.
    const json release = online::parse(document.value_or(""));
    const std::string tag = online::text(release, "tag_name");
    if (tag.empty())
        return failWithoutAnswer();

    const i32 order = UpdateVer_Compare(kOwnVersion, tag);
    // Equal versions, an older release and a tag that can't be compared all count as not newer,
    // and end in kUpdateNone.
    const bool isNewer = order == -1;
    std::fprintf(stderr, "klw: update check: the newest release is %s, this is %s%s\n", tag.c_str(), kOwnVersion,
                 isNewer               ? ": an update is available"
                 : order == kNoVersion ? " (no update is offered)"
                                       : "");
    if (!isNewer) {
        gUpdater.state = kUpdateNone;
        return;
    }
    // Made before the lock is taken, since it tests the disk and others wait for that lock. The
    // state changes only after the offer is in its place, so kUpdateFound never stands beside an
    // empty offer.
    ReleaseOffer offer = readOffer(release, tag);
    const std::scoped_lock guard(gUpdater.lock);
    gUpdater.offer = std::move(offer);
    gUpdater.state = kUpdateFound;
}

// The exchange lets one caller through: if two threads come with the same state, the second finds
// kUpdateChecking and leaves. From there on this call, or the thread it starts, must set another
// state, or no further check could begin.
void start(i32 from)
{
    if (!gUpdater.state.compare_exchange_strong(from, kUpdateChecking))
        return;
    {
        // What an earlier check left is cleared before the new thread can write its own answer.
        const std::scoped_lock guard(gUpdater.lock);
        gUpdater.offer = {};
        gUpdater.message = {};
    }
    if (!UpdateVer_Parse(kOwnVersion)) {
        std::fprintf(stderr, "klw: update check: this is a development build (%s): no updates are offered\n",
                     kOwnVersion);
        gUpdater.state = kUpdateNone;
    } else if (!Thread_Start("klw-update", check)) {
        failWithoutAnswer();
    }
}

} // namespace

void Update_Check()
{
    // Only an idle updater starts, so calling this again doesn't ask the service twice.
    start(kUpdateIdle);
}

void Update_Recheck()
{
    // Read once, so that the state tested is also the one start() expects. If it changes in
    // between, the exchange there fails and nothing happens. An offer already found, and an update
    // under way, are left alone.
    const i32 state = gUpdater.state;
    if (state == kUpdateIdle || state == kUpdateNone || state == kUpdateFailed)
        start(state);
}
