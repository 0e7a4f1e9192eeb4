// Fetches a release, and keeps it only when its makers have signed it.
#include "online/digest.h"
#include "online/fetch.h"
#include "online/release_key.h"
#include "online/update/updater.h"
#include "platform/file.h"
#include "platform/process.h"
#include "platform/thread.h"

#include <array>
#include <cstdio>
#include <filesystem>
#include <strings.h>

namespace {

// Nothing when no signature came.
std::optional<std::string> fetchSignature(const std::string &url)
{
    constexpr i64 kLongest = 4096;
    std::optional<std::string> text = http_get(url, kLongest);
    std::array<u8, 64> bytes;
    if (text)
        text->erase(0, text->find_first_not_of(" \t\r\n"));
    // The text has to decode to 64 bytes, but the text itself is returned. Whether it belongs to
    // the archive is for verify() to decide.
    return text && Upd_HexBytes(*text, bytes) ? text : std::nullopt;
}

// Why the archive must not be installed, or nothing.
UpdateText verify(const std::string &archive, const UpdateAsset &listed, const std::string &signature)
{
    std::error_code error;
    const auto size = std::filesystem::file_size(archive, error);
    // A file whose size can't be read counts as 0 bytes, so it is reported as incomplete.
    const i64 received = error ? 0 : static_cast<i64>(size);
    if (received != listed.size)
        return UpdateText("The download is incomplete (%s of %s bytes). Try again later.", std::to_string(received),
                          std::to_string(listed.size));
    const std::optional<std::string> content = File_ReadWhole(archive.c_str());
    if (!content)
        return UpdateText("The downloaded archive could not be read back.");
    const std::string digest = UpdSha256_Hex(*content);
    // The listed digest may be missing, and then this test is skipped. Hex digits may differ in
    // case. The signature below is required either way.
    if (!listed.sha256.empty() && strcasecmp(digest.c_str(), listed.sha256.c_str()) != 0)
        return UpdateText("The download is damaged: its SHA-256 is not the one GitHub lists for it. Try again later.");
    if (!ReleaseKey_HasSigned(*content, signature))
        return UpdateText("The archive's signature is NOT valid: it was not signed with this game's release key, so "
                          "nothing was installed. Download the release from its page only if you trust where it comes "
                          "from.");
    const std::scoped_lock guard(gUpdater.lock);
    // Kept for readArchive(), which hashes the file again before the install and refuses it when
    // the digest differs. The lock is taken only now, so nobody waits for it during the reading
    // and hashing.
    gUpdater.verified = digest;
    return {};
}

// Returns why there is no archive to install, or nothing.
UpdateText fetch(const ReleaseOffer &offer)
{
    const std::string part = Updater_PartFile(), archive = Updater_File(kReleaseArchive);
    // Remains of an earlier try go first, so a failure further down can't leave an old archive
    // that looks like this one's.
    std::remove(part.c_str());
    std::remove(archive.c_str());
    std::fprintf(stderr, "klw: update: downloading %s\n", offer.archive.url.c_str());
    // The small file comes first: without a readable signature the large download isn't begun.
    const auto signature = fetchSignature(offer.signature.url);
    if (!signature)
        return UpdateText("The release's signature (%s.sig) could not be downloaded or read. Try again later.",
                          kReleaseArchive);
    if (!Http_GetFile(offer.archive.url, part, offer.archive.size))
        return UpdateText("The download failed (no connection, or it was cut off). Try again later.");

    gUpdater.state = kUpdateVerifying;
    UpdateText reason = verify(part, offer.archive, *signature);
    // The archive gets its final name only after verify() has found no fault, so a partial or
    // refused download never stands under the name that install() opens.
    if (reason.empty() && std::rename(part.c_str(), archive.c_str()))
        reason = UpdateText("The downloaded archive could not be kept in the update folder.");
    if (!reason.empty())
        std::remove(part.c_str());
    return reason;
}

bool takeFolder()
{
    const std::scoped_lock guard(gUpdater.lock);
    // The lock on the folder lives in gUpdater and not in this thread, so it outlasts the
    // download. A finished install() gives it back.
    gUpdater.hold = Updater_TakeFolder();
    return gUpdater.hold.isHeld();
}

void download()
{
    if (!takeFolder())
        return Updater_Fail(
            UpdateText("Another copy of the game is updating right now. Close it, or try again later."));
    // Asked only once the folder is held. Asked earlier, another copy could still finish its
    // install between the answer and the taking.
    if (Process_IsReplaced()) // by another copy, maybe with a newer version than this one knows of
        return Updater_Fail(UpdateText("The game has been updated meanwhile: close it and start it again."));
    const UpdateText reason = fetch(Updater_Offer());
    if (!reason.empty())
        return Updater_Fail(reason);
    const std::scoped_lock guard(gUpdater.lock);
    std::fprintf(stderr, "klw: update: %s downloaded and verified (signature good, sha256 %s)\n", kReleaseArchive,
                 gUpdater.verified.c_str());
    gUpdater.state = kUpdateReady;
}

} // namespace

i32 Update_Download()
{
    UpdateStatus status;
    // One snapshot gives both the state and whether the offer can be installed. A failed update
    // may be tried again from here; other states are handed back as they are.
    Update_Status(&status);
    i32 state = status.state;
    if (state != kUpdateFound && state != kUpdateFailed)
        return state;
    // The exchange expects the state from the snapshot, so of two callers only one starts a
    // thread. 0 is returned also when nothing was started, so the outcome has to be read from the
    // status.
    if (!status.isInstallable || !gUpdater.state.compare_exchange_strong(state, kUpdateDownloading))
        return 0;
    if (!Thread_Start("klw-update-get", download))
        Updater_Fail(UpdateText("The download could not be started."));
    return 0;
}
