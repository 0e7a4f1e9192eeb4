// Stand-ins for the packs, which can't be installed yet.
#include "setup/install/language_pack.h"
#include "setup/install/portuguese_pack.h"
#include "setup/install/progress.h"
#include "setup/install/texture_pack.h"
#include "setup/install/worker.h"

[[gnu::weak]] void install_language(const std::string &, bool)
{
    throw Stop{"PUBLIC_DOWNLOAD_FAILED: language packs can't be installed yet"};
}

// Weak: where the ordinary definition in portuguese_pack.cpp is linked in too, the linker takes
// that one in place of this.
[[gnu::weak]] void install_ptbr_pack(const std::string &, const std::string &)
{
    throw Stop{"PUBLIC_DOWNLOAD_FAILED: the Portuguese pack can't be installed yet"};
}

[[gnu::weak]] void install_texture_pack(const std::string &, const std::string &)
{
    throw Stop{"PUBLIC_DOWNLOAD_FAILED: textures can't be installed yet"};
}

[[gnu::weak]] void Native_StartTextures(const std::string &root)
{
    Progress_Clear();
    // The lambda holds its own copy of root, so it doesn't depend on how long the caller's string
    // lives.
    Worker_Start(root, [root] {
        Progress_Begin(1);
        install_texture_pack(root, kDownload);
    });
}
