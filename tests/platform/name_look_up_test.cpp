#include "platform/name_look_up.h"

#include <gtest/gtest.h>

#include <thread>

namespace {

std::optional<NetAddress> lookUp(const char *host)
{
    const NameLookUp asked(host, 7000);
    while (!asked.isOver())
        std::this_thread::yield();
    return asked.address();
}

TEST(NameLookUps, NamesAndNumbersGiveAddresses)
{
    const NetAddress here = {0x7F000001, 7000};
    EXPECT_EQ(lookUp("localhost"), here);
    EXPECT_EQ(lookUp("127.0.0.1"), here);
    EXPECT_EQ(lookUp("nobody.invalid"), std::nullopt);
    EXPECT_EQ(lookUp(""), std::nullopt);
}

} // namespace
