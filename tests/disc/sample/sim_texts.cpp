// What the Sim tells of its days.
#include "tests/disc/archive.h"
#include "tests/disc/sample/sim.h"

#include <initializer_list>
#include <string>

namespace {

// Builds the table of what the Sim says, 216 lines that are found by their number. kTexts holds
// them as runs: a number to start from and the texts that follow one another from there.
// writeSimTexts() spreads the runs over a vector of the table's size, puts a mark in front of each
// text and hands the whole to writeTextTable(). Numbers that no run covers stay empty, so the
// texts after them keep their places.
constexpr std::size_t kLines = 216;

// The list only refers to an array that is made from the braces. That array lives as long as the
// object which the braces initialise. This suits kTexts, which is static, but a Paragraph built in
// a function and returned would point to an array that is gone.
struct Paragraph {
    // Number of the first text; the others count on from it. The run at 84 has three texts and
    // takes 84, 85 and 86, and the next one starts at 87.
    std::size_t first;
    // Views of literals, which last as long as the program, so nothing is copied before
    // writeSimTexts().
    std::initializer_list<std::u16string_view> lines;
};

// A run that gets longer must not reach the start of the next. The run at 96 has ten texts and
// ends at 105; an eleventh would land on 106 and be overwritten by the first text of the next run,
// without a complaint. From 80 on the runs join without a gap except at 183, which stays free.
// Line breaks are set by hand, at most one to a text.
const Paragraph kTexts[] = {
    {14, {u"Give up? All your\ntraining is lost then."}},
    {80,
     {u"Train hard today?\nIt takes some health.", u"Go out? Who knows\nwhom you will meet.",
      u"Stay in bed and rest?\nYou get a little rusty.", u"Sleep until you are well?\nOnly once in thirty days."}},
    {84,
     {u"Run round and round:\nall in all a fine thing.", u"Climb the cliffs:\nmind the goats.",
      u"Swim across the lake:\nand back again, please."}},
    {87, {u"You have reached a new level!\nNow you can grow even stronger."}},
    {88, {u"The day of the battle has come.\nYour rival is waiting."}},
    {89, {u"Huff ... puff ... huff ...\nOne more time!"}},
    {90,
     {u"You slip, fall and limp home.\nThat was nothing.", u"You fall asleep in the middle.\nNot much of a training.",
      u"You do what you planned.\nNo more, no less.", u"A good day!\nYou feel it in your arms.",
      u"What a training!\nPeople stop to watch.", u"Perfect! You could go on\nall night."}},
    {96,
     {u"Ah ... that was a good nap.\nYou feel better.", u"You sleep for a whole day.\nNow you are as fresh as a daisy.",
      u"You take a walk.\nIs somebody coming?", u"A day without training:\nyou get a little out of shape.",
      u"Nobody comes.\nWhat a quiet day.", u"A bird drops something\nright in front of your feet!",
      u"You have got points!", u"Hello! I made far too many\npresents. Would you like one?", u"Will you take it?",
      u"You put it into your pocket.\nIt may help in the battle."}},
    {106,
     {u"Sit down and show me\nyour tongue!", u"Hmm ... hmm! I have\njust the thing for you.",
      u"It tastes of old socks,\nbut it does you good.", u"And you feel ...\nstronger than before!",
      u"Eat your vegetables!\nGood day.", u"This won't hurt a bit.\nDid I say a bit?",
      u"CRACK!\nOh. That was the other arm.", u"Everything hurts.", u"I am so very sorry.\nPlease don't tell anyone!"}},
    {115,
     {u"Psst! You there!", u"In this box is something wonderful.\nI don't know what it is, either.",
      u"It is yours for 10,000 points.\nWill you buy it?", u"You pay the peddler.",
      u"Your loss, my friend!\nIt is a very good box.", u"You open the lid ...",
      u"There is another box in it.\nAnd that one is empty.", u"No refunds!\nBye!",
      u"An old map! There are missions\non it that you never heard of.", u"New missions are open to you.",
      u"Told you so!\nA very good box.", u"A belt made of iron.\nIt must weigh a ton.",
      u"You wear it all day long\nand grow strong.", u"There is something useful in it!", u"It is full of coins!"}},
    {130,
     {u"There you are!\nCome in, come in!", u"Dinner is ready.\nI have cooked for twelve.",
      u"You eat for twelve.\nNow you can take on the world.", u"Come again soon!",
      u"We talk about the weather.\nIt is nice.", u"We talk about old times.\nThey were better.",
      u"We talk about the neighbours.\nThey are odd.", u"We don't talk at all.\nThat is nice, too."}},
    {138,
     {u"The stars told me\nthat you would come.",
      u"I can put a charm on your training.\nOr is it a curse? I mix them up.",
      u"It costs 20,000 points.\nShall I try?", u"The stars told me\nthat you would say that.",
      u"You pay the fortune teller.", u"You glow! Until the next battle\nevery training will be perfect.",
      u"That is all.\nMind the step.", u"Oops! Until the next battle\nno training will do you any good."}},
    {146,
     {u"So you want to be strong?", u"I know a training that is older\nthan these mountains.", u"Will you try it?",
      u"Too bad.\nYour knees will thank you.", u"Then carry this stone\nup the mountain.",
      u"Good. Now carry it\ndown again.", u"You do it again.\nAnd again. And again.",
      u"I forgot what it was good for.\nWell, you helped me tidy up!", u"You can't feel your legs\nany more.",
      u"Suddenly the stone is\nas light as a feather!", u"You have learned the secret!\nIt costs you some strength.",
      u"Well then.\nUntil next time!", u"How is your memory?\nShall we play cards?", u"You forgot how to play?\nI see.",
      u"Look at the numbers.\nThen turn the cards, lowest first!", u"Lowest number first!",
      u"What a memory!\nYou take the prize.", u"Wrong card!\nThat was embarrassing."}},
    {164,
     {u"You are late.\nOr am I early?", u"I come from next week.",
      u"There is a place where time\nruns faster. Much faster.", u"Do you dare to go there?",
      u"Then we have never met.\nGoodbye. Hello. Goodbye.", u"Close your eyes\nand count to three.", u"One ... two ...",
      u"... seventeen thousand.\nYou train for what seems like years.", u"Open your eyes!",
      u"You are much stronger.\nBut some days are gone.", u"See you yesterday!"}},
    {175,
     {u"Hello, friend!\nWhat luck to meet you.", u"I have lost my purse.\nWill you help me look for it?",
      u"You look behind every tree.", u"Ha! While you were looking\nI took your shield!", u"You are easier to hit now.",
      u"The thief is gone.", u"You know the purse when you see it:\nit is in his hand.",
      u"Clever! Take this\nand tell no one."}},
    {184,
     {u"Halt! This is a quarry.", u"Rocks fly about here all day.\nI shoot them.", u"Do you want to have a go?",
      u"Then keep your head down!", u"Press when the rock is about\nto cross the sight.", u"Shoot the rocks!",
      u"You hit them all!\nYou have got an eye for it.", u"Back to work.\nDuck!",
      u"They flew past you.\nYour pride is hurt."}},
    {193,
     {u"Come in! We are five at home\nand always up to something.",
      u"In our cellar is a room\nwhere no time passes. Try it?", u"I wouldn't, either.\nThe light is broken.",
      u"Down the stairs,\nthe white door.", u"You train for a whole day\nthat nobody notices.",
      u"Back already?\nThe tea is still hot.", u"We are playing hide-and-seek.\nWill you play with us?",
      u"Then we play without you.", u"One of us shows himself.\nDon't let him out of sight!", u"Where is he now?",
      u"There I am!\nYou have sharp eyes.", u"You see everything coming now.",
      u"That was somebody else.\nYour head is spinning."}},
    {206,
     {u"This is a robbery!\nI am sorry.", u"I have six hungry cats.", u"The thief takes one\nof your items.",
      u"The thief takes some\nof your points.", u"Thank you. You are\nvery kind.", u"I watched your last battle.",
      u"I have never laughed\nso much in my life.", u"Take this.\nBuy yourself new boots.",
      u"And fall into the lake again!\nThat was the best part.", u"You haven't got enough points."}},
};

} // namespace

Bytes writeSimTexts()
{
    // Starts with 216 empty strings. The numbers 0 to 13, 15 to 79 and 183 are never written and
    // go into the table like this, without even the mark.
    std::vector<std::u16string> lines(kLines);
    for (const Paragraph &text : kTexts) {
        // Nothing checks the number against the size of the vector. The last run starts at 206 and
        // has ten texts, so it ends at 215, the last place there is; a longer one needs a larger
        // kLines.
        std::size_t line = text.first;
        // In C++20 no plus joins a literal and a view, so the view is made a string first.
        for (const std::u16string_view words : text.lines)
            lines[line++] = u"\uFEFF" + std::u16string(words); // as the disc marks its texts
    }
    // Both ends are given, so the empty lines go along and a text's place in the vector becomes
    // its number in the table.
    return writeTextTable({lines.begin(), lines.end()});
}
