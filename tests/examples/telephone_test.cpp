// The telephone in Python, beside telephones and a server that others made.

#include <gtest/gtest.h>
#include <sys/stat.h>

#include <fstream>

#include "support/addresses.h"
#include "support/foreign_exchange.h"

namespace zan::test {
namespace {

// Alice is the Python program, driven by lines typed into a pipe. Bob and Carol are baresip
// telephones, and kamailio connects them.
class TelephoneInPython : public testing::Test {
protected:
    void SetUp() override {
        // A skip leaves SetUp at once, and the test body doesn't run either.
        if (!exchange_is_installed()) GTEST_SKIP() << "needs kamailio and baresip-core";
        if (*ZAN_SANITIZE) GTEST_SKIP() << "Python isn't built with a sanitizer";
        kamailio_.emplace(server_);
        bob_.emplace("1002", server_, own_address(3), 700);
        carol_.emplace("1003", server_, own_address(4), 1100);
        // Both telephones have to be registered before Alice calls or transfers to them.
        ASSERT_TRUE(bob_->says("200 OK") && carol_->says("200 OK"));

        ASSERT_EQ(mkfifo(folder_.path("keys").c_str(), 0600), 0);
        // With exec the shell becomes Python, so the exit code and the end that the test sees are
        // those of Python itself.
        const std::string command = "exec python3 " ZAN_SOURCE "/examples/telephone.py " + server_ + ' ' +
                                    own_address(1) + " 1001 secret " ZAN_BUILD "/libzan_call_service.so <" +
                                    folder_.path("keys");
        alice_.emplace(std::vector<std::string>{"sh", "-c", command}, folder_.path("said"));
        // Opening a pipe waits for the other end. Alice has to be started first, or this line
        // would wait forever for a reader.
        keys_.open(folder_.path("keys"));
        ASSERT_TRUE(alice_->says("Registered."));
    }
    // endl also flushes; otherwise the line would stay in the buffer and Alice would wait for it.
    void type(const char* line) { keys_ << line << std::endl; }

    const std::string server_ = own_address(2);
    const Folder folder_;
    std::optional<ForeignExchange> kamailio_;
    std::optional<ForeignPhone> bob_, carol_;
    std::optional<ForeignProgram> alice_;
    // The last member is destroyed first, so the input of Alice closes before she and the others
    // go.
    std::ofstream keys_;
};

TEST_F(TelephoneInPython, CallsHoldsAndTransfers) {
    type("call 1002");
    EXPECT_TRUE(alice_->says("Connected with 1002."));
    type("hold");
    EXPECT_TRUE(alice_->says("On hold."));
    // The failed call must leave the held one alone, which the next step takes back.
    type("call 1009");  // nobody has that number
    EXPECT_TRUE(alice_->says("The call has ended."));
    type("resume");
    EXPECT_TRUE(alice_->says("Talking again."));
    type("transfer 1003");
    EXPECT_TRUE(alice_->says("Transferred."));
    EXPECT_TRUE(carol_->says("Call established"));
    type("quit");
    EXPECT_EQ(alice_->ends(), 0);
}

}  // namespace
}  // namespace zan::test
