// What someone tries first: the example is compiled as it says itself, and its call is a real one.

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <filesystem>
#include <fstream>

#include "support/foreign_program.h"
#include "support/sip_phone.h"

namespace zan::test {
namespace {

namespace fs = std::filesystem;

// As somebody would copy it into a terminal.
std::string line_that_compiles(const fs::path& file) {
    std::ifstream text(file);
    // Takes the first line with the command and drops what stands before it, such as a comment
    // mark.
    for (std::string line; std::getline(text, line);)
        if (const size_t at = line.find("cc -I"); at != line.npos) return line.substr(at);
    // A shell command that always fails, whatever options are added to it. If the line disappears
    // from a file, SetUp fails instead of compiling nothing.
    return "false";
}

// Compiles the example in a folder of its own before each test, with a SIP exchange at hand that
// knows user 1001.
class FirstCall : public testing::Test {
protected:
    void SetUp() override {
        // The command uses relative paths, so the folder has to look like the project. Links do
        // that, and the program still lands in the temporary folder.
        for (const char* part : {"include", "examples"})
            fs::create_symlink(fs::path(ZAN_SOURCE) / part, project_.path(part));
        fs::create_symlink(ZAN_BUILD, project_.path("build"));
        std::string compile = line_that_compiles(project_.path("examples/first_call.c"));
        // The README repeats the command, and both have to stay the same.
        EXPECT_EQ(compile, line_that_compiles(ZAN_SOURCE "/README.md"));
        compile += " -std=c99 -Wall -Wextra -Werror";
        // An empty name means a build without a sanitizer. Otherwise the program needs the same
        // one as the library it is linked with.
        if (*ZAN_SANITIZE) compile += " -fsanitize=" ZAN_SANITIZE;
        ASSERT_EQ(std::system(("cd " + project_.path("") + " && " + compile).c_str()), 0) << compile;
        exchange_.add_user("1001", "secret");
    }

    // The order is the one the program expects: server, own address, user, password, number to
    // call. Some tests replace one by its index, 2 for the own address and 3 for the user.
    std::vector<std::string> command(const char* password) const {
        return {project_.path("first_call"), exchange_.host, own_address(1), "1001", password, "1002"};
    }

    const Folder project_;
    SipPhone exchange_;  // takes the registration, and the call to 1002 too
};

TEST_F(FirstCall, RegistersTalksAndEndsWithTheOtherSide) {
    ForeignProgram telephone(command("secret"), project_.path("said"));
    SipLeg call = exchange_.takes_call();
    EXPECT_TRUE(exchange_.media.hears(10));
    call.hangs_up();
    EXPECT_EQ(telephone.ends(), 0);
    EXPECT_TRUE(telephone.says("The call has ended."));
}

// The second signal must not kill the program before it has hung up, so both the end of the call
// and exit code 0 are checked.
TEST_F(FirstCall, HangsUpWhenItIsInterrupted) {
    ForeignProgram telephone(command("secret"), project_.path("said"));
    SipLeg call = exchange_.takes_call();
    EXPECT_TRUE(exchange_.media.hears(10));
    telephone.receives(SIGINT);
    telephone.receives(SIGINT);  // impatiently
    call.is_hung_up_on();
    EXPECT_EQ(telephone.ends(), 0);
}

TEST_F(FirstCall, EndsWhenItIsInterruptedWhileItRegisters) {
    auto unknown = command("secret");
    unknown[3] = "1003";  // whom the exchange doesn't answer
    ForeignProgram telephone(unknown, project_.path("said"));
    // Waits until the registration is on its way, so that the signal falls into it and not before
    // it.
    exchange_.expect("REGISTER");
    telephone.receives(SIGINT);
    EXPECT_EQ(telephone.ends(), 1);
}

TEST_F(FirstCall, SaysThatItIsRefused) {
    ForeignProgram telephone(command("wrong"), project_.path("said"));
    EXPECT_EQ(telephone.ends(), 1);
    // The text stops after the first digit of the code, so another refusal in the 400s would do as
    // well.
    EXPECT_TRUE(telephone.says("doesn't register 1001: 4"));
}

TEST_F(FirstCall, SaysThatTheAddressIsntThisMachines) {
    auto stranger = command("secret");
    // From a range reserved for documentation, which no real machine should have.
    stranger[2] = "192.0.2.77";  // as a router's would be
    ForeignProgram telephone(stranger, project_.path("said"));
    EXPECT_EQ(telephone.ends(), 1);
    EXPECT_TRUE(telephone.says("This machine has no address 192.0.2.77."));
}

// As packages do it, and those who build against them.
TEST(InstalledLibrary, IsFoundByPkgConfigAndLinkedByItsVersion) {
    const Folder place;
    // Goes to a temporary folder, so the system stays as it is and needs no special rights.
    const std::string install = "cmake --install " ZAN_BUILD " --strip --prefix " + place.path("") + " >/dev/null";
    ASSERT_EQ(std::system(install.c_str()), 0);
    // The .pc file is searched for because the library folder has different names on different
    // systems. readelf then shows which library the program asks for at run time: it has to be the
    // name ending in .so.1, and the bracket after it rules out a longer version.
    const std::string build =
        "export PKG_CONFIG_PATH=$(dirname $(find " + place.path("") + " -name zan_call_service.pc)) && cd " +
        place.path("") + " && cc " ZAN_SOURCE "/examples/first_call.c $(pkg-config --cflags --libs zan_call_service) " +
        (*ZAN_SANITIZE ? "-fsanitize=" ZAN_SANITIZE : "") +
        " && readelf -d a.out | grep -q 'libzan_call_service.so.1]'";
    EXPECT_EQ(std::system(build.c_str()), 0) << build;
}

TEST(Console, ListsItsCommands) {
    const Folder folder;
    ForeignProgram console({ZAN_BUILD "/zan_console", "--help"}, folder.path("said"));
    EXPECT_EQ(console.ends(), 0);
    // Pins the number of a command together with its parameters, so a change in the order of the
    // list shows up here.
    EXPECT_TRUE(console.says("    4 zan_call_start_call call_type callee_num\n"));
    EXPECT_TRUE(console.says("    329 zan_call_uninit\n")) << "the last one";
}

}  // namespace
}  // namespace zan::test
