#include "tests/setup/disc_image.h"

#include <cstring>

namespace {

constexpr u32 kFirstFile = 40; // the sectors before it are for directories

template <class T>
void set(std::string &bytes, std::size_t place, T value)
{
    std::memcpy(bytes.data() + place, &value, sizeof(value));
}

} // namespace

std::string discRecord(const std::string &name, u32 block, u32 size, bool isDirectory)
{
    std::string record(33 + name.size() + (name.size() + 1) % 2, '\0');
    record[0] = static_cast<char>(record.size());
    set(record, 2, block);
    set(record, 10, size);
    record[25] = isDirectory ? 2 : 0;
    record[32] = static_cast<char>(name.size());
    return record.replace(33, name.size(), name);
}

TestDisc &TestDisc::add(const std::string &path, const std::string &content)
{
    const std::size_t slash = path.rfind('/') + 1; // 0 without one
    directories_[path.substr(0, slash)] +=
        discRecord(path.substr(slash) + ";1", kFirstFile + static_cast<u32>(content_.size()) / kSector,
                   static_cast<u32>(content.size()));
    content_ += content;
    content_.resize((content_.size() + kSector - 1) / kSector * kSector);
    return *this;
}

std::string TestDisc::write() const
{
    std::string image(kFirstFile * kSector, '\0'), root;
    if (const auto files = directories_.find(""); files != directories_.end())
        root = files->second;
    u32 place = kRoot;
    for (const auto &[path, records] : directories_) {
        if (path.empty())
            continue;
        place += kSector;
        image.replace(place, records.size(), records);
        root += discRecord(path.substr(0, path.size() - 1), place / kSector, kSector, true);
    }
    image.replace(kRoot, root.size(), root);
    constexpr u32 kDescriptor = 16 * kSector;
    image.replace(kDescriptor, 6,
                  "\x01"
                  "CD001");
    set(image, kDescriptor + 158, kRoot / kSector);
    set(image, kDescriptor + 166, kSector);
    return image + content_;
}
