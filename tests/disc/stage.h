// Writes stages: what is seen of them, what fighters run into, what breaks, and who begins where.
//
//     StageWriter stage;
//     const i32 grass = stage.texture(picture);
//     stage.solid(grass, net);
//     const Bytes file = stage.write(look);
//
// Heights grow downwards, the ground lies at 0.
#pragma once

#include "stages/file/info.h"
#include "stages/file/record.h"
#include "tests/disc/model.h"

#include <map>
#include <optional>

// Rows of as many points each, seen from the front: from left to right, from top to bottom. At most 35 in a row.
using StageNet = std::vector<std::vector<StageVertex>>;

struct StagePiece {
    ModelPoint place;
    StageNet net;                    // round its own middle
    std::vector<StgKey> course = {}; // else it falls as a body
};

struct StageBreakable {
    i32 texture;
    StageNet whole;
    StageNet broken; // may be empty, and nothing runs into it
    std::vector<StagePiece> pieces;
    u32 flags; // StgObjDef
    i32 parent = -1;
    i32 health = 1000;
    i32 fallFrames = 0; // the usual time
    bool isBrokenSolid = false;
    i32 look = 0;      // which of its three looks these are
    i32 animation = 0; // from 1 (stage_animations.h)
};

struct StageLook {
    i32 id;
    Colour light; // of fighters, 128 for full
    Colour shade; // on their dark side, and how strong it is
    Colour dust;
    ModelPoint sun; // the direction to it, of length 1
};

class StageWriter {
public:
    i32 texture(const Canvas &picture);

    // What is cut out and has the first of these pictures goes through them. A period of 1 lasts 7.5 frames.
    void animate(const std::vector<i32> &pictures, u16 flags, float period)
    {
        animated_[pictures[0]] = {pictures, flags, period};
    }

    // Of what fighters touch. On the stages with a ring who touches anything else has lost.
    static constexpr u32 kRing = 0x80;

    void sky(i32 texture, const StageNet &net);
    void scenery(i32 texture, const StageNet &net, StgLayer::Kind layer = StgLayer::kSolid); // nothing runs into it
    void barrier(const StageNet &net, u32 attributes = 0);                                   // nobody sees it
    void solid(i32 texture, const StageNet &net, u32 attributes = 0);                        // both
    i32 breakable(const StageBreakable &object);                                             // returns its number

    // What an effect needs (stage_effects.h): a member of the file, counted from 1, or a list of its second one.
    void member(i32 number, const Bytes &content) { members_[number] = content; }
    void list(StgInfoList list, i32 count, const Bytes &items) { lists_[list] = {count, items}; }

    // The stage's circle; fighters stay 100 inside.
    void limits(float radius, float top, float bottom);

    // What is asked about a place looks only at one zone. There are so many in each direction, and each holds all that
    // reaches into it or comes as close as the margin.
    void zones(i32 inRow, float margin);

    // Where two begin, face to face.
    void startsAt(const ModelPoint &first, const ModelPoint &second)
    {
        starts_[0] = first;
        starts_[1] = second;
    }
    void water(float height) { water_ = height; }
    void leadsTo(i32 stage, i32 transition = 0) // when somebody breaks it
    {
        next_ = stage;
        transition_ = transition;
    }

    Bytes write(const StageLook &look) const;

private:
    friend class StageRecordWriter;

    struct Chunk {
        i32 layer, texture;
        Bytes packet;
        i32 node; // of debris, or -1
    };
    struct Part {
        std::vector<i32> chunks;
        ModelPoint center;
        float radius;
        i32 node = -1;
    };
    struct Object {
        i32 whole, broken; // parts, -1 for none
        std::vector<i32> pieces;
        StageBreakable description;
    };

    i32 addPart(std::vector<Part> *parts, i32 layer, i32 texture, const StageNet &net, i32 node = -1);
    Bytes writeInfo(const StageLook &look) const;

    struct List {
        i32 count = 0;
        Bytes items;
    };

    struct Animated {
        std::vector<i32> pictures;
        u16 flags; // StgTextureAnimation
        float period;
    };

    std::vector<Canvas> pictures_;
    std::map<i32, Animated> animated_;
    std::vector<Chunk> chunks_;
    std::vector<Part> always_; // drawn from everywhere
    std::vector<Part> parts_;
    std::vector<std::vector<StgKey>> nodes_;
    struct Solid {
        StageNet net;
        u32 attributes;
    };
    std::vector<Solid> solids_;
    std::vector<Object> objects_;
    std::map<i32, Bytes> members_;
    std::map<i32, List> lists_;
    float radius_ = 500, top_ = -300, bottom_ = 20;
    ModelPoint starts_[2] = {{0, 0, -30}, {0, 0, 30}};
    i32 zonesInRow_ = 1;
    float zoneMargin_ = 0;
    std::optional<float> water_;
    i32 next_ = -1, transition_ = 0;
};
