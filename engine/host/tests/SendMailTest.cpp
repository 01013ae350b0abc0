#include "engine/host/SendMail.h"
#include "engine/host/tests/TempFolder.h"

#include <sys/stat.h>
#include <thread>

namespace ambrel {

namespace {

/// Stands in for the desktop's mail program, which writes down what it is given.
class SendMailTest : public TempFolder {
protected:
    SendMailTest() : path_(std::getenv("PATH")) {
        for (const char* program : {"xdg-open", "xdg-email"}) {
            Write(program, "#!/bin/sh\nprintf '%s\\n' \"$@\" > " + native + "/new; /bin/mv " + native +
                               "/new " + native + "/sent\n");
            chmod((native + '/' + program).c_str(), 0755);
        }
        setenv("PATH", native.c_str(), 1);
    }
    ~SendMailTest() override { setenv("PATH", path_.c_str(), 1); }

    std::string Sent() const {
        for (int i = 0; i < 500 && !std::filesystem::exists(native + "/sent"); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        const std::string text = Read("sent");
        std::filesystem::remove(native + "/sent");
        return text;
    }

private:
    const std::string path_;
};

} // namespace

TEST_F(SendMailTest, HandsTheMessageToTheMailProgram) {
    Write("report.log", "");
    EXPECT_TRUE(SendMail("ann@b.org", "Bug", "100%25 & more", folder + "report.log"));
    EXPECT_EQ(Sent(), "--utf8\n--attach\n" + native +
                          "/report.log\nmailto:ann@b.org?subject=Bug&body=100%2525%20%26%20more\n");
    EXPECT_TRUE(SendMailViaShell("ann@b.org", "Hi", "one%20two%0d50%of %"));
    EXPECT_EQ(Sent(), "mailto:ann@b.org?subject=Hi&body=one%20two%0D50%25of%20%25\n");
}

TEST_F(SendMailTest, SaysWhenThereIsNone) {
    setenv("PATH", "/none", 1);
    EXPECT_FALSE(SendMail("ann@b.org", "Bug", "text"));
}

} // namespace ambrel
