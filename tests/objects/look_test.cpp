/*
 * Checks how an object's colour modes and part groups decide what is seen of it. Both are switched
 * by calls that leave state in the object, so the order of the calls within a test matters. The
 * fixture needs the heap first, then an object with a bare model header, whose flags choose the
 * scheme.
 */
#include "objects/look.h"

#include "objects/object.h"
#include "sys/heap.h"

#include <gtest/gtest.h>

namespace {

class Looks : public testing::Test {
protected:
    Looks()
    {
        Heap_Init();
        object = Heap_New<BtlObj>();
        object->model = Heap_New<ModelHeader>();
        BtlObj_InitFlags(object);
    }
    BtlObj *object;
};

TEST_F(Looks, TheMostImportantColourShows)
{
    const auto colour = [this](i32 mode, i32 on) {
        BtlObj_SetColorMode(object, mode, on);
        return BtlObj_GetColorMode(object);
    };
    EXPECT_EQ(BtlObj_GetColorMode(object), 0);
    EXPECT_EQ(colour(5, 1), 5);
    EXPECT_EQ(colour(6, 1), 6);
    EXPECT_EQ(colour(2, 1), 2);
    // Modes stay on beneath a more important one: with 5, 6 and 2 on, 2 shows. Taking 6 away
    // changes nothing, and taking 2 away brings back 5.
    EXPECT_EQ(colour(6, 0), 2);
    EXPECT_EQ(colour(2, 0), 5);
    object->model->flags = ModelHeader::kSecondColour;
    // On a model with this flag the request for 7 reads back as 1, and no mode is noted in the
    // object.
    EXPECT_EQ(colour(7, 1), 1);
    EXPECT_EQ(object->colourModes, 0u);
}

TEST_F(Looks, PartsAreSwitchedByTheModelsScheme)
{
    struct Case {
        u32 scheme;
        std::vector<i32> groups; // that are on
        std::vector<i32> shown, hidden;
    };
    const Case cases[] = {
        {0, {}, {21, 66, 67, 118}, {64, 65, 111}},
        {0, {2, 4}, {64, 67, 111}, {65, 66}},
        {ModelHeader::kFirstParts, {}, {21, 35}, {66, 67}},
        {ModelHeader::kFirstParts, {2}, {21, 66}, {35, 67}},
        {ModelHeader::kSecondParts, {2}, {21, 64, 66}, {44}},
        {ModelHeader::kThirdParts, {2}, {35, 64, 67}, {30, 65, 66}},
    };
    for (const Case &c : cases) {
        object->model->flags = c.scheme;
        // All cases share one object, so this call has to end the groups of the case before. The
        // third case expects node 66 hidden although the second one switched group 2 on, which
        // shows that node in the fourth.
        BtlObj_SetPartVisible(object, 5, 1);
        for (const i32 group : c.groups)
            BtlObj_SetPartVisible(object, group, 1);
        for (const i32 node : c.shown)
            EXPECT_TRUE(BtlObj_IsNodeShown(object, node)) << c.scheme << ' ' << node;
        for (const i32 node : c.hidden)
            EXPECT_FALSE(BtlObj_IsNodeShown(object, node)) << c.scheme << ' ' << node;
    }
}

TEST_F(Looks, AHiddenObjectKeepsItsParts)
{
    BtlObj_SetPartVisible(object, 3, 1);
    BtlObj_SetPartVisible(object, 0, 0);
    // Part 3 is switched off while the whole object is hidden by 0. That request has no lasting
    // effect: once 0 is on again, part 3 is visible as before.
    BtlObj_SetPartVisible(object, 3, 0);
    EXPECT_FALSE(BtlObj_IsPartVisible(object, 3));
    BtlObj_SetPartVisible(object, 0, 1);
    EXPECT_TRUE(BtlObj_IsPartVisible(object, 3));
}

} // namespace
