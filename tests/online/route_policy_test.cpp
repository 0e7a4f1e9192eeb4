/*
 * Checks what the policy decoder accepts, by building documents and changing one thing at a time.
 * Cases go through the fixture's helpers, which decode at a fixed time and against an optional
 * policy already held. The tests go from a good document to broken envelopes, unusable keys,
 * limits of single members and steps back from a held policy.
 */
#include "core/version.h"
#include "online/release_key.h"
#include "online/route_policy.h"
#include "tests/online/route_document.h"

#include <ctime>
#include <gtest/gtest.h>

using nlohmann::json;

namespace {

class RoutePolicy : public testing::Test {
protected:
    RoutePolicy() { ReleaseSigner().makeKnown(); }

    bool takes(const std::string &document, const klxroute::Policy &held = {})
    {
        return klxroute::decode(document, now_, held, &policy_);
    }

    // A document with this one difference; null leaves the member out.
    bool takesWith(const char *key, const json &value, const klxroute::Policy &held = {})
    {
        // The change is made before signing, so a refusal comes from the terms and not from a bad
        // signature.
        json terms = terms_;
        terms[key] = value;
        if (value.is_null())
            terms.erase(key);
        return takes(RoutePolicy_Document(terms), held);
    }

    const json terms_ = RoutePolicy_Terms(7, "secondary");
    // Taken from the terms and not from the clock, so the limits below are exact to the second;
    // terms_ must be declared first, as members are built in that order.
    const u64 now_ = terms_["issued_at"].get<u64>();
    klxroute::Policy policy_;
};

TEST_F(RoutePolicy, SaysWhatWasSigned)
{
    ASSERT_TRUE(takes(RoutePolicy_Document(terms_)));
    EXPECT_TRUE(policy_.isValid);
    EXPECT_EQ(policy_.epoch, 7u);
    EXPECT_EQ(policy_.project, 1);
    EXPECT_EQ(policy_.expiresAt, now_ + 3600);
    EXPECT_EQ(policy_.minimum, kOwnVersion);
}

TEST_F(RoutePolicy, NeedsTheSignature)
{
    const std::string good = RoutePolicy_Document(terms_);
    // The first copy will keep the signature of the old payload, the second loses its signature,
    // and the third gets a newline behind a good one.
    json changed = json::parse(good), cut = changed, more = changed;
    changed["payload"] = RoutePolicy_Terms(8, "primary").dump();
    cut.erase("signature");
    more["signature"] = more["signature"].get<std::string>() + "\n";
    for (const std::string &document :
         {changed.dump(), cut.dump(), more.dump(), terms_.dump(), good + "x", std::string(), "[" + good + "]",
          RoutePolicy_Document(terms_.dump(), ReleaseSigner(8))})
        EXPECT_FALSE(takes(document)) << document;
    // None of the eight refusals may leave a policy marked valid.
    EXPECT_FALSE(policy_.isValid);
}

// With the key of zeros, this signature is good for every fourth text by the plain rules of Ed25519.
TEST_F(RoutePolicy, IsRefusedWithoutAKey)
{
    const std::string zeros(64, '0'), forged = "01" + std::string(126, '0');
    for (const std::string &key : {zeros, std::string(), std::string("key")}) {
        gReleaseKey = key.c_str();
        // Each epoch makes another payload, so the one fixed signature meets forty different texts
        // per key; a single refusal could be luck.
        for (int epoch = 1; epoch <= 40; epoch++) {
            const json terms = RoutePolicy_Terms(epoch, "primary");
            EXPECT_FALSE(takes(json{{"payload", terms.dump()}, {"signature", forged}}.dump()));
            EXPECT_FALSE(takes(RoutePolicy_Document(terms)));
        }
    }
}

TEST_F(RoutePolicy, IsReadStrictly)
{
    // Neighbouring values fix the limits: 100 passes as capability and 101 fails, and now_ +
    // 86'400 passes as expiry while one second more fails. An expiry equal to now_ has already run
    // out.
    const struct {
        const char *key;
        json value;
        bool isGood;
    } cases[] = {
        {"schema", 2, false},
        {"epoch", 0, false},
        {"epoch", 2147483647, true},
        {"epoch", 2147483648, false},
        {"epoch", -1, false},
        {"epoch", 5.0, false},
        {"capability", 0, false},
        {"capability", 100, true},
        {"capability", 101, false},
        {"issued_at", now_ + 300, true},
        {"issued_at", now_ + 301, false},
        {"expires_at", now_, false},
        {"expires_at", now_ + 86'400, true},
        {"expires_at", now_ + 86'401, false},
        {"active", "third", false},
        {"minimum", "soon", false},
        {"minimum", "0.1.39.6-R3" + std::string(30, ' '), false},
        {"require_update", 1, false},
        {"require_update", nullptr, false},
        {"another", true, false},
    };
    for (const auto &test : cases)
        EXPECT_EQ(takesWith(test.key, test.value), test.isGood) << test.key << " " << test.value;
}

TEST_F(RoutePolicy, NeverGoesBack)
{
    klxroute::Policy held;
    ASSERT_TRUE(klxroute::decode(RoutePolicy_Document(terms_), now_, {}, &held));
    // With epoch 7 held, the same terms pass again, but the other terms tried here need a higher
    // epoch, as in the last line with 8.
    EXPECT_TRUE(takesWith("epoch", 7, held));
    EXPECT_FALSE(takesWith("epoch", 6, held));
    EXPECT_FALSE(takesWith("active", "primary", held));
    EXPECT_FALSE(takesWith("issued_at", now_ - 1, held));
    EXPECT_FALSE(takesWith("minimum", "0.1.39.6-R2", held));
    EXPECT_TRUE(takes(RoutePolicy_Document(RoutePolicy_Terms(8, "primary")), held));
}

} // namespace
