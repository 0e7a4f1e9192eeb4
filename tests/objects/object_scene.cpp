/*
 * Starts the game and its object table for each test. A fighter's requests are then run until none
 * is open, as his object is built from loaded files.
 */
#include "tests/objects/object_scene.h"

#include "menus/roster.h"
#include "objects/resources.h"
#include "sys/files/file.h"
#include "tests/sys/game_picture.h"

ObjectScene::ObjectScene(bool onCard)
{
    startGameWithPictures(onCard);
    BtlObj_Init(1);
}

i32 ObjectScene::load(i32 side, i32 character)
{
    const i32 key = BtlObj_RequestCharaModel(side, character, 0, 0);
    while (!File_UpdateRequests())
        ;
    return key;
}

BtlObj *ObjectScene::create(i32 side, i32 character)
{
    return BtlObj_Get(BtlObj_CreateChara(load(side, character)));
}
