// The PC sees to it that the desk phone shows pictures, or stops that.
#include "linkage/desk.h"

namespace zan::test {
namespace {

// Takes the exchange and the desk from Linkage but puts a bob with pictures in place of the usual
// one.
class PicturesOfThePhone : public Linkage {
protected:
    void SetUp() override {
        if (!foreign_phones_have_pictures()) GTEST_SKIP() << "needs baresip-ffmpeg";
        // Set before a test makes its desk, so that both telephones start with it, the one in the
        // other process too.
        setenv("ZAN_CALL_VIDEO_IN", "test", 1);
        ASSERT_NO_FATAL_FAILURE(Linkage::SetUp());
        // A skip in the base class only leaves the base's SetUp. Without this check bob would be
        // started although there is no exchange.
        if (IsSkipped()) return;
        // emplace first destroys the bob that the base made, which frees the number and address
        // that the new one uses again.
        bob_.emplace("1002", server_, own_address(3), 700, true);
        ASSERT_TRUE(bob_->says("200 OK"));
    }

    // True at the first snapshot that isn't empty, false after ten empty ones.
    bool bob_sees() const {
        int tries = 10;
        while (tries && bob_->snapshot().empty()) --tries;
        return tries > 0;
    }
};

// The list says "sees" for a live call with pictures and "talks" without them, so it shows each
// change at both telephones. They are added and hidden from the PC, then added again from the
// phone.
TEST_F(PicturesOfThePhone, ComeAndGoAsThePcWants) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(pc.does("call 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(pc.does("show"), "0");
    EXPECT_TRUE(pc.hears(CALL_E_EVT_CALL_MODIFY_VIDEO_RESULT));
    EXPECT_TRUE(have_the_same_calls(pc, phone, "sees 1002"));
    EXPECT_TRUE(bob_sees());
    EXPECT_EQ(pc.does("hide"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "talks 1002"));
    EXPECT_EQ(phone.does("show"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "sees 1002"));
}

TEST_F(PicturesOfThePhone, AreThereFromTheStart) {
    PairedDesk desk(server_);
    auto& [phone, pc] = desk;
    ASSERT_EQ(pc.does("see 1002"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, "sees 1002"));
    EXPECT_EQ(pc.does("end"), "0");
    EXPECT_TRUE(have_the_same_calls(pc, phone, ""));
    // Bob's own call is listed as "rings" with or without pictures, since "sees" is kept for live
    // calls.
    bob_calls();
    EXPECT_TRUE(have_the_same_calls(pc, phone, "rings 1002"));
}

// Here the random "show" and "hide" meet somebody who has pictures. 100 steps give four
// comparisons.
TEST_F(PicturesOfThePhone, AreAtThePcWhatTheyAreAfterManySteps) {
    PairedDesk desk(server_);
    both_do_anything(desk, 100);
}

}  // namespace
}  // namespace zan::test
