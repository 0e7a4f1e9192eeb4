/*
 * Calls the swap once at construction and once at destruction, with the condition stored so that
 * both agree.
 */
#include "battle/random.h"

#include "battle/tag.h"
#include "net/session.h"
#include "sys/random.h"

PictureNumbers::PictureNumbers() : areApart_(Port_NetActive() || TagBattle_Network())
{
    if (areApart_)
        Rand_SwapForPictures();
}

PictureNumbers::~PictureNumbers()
{
    if (areApart_)
        Rand_SwapForPictures();
}
