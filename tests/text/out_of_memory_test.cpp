// What can't be made for lack of memory is missing, and the game goes on.
#include "text/labels/menu_labels.h"
#include "text/menu_text.h"

#include "tests/text/labels/label_disc.h"
#include "tests/text/menu_text_files.h"

#include <cstdlib>
#include <fstream>
#include <malloc.h>
#include <sys/resource.h>
#include <unistd.h>

namespace {

// Lets the process grow by so many bytes only.
class MemoryLimit {
public:
    // The limit applies to the whole address space, so the present size is measured first, in
    // pages, and the room is added to it. The object must go before the next one measures.
    explicit MemoryLimit(u64 room)
    {
        mallopt(M_MMAP_THRESHOLD, 0x100000); // so that pictures don't fit where others were
        // Hands free heap memory back, which would otherwise serve as additional room.
        malloc_trim(0);
        u64 pages;
        std::ifstream("/proc/self/statm") >> pages;
        getrlimit(RLIMIT_AS, &usual_);
        // The hard limit stays as it was. Without privileges it couldn't be raised again, whereas
        // the destructor can restore the soft one.
        const rlimit limit = {pages * static_cast<u64>(sysconf(_SC_PAGESIZE)) + room, usual_.rlim_max};
        setrlimit(RLIMIT_AS, &limit);
    }
    ~MemoryLimit() { setrlimit(RLIMIT_AS, &usual_); }

private:
    rlimit usual_;
};

// Gives work() twice the memory each time until it succeeds. Returns how often it failed.
template <class Work>
i32 failures(Work work)
{
    // The rounds have 512 KiB, 1 MiB, 2 MiB and so on. More than two failures therefore mean that
    // even 2 MiB wasn't enough. There is no other way out than success, so work that fails for
    // another reason would go on without end.
    for (i32 count = 0;; count++) {
        const MemoryLimit limit(0x80000ull << count);
        if (work())
            return count;
    }
}

class LabelsWithoutMemory : public testing::Test {
protected:
    LabelsWithoutMemory()
    {
        setenv("KLW_MENU_FONT", (folder / "texts").c_str(), 1);
        setenv("KLW_MENU_LANG", "en", 1);
        folder.write("texts/translations/labels/en.json", writeCatalog("en", disc.labels));
        disc.write(folder);
    }

    TestFolder folder;
    LabelDisc disc;
    char message[240] = "";
};

TEST_F(LabelsWithoutMemory, TheListIsNotMade)
{
    EXPECT_GT(failures([&] {
                  const i32 result =
                      MenuLabels_Make(folder.path().c_str(), (folder / "texts").c_str(), 1, message, 240);
                  // Every failed round has to name the lack of memory as its reason, so that
                  // another error isn't counted as one.
                  EXPECT_TRUE(result == 0 || std::string_view(message) == "out of memory") << message;
                  return result == 0;
              }),
              2);
}

TEST_F(LabelsWithoutMemory, TheMainMenuHasNoEntryOfItsOwn)
{
    u8 *images[2] = {};
    EXPECT_GT(failures([&] { return MenuLabels_MainItem(folder.path().c_str(), images); }), 2);
    // Freed only here, after the limit has been lifted, and once for the round that succeeded.
    for (u8 *image : images)
        std::free(image);
}

TEST_F(LabelsWithoutMemory, PicturesKeepTheirLanguage)
{
    // The constructor has already written the American disc, so this change reaches only the
    // European one, written next.
    disc.fileOf("data-center-normal").textures[0] = writeNames(512, 64, 32, {"Izquierda", "Derecha"}, kPlainNames);
    disc.write(folder, 1);
    EXPECT_GT(failures([&] {
                  const i32 result = MenuLabels_Art(folder.path().c_str(), 1, message, 240);
                  EXPECT_TRUE(result > 0 || std::string_view(message) == "out of memory") << message;
                  return result > 0;
              }),
              2);
}

class TexturesWithoutMemory : public MenuTextFiles {
protected:
    TexturesWithoutMemory() { mallopt(M_ARENA_MAX, 1); } // the heap of another thread would have room
};

TEST_F(TexturesWithoutMemory, TheGamesLetteringStays)
{
    const TestTexture texture(512, 512);
    MenuTextLabel label = plainLabel();
    // The renderer knows a texture by its hash, so without this the label would belong to no
    // picture.
    label.hash = texture.hash();
    label.font_face = 1;
    label.width = label.height = 512;
    add(label, "Fight");
    write();
    MenuText_SetBattleFont(1);
    i32 width, height;
    u8 *pixels = nullptr;
    EXPECT_GT(failures([&] {
                  MenuText_NewTexture();
                  // The assignment is also the result: null counts as a failure, and the pixels of
                  // the last round are left for the caller to free.
                  return pixels = MenuText_Render(texture.bytes(), 512, 512, 1, 4, &width, &height);
              }),
              2);
    std::free(pixels);
}

} // namespace
