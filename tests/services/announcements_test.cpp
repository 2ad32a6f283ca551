// A server announces something to many telephones at once, and each user says whether he wants to hear it.

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "common/text.h"
#include "media/far_end.h"
#include "support/client.h"
#include "support/recorded_tone.h"
#include "support/sip_phone.h"
#include "zan_call/accounts.h"
#include "zan_call/errors.h"
#include "zan_call/event_records.h"
#include "zan_call/service_rights.h"

namespace zan::test {
namespace {

using namespace std::chrono_literals;

constexpr double voice = 700;
constexpr double loud = 1500;  // of 5000
constexpr uint32_t slot = 3, group_id = 1U << slot;

class Announcements : public testing::Test {
protected:
    Announcements() {
        setenv("ZAN_CALL_AUDIO_OUT", ("file:" + loudspeaker_).c_str(), 1);
        alice_.emplace();
        EXPECT_TRUE(alice_->registers_at(exchange_, "1000"));
    }
    ~Announcements() override {
        alice_.reset();
        std::filesystem::remove(loudspeaker_);
    }

    void joins(bool also_when_quiet = false) {
        CALL_S_CFG_PAGING group{};
        copy_text(group.aszPagingIP, address_);
        copy_text(group.aszGroupName, "Canteen");
        copy_text(group.aszGroupNumber, "8800");
        copy_text(group.aszPagingCodec, "PCMU");
        group.port = port_;
        group.ptime = 20;
        group.ignore_dnd = also_when_quiet;
        group.ulAccountSet = 1;
        alice_->set(CALL_D_CFG_PAGING | slot, group);
        alice_->set(CALL_D_CFG_PAGING_ENABLE, 1U);
    }

    std::unique_ptr<media::FarEnd> somebody_speaks() const {
        auto speaker = std::make_unique<media::FarEnd>(media::AudioParams{}, voice);
        speaker->speak_from(alice_->address);
        speaker->talk_to(port_, address_);
        return speaker;
    }

    bool is_heard() const {
        for (int i = 0; i < 100; ++i) {
            if (tone_at_the_end(loudspeaker_, voice) > loud) return true;
            std::this_thread::sleep_for(100ms);
        }
        return false;
    }

    const std::string loudspeaker_ = testing::TempDir() + "announcement_" + std::to_string(getpid()) + ".wav";
    // Tests run side by side.
    const char* const address_ = "239.77.1.5";
    const uint16_t port_ = static_cast<uint16_t>(43000 + getpid() % 1000);
    SipPhone exchange_;
    std::optional<Client> alice_;
};

TEST_F(Announcements, ArePlayedToWhoeverWantsToHearThem) {
    EXPECT_EQ(zan_call_paging_accept(group_id), uint32_t{CALL_E_ERR_PARAM_ERROR}) << "nobody speaks";
    joins();
    auto speaker = somebody_speaks();
    const auto told = alice_->next(CALL_E_EVT_PAGING_INCOMING);
    ASSERT_TRUE(told);
    EXPECT_EQ(told->p1, group_id);
    EXPECT_STREQ(told->as<CALL_S_PAGING_INFO>().acGroupName, "Canteen");
    EXPECT_STREQ(told->as<CALL_S_PAGING_INFO>().acGroupNum, "8800");

    ASSERT_EQ(zan_call_paging_accept(group_id), 0U);
    EXPECT_TRUE(is_heard());
    ASSERT_EQ(zan_call_paging_end(group_id), 0U);
    speaker.reset();
    const auto ended = alice_->next(CALL_E_EVT_PAGING_ENDED);
    ASSERT_TRUE(ended);
    EXPECT_EQ(ended->p1, group_id);
}

TEST_F(Announcements, DisturbNobodyWhoWantsToBeLeftAloneUnlessTheyMatterMore) {
    alice_->set(CALL_D_CFG_SERVRIGHT_TYPE(CALL_E_SERVICE_RIGHT_TYPE_DONOTDISTURB), call_s_service_info{1, 1, "", ""});
    for (const bool matters_more : {false, true}) {
        joins(matters_more);
        const auto speaker = somebody_speaks();
        EXPECT_EQ(alice_->hears_nothing_of(CALL_E_EVT_PAGING_INCOMING, 500ms), !matters_more);
        speaker->hang_up();
        std::this_thread::sleep_for(matters_more ? 0s : 3s);
    }
}

}  // namespace
}  // namespace zan::test
