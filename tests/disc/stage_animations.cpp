/*
 * Packs stage animations into one block: a head, a table of offsets, then a texture set, a model
 * and the tracks for each animation. The model and the tracks both follow the order of the parts,
 * which is all that links a node to its keys.
 */
#include "tests/disc/stage_animations.h"

namespace {

Bytes writeModel(const std::vector<StageAnimation::Part> &parts)
{
    constexpr u32 kFirst = 16;
    Bytes model = Bytes().u32s({kFirst, 0, 0, 0});
    for (const StageAnimation::Part &part : parts) {
        const Bytes mesh = Bytes(part.mesh).align(16);
        Vu1Node node{};
        // The distance in bytes from this node to the next. The mesh is padded to 16 first, so the
        // nodes stay aligned.
        node.next = static_cast<i32>(sizeof node + mesh.size());
        node.pops = part.ends;
        node.isLast = &part == &parts.back();
        node.hasMesh = mesh.size() > 0;
        model.put(node).add(mesh);
    }
    return model;
}

Bytes writeTracks(const StageAnimation &animation)
{
    Bytes tracks;
    for (const StageAnimation::Part &part : animation.parts) {
        tracks.zeros(offsetof(Vu1NodeTrack, count)).put(static_cast<u16>(part.keys.size())).put(animation.frames);
        tracks.align(sizeof(Vu1NodeTrack));
        for (const Vu1NodeTrack::Key &key : part.keys)
            tracks.put(key);
    }
    return tracks;
}

} // namespace

Bytes writeStageAnimations(const std::vector<StageAnimation> &animations)
{
    // The table follows the head and its room is reserved before any entry is added. Two
    // animations make 6 offsets: 16 + 24 is 40, so the first entry starts at 48.
    constexpr u32 kHead = 16;
    const auto count = static_cast<u32>(3 * animations.size());
    Bytes offsets, content;
    content.zeros(kHead + count * sizeof(u32));
    for (const StageAnimation &animation : animations) {
        for (const Bytes &entry : {TextureSet().add(animation.picture).place().write(), writeModel(animation.parts),
                                   writeTracks(animation)}) {
            offsets.put(content.align(16).size());
            content.add(entry);
        }
    }
    content.set(8, count);
    for (u32 i = 0; i < count; i++)
        content.set(kHead + i * sizeof(u32), reinterpret_cast<const u32 *>(offsets.data())[i]);
    return content;
}
