#include "platform/Speech.h"
#include "platform/desktop/Mail.h"

#include <gmock/gmock.h>

using namespace ambrel::platform;

namespace {

TEST(Mail, EncodesWhatHasAMeaningInAddresses) {
    EXPECT_EQ(MailtoAddress({"ann@b.org,c+d@e", "Q&A #1", "100% \"so\"\nend\r\n\xC3\xA9", ""}),
              "mailto:ann@b.org,c+d@e?subject=Q%26A%20%231&body=100%25%20%22so%22%0D%0Aend%0D%0A%C3%A9");
}

TEST(Speech, TextsAndSettingsAreArgumentsOfTheirOwn) {
    Speech speech;
    speech.volume = 50;
    speech.rate = 99;
    EXPECT_THAT(speech.SpeechCommandFor("--stop; rm"),
                testing::ElementsAre("spd-say", "--priority", "message", "--application-name", "Ambrel",
                                     "--volume", "0", "--rate", "100", "--", "--stop; rm"));
}

} // namespace
