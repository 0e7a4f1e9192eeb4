#include "tests/disc/stage.h"

#include "stages/file/binding.h"
#include "stages/file/info.h"
#include "stages/path.h"
#include "sys/collision/mesh.h"
#include "tests/disc/archive.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

enum Layer : i32 { kSky = 0, kSolid = 1, kDebris = 6, kLayers = 7 };
constexpr i32 kNone = -1;

struct Vector {
    float x, y, z;
};

Vector between(const ModelPoint &from, const ModelPoint &to)
{
    return {to.x - from.x, to.y - from.y, to.z - from.z};
}

Vector cross(const Vector &a, const Vector &b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

float length(const Vector &v)
{
    return std::hypot(v.x, v.y, v.z);
}

Vec4 vec4(const ModelPoint &point, float w)
{
    return {Real(point.x), Real(point.y), Real(point.z), Real(w)};
}

struct Box {
    ModelPoint min = {1e9f, 1e9f, 1e9f}, max = {-1e9f, -1e9f, -1e9f};

    void add(const ModelPoint &p)
    {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    ModelPoint center() const { return {(min.x + max.x) / 2, (min.y + max.y) / 2, (min.z + max.z) / 2}; }
    float radius() const { return length(between(min, max)) / 2; }
};

// Its offsets are numbers of words from its start.
class Record {
public:
    Record() { data_.zeros(sizeof(BtlStageRecord)); }

    u32 add(const Bytes &bytes)
    {
        data_.align(16);
        const u32 place = data_.size() / 4;
        data_.add(bytes);
        return place;
    }
    template <class T>
    u32 list(const std::vector<T> &items)
    {
        Bytes bytes;
        for (const T &item : items)
            bytes.put(item);
        return add(bytes);
    }
    template <class T>
    Ref<T> place(const std::vector<T> &items)
    {
        return Ref<T>::at(list(items));
    }
    Bytes finish(const BtlStageRecord &head) { return data_.set(0, head).align(16); }

private:
    Bytes data_;
};

template <class T>
Ref<T> entry(u32 list, i32 index)
{
    return Ref<T>::at(list + static_cast<u32>(index) * sizeof(T) / 4);
}

// Triangles in a tree of boxes.
class MeshWriter {
public:
    void add(const StageNet &net)
    {
        for (std::size_t row = 0; row + 1 < net.size(); row++) {
            for (std::size_t i = 0; i + 1 < net[row].size(); i++) {
                const ModelPoint &a = net[row][i].place, &b = net[row][i + 1].place;
                const ModelPoint &c = net[row + 1][i].place, &d = net[row + 1][i + 1].place;
                add(a, c, b);
                add(b, c, d);
            }
        }
    }

    Ref<ColMesh> write(Record *record)
    {
        std::vector<ColNode> nodes;
        std::vector<i32> order;
        for (i32 i = 0; i < static_cast<i32>(polygons_.size()); i++)
            order.push_back(i);
        if (!order.empty())
            addNode(&nodes, order.data(), order.data() + order.size());
        ColMesh mesh{};
        mesh.count = static_cast<i32>(polygons_.size());
        mesh.nodes = record->list(nodes);
        mesh.polygons = record->list(polygons_);
        mesh.vertices = record->list(vertices_);
        return record->place(std::vector{mesh});
    }

private:
    void add(const ModelPoint &a, const ModelPoint &b, const ModelPoint &c)
    {
        constexpr float kNoArea = 1e-3f;
        const Vector front = cross(between(a, b), between(a, c));
        const float size = length(front);
        if (size < kNoArea)
            return;
        const ModelPoint normal = {front.x / size, front.y / size, front.z / size};
        const u32 first = static_cast<u32>(vertices_.size());
        polygons_.push_back(
            {0, {first, first + 1, first + 2}, vec4(normal, normal.x * a.x + normal.y * a.y + normal.z * a.z)});
        Box box;
        for (const ModelPoint &corner : {a, b, c}) {
            vertices_.push_back(vec4(corner, 1));
            box.add(corner);
        }
        boxes_.push_back(box);
    }

    i32 addNode(std::vector<ColNode> *nodes, i32 *first, i32 *last)
    {
        Box box;
        for (const i32 *i = first; i < last; i++) {
            box.add(boxes_[static_cast<std::size_t>(*i)].min);
            box.add(boxes_[static_cast<std::size_t>(*i)].max);
        }
        const i32 number = static_cast<i32>(nodes->size());
        const Vec4 min = vec4(box.min, 1), max = vec4(box.max, 1);
        nodes->push_back({{{min.x, min.y, min.z}, {max.x, max.y, max.z}}, *first, kNone});
        if (last - first == 1)
            return number;
        const bool isWide = box.max.x - box.min.x > box.max.z - box.min.z;
        i32 *middle = first + (last - first) / 2;
        std::nth_element(first, middle, last, [&](i32 a, i32 b) {
            const ModelPoint p = boxes_[static_cast<std::size_t>(a)].center(),
                             q = boxes_[static_cast<std::size_t>(b)].center();
            return isWide ? p.x < q.x : p.z < q.z;
        });
        const i32 left = addNode(nodes, first, middle), right = addNode(nodes, middle, last);
        (*nodes)[static_cast<std::size_t>(number)].left = left;
        (*nodes)[static_cast<std::size_t>(number)].right = right;
        return number;
    }

    std::vector<ColPoly> polygons_;
    std::vector<Vec4> vertices_;
    std::vector<Box> boxes_;
};

// A stage counts its pictures' offsets from its record.
u32 addTextures(Record *record, const std::vector<Canvas> &pictures)
{
    constexpr u64 kLoadPalette = 1ull << 61;
    TextureSet set;
    for (const Canvas &picture : pictures) {
        Texture texture = writePaletteTexture(picture);
        texture.record.tex0 |= kLoadPalette;
        set.add(texture);
    }
    Bytes bytes = set.write();
    const u32 place = record->add({});
    TexSet head;
    std::memcpy(static_cast<void *>(&head), bytes.data(), sizeof head);
    for (u32 i = 0; i < head.count; i++) {
        TexRecord picture;
        const std::size_t at = head.recordOffset * 4 + i * sizeof picture;
        std::memcpy(static_cast<void *>(&picture), bytes.data() + at, sizeof picture);
        picture.imageOffset += place;
        picture.clutOffset += place;
        bytes.set(at, picture);
    }
    head.recordOffset += place;
    return record->add(bytes.set(0, head));
}

} // namespace

i32 StageWriter::texture(const Canvas &picture)
{
    pictures_.push_back(picture);
    return static_cast<i32>(pictures_.size()) - 1;
}

i32 StageWriter::addPart(std::vector<Part> *parts, i32 layer, i32 texture, const StageNet &net, i32 node)
{
    Part part;
    part.node = node;
    Box box;
    for (std::size_t row = 0; row + 1 < net.size(); row++) {
        std::vector<StageVertex> strip;
        for (std::size_t i = 0; i < net[row].size(); i++) {
            for (const StageVertex &vertex : {net[row][i], net[row + 1][i]}) {
                strip.push_back(vertex);
                box.add(vertex.place);
            }
        }
        part.chunks.push_back(static_cast<i32>(chunks_.size()));
        chunks_.push_back({layer, texture, writeStageMesh(strip, true, layer != kDebris), node});
    }
    part.center = box.center();
    part.radius = box.radius();
    parts->push_back(part);
    return static_cast<i32>(parts->size()) - 1;
}

void StageWriter::sky(i32 texture, const StageNet &net)
{
    addPart(&always_, kSky, texture, net);
}

void StageWriter::scenery(i32 texture, const StageNet &net)
{
    addPart(&parts_, kSolid, texture, net);
}

void StageWriter::barrier(const StageNet &net)
{
    solids_.push_back(net);
}

void StageWriter::solid(i32 texture, const StageNet &net)
{
    scenery(texture, net);
    barrier(net);
}

i32 StageWriter::breakable(const StageBreakable &object)
{
    Object made = {
        addPart(&parts_, kSolid, object.texture, object.whole), kNone, {}, object.whole, object.flags, object.parent};
    if (!object.broken.empty())
        made.broken = addPart(&parts_, kSolid, object.texture, object.broken);
    for (const StagePiece &piece : object.pieces) {
        nodes_.push_back(piece.place);
        const i32 node = static_cast<i32>(nodes_.size()) - 1;
        made.pieces.push_back(addPart(&parts_, kDebris, object.texture, piece.net, node));
    }
    objects_.push_back(made);
    return static_cast<i32>(objects_.size()) - 1;
}

void StageWriter::limits(float radius, float top, float bottom)
{
    radius_ = radius;
    top_ = top;
    bottom_ = bottom;
}

Bytes StageWriter::writeRecord() const
{
    Record record;
    BtlStageRecord head{};

    std::vector<StgNode> nodes;
    for (const ModelPoint &place : nodes_) {
        StgKey key{};
        key.position = {Real(place.x), Real(place.y), Real(place.z)};
        StgNode node{};
        for (i32 i = 0; i < 4; i++)
            (&node.placing.row[i].x)[i] = Real(1.0f);
        node.keyCount = 1;
        node.keys = record.place(std::vector{key});
        nodes.push_back(node);
    }
    head.nodeCount = static_cast<i32>(nodes.size());
    head.nodes = record.place(nodes);

    // Chunks lie by layer and texture; parts name them.
    std::vector<Ref<StgChunk>> chunkPlaces(chunks_.size());
    std::vector<StgLayer> layers;
    for (i32 layer = 0; layer < kLayers; layer++) {
        std::vector<StgGroup> groups;
        for (i32 texture = 0; texture < static_cast<i32>(pictures_.size()); texture++) {
            std::vector<StgChunk> chunks;
            std::vector<std::size_t> numbers;
            for (std::size_t i = 0; i < chunks_.size(); i++) {
                if (chunks_[i].layer != layer || chunks_[i].texture != texture)
                    continue;
                StgChunk chunk{};
                chunk.mark = static_cast<u16>(i);
                chunk.alpha = 128;
                chunk.packet = Ref<u8>::at(record.add(chunks_[i].packet));
                if (chunks_[i].node != kNone)
                    chunk.matrix = Ref<Mtx>::at(entry<StgNode>(head.nodes.address(), chunks_[i].node).address());
                chunks.push_back(chunk);
                numbers.push_back(i);
            }
            if (chunks.empty())
                continue;
            const u32 place = record.list(chunks);
            for (std::size_t i = 0; i < numbers.size(); i++)
                chunkPlaces[numbers[i]] = entry<StgChunk>(place, static_cast<i32>(i));
            StgGroup group{};
            group.texture = static_cast<u16>(texture);
            group.count = static_cast<u16>(chunks.size());
            group.chunks = Ref<StgChunk>::at(place);
            groups.push_back(group);
        }
        layers.push_back({0, static_cast<u16>(groups.size()), record.place(groups)});
    }
    head.layerCount = kLayers;
    head.layers = record.place(layers);

    std::vector<StgPartSet> sets;
    for (const std::vector<Part> *parts : {&always_, &parts_}) {
        std::vector<StgPart> written;
        for (const Part &part : *parts) {
            std::vector<Ref<StgChunk>> chunks;
            for (const i32 chunk : part.chunks)
                chunks.push_back(chunkPlaces[static_cast<std::size_t>(chunk)]);
            StgPart out{};
            out.count = static_cast<u16>(chunks.size());
            out.flags = StgPart::kShown;
            out.chunks = record.place(chunks);
            if (part.node != kNone)
                out.node = entry<StgNode>(head.nodes.address(), part.node);
            out.radius = Real(part.radius);
            out.center = {Real(part.center.x), Real(part.center.y), Real(part.center.z)};
            written.push_back(out);
        }
        sets.push_back({static_cast<i32>(written.size()), record.place(written)});
    }
    head.partSetCount = static_cast<i32>(sets.size());
    head.partSets = record.place(sets);
    const auto part = [&](i32 number) {
        return number == kNone ? Ref<StgPart>::at(0) : entry<StgPart>(sets[1].parts.address(), number);
    };

    head.markCount = static_cast<i32>(chunks_.size());
    head.marks = Ref<u8>::at(record.add(Bytes().zeros(chunks_.size())));

    MeshWriter ground;
    for (const StageNet &net : solids_)
        ground.add(net);
    std::vector<StgObjMesh> objectMeshes;
    std::vector<StgObjState> objects;
    for (const Object &object : objects_) {
        MeshWriter mesh;
        mesh.add(object.mesh);
        objectMeshes.push_back({0, static_cast<i32>(objects.size()), mesh.write(&record), 0});
        std::vector<Ref<StgPart>> pieces;
        for (const i32 piece : object.pieces)
            pieces.push_back(part(piece));
        StgObjState state{};
        state.looks[0] = {part(object.whole), part(object.broken)};
        state.pieceCount = static_cast<i32>(pieces.size());
        state.pieces = record.place(pieces);
        objects.push_back(state);
    }
    head.objectCount = static_cast<i32>(objects.size());
    head.objects = record.place(objects);

    const float reach = 2 * radius_;
    StgZone zone{};
    zone.mesh = ground.write(&record);
    zone.objectMeshCount = static_cast<i32>(objectMeshes.size());
    zone.objectMeshes = record.place(objectMeshes);
    zone.half = vec4({reach, 0, reach}, 1);
    head.zoneCount = 1;
    head.zones = record.place(std::vector{zone});
    head.limits = record.place(std::vector{StgLimits{Real(radius_), Real(top_), Real(bottom_)}});

    std::vector<Ref<StgPart>> seen;
    for (std::size_t i = 0; i < parts_.size(); i++) {
        if (parts_[i].node == kNone)
            seen.push_back(part(static_cast<i32>(i)));
    }
    StgCell cell{};
    cell.count = static_cast<i32>(seen.size());
    cell.parts = record.place(seen);
    head.cells = record.place(std::vector{cell});
    head.cellSize = Real(reach / 2);
    head.textureOffset = addTextures(&record, pictures_);
    return record.finish(head);
}

Bytes StageWriter::writeInfo(const StageLook &look) const
{
    // Heights and depths are stored the other way round.
    const auto point = [](const ModelPoint &p, float w) { return Vec4{Real(p.x), Real(-p.y), Real(-p.z), Real(w)}; };
    const auto place = [&](const ModelPoint &position, const ModelPoint &facing) {
        return Bytes().put(StgPlace{point(position, 1), point(facing, 1)});
    };
    const auto bytes = [](const Colour &c) { return Bytes().u8s({c.r, c.g, c.b, c.a}); };

    struct List {
        i32 count = 0;
        Bytes items;
    };
    std::map<i32, List> lists;
    for (const Object &object : objects_) {
        StgObjDef definition{};
        definition.health = 1000;
        definition.flags = object.flags;
        definition.parent = object.parent;
        const ModelPoint &center = parts_[static_cast<std::size_t>(object.whole)].center;
        definition.position = point(center, 1);
        lists[kInfoObjects].count++;
        lists[kInfoObjects].items.put(definition);
    }
    const ModelPoint sun = look.sun, farSun = {sun.x * 1000, sun.y * 1000, sun.z * 1000};
    lists[kInfoIdentity] = {1, Bytes().put(StgIdentity{look.id, 0, Real(0.0f), 0, kNone, {}})};
    lists[kInfoLights] = {1, Bytes().put(StgLights{point(farSun, 1), point(sun, 1)})};
    lists[kInfoLightDirection] = {1, Bytes().put(point(sun, 1))};
    const Bytes starts = place({0, 0, -30}, {0, 0, 0}).add(place({0, 0, 30}, {0, 0, 0}));
    lists[kInfoStarts] = lists[kInfoRestart] = {2, starts};
    lists[kInfoCentre] = {1, place({0, 0, 0}, {0, 0, 100})};
    lists[kInfoFlags] = {1, Bytes().u32s({0})};
    lists[kInfoLightColours] = {1, bytes(look.dust).add(bytes(look.dust)).add(bytes(look.shade))};
    lists[kInfoAmbient] = {1, bytes(look.light)};

    StgInfo head{};
    Bytes out;
    out.zeros(sizeof head);
    for (const auto &[list, content] : lists) {
        out.align(16);
        head.lists[list] = {content.count, Ref<u8>::at(out.size())};
        out.add(content.items);
    }
    return out.set(0, head).align(16);
}

Bytes StageWriter::write(const StageLook &look) const
{
    constexpr i32 kMembers = 24;
    std::vector<Bytes> members(kMembers);
    members[0] = writeRecord();
    members[1] = writeInfo(look);
    StgPathTable paths{};
    paths.paths = Ref<StgPath>::at(sizeof paths);
    members[23].put(paths);
    return writeArchive(members);
}
