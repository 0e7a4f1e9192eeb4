/*
 * Writes models and stage meshes as the chains of VIF data that the game calls, and the textures
 * that go with them. ModelWriter gathers nodes, surfaces and seams; nothing is encoded before
 * write(), which puts the header first, then a part for each node in the order given, then the
 * seams. Surfaces are cut into strips of triangles, one batch each. The places of textures are
 * worked out twice, in MeshTextures for the meshes and in modelPicture for the texture records,
 * and both must agree. The order of the texture set must likewise fit the indices in the header.
 */
#include "tests/disc/model.h"

#include "console/seam.h"
#include "gs/registers.h"
#include "objects/model.h"
#include "tests/disc/texture.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

// The count of quadwords goes in from bit 16 on and the address in the unit's memory into the
// lowest bits.
constexpr u32 kUnpack = 0x6C008000, kMscnt = 0x17000000;

constexpr i32 kRings = 8;
constexpr i32 kSides = 16;
constexpr u32 kLightWidth = 128, kLightHeight = 64;

Real real(double value)
{
    return Real(static_cast<float>(value));
}

// Of GS memory, for a square picture in 16 colours.
u32 countBlocks(u32 size)
{
    // Two dots share a byte and a block has 256 bytes: a size of 64 takes 8 blocks, 128 takes 32.
    return size * size / 2 / 256;
}

// The places are counted from the model's own. The game adds them when it binds the model.
u64 texture(u32 width, u32 height, u32 format, u32 base = 0, u32 clutBase = 0)
{
    // Width and height must be powers of two, as only their logarithms are kept. The light's 128 x
    // 64 gives 7 and 6, and a buffer width of 2, in units of 64.
    GsTex0 tex0{};
    tex0.base = base;
    tex0.clutBase = clutBase;
    tex0.width = width / 64;
    tex0.psm = format;
    tex0.log2Width = static_cast<u32>(std::countr_zero(width));
    tex0.log2Height = static_cast<u32>(std::countr_zero(height));
    tex0.hasAlpha = 1;
    tex0.clutLoad = 1;
    return std::bit_cast<u64>(tex0);
}

// A picture of the model, and the light on it.
struct MeshTextures {
    // Pictures lie one behind another, each with a palette of its own: at a size of 64, picture 2
    // begins at block 16 and its palette at 2. modelPicture uses the same sums. The light's places
    // stay 0.
    MeshTextures(i32 picture, u32 size)
        : own(texture(size, size, 0x14, static_cast<u32>(picture) * countBlocks(size), static_cast<u32>(picture))),
          light(texture(kLightWidth, kLightHeight, 0x13))
    {
    }

    u64 own, light;
};

// Announces three registers for each vertex, listed from the lowest bits up: texture coordinates,
// colour, place. The place comes last because writing it is what makes the GS take the vertex.
void putGifTag(Bytes *mesh, u32 vertices, u64 prim)
{
    constexpr u64 kThreeRegisters = 3ull << 60, kPrimInTag = 1ull << 46, kEop = 1 << 15;
    mesh->put(kThreeRegisters | prim << 47 | kPrimInTag | kEop | vertices);
    mesh->put(u64{kGsXyzf2 << 8 | kGsRgbaq << 4 | kGsSt});
}

// Ends the unit's program for one batch, so the strip is drawn then.
void putStrip(Bytes *mesh, const MeshTextures &textures, const Bytes &vertices, u32 count)
{
    // The strip has two tags, as it is drawn twice from the same vertices: with its own picture in
    // the first context, and with the light in the second.
    constexpr u64 kStrip = 0x5C, kSecondContext = 0x200;
    constexpr u64 kOneRegister = 1ull << 60, kEop = 1 << 15;
    // Five quadwords: a tag for the texture registers, both textures and the two tags of the
    // strip. The vertices therefore begin at address 5.
    mesh->put(kUnpack | 5 << 16);
    mesh->put(kOneRegister | kEop | 1).put(u64{kGsAd});
    mesh->put(textures.own).put(u64{kGsTex0_1});
    mesh->put(textures.light).put(u64{kGsTex0_2});
    putGifTag(mesh, count, kStrip);
    putGifTag(mesh, count, kStrip | kSecondContext);
    // The count field has 8 bits and a vertex takes three quadwords, so a strip can have 85
    // vertices at most. One from a ball has 34, which makes 102.
    mesh->put(kUnpack | count * 3 << 16 | 5);
    mesh->add(vertices);
    mesh->put(kMscnt);
}

Vec4 vec4(const ModelPoint &p, Real w)
{
    return {real(p.x), real(p.y), real(p.z), w};
}

ModelSurface ballSurface(const ModelPoint &center, float radius)
{
    ModelSurface surface(kRings + 1);
    for (i32 ring = 0; ring <= kRings; ring++) {
        // The last column lies on the first one again, but with u at 1 instead of 0, so the
        // texture closes round the ball. Side 0 looks to -z, side 4 to +x with u at 0.25.
        for (i32 side = 0; side <= kSides; side++) {
            const double down = std::numbers::pi * ring / kRings, round = 2 * std::numbers::pi * side / kSides;
            const auto x = static_cast<float>(std::sin(down) * std::sin(round));
            // Heights grow downwards, so ring 0 is the top, at -1.
            const auto y = static_cast<float>(-std::cos(down));
            const auto z = static_cast<float>(-std::sin(down) * std::cos(round));
            surface[ring].push_back({{center.x + x * radius, center.y + y * radius, center.z + z * radius},
                                     {x, y, z},
                                     static_cast<float>(side) / kSides,
                                     static_cast<float>(ring) / kRings});
        }
    }
    return surface;
}

void putVertex(Bytes *vertices, const ModelVertex &vertex, bool glows)
{
    vertices->put(vec4(vertex.place, real(vertex.weight)));
    // The flag goes in as the bits of an integer, 1 and not 1.0; the weight above it is a true
    // float.
    vertices->put(vec4(vertex.normal, Real::fromBits(glows)));
    vertices->put(Vec4{real(vertex.u), real(vertex.v), real(1), real(0)});
}

// A chain that the game calls: a tag that returns, with VIF data whose first code lies in the tag.
Bytes beginChain()
{
    constexpr u32 kTagRet = 0x60000000;
    return Bytes().u32s({kTagRet, 0, 0});
}

Bytes endChain(Bytes mesh)
{
    constexpr u32 kTagRet = 0x60000000, kTagEnd = 0x70000000;
    mesh.align(16);
    // The tag counts the quadwords after its own, so a mesh of 160 bytes gets 9. This has to come
    // after the padding, or a last, partly filled quadword would be lost.
    mesh.set(0, kTagRet | (mesh.size() / 16 - 1));
    return mesh.u32s({kTagEnd, 0, 0, 0});
}

// Each pair of neighbouring rows becomes a strip that goes to and fro between upper and lower
// vertex. Both rows need the same length, and a surface of a single row draws nothing.
void putSurface(Bytes *mesh, const MeshTextures &textures, const ModelSurface &surface, bool glows)
{
    for (std::size_t row = 0; row + 1 < surface.size(); row++) {
        Bytes vertices;
        for (std::size_t column = 0; column < surface[row].size(); column++) {
            putVertex(&vertices, surface[row][column], glows);
            putVertex(&vertices, surface[row + 1][column], glows);
        }
        putStrip(mesh, textures, vertices, 2 * static_cast<u32>(surface[row].size()));
    }
}

struct Range {
    // Begins the wrong way round, so that the first value sets both ends. Without any value the
    // results mean nothing, so writePart reads them only if there is a mesh.
    float min = 1e9f, max = -1e9f;

    void add(float value)
    {
        min = std::min(min, value);
        max = std::max(max, value);
    }
    float middle() const { return (min + max) / 2; }
    float half() const { return (max - min) / 2; }
};

} // namespace

Bytes writeStageMesh(const std::vector<StageVertex> &strip, bool isTextured, bool beginsEmpty)
{
    constexpr u64 kGouraudStrip = 0xC, kTextured = 0x10, kOneRegister = 1ull << 60, kEop = 1 << 15;
    const u32 count = static_cast<u32>(strip.size());
    Bytes mesh = beginChain();
    // A batch without data, whose code fills the free word of the chain's tag.
    if (beginsEmpty)
        mesh.put(kMscnt);
    // Three quadwords stand before the vertices here: the tag for one register, the texture flush
    // and the strip's tag. So the vertices begin at address 3. The limit of 85 vertices holds here
    // too.
    mesh.put(kUnpack | 3 << 16);
    mesh.put(kOneRegister | kEop | 1).put(u64{kGsAd}).put(u64{0}).put(u64{kGsTexflush});
    putGifTag(&mesh, count, kGouraudStrip | (isTextured ? kTextured : 0));
    mesh.put(kUnpack | count * 3 << 16 | 3);
    for (const auto &[place, colour, u, v] : strip) {
        mesh.put(Vec4{real(place.x), real(place.y), real(place.z), real(0)});
        mesh.put(Vec4{real(colour.r), real(colour.g), real(colour.b), real(colour.a)});
        // Written for plain strips too, so the layout of a vertex stays the same; only the bit in
        // the tag tells whether it is used.
        mesh.put(Vec4{real(u), real(v), real(1), real(0)});
    }
    mesh.put(kMscnt);
    return endChain(mesh);
}

Bytes writeStageMesh(const std::vector<ModelPoint> &strip, Colour colour, bool beginsEmpty)
{
    std::vector<StageVertex> vertices;
    // The colour's own alpha is dropped in favour of 128.
    for (const ModelPoint &point : strip)
        vertices.push_back({point, {colour.r, colour.g, colour.b, 128}});
    return writeStageMesh(vertices, false, beginsEmpty);
}

// The pointer goes into the vector, so it holds only until the next node is added.
ModelWriter::Node *ModelWriter::find(i32 node)
{
    const auto found = std::ranges::find(nodes_, node, &Node::index);
    return found == nodes_.end() ? nullptr : &*found;
}

ModelWriter &ModelWriter::node(i32 node, ModelPoint place, i32 parent)
{
    const Node *above = find(parent);
    // A parent that isn't found makes the node a root, at depth 1 and with its parent's place at
    // the origin. The new node is complete before the vector grows, so `above` is still good when
    // it is read.
    nodes_.push_back({node, above ? above->depth + 1 : 1, place, above ? above->place : ModelPoint{}, {}});
    return *this;
}

ModelWriter &ModelWriter::surface(i32 node, i32 texture, const ModelSurface &surface)
{
    // The node must have been added before; there is no check here.
    find(node)->meshes.push_back({texture, surface});
    return *this;
}

ModelWriter &ModelWriter::ball(i32 index, ModelPoint center, float radius, bool glows)
{
    if (!find(index)) {
        node(index, center);
        // Makes the node's offset from its parent zero in writePart, although it has no parent.
        nodes_.back().parentPlace = center;
    }
    // Holds for the whole node with all its surfaces, and a later ball on the same node sets it
    // anew.
    find(index)->glows = glows;
    return surface(index, 0, ballSurface(center, radius));
}

ModelWriter &ModelWriter::seam(i32 node, i32 texture, const ModelSurface &surface)
{
    seams_.push_back({node, {texture, surface}});
    return *this;
}

ModelWriter &ModelWriter::pictureSize(u32 size)
{
    // Read only when writing, so it may be set after the surfaces. It must be the width of the
    // pictures given to writeModelTextures.
    pictureSize_ = size;
    return *this;
}

ModelWriter &ModelWriter::size(float height, float width)
{
    height_ = height;
    width_ = width;
    return *this;
}

Bytes ModelWriter::writePart(const Node &node, i32 pops, bool isLast) const
{
    Range x, y, z;
    Bytes mesh = beginChain();
    for (const Mesh &m : node.meshes) {
        putSurface(&mesh, {m.texture, pictureSize_}, m.surface, node.glows);
        for (const auto &row : m.surface) {
            for (const ModelVertex &vertex : row) {
                // The box takes places in the model, not ones relative to the node.
                x.add(vertex.place.x);
                y.add(vertex.place.y);
                z.add(vertex.place.z);
            }
        }
    }
    const bool hasMesh = !node.meshes.empty();
    mesh = hasMesh ? endChain(mesh) : Bytes();

    const ModelPoint &place = node.place, &above = node.parentPlace;
    ModelPart part{};
    // Leads from the start of this part to the next one; a node without surfaces has just the
    // record.
    part.next = static_cast<i32>(sizeof part + mesh.size());
    part.pops = static_cast<u16>(pops);
    part.isLast = isLast;
    part.hasMesh = hasMesh;
    part.node = static_cast<u16>(node.index);
    part.flags = node.glows ? ModelPart::kGlows : 0;
    part.pivots[0] = vec4(place, real(1));
    part.pivots[1] = vec4(above, real(1));
    // Pivots are places in the model, while this is the way from the parent's pivot to the node's
    // own.
    part.rest = vec4({place.x - above.x, place.y - above.y, place.z - above.z}, real(1));
    if (hasMesh) {
        part.boxCenter = vec4({x.middle(), y.middle(), z.middle()}, real(1));
        part.boxHalf = {real(x.half()), real(y.half()), real(z.half())};
    }
    part.scale = real(1);
    return Bytes().put(part).add(mesh);
}

// They lie at a place that counts from the model's header.
Bytes ModelWriter::writeSeams(u32 place) const
{
    std::vector<SeamVertex> vertices;
    std::vector<ModelSeamTriangle> triangles;
    const MeshTextures textures(seams_[0].mesh.texture, pictureSize_);
    for (const auto &[node, mesh] : seams_) {
        const auto width = static_cast<u32>(mesh.surface[0].size());
        for (std::size_t row = 0; row < mesh.surface.size(); row++) {
            for (u32 column = 0; column < width; column++) {
                const ModelVertex &vertex = mesh.surface[row][column];
                const auto last = static_cast<u32>(vertices.size());
                SeamVertex corner{};
                corner.position = vec4(vertex.place, real(vertex.weight));
                // The node's number is stored as integer bits, like the glow flag of a mesh
                // vertex.
                corner.point = vec4(vertex.normal, Real::fromBits(static_cast<u32>(node)));
                corner.texture = {real(vertex.u), real(vertex.v), real(1), real(0)};
                vertices.push_back(corner);
                // The first row and column have no square behind them. With rows of three, vertex
                // 4 closes the first square, as triangles 0, 1, 3 and 3, 1, 4. Indices run on
                // through all seams.
                if (!row || !column)
                    continue;
                triangles.push_back({{last - width - 1, last - width, last - 1}, 0, {textures.own, textures.light}});
                triangles.push_back({{last - 1, last - width, last}, 0, {textures.own, textures.light}});
            }
        }
    }
    const auto vertexCount = static_cast<i32>(vertices.size()), triangleCount = static_cast<i32>(triangles.size());
    const auto vertexPlace = static_cast<i32>(place + sizeof(ModelSeams));
    const i32 trianglePlace = vertexPlace + vertexCount * static_cast<i32>(sizeof vertices[0]);
    Bytes bytes;
    bytes.put(ModelSeams{vertexCount, triangleCount, vertexPlace, trianglePlace});
    for (const SeamVertex &vertex : vertices)
        bytes.put(vertex);
    for (const ModelSeamTriangle &triangle : triangles)
        bytes.put(triangle);
    return bytes;
}

Bytes ModelWriter::write(i32 textures) const
{
    ModelHeader header{};
    header.faceTexture = textures > 1;
    header.firstTexture = header.firstGlow = 0;
    header.textureCount = static_cast<u8>(textures);
    // Follows the order of writeModelTextures: with two pictures the palette is 2 and the glow 3.
    // So `textures` must be the number of pictures given there.
    header.firstPalette = static_cast<u8>(textures);
    header.glowTexture = static_cast<u8>(textures + 1);
    header.paletteCount = header.glowCount = 1;
    header.height = header.secondHeight = real(height_);
    header.centerHeight = real(height_ / 2);
    header.width = real(width_);
    header.proportion = real(1.1f);
    // Has to be where align(16) below ends, so the 8 must match the padding after the header.
    header.parts = sizeof header + 8;
    Bytes bytes;
    bytes.put(header).align(16);
    for (std::size_t i = 0; i < nodes_.size(); i++) {
        const bool isLast = i + 1 == nodes_.size();
        const i32 nextDepth = isLast ? 1 : nodes_[i + 1].depth;
        // How many levels close after this part: depths 1, 2, 2 give 0, 1 and 2. The last node
        // counts as if a root followed, so that everything is closed.
        bytes.add(writePart(nodes_[i], nodes_[i].depth - nextDepth + 1, isLast));
    }
    if (seams_.empty())
        return bytes;
    const u32 seams = bytes.size();
    // Only now is the place known, so it is written into the finished header.
    return bytes.set(offsetof(ModelHeader, seams), seams).add(writeSeams(seams));
}

static Texture modelPicture(const Canvas &picture, i32 number)
{
    Texture texture = writeSmallTexture(picture);
    texture.record.imagePlace = number * static_cast<i32>(countBlocks(picture.width()));
    texture.record.clutPlace = number;
    texture.record.material = static_cast<u8>(number);
    return texture;
}

Bytes writeModelTextures(const std::vector<Canvas> &pictures, Colour shade)
{
    TextureSet set;
    for (i32 i = 0; const Canvas &picture : pictures)
        set.add(modelPicture(picture, i++));
    std::vector<Colour> light(256, Colour{0, 0, 0, 255});
    // At column x the ramp of writeLightTextures holds 2x, so columns 0 to 59 fall on the shade
    // and 60 to 127 on the black entries.
    std::fill_n(light.begin(), 120, shade);
    Canvas glow(kLightWidth, kLightHeight);
    glow.disc(kLightWidth / 2.f, kLightHeight / 2.f, kLightHeight / 4.f, {255, 255, 255, 255});
    return set.add(writePalette(light)).add(writeAlphaTexture(glow)).write();
}

Bytes writeFacePictures(const std::vector<Canvas> &pictures)
{
    TextureSet set;
    for (const Canvas &picture : pictures)
        set.add(writeSmallTexture(picture));
    return set.write();
}

Bytes writeLightTextures()
{
    Canvas ramp(kLightWidth, kLightHeight);
    // Rises by 2 for each column and ends at 254, which still fits a byte.
    for (i32 x = 0; x < static_cast<i32>(kLightWidth); x++)
        ramp.fill(x, 0, x + 1, kLightHeight, {0, 0, 0, static_cast<u8>(x * 2)});
    const Texture texture = writeAlphaTexture(ramp);
    return TextureSet().add(texture).add(texture).add(texture).write();
}
