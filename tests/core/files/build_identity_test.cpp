/*
 * Checks how the game's base files are recognized: the expected ones yield an identity and a
 * matching fingerprint, while changed or missing ones are refused with a reason. OtherPrograms
 * links the sample data into a folder of its own and names it in KLW_DATA; each test then alters
 * one file and calls expectRefusal.
 */
#include "core/files/build_identity.h"

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using testing::HasSubstr;

TEST(BuildIdentity, TheExpectedProgramsAreCompatible)
{
    u64 identity = 0, fingerprint = 0;
    EXPECT_EQ(Port_BuildIdentity(&identity), 1);
    EXPECT_EQ(Port_DataFingerprint(&fingerprint), 1);
    EXPECT_NE(identity, 0u);
    EXPECT_EQ(fingerprint, identity);
    EXPECT_EQ(Port_DataState(), 1);
    EXPECT_STREQ(Port_DataSummary(), "");

    setenv("KLW_TEST_FPRINT", "off", 1);
    EXPECT_TRUE(Port_DataFingerprintOriginal());
    // Other text than "off" is read as a hexadecimal number without a prefix. It replaces the
    // fingerprint even though one has been worked out before.
    setenv("KLW_TEST_FPRINT", "ab12", 1);
    EXPECT_FALSE(Port_DataFingerprintOriginal());
    Port_DataFingerprint(&fingerprint);
    EXPECT_EQ(fingerprint, 0xAB12u);
}

class OtherPrograms : public testing::Test {
protected:
    OtherPrograms()
    {
        data.link(kSampleData, "");
        setenv("KLW_DATA", data.path().c_str(), 1);
    }

    void expectRefusal(const char *reason, const char *report) const
    {
        testing::internal::CaptureStderr();
        // A value that no caller would expect, to show that a refusal leaves the output alone.
        u64 fingerprint = 7;
        EXPECT_EQ(Port_DataFingerprint(&fingerprint), -1);
        EXPECT_EQ(fingerprint, 7u);
        EXPECT_STREQ(Port_DataFingerprintText(), reason);
        EXPECT_EQ(Port_DataState(), 2);
        Port_VerifyStart();
        Port_VerifyStart();
        EXPECT_THAT(
            testing::internal::GetCapturedStderr(),
            testing::AllOf(HasSubstr(report), HasSubstr(std::string("status=") + reason +
                                                        "\nklx build identity: missing or unsupported base data "
                                                        "revision-marker=ignored extracted-assets-scanned=0\n")));
    }

    TestFolder data;
};

TEST_F(OtherPrograms, OneByteMoreIsRefused)
{
    // The file count in the report goes up to the one that fails: the program is the first,
    // QXR4.BIN the second and QXRP.BIN the third.
    data.write("disc/BIN/QXR4.BIN", data.read("disc/BIN/QXR4.BIN") + "x");
    expectRefusal("Unsupported or damaged KLX base file: disc/BIN/QXR4.BIN", "base-files=2 ");
}

TEST_F(OtherPrograms, AnotherByteIsRefused)
{
    std::string program = data.read("disc/SLUS_582.13");
    // Flipping one bit of the last byte keeps the size, so the contents have to be compared, and
    // up to the very end.
    program.back() ^= 1;
    data.write("disc/SLUS_582.13", program);
    expectRefusal("Unsupported or damaged KLX base file: disc/SLUS_582.13", "base-files=1 ");
}

TEST_F(OtherPrograms, AMissingOneIsRefused)
{
    std::filesystem::remove(data / "disc/BIN/QXRP.BIN");
    expectRefusal("Required KLX base file is missing: disc/BIN/QXRP.BIN", "base-files=3 ");
}

} // namespace
