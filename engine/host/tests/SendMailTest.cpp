/*
 * Sends mail through scripts that stand in for the desktop's programs and compares the arguments
 * they receive. SendMail takes plain text and can attach a file, while SendMailViaShell accepts
 * text that may already contain escapes. Each message leads to one file, which Sent waits for,
 * reads and deletes, so every successful call needs its own Sent before the next.
 */
#include "engine/host/SendMail.h"
#include "engine/host/tests/TempFolder.h"

#include "tests/support/Await.h"
#include "tests/support/FakePrograms.h"

namespace ambrel {

namespace {

/// Replaces the desktop's mail program with a script that writes its arguments to a file.
class SendMailTest : public TempFolder {
protected:
    SendMailTest() : programs_(native) {
        for (const char* program : {"xdg-open", "xdg-email"})
            programs_.Add(program, "printf '%s\\n' \"$@\" > " + native + "/new; mv " + native + "/new " +
                                       native + "/sent");
    }

    std::string Sent() const {
        EXPECT_TRUE(fixture::Await([this] { return std::filesystem::exists(native + "/sent"); }));
        const std::string text = Read("sent");
        std::filesystem::remove(native + "/sent");
        return text;
    }

private:
    const FakePrograms programs_;
};

} // namespace

TEST_F(SendMailTest, HandsTheMessageToTheMailProgram) {
    Write("report.log", "");
    EXPECT_TRUE(SendMail("ann@b.org", "Bug", "100%25 & more", folder + "report.log"));
    // Every percent sign is escaped here, so the %25 in the text becomes %2525 and is read as %25
    // again.
    EXPECT_EQ(Sent(), "--utf8\n--attach\n" + native +
                          "/report.log\nmailto:ann@b.org?subject=Bug&body=100%2525%20%26%20more\n");
    EXPECT_TRUE(SendMailViaShell("ann@b.org", "Hi", "one%20two%0d50%of %"));
    // Escapes that are valid stay, with %0d in capitals, while a percent sign without two
    // hexadecimal digits becomes %25.
    EXPECT_EQ(Sent(), "mailto:ann@b.org?subject=Hi&body=one%20two%0D50%25of%20%25\n");
}

TEST_F(SendMailTest, SaysWhenThereIsNone) {
    setenv("PATH", "/none", 1);
    EXPECT_FALSE(SendMail("ann@b.org", "Bug", "text"));
}

TEST_F(SendMailTest, StartsNothingWhereNobodyIs) {
    setenv("AMBREL_UNATTENDED", "1", 1);
    testing::internal::CaptureStderr();
    EXPECT_FALSE(SendMailViaShell("ann@b.org", "Hi", "text"));
    // The command is written out instead, which shows the program and the address it would have
    // received.
    EXPECT_EQ(testing::internal::GetCapturedStderr(),
              "Not started, since nobody is there: xdg-open mailto:ann@b.org?subject=Hi&body=text\n");
}

} // namespace ambrel
