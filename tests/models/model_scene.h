// A battle object before a camera, for tests that draw it.
#pragma once

#include "cameras/view.h"
#include "objects/object.h"
#include "objects/visibility.h"
#include "tests/disc/model.h"

// Makes a view of its own the current one: from a place to another, which is then in the middle of the picture.
View *lookFrom(ModelPoint from, ModelPoint to);

class ModelScene {
public:
    // A model of balls, each at the place that it has in the file. Needs the game's heap.
    explicit ModelScene(const ModelWriter &writer);

    BtlObj *object() { return &slot_->object; }
    View *view() { return BtlObjVis_Get()->views[0]; }

    void moveNode(i32 node, ModelPoint to);

    void look(ModelPoint from, ModelPoint to) { BtlObjVis_Get()->views[0] = lookFrom(from, to); }

private:
    void bind(const ModelWriter &writer);
    void addNodes();
    void light();

    BtlObjSlot *slot_;
};
