// What a conference server reads and writes, apart from the network.
#include <gtest/gtest.h>

#include "conferences/control_text.h"
#include "conferences/members.h"
#include "conferences/password.h"
#include "platform/crypto/crypto.h"

namespace zan::conferences {
namespace {

// Checks the parts of conferences that need no network: the proof of a password, the text of
// requests and notices, and the list of members. Requests are built up and turned into text, which
// fails as a whole if one value is unfit. Notices take the other way, first split into lines and
// then read as a notice, and either step may refuse. Expected values are written out in full, so a
// change in the format shows here.
TEST(ConferencePassword, IsProvenAsTheServerExpects) {
    // As the settings keep "pw1234".
    const std::string password =
        crypto::hex(crypto::digest(crypto::Digest::sha256, crypto::bytes("pw1234")), crypto::Letters::upper);
    const auto proof = [&](const char* random) { return proof_of_password("uc1001", password, random); };
    EXPECT_EQ(proof("AAECAwQFBgcICQoLDA0ODxAREhMUFRYX"), "0DF72DFDCDA160E433F093893E85FF6A");
    // The length of the random value isn't fixed: 32 Base64 characters give 24 bytes above, and 16
    // give 12 here. Text that can't be decoded, or none at all, gives an empty proof.
    EXPECT_EQ(proof("AAECAwQFBgcICQoL"), "6A540DD3A75843500D2A7E6926F80E18");
    EXPECT_EQ(proof("no Base64!"), "");
    EXPECT_EQ(proof(""), "");
}

TEST(ConferenceText, ARequestNeverCarriesASecondOne) {
    // Makes a new request each time, so that a value refused in one case can't spoil the next.
    const auto request = [] { return ControlRequest(Service::sound, Command::invite); };
    // Each item of a list is followed by #, the last one too.
    EXPECT_EQ(request().add_list("attendee-eid", {"1002", "1003"}).text(),
              "service-type=1\r\ncmd-type=200\r\nattendee-eid=1002#1003#\r\n");
    // A line break inside a number would start a line of its own, here a second command, 240. The
    // last string needs its length of 2, or it would stop at the zero and be a plain "1".
    for (const std::string& number :
         {std::string("1002\r\ncmd-type=240"), std::string("1002\n"), std::string("1\0", 2)}) {
        EXPECT_EQ(request().add("attendee-eid", number).text(), std::nullopt);
        EXPECT_EQ(request().add_list("attendee-eid", {number}).text(), std::nullopt);
    }
    // # separates the items, so this one number would be read as two members.
    EXPECT_EQ(request().add_list("attendee-eid", {"1002#1003"}).text(), std::nullopt);
    EXPECT_EQ(request().add("attendee-eid", std::string(3000, '1')).text(), std::nullopt);
}

TEST(ConferenceText, ANoticeIsReadWholeOrNotAtAll) {
    const struct {
        const char* name;
        std::string text;
        std::optional<std::string> conference;  // nothing: it is refused
    } cases[] = {
        {"the later of two lines counts", "call-id=A\r\ncall-id=B\r\n", "B"},
        {"unknown lines are skipped", "x=1\r\ncall-id=A\r\ny=\r\n", "A"},
        {"a line without a value swallows the next", "noise\r\ncall-id=A\r\ncall-id=B\r\n", "B"},
        {"a value may hold an equals sign", "call-id=A=B\r\n", "A=B"},
        {"no value is none", "call-id=\r\n", std::nullopt},
        {"the last line isn't closed", "call-id=A", std::nullopt},
        {"an empty line at the end", "call-id=A\r\n\r\n", std::nullopt},
        {"no conference", "", std::nullopt},
    };
    for (const auto& [name, text, conference] : cases) {
        // The two lines in front are complete and name a command that is accepted, so the outcome
        // depends on the text of the case alone.
        const std::string whole = "service-type=1\r\ncmd-type=216\r\n" + text;
        const auto lines = ControlLines::read(whole);
        const auto notice = lines ? ControlNotice::read(*lines) : std::nullopt;
        EXPECT_EQ(notice ? std::optional(std::string(notice->conference())) : std::nullopt, conference) << name;
    }
    // The last number is 4294967296 + 216: cut down to 32 bits it would become 216, the command
    // accepted above, so it must be refused as too large.
    for (const char* command : {"104", "295", "286", "x", "", "4294967512"}) {
        const std::string text = std::string("service-type=1\r\ncall-id=A\r\ncmd-type=") + command + "\r\n";
        EXPECT_FALSE(ControlNotice::read(*ControlLines::read(text))) << command;
    }
}

TEST(ConferenceText, AListNamesItsMembers) {
    std::string text =
        "service-type=1\r\ncmd-type=290\r\ncall-id=A\r\nconf-state=1\r\nconfirm=0\r\ncreatetime=now\r\n"
        "number=1002 full-number=861002 role=1 state=2 audioright=1 type=x\r\n";
    const auto read = [](const std::string& whole) { return ControlNotice::read(*ControlLines::read(whole)); };
    const auto notice = read(text);
    ASSERT_TRUE(notice && notice->attendees.size() == 1);
    const ControlAttendee& attendee = notice->attendees.front();
    EXPECT_EQ(attendee.number, "1002");
    EXPECT_EQ(attendee.full_number, "861002");
    // Packs three single digits into one number: role 1, state 2 and audio right 1 give 100 + 20 +
    // 1 = 121.
    EXPECT_EQ(attendee.role * 100 + attendee.state * 10 + attendee.audio_right, 121U);

    // One unfit member refuses the whole notice, although the first one is still good.
    EXPECT_FALSE(read(text + "number=1003\r\n")) << "nothing is said of him";
    EXPECT_FALSE(read(text + "number=1003 role=boss\r\n"));
    // Makes 31 members with the first. Those beyond 20 are dropped, and the notice is still read.
    for (int i = 0; i < 30; ++i) text += "number=" + std::to_string(2000 + i) + " role=0\r\n";
    EXPECT_EQ(read(text)->attendees.size(), 20U) << "the server sends no more at once";
}

TEST(ConferenceMembers, AreFoundByEitherNumberAndNeverTwice) {
    Members members;
    Member bob = new_member("1002", attendee, present);
    std::snprintf(bob.acFullNum, sizeof bob.acFullNum, "861002");
    EXPECT_TRUE(members.update(bob));
    EXPECT_FALSE(members.update(bob)) << "nothing has changed";
    // The number given here is Bob's full number, so his entry is changed to gone and no second
    // one is made. He keeps "1002" as his number.
    EXPECT_TRUE(members.update(new_member("861002", attendee, gone)));
    EXPECT_EQ(members.all().size(), 1U);
    EXPECT_STREQ(members.all().front().acNum, "1002");
    EXPECT_EQ(members.all().front().enState, gone);

    // The ending "pc" is taken off, so he is found, and later listed, as "1003".
    EXPECT_TRUE(members.invite(new_member("1003pc", attendee, invited)));
    EXPECT_TRUE(members.find("1003"));
    EXPECT_FALSE(members.find(""));
    // More than the list can hold; results are ignored, because only the limit on its size matters
    // here.
    for (int i = 0; i < 600; ++i) members.invite(new_member(std::to_string(5000 + i), attendee, invited));
    EXPECT_EQ(members.all().size(), Members::most);
    // Removal works by the full number too. The others keep their order, so the one who came
    // second is now in front.
    EXPECT_TRUE(members.remove("861002"));
    EXPECT_STREQ(members.all().front().acNum, "1003");
}

}  // namespace
}  // namespace zan::conferences
