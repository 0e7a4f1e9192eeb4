/*
 * Checks the online gate against a local server that offers release v0.1: demanding an update
 * blocks online play and starts a check, and neither repeating nor lifting the demand starts
 * another.
 */
#include "online/update.h"
#include "tests/platform/threads.h"
#include "tests/platform/web_server.h"

#include <gtest/gtest.h>

namespace {

i32 updateState()
{
    UpdateStatus status;
    Update_Status(&status);
    return status.state;
}

TEST(OnlineGate, ADemandedUpdateIsLookedForOnce)
{
    WebServer releases([](WebClient &client) { client.answer(200, R"({"tag_name":"v0.1"})"); });
    setenv("KLW_UPDATE_API", releases.url().c_str(), 1);
    EXPECT_FALSE(Update_BlocksOnline());
    Update_SetOnlineRequired(1);
    EXPECT_TRUE(Update_BlocksOnline());
    EXPECT_TRUE(std::string(Update_OnlineNote()).starts_with("A game update is required"));
    // The first check must end here, or it would look like a second one below.
    ASSERT_TRUE(comesTrue([] { return updateState() != kUpdateIdle && updateState() != kUpdateChecking; }));
    Update_SetOnlineRequired(1);
    EXPECT_NE(updateState(), kUpdateChecking);
    Update_SetOnlineRequired(0);
    EXPECT_NE(updateState(), kUpdateChecking);
    EXPECT_FALSE(Update_BlocksOnline());
}

} // namespace
