// A server announces something to many telephones at once, and each user says whether he wants to hear it.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "calls/exchange_test.h"
#include "common/text.h"
#include "media/far_end.h"
#include "support/recorded_tone.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

// Sends a tone to a multicast group as a paging server would, and checks when the client reports
// the announcement and whether it is played. The client's loudspeaker is a file, in which the
// tests look for the same tone. The group becomes known by a notification or by configuration, and
// someone has to speak before there is an announcement to accept.
constexpr double voice = 700;
constexpr double loud = 1500;  // of 5000

// Is there before the service starts.
struct Loudspeaker {
    // The member below is initialised before this body runs, so the path is already complete here.
    Loudspeaker() { setenv("ZAN_CALL_AUDIO_OUT", ("file:" + recording).c_str(), 1); }
    ~Loudspeaker() { std::filesystem::remove(recording); }
    const std::string recording = testing::TempDir() + "announcement_" + std::to_string(getpid()) + ".wav";
};

// Bases are built in the order listed, so the loudspeaker is set before Exchange is constructed.
// They are destroyed in reverse, so the file is removed after Exchange has gone.
class Announcements : Loudspeaker, public Exchange {
protected:
    std::unique_ptr<media::FarEnd> somebody_speaks() const {
        auto speaker = std::make_unique<media::FarEnd>(media::AudioParams{}, voice);
        speaker->speak_from(alice.address);
        speaker->talk_to(port_, address_);
        return speaker;
    }

    // Looks at the end of the recording every 100 ms, a hundred times at most, which gives the
    // sound about ten seconds to arrive.
    bool are_heard() const {
        for (int i = 0; i < 100; ++i) {
            if (tone_at_the_end(recording, voice) > loud) return true;
            std::this_thread::sleep_for(100ms);
        }
        return false;
    }

    const char* const address_ = "239.77.1.5";
    // Tests run side by side.
    const uint16_t port_ = static_cast<uint16_t>(43000 + getpid() % 1000);
};

TEST_F(Announcements, ArePlayedToWhoeverWantsToHearThem) {
    alice.set(CALL_D_CFG_SIP_SUB_SERVICE_RIGHT, 1U);
    notifies(subscribed("service-right"),
             R"(<PagingEvent><Paginggroup groupnumber="8800"><label>Canteen</label><PagingIP>)" +
                 std::string(address_) + ":" + std::to_string(port_) +
                 "</PagingIP><Pagingcodec>PCMU</Pagingcodec><PagingPtime>20</PagingPtime><PayLoad>0</PayLoad>"
                 "</Paginggroup></PagingEvent>");
    constexpr uint32_t first_group = 1;
    // The group is known by now, but there is nothing to accept until a voice arrives.
    EXPECT_EQ(zan_call_paging_accept(first_group), uint32_t{CALL_E_ERR_PARAM_ERROR}) << "nobody speaks";
    auto speaker = somebody_speaks();
    const auto told = alice.next(CALL_E_EVT_PAGING_INCOMING);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, first_group);
    EXPECT_STREQ(told->as<CALL_S_PAGING_INFO>().acGroupName, "Canteen");
    EXPECT_STREQ(told->as<CALL_S_PAGING_INFO>().acGroupNum, "8800");

    ASSERT_EQ(zan_call_paging_accept(first_group), 0U);
    EXPECT_TRUE(are_heard());
    ASSERT_EQ(zan_call_paging_end(first_group), 0U);
    speaker.reset();
    const auto ended = alice.next(CALL_E_EVT_PAGING_ENDED);
    ASSERT_TRUE(ended);
    EXPECT_EQ(ended->p1, first_group);
}

TEST_F(Announcements, DisturbNobodyWhoWantsToBeLeftAloneUnlessTheyMatterMore) {
    alice.set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB), call_s_service_info{1, 0, "*56#", ""});
    ASSERT_EQ(zan_call_set_DND_for_account(0), 0U);
    // Switching do not disturb on goes through the exchange as a call, which Bob has to take
    // before the feature can count as set.
    bob.takes_call().is_hung_up_on();
    CALL_S_CFG_PAGING group{};
    copy_text(group.aszPagingIP, address_);
    group.port = port_;
    group.ulAccountSet = 1;
    alice.set(CALL_D_CFG_PAGING_ENABLE, 1U);
    // The quiet case comes first; the same group is then configured again with only the flag
    // changed.
    for (const bool matters_more : {false, true}) {
        group.ignore_dnd = matters_more;
        alice.set(CALL_D_CFG_PAGING, group);
        const auto speaker = somebody_speaks();
        if (matters_more)
            EXPECT_TRUE(alice.next(CALL_E_EVT_PAGING_INCOMING));
        else
            EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_PAGING_INCOMING, 500ms));
        speaker->hang_up();
        // Keeps the first voice apart from the second. After the last round nothing follows, so
        // there is no wait.
        std::this_thread::sleep_for(matters_more ? 0s : 3s);
    }
}

TEST_F(Announcements, AreFoundAgainOnANewNetworkAndGoOnWhileOtherGroupsChange) {
    CALL_S_CFG_PAGING group{};
    copy_text(group.aszPagingIP, address_);
    group.port = port_;
    group.ulAccountSet = 1;
    alice.set(CALL_D_CFG_PAGING_ENABLE, 1U);
    alice.set(CALL_D_CFG_PAGING, group);
    const auto speaker = somebody_speaks();
    ASSERT_TRUE(alice.next(CALL_E_EVT_PAGING_INCOMING));
    // On the new address the announcement must be reported as ended and then as incoming again,
    // though the speaker never paused. It is accepted only after that.
    alice.change_network(own_address(7));
    EXPECT_TRUE(alice.next(CALL_E_EVT_PAGING_ENDED));
    EXPECT_TRUE(alice.next(CALL_E_EVT_PAGING_INCOMING));
    ASSERT_EQ(zan_call_paging_accept(1), 0U);

    uint32_t slot = 1;
    // Another multicast group, an ordinary address, an IPv6 group and no address at all go into
    // slots 1 to 4. Slot 0 holds the group that is playing, which must neither end nor fall
    // silent.
    for (const char* other : {"239.77.1.6", "10.0.0.1", "ff15::7", "nowhere"}) {
        copy_text(group.aszPagingIP, other);
        alice.set(CALL_D_CFG_PAGING | slot++, group);
    }
    EXPECT_TRUE(alice.hears_nothing_of(CALL_E_EVT_PAGING_ENDED, 500ms));
    EXPECT_TRUE(are_heard());
}

}  // namespace
}  // namespace zan::test
