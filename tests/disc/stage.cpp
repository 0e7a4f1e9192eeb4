/*
 * Collects a stage as nets, solids and breakable objects and lays them out as a binary archive.
 * The calls on StageWriter only gather: addPart cuts a net into strips, solids_ keeps whole nets
 * for collision, and things name each other by index. write() then builds the members:
 * StageRecordWriter puts geometry, collision, zones, cells and textures into one Record, while
 * writeInfo writes the lists of places, lights and colours. An index turns into an offset only
 * when its list has been placed, and this fixes the order of the steps in StageRecordWriter.
 */
#include "tests/disc/stage.h"

#include "stages/file/binding.h"
#include "stages/path.h"
#include "sys/collision/mesh.h"
#include "tests/disc/archive.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr i32 kLayers = 7;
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
    // Starts inside out, so that the first point added becomes both corners.
    ModelPoint min = {1e9f, 1e9f, 1e9f}, max = {-1e9f, -1e9f, -1e9f};

    void add(const ModelPoint &p)
    {
        min = {std::min(min.x, p.x), std::min(min.y, p.y), std::min(min.z, p.z)};
        max = {std::max(max.x, p.x), std::max(max.y, p.y), std::max(max.z, p.z)};
    }
    // Height is left out, so the y range of a column has no influence. Boxes that only touch count
    // as meeting.
    bool meets(const Box &other) const // as seen from above
    {
        return min.x <= other.max.x && max.x >= other.min.x && min.z <= other.max.z && max.z >= other.min.z;
    }
    ModelPoint center() const { return {(min.x + max.x) / 2, (min.y + max.y) / 2, (min.z + max.z) / 2}; }
    // Half the diagonal: a sphere of this size round center() holds the whole box. A box of 6 by 8
    // by 0 gives 5.
    float radius() const { return length(between(min, max)) / 2; }
};

// Its offsets are numbers of words from its start.
class Record {
public:
    // Keeps room for the head, which finish() fills in once its offsets are known. It also means
    // that no item is ever placed at 0, so node() and part() can use 0 for none.
    Record() { data_.zeros(sizeof(BtlStageRecord)); }

    // Pads before it takes the place, since the offset must be a whole number of words. With 100
    // bytes present it pads to 112 and returns 28. Empty bytes get a place too, the one where the
    // next item will start.
    u32 add(const Bytes &bytes)
    {
        data_.align(16);
        const u32 place = data_.size() / 4;
        data_.add(bytes);
        return place;
    }
    // Items are copied as they are at this moment: any Ref inside them must be filled in before,
    // and later changes to the vector don't reach the record.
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
    // Reads back what was placed. The reference points into data_, so use it before the next
    // add(), which may move the bytes.
    template <class T>
    const T &at(Ref<T> place) const
    {
        return *reinterpret_cast<const T *>(data_.data() + place.address() * 4);
    }
    Bytes finish(const BtlStageRecord &head) { return data_.set(0, head).align(16); }

private:
    Bytes data_;
};

// Finds one item of a placed list from the list's offset alone. Sizes are in bytes and offsets in
// words, hence the division: item 3 of a type of 32 bytes lies 24 words after the start.
template <class T>
Ref<T> entry(u32 list, i32 index)
{
    return Ref<T>::at(list + static_cast<u32>(index) * sizeof(T) / 4);
}

// Triangles in a tree of boxes: those that reach into a column.
class MeshWriter {
public:
    explicit MeshWriter(const Box &column) : column_(column) {}

    // Cuts each field of the net into two triangles that share the edge from b to c. Both run in
    // the same sense, so their normals agree: with a at (0, 0, 0), b at (1, 0, 0) and c at (0, 1,
    // 0) each points to (0, 0, -1). A net given with its points in the opposite order would face
    // the other way. Each row needs at least as many points as the one before.
    void add(const StageNet &net, u32 attributes)
    {
        for (std::size_t row = 0; row + 1 < net.size(); row++) {
            for (std::size_t i = 0; i + 1 < net[row].size(); i++) {
                const ModelPoint &a = net[row][i].place, &b = net[row][i + 1].place;
                const ModelPoint &c = net[row + 1][i].place, &d = net[row + 1][i + 1].place;
                add(a, c, b, attributes);
                add(b, c, d, attributes);
            }
        }
    }

    Ref<ColMesh> write(Record *record)
    {
        std::vector<ColNode> nodes;
        std::vector<i32> order;
        for (i32 i = 0; i < static_cast<i32>(polygons_.size()); i++)
            order.push_back(i);
        // addNode needs at least one polygon: with none it would read a number that isn't there
        // and never arrive at a leaf. A mesh without polygons is still written, with a count of 0,
        // and makeZone looks for that.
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
    void add(const ModelPoint &a, const ModelPoint &b, const ModelPoint &c, u32 attributes)
    {
        // The length of the cross product is twice the triangle's area. Triangles with next to
        // none, as where a row of the net shrinks to a point, have no usable normal and would lead
        // to a division by almost zero.
        constexpr float kNoArea = 1e-3f;
        const Vector front = cross(between(a, b), between(a, c));
        const float size = length(front);
        if (size < kNoArea)
            return;
        Box box;
        for (const ModelPoint &corner : {a, b, c})
            box.add(corner);
        // The test uses the triangle's box, so a slanted triangle may be kept though only its box
        // reaches into the column. None that reaches in is lost.
        if (!box.meets(column_))
            return;
        const ModelPoint normal = {front.x / size, front.y / size, front.z / size};
        const u32 first = static_cast<u32>(vertices_.size());
        // The fourth number is the plane's distance from the origin along the normal: a point lies
        // on the plane when its dot product with the normal equals it.
        polygons_.push_back({attributes,
                             {first, first + 1, first + 2},
                             vec4(normal, normal.x * a.x + normal.y * a.y + normal.z * a.z)});
        // Corners aren't shared between triangles: polygon n has vertices 3n to 3n + 2. boxes_
        // grows in step with polygons_, so one number serves for both.
        for (const ModelPoint &corner : {a, b, c})
            vertices_.push_back(vec4(corner, 1));
        boxes_.push_back(box);
    }

    // Builds the tree for the polygon numbers from first up to last, reordering them in place, and
    // returns the node's index. The node is added before its children, so the root is number 0 and
    // n polygons give 2n - 1 nodes.
    i32 addNode(std::vector<ColNode> *nodes, i32 *first, i32 *last)
    {
        Box box;
        for (const i32 *i = first; i < last; i++) {
            box.add(boxes_[static_cast<std::size_t>(*i)].min);
            box.add(boxes_[static_cast<std::size_t>(*i)].max);
        }
        const i32 number = static_cast<i32>(nodes->size());
        const Vec4 min = vec4(box.min, 1), max = vec4(box.max, 1);
        // As it stands this is a leaf: it holds a polygon's number, and kNone in the other field
        // marks it as one. For an inner node both are replaced below by the numbers of its
        // children.
        nodes->push_back({{{min.x, min.y, min.z}, {max.x, max.y, max.z}}, *first, kNone});
        if (last - first == 1)
            return number;
        // Splits along the longer side as seen from above; height is never used to split.
        const bool isWide = box.max.x - box.min.x > box.max.z - box.min.z;
        i32 *middle = first + (last - first) / 2;
        // Only the halves matter, not the order inside them, so a full sort isn't needed. Cutting
        // by number and not by position leaves neither half empty even if all centers coincide: 5
        // polygons become 2 and 3.
        std::nth_element(first, middle, last, [&](i32 a, i32 b) {
            const ModelPoint p = boxes_[static_cast<std::size_t>(a)].center(),
                             q = boxes_[static_cast<std::size_t>(b)].center();
            return isWide ? p.x < q.x : p.z < q.z;
        });
        // The children's calls add to the same vector and may move it, so the parent is reached
        // again by its number; a reference kept from before could dangle.
        const i32 left = addNode(nodes, first, middle), right = addNode(nodes, middle, last);
        (*nodes)[static_cast<std::size_t>(number)].left = left;
        (*nodes)[static_cast<std::size_t>(number)].right = right;
        return number;
    }

    Box column_;
    std::vector<ColPoly> polygons_;
    std::vector<Vec4> vertices_;
    std::vector<Box> boxes_;
};

// The pictures' offsets count from the stage's record, or from the set itself: a disc may have either.
u32 addTextures(Record *record, const std::vector<Canvas> &pictures, bool countsFromItself)
{
    constexpr u64 kLoadPalette = 1ull << 61;
    TextureSet set;
    for (const Canvas &picture : pictures) {
        Texture texture = writePaletteTexture(picture);
        texture.record.tex0 |= kLoadPalette;
        set.add(texture);
    }
    Bytes bytes = set.write();
    if (countsFromItself)
        return record->add(bytes);
    // Adding nothing aligns the record and tells where the set will go. The offsets can be shifted
    // by that much first, and the add() at the end lands on the same place, as nothing comes
    // between.
    const u32 place = record->add({});
    TexSet head;
    std::memcpy(static_cast<void *>(&head), bytes.data(), sizeof head);
    for (u32 i = 0; i < head.count; i++) {
        TexRecord picture;
        // Uses the record offset as it was inside the set, so the head's own offset may be shifted
        // only after this loop.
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

// Layers are put together by going through these numbers, so a part whose texture number didn't
// come from here would end up in no group.
i32 StageWriter::texture(const Canvas &picture)
{
    pictures_.push_back(picture);
    return static_cast<i32>(pictures_.size()) - 1;
}

// Makes one chunk for each pair of neighbouring rows, so a net of 3 rows gives 2. The points
// alternate between the upper and the lower row, which makes a strip: two rows of 35 points become
// 70 vertices. The box over all of them yields the center and radius by which addCell sorts the
// part. Returns the part's index in the given list.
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
        chunks_.push_back({layer, texture, writeStageMesh(strip, true, layer != StgLayer::kDebris), node});
    }
    part.center = box.center();
    part.radius = box.radius();
    parts->push_back(part);
    return static_cast<i32>(parts->size()) - 1;
}

void StageWriter::sky(i32 texture, const StageNet &net)
{
    addPart(&always_, StgLayer::kBackground, texture, net);
}

void StageWriter::scenery(i32 texture, const StageNet &net, StgLayer::Kind layer)
{
    addPart(&parts_, layer, texture, net);
}

void StageWriter::barrier(const StageNet &net, u32 attributes)
{
    solids_.push_back({net, attributes});
}

void StageWriter::solid(i32 texture, const StageNet &net, u32 attributes)
{
    scenery(texture, net);
    barrier(net, attributes);
}

// Registers the looks and the pieces as ordinary parts, so they are drawn and numbered like
// scenery, and keeps the description for collision and for the info lists. The number returned is
// the object's index in objects_, and both the record and the info member list objects in this
// order.
i32 StageWriter::breakable(const StageBreakable &object)
{
    Object made = {addPart(&parts_, StgLayer::kSolid, object.texture, object.whole), kNone, {}, object};
    if (!object.broken.empty())
        made.broken = addPart(&parts_, StgLayer::kSolid, object.texture, object.broken);
    for (const StagePiece &piece : object.pieces) {
        // A piece's net lies round its own middle, so its node has to carry it to its place.
        // Without a course this single key does so, and it also ensures that each node has a key,
        // which addNodes relies on for the last frame.
        StgKey key{};
        key.position = {Real(piece.place.x), Real(piece.place.y), Real(piece.place.z)};
        nodes_.push_back(piece.course.empty() ? std::vector{key} : piece.course);
        const i32 node = static_cast<i32>(nodes_.size()) - 1;
        made.pieces.push_back(addPart(&parts_, StgLayer::kDebris, object.texture, piece.net, node));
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

void StageWriter::zones(i32 inRow, float margin)
{
    zonesInRow_ = inRow;
    zoneMargin_ = margin;
}

// The file's first member. What names other things is written after them.
class StageRecordWriter {
public:
    explicit StageRecordWriter(const StageWriter &stage) : stage_(stage), chunks_(stage.chunks_.size()) {}

    // The order matters. Chunks and parts point to nodes, groups to animations, parts to chunks,
    // and objects and cells to parts, so each step needs the offsets left by those before it.
    // Whether the textures' offsets count from their own set depends on the id: they do for odd
    // ids, while for even ones they count from the record.
    Bytes write(i32 id)
    {
        addNodes();
        addAnimations();
        addLayers();
        addParts();
        addObjects();
        addZones();
        addCells();
        head_.limits =
            record_.place(std::vector{StgLimits{Real(stage_.radius_), Real(stage_.top_), Real(stage_.bottom_)}});
        head_.textureOffset = addTextures(&record_, stage_.pictures_, id % 2);
        return record_.finish(head_);
    }

private:
    template <class T>
    void set(i32 *count, Ref<T> *place, const std::vector<T> &items)
    {
        *count = static_cast<i32>(items.size());
        *place = record_.place(items);
    }

    void addNodes()
    {
        std::vector<StgNode> nodes;
        for (const std::vector<StgKey> &keys : stage_.nodes_) {
            StgNode node{};
            // Ones on the diagonal: the node starts with the identity matrix.
            for (i32 i = 0; i < 4; i++)
                (&node.placing.row[i].x)[i] = Real(1.0f);
            set(&node.keyCount, &node.keys, keys);
            // The last key's frame is the length of the course; a piece with just the resting key
            // has 0.
            node.end = keys.back().frame;
            nodes.push_back(node);
        }
        set(&head_.nodeCount, &head_.nodes, nodes);
    }

    Ref<StgNode> node(i32 number) const
    {
        return number == kNone ? Ref<StgNode>::at(0) : entry<StgNode>(head_.nodes.address(), number);
    }

    // Written in the order of the map's keys, the first pictures. addGroup works out an
    // animation's number from that same order, so the two must stay alike.
    void addAnimations()
    {
        std::vector<StgTextureAnimation> animations;
        for (const auto &[first, animated] : stage_.animated_) {
            const auto &[pictures, flags, period] = animated;
            animations.push_back(
                {flags, static_cast<u16>(pictures.size()), record_.place(pictures), 0.0_r, Real(period)});
        }
        if (!animations.empty())
            set(&head_.animationCount, &head_.animations, animations);
    }

    // Gathers the chunks of one layer and one texture. Their packets go into the record while the
    // list is built, the list itself after them. Only then is each chunk's offset known, and it is
    // noted in chunks_ under the chunk's original number for makePart.
    StgGroup addGroup(i32 layer, i32 texture)
    {
        std::vector<StgChunk> chunks;
        std::vector<std::size_t> numbers;
        for (std::size_t i = 0; i < chunks_.size(); i++) {
            const StageWriter::Chunk &source = stage_.chunks_[i];
            if (source.layer != layer || source.texture != texture)
                continue;
            StgChunk chunk{};
            // The chunk's number in stage_.chunks_, and so its byte among the marks that addLayers
            // reserves, one for each chunk.
            chunk.mark = static_cast<u16>(i);
            chunk.packet = Ref<u8>::at(record_.add(source.packet));
            // The node's own offset serves as that of its matrix, so this holds only as long as a
            // node begins with it. Chunks without a node get 0.
            chunk.matrix = Ref<Mtx>::at(node(source.node).address());
            chunks.push_back(chunk);
            numbers.push_back(i);
        }
        StgGroup group{};
        group.texture = static_cast<u16>(texture);
        group.count = static_cast<u16>(chunks.size());
        group.chunks = record_.place(chunks);
        const auto animated = stage_.animated_.find(texture);
        // Only the cut-out layer is animated: the same picture in another layer stays still. The
        // map is keyed by the first picture, so just the group that starts with it matches.
        if (layer == StgLayer::kCutOut && animated != stage_.animated_.end()) {
            const auto number = static_cast<i32>(std::distance(stage_.animated_.begin(), animated));
            group.animation = entry<StgTextureAnimation>(head_.animations.address(), number);
            group.current = group.texture;
        }
        for (std::size_t i = 0; i < numbers.size(); i++)
            chunks_[numbers[i]] = entry<StgChunk>(group.chunks.address(), static_cast<i32>(i));
        return group;
    }

    void addLayers()
    {
        std::vector<StgLayer> layers;
        // Each layer gets an entry, even an empty one, so that a layer's index remains its kind.
        // Empty groups, on the other hand, are dropped.
        for (i32 layer = 0; layer < kLayers; layer++) {
            std::vector<StgGroup> groups;
            for (i32 texture = 0; texture < static_cast<i32>(stage_.pictures_.size()); texture++) {
                const StgGroup group = addGroup(layer, texture);
                if (group.count)
                    groups.push_back(group);
            }
            layers.push_back({0, static_cast<u16>(groups.size()), record_.place(groups)});
        }
        set(&head_.layerCount, &head_.layers, layers);
        head_.markCount = static_cast<i32>(chunks_.size());
        head_.marks = Ref<u8>::at(record_.add(Bytes().zeros(chunks_.size())));
    }

    StgPart makePart(const StageWriter::Part &part)
    {
        std::vector<Ref<StgChunk>> chunks;
        for (const i32 chunk : part.chunks)
            chunks.push_back(chunks_[static_cast<std::size_t>(chunk)]);
        StgPart out{};
        out.count = static_cast<u16>(chunks.size());
        out.flags = StgPart::kShown;
        out.chunks = record_.place(chunks);
        out.node = node(part.node);
        out.radius = Real(part.radius);
        out.center = {Real(part.center.x), Real(part.center.y), Real(part.center.z)};
        return out;
    }

    void addParts()
    {
        std::vector<StgPartSet> sets;
        // The set drawn from everywhere comes first. Part numbers in objects and cells count
        // within the second set only, so its offset is kept for part().
        for (const auto *parts : {&stage_.always_, &stage_.parts_}) {
            std::vector<StgPart> written;
            for (const StageWriter::Part &part : *parts)
                written.push_back(makePart(part));
            sets.push_back({static_cast<i32>(written.size()), record_.place(written)});
        }
        parts_ = sets[1].parts.address();
        set(&head_.partSetCount, &head_.partSets, sets);
    }

    Ref<StgPart> part(i32 number) const
    {
        return number == kNone ? Ref<StgPart>::at(0) : entry<StgPart>(parts_, number);
    }

    void addObjects()
    {
        std::vector<StgObjState> objects;
        for (const StageWriter::Object &object : stage_.objects_) {
            std::vector<Ref<StgPart>> pieces;
            for (const i32 piece : object.pieces)
                pieces.push_back(part(piece));
            StgObjState state{};
            state.looks[object.description.look] = {part(object.whole), part(object.broken)};
            set(&state.pieceCount, &state.pieces, pieces);
            state.fallDuration = object.description.fallFrames;
            objects.push_back(state);
        }
        set(&head_.objectCount, &head_.objects, objects);
    }

    Ref<ColMesh> addMesh(const std::vector<StageWriter::Solid> &solids, const Box &column)
    {
        MeshWriter mesh(column);
        for (const auto &[net, attributes] : solids)
            mesh.add(net, attributes);
        return mesh.write(&record_);
    }

    // Writes the collision of one zone: a mesh of the solids and one for each object's look that
    // can be run into, cut down to the column. The margin widens only what is gathered; the zone's
    // stored half leaves it out.
    StgZone makeZone(const ModelPoint &center, float half)
    {
        const float reach = half + stage_.zoneMargin_;
        const Box column = {{center.x - reach, 0, center.z - reach}, {center.x + reach, 0, center.z + reach}};
        std::vector<StgObjMesh> objects;
        for (i32 i = 0; i < static_cast<i32>(stage_.objects_.size()); i++) {
            const StageBreakable &object = stage_.objects_[static_cast<std::size_t>(i)].description;
            // The first number tells the whole look, 0, from the broken one, 1; the second is the
            // object's index.
            objects.push_back({0, i, addMesh({{object.whole, 0}}, column), 0});
            if (object.isBrokenSolid)
                objects.push_back({1, i, addMesh({{object.broken, 0}}, column), 0});
        }
        // Most objects may lie far from the zone, so the counts are read back from the record and
        // empty meshes dropped from the list. Their bytes remain in the record, with nothing
        // pointing to them.
        std::erase_if(objects, [this](const StgObjMesh &object) { return record_.at(object.mesh).count == 0; });
        StgZone zone{};
        zone.mesh = addMesh(stage_.solids_, column);
        set(&zone.objectMeshCount, &zone.objectMeshes, objects);
        zone.center = vec4(center, 1);
        zone.half = vec4({half, 0, half}, 1);
        return zone;
    }

    // Covers the square from -reach() to reach() with equal zones, numbered along x first and then
    // along z. With a radius of 500 and 4 in a row, reach() is 1000, half is 250 and the centers
    // lie at -750, -250, 250 and 750.
    void addZones()
    {
        const i32 inRow = stage_.zonesInRow_, count = inRow * inRow;
        constexpr float kOverlap = 0.1f; // so that none lies between them
        const float half = reach() / static_cast<float>(inRow);
        const auto middle = [=](i32 zone) { return static_cast<float>(2 * zone + 1) * half; };
        std::vector<StgZone> zones;
        for (i32 i = 0; i < count; i++) {
            zones.push_back(makeZone({middle(i % inRow) - reach(), 0, middle(i / inRow) - reach()}, half + kOverlap));
            std::vector<i32> neighbours;
            for (i32 other = 0; other < count; other++) {
                // Neighbours share a side, not just a corner. With 3 in a row zone 4 has 1, 3, 5
                // and 7, zone 0 has 1 and 3; a single zone has none.
                if (std::abs(other % inRow - i % inRow) + std::abs(other / inRow - i / inRow) == 1)
                    neighbours.push_back(other);
            }
            set(&zones.back().neighbourCount, &zones.back().neighbours, neighbours);
        }
        set(&head_.zoneCount, &head_.zones, zones);
    }

    void addCells()
    {
        std::vector<i32> parts;
        for (i32 i = 0; i < static_cast<i32>(stage_.parts_.size()); i++) {
            // Pieces move with their nodes, so no cube could hold them for good; they are left out
            // of the tree.
            if (stage_.parts_[static_cast<std::size_t>(i)].node == kNone)
                parts.push_back(i);
        }
        head_.cells = addCell({0, 0, 0}, 0, parts);
        head_.cellSize = Real(reach() / 2);
    }

    // Each part lies in the smallest cube that holds it whole.
    Ref<StgCell> addCell(const ModelPoint &center, u32 level, const std::vector<i32> &parts)
    {
        constexpr u32 kLast = 3;
        // With a radius of 500 this is 500 at the root, then 250 and 125. The root's value is also
        // what addCells stores as the cell size.
        const float half = reach() / static_cast<float>(2 << level); // of the cubes below
        std::vector<Ref<StgPart>> own;
        std::map<i32, std::vector<i32>> below;
        const auto middle = [&](i32 child) {
            return ModelPoint{center.x + (child & 1 ? half : -half), center.y + (child & 2 ? half : -half),
                              center.z + (child & 4 ? half : -half)};
        };
        for (const i32 number : parts) {
            const StageWriter::Part &part = stage_.parts_[static_cast<std::size_t>(number)];
            // One bit for each axis, set on the greater side; middle() reads the bits the same way
            // to find the cube's center.
            const i32 child =
                (part.center.x > center.x) | (part.center.y > center.y) << 1 | (part.center.z > center.z) << 2;
            const Vector way = between(middle(child), part.center);
            // Measures to the far side of the part's sphere along the worst axis. With a radius of
            // 500, a part at (600, -100, 200) of radius 90 falls into child 5 of the root, whose
            // middle is (500, -500, 500): 400 + 90 is within 500, so it goes down. One level
            // further 150 + 90 still fits 250, but then 75 + 90 exceeds 125, and it stays in the
            // cell of level 2.
            const float farthest = std::max({std::abs(way.x), std::abs(way.y), std::abs(way.z)}) + part.radius;
            if (level < kLast && farthest <= half)
                below[child].push_back(number);
            else
                own.push_back(this->part(number));
        }
        StgCell cell{};
        cell.center = {Real(center.x), Real(center.y), Real(center.z)};
        cell.level = level;
        // Children are placed before their parent, which needs their offsets. Those without parts
        // keep the zero from the cell's initialisation.
        for (const auto &[child, numbers] : below)
            cell.children[child] = addCell(middle(child), level + 1, numbers);
        set(&cell.count, &cell.parts, own);
        return record_.place(std::vector{cell});
    }

    float reach() const { return 2 * stage_.radius_; }

    const StageWriter &stage_;
    Record record_;
    BtlStageRecord head_{};
    std::vector<Ref<StgChunk>> chunks_;
    u32 parts_ = 0; // where those lie that aren't drawn always
};

// Starts from a copy of the lists given by list() and adds the stage's own, which replace given
// ones of the same number. The exceptions are the flags, written only if none were given, and the
// objects, which are appended. Unlike those in the record, the offsets here are in bytes.
Bytes StageWriter::writeInfo(const StageLook &look) const
{
    // Heights and depths are stored the other way round.
    const auto point = [](const ModelPoint &p, float w) { return Vec4{Real(p.x), Real(-p.y), Real(-p.z), Real(w)}; };
    const auto place = [&](const ModelPoint &position, const ModelPoint &facing) {
        return Bytes().put(StgPlace{point(position, 1), point(facing, 1)});
    };
    const auto bytes = [](const Colour &c) { return Bytes().u8s({c.r, c.g, c.b, c.a}); };

    std::map<i32, List> lists = lists_;
    for (const Object &object : objects_) {
        StgObjDef definition{};
        definition.health = object.description.health;
        definition.flags = object.description.flags;
        definition.parent = object.description.parent;
        definition.animation = object.description.animation;
        const ModelPoint &center = parts_[static_cast<std::size_t>(object.whole)].center;
        definition.position = point(center, 1);
        lists[kInfoObjects].count++;
        lists[kInfoObjects].items.put(definition);
    }
    const ModelPoint sun = look.sun, farSun = {sun.x * 1000, sun.y * 1000, sun.z * 1000};
    const StgIdentity identity = {look.id,
                                  water_ ? StgIdentity::kHasWater : 0,
                                  Real(-water_.value_or(0)),
                                  static_cast<i8>(transition_),
                                  static_cast<i8>(next_),
                                  {}};
    lists[kInfoIdentity] = {1, Bytes().put(identity)};
    lists[kInfoLights] = {1, Bytes().put(StgLights{point(farSun, 1), point(sun, 1)})};
    lists[kInfoLightDirection] = {1, Bytes().put(point(sun, 1))};
    const auto &[first, second] = starts_;
    const ModelPoint middle = {(first.x + second.x) / 2, (first.y + second.y) / 2, (first.z + second.z) / 2};
    // Both look at the point halfway between them, and so at each other.
    const Bytes starts = place(first, middle).add(place(second, middle));
    lists[kInfoStarts] = lists[kInfoRestart] = {2, starts};
    lists[kInfoCentre] = {1, place(middle, {middle.x, middle.y, middle.z + 100})};
    lists.try_emplace(kInfoFlags, List{1, Bytes().u32s({0})});
    const Colour settled = {look.dust.r, look.dust.g, look.dust.b, 0};
    lists[kInfoLightColours] = {1, bytes(look.dust).add(bytes(settled)).add(bytes(look.shade))};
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
    members[0] = StageRecordWriter(*this).write(look.id);
    members[1] = writeInfo(look);
    StgPathTable paths{};
    paths.paths = Ref<StgPath>::at(sizeof paths);
    members[23].put(paths);
    // Comes last, so a member given by hand replaces a generated one. Its number counts from 1 and
    // has to lie between 1 and 24: member 23 goes to index 22, next to the path table at 23.
    for (const auto &[number, content] : members_)
        members[static_cast<std::size_t>(number) - 1] = content;
    return writeArchive(members);
}
