// A battle object before a camera, for tests that draw it.
#pragma once

#include "objects/object.h"
#include "objects/view.h"
#include "tests/disc/model.h"

class ModelScene {
public:
    // A model of balls, each at the place that it has in the file. Needs the game's heap.
    explicit ModelScene(const ModelWriter &writer);

    BtlObj *object() { return &slot_->object; }
    View *view() { return view_; }

    void moveNode(i32 node, ModelPoint to);

    // From a place to another, which is then in the middle of the picture.
    void look(ModelPoint from, ModelPoint to);

private:
    void bind(const ModelWriter &writer);
    void addNodes();
    void light();

    BtlObjSlot *slot_;
    View *view_;
};
