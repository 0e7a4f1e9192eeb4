// One form for questions about a fighter who may not be there:
//
//     BtlQuery_Object(objectId, &BtlGauge::health)                 what a field holds
//     BtlQuery_Side(side, BtlChar_TestFlag, kFlagExhausted)        what a function says about him
//
// For nobody the answer is 0. Fields can be those of his record, his pose, his member and its gauges.
#pragma once

#include "battle/fighter.h"
#include "battle/fighter/record.h"

template <class T>
T BtlQuery_Fighter(const BtlChar *fighter, T BtlChar::*field)
{
    return fighter->*field;
}

template <class T>
T BtlQuery_Fighter(const BtlChar *fighter, T BtlPose::*field)
{
    return fighter->pose.*field;
}

template <class T>
T BtlQuery_Fighter(const BtlChar *fighter, T BtlMember::*field)
{
    return BtlMember_GetActive(fighter)->*field;
}

template <class T>
T BtlQuery_Fighter(const BtlChar *fighter, T BtlGauge::*field)
{
    return BtlMember_GetActiveGauge(fighter)->*field;
}

template <class Answer, class Fighter, class... Parameters, class... Details>
Answer BtlQuery_Fighter(BtlChar *fighter, Answer (*question)(Fighter *, Parameters...), Details... details)
{
    return question(fighter, details...);
}

template <class... Question>
auto BtlQuery_Found(BtlChar *fighter, Question... question)
{
    using Answer = decltype(BtlQuery_Fighter(fighter, question...));
    return fighter ? BtlQuery_Fighter(fighter, question...) : Answer{};
}

template <class... Question>
auto BtlQuery_Object(i32 objectId, Question... question)
{
    return BtlQuery_Found(BtlChar_FindByObjId(objectId), question...);
}

template <class... Question>
auto BtlQuery_Side(i32 side, Question... question)
{
    return BtlQuery_Found(BtlChar_FindBySide(side), question...);
}
