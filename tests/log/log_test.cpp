/*
 * Runs the file log against real files and a pipe in a directory of its own, and the masking of
 * secrets on plain strings. A test gets an id from start(), writes with add_line(), ends with
 * stop_log() and compares what text() reads back from the disk. The tests of the macros go another
 * way: they put ids into log_files() and install write_line as the sink, so that a line finds its
 * file by its module. The sink outlives a test, so they take it away again before they look.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <sstream>

#include "common/log.h"
#include "log/hidden_secrets.h"
#include "log/log_registry.h"
#include "log/log_routing.h"

using namespace zan::log;
namespace fs = std::filesystem;

namespace {

struct LogDirectory : testing::Test {
    // The process id keeps test runs at the same time apart. Tests of one process share the name,
    // so TearDown has to remove the directory before the next one begins.
    fs::path path = fs::temp_directory_path() / ("zan_log_" + std::to_string(getpid()));

    void SetUp() override { fs::create_directories(path); }
    void TearDown() override { fs::remove_all(path); }

    // A file that isn't there reads as empty text. An expectation that words are not found holds
    // then too, so it tells more beside one that finds something in the same file.
    std::string text(const std::string& name) const {
        std::ostringstream all;
        all << std::ifstream(path / name).rdbuf();
        return all.str();
    }
    void put(const std::string& name, const std::string& content) const { std::ofstream(path / name) << content; }

    // The string has a name because param holds just a pointer into it, which must stay valid
    // until start_log returns. The default level 3 lets debug lines through.
    uint32_t start(const std::string& name, int32_t kilobytes = 0, int32_t kept = 0, int32_t level = 3) const {
        const std::string file = path / name;
        const LogParameters param{file.c_str(), kilobytes, kept, level};
        return start_log(&param);
    }
};

void add_line(uint32_t id, const std::string& text, uint32_t level = LogFile::err) {
    write_log(id, level, {"call", "function", "file.cpp", 7, text.c_str()});
}

}  // namespace

TEST_F(LogDirectory, AFullFileMovesTheOlderOnesAndTouchesNoOthers) {
    // 2048 bytes are twice the limit of 1 kilobyte given below, so the file is over it before the
    // first line comes.
    put("a.log", std::string(2048, 'x'));
    put("a_1.log", "one");
    put("a_2.log", "two");
    // Near misses of a rotated name: number 0, no number, a number beyond the two kept, another
    // beginning and another extension.
    for (const char* other : {"a_0.log", "a_x.log", "a_7.log", "ba_1.log", "a_1.txt"}) put(other, "other");

    const uint32_t id = start("a.log", 1, 2);
    add_line(id, "opens the full file");
    add_line(id, "lands in a new one");
    stop_log(id);

    // Each file moves one place on, a.log to a_1.log and a_1.log to a_2.log. The old a_2.log with
    // its "two" is dropped, since two are kept.
    EXPECT_EQ(text("a_1.log").substr(0, 3), "xxx");
    EXPECT_EQ(text("a_2.log"), "one");
    EXPECT_FALSE(fs::exists(path / "a_3.log"));
    EXPECT_TRUE(text("a.log").starts_with("Quirva(v2.0) Begin Time:"));
    EXPECT_NE(text("a.log").find("[call][file.cpp:7 function]lands in a new one\r\n"), std::string::npos);
    for (const char* other : {"a_0.log", "a_x.log", "a_7.log", "ba_1.log", "a_1.txt"}) EXPECT_EQ(text(other), "other");
}

TEST_F(LogDirectory, AFileThatCantBeRenamedStartsAnew) {
    // A file can't be renamed onto a directory, and one with something in it can't be removed like
    // an empty one either.
    fs::create_directories(path / "a_1.log" / "in the way");
    put("a.log", std::string(2048, 'x'));
    const uint32_t id = start("a.log", 1, 1);
    for (const char* line : {"opens the full file", "first of the new"}) add_line(id, line);
    stop_log(id);
    // Less than 1024 bytes means that the 2048 old ones are gone: the file was emptied, not
    // continued.
    EXPECT_LT(text("a.log").size(), 1024u);
    EXPECT_NE(text("a.log").find("first of the new"), std::string::npos);
}

TEST_F(LogDirectory, AFileThatIsTakenAwayBeginsAnew) {
    const uint32_t id = start("a.log");
    add_line(id, "old");
    // An open file stays open under its new name. The log has to notice that its path leads there
    // no longer, or the next line would land in yesterday.log.
    fs::rename(path / "a.log", path / "yesterday.log");
    add_line(id, "after a move");
    EXPECT_NE(text("a.log").find("after a move"), std::string::npos);
    EXPECT_EQ(text("yesterday.log").find("after a move"), std::string::npos);
    // The directory goes too, so it has to be made again before the file can be.
    fs::remove_all(path);
    add_line(id, "after a deletion");
    EXPECT_NE(text("a.log").find("after a deletion"), std::string::npos);
    stop_log(id);
}

// A pipe stands still until somebody reads it, and again when it is full.
TEST_F(LogDirectory, WhatStandsStillHoldsUpNobodyAndGetsAllLinesInTheirOrder) {
    const std::string pipe = path / "a.log";
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    const uint32_t id = start("a.log");
    constexpr int count = 2000;  // more than a pipe holds
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < count; ++i) add_line(id, "line " + std::to_string(i) + " of many");
    // Nobody has opened the pipe for reading yet. If add_line waited for it, the loop above would
    // never end.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2));

    std::ifstream reader(pipe);
    std::string line;
    std::getline(reader, line);  // the header
    for (int i = 0; i < count && std::getline(reader, line); ++i)
        ASSERT_NE(line.find("]line " + std::to_string(i) + " of many"), std::string::npos) << line;

    // Who crashes now has told all, unless the machine is busy.
    const int file = open(pipe.c_str(), O_RDONLY | O_NONBLOCK);
    // Counts the rounds in which the line was in the pipe as soon as add_line had returned.
    int there_at_once = 0;
    for (int i = 0; i < 20; ++i) {
        add_line(id, "the last");
        int written = 0;
        // FIONREAD tells how many bytes wait and takes none of them. Each round then reads its
        // line, so that the next one begins with an empty pipe.
        ioctl(file, FIONREAD, &written);
        there_at_once += written > 0;
        // getline cuts off the \n of the line's \r\n, and the \r stays.
        EXPECT_TRUE(std::getline(reader, line) && line.ends_with("the last\r")) << line;
    }
    close(file);
    EXPECT_GT(there_at_once, 10);
    stop_log(id);
    // A pipe ends for its reader when no writer has it open, so a failing getline shows that
    // stop_log closed the file.
    EXPECT_FALSE(std::getline(reader, line)) << "it is closed";
}

TEST_F(LogDirectory, SettingsSwitchTheServicesFilesAndTheirLevel) {
    log_files().call = start("call.log");
    set_sink(write_line);
    set_level_of_files(warning);
    LOG_INFO("too much");
    LOG_WARNING("a warning");
    write_files(false);
    LOG_ERROR("switched off");
    write_files(true);
    LOG_ERROR("an error");
    set_sink(nullptr);
    EXPECT_EQ(text("call.log").find("too much"), std::string::npos);
    EXPECT_EQ(text("call.log").find("switched off"), std::string::npos);
    EXPECT_NE(text("call.log").find("a warning"), std::string::npos);
    EXPECT_NE(text("call.log").find("an error"), std::string::npos);
}

TEST_F(LogDirectory, ANameWithoutExtensionRotatesToo) {
    put("plain", std::string(2048, 'x'));
    // The number of kept files is 0 here, and still one older file is expected. Without an
    // extension the number goes to the very end of the name.
    const uint32_t id = start("plain", 1);
    add_line(id, "first");
    add_line(id, "second");
    stop_log(id);
    EXPECT_TRUE(fs::exists(path / "plain_1"));
    EXPECT_NE(text("plain").find("second"), std::string::npos);
}

TEST_F(LogDirectory, LinesAboveTheLevelAndTooLongOnesAreLeftOut) {
    const uint32_t id = start("a.log", 0, 0, 1);
    add_line(id, "debug", LogFile::dbg);
    // A line of this length is dropped as a whole, not cut: not even its beginning may be in the
    // file.
    add_line(id, std::string(16384, 'x'));
    EXPECT_EQ(text("a.log").find('\n'), text("a.log").size() - 1);  // the header alone
    EXPECT_EQ(start("a.log", 0, 0, 3), id);                         // the same file, with a new level
    // The text must arrive as it is. Taken for a format, %s and %n would reach for arguments that
    // nobody passed.
    add_line(id, "100 %s %n debug", LogFile::dbg);
    EXPECT_NE(text("a.log").find("100 %s %n debug"), std::string::npos);
    stop_log(id);
}

TEST_F(LogDirectory, ALineGoesToTheFileOfItsModule) {
    log_files().call = start("call.log");
    log_files().api = start("api.log");
    set_sink(write_line);
    LOG_ERROR("an error of %d", 5);
    LOG_AT(api_level, "no file is meant for this");
    zan::log::write("callapi", api_level, "f", "file", 1, "a client calls");
    // SipSignal has no file until the next statement gives it one. Till then its lines vanish and
    // don't fall back to api.log, though the level is the same.
    zan::log::write("SipSignal", api_level, "f", "file", 1, "no diagnosis runs");
    log_files().sip_signal = start("sip.log");
    zan::log::write("SipSignal", api_level, "f", "file", 1, "INVITE");
    set_sink(nullptr);

    EXPECT_NE(text("call.log").find("[Err][call]"), std::string::npos);
    EXPECT_EQ(text("call.log").find("no file"), std::string::npos);
    EXPECT_NE(text("api.log").find("a client calls"), std::string::npos);
    EXPECT_EQ(text("api.log").find("diagnosis"), std::string::npos);
    EXPECT_NE(text("sip.log").find("INVITE"), std::string::npos);
}

// The name of a secret and what follows it stay readable, and the value becomes three stars. Where
// a value ends depends on its form: at the line's end, a |, a tag, a quote or an &. In
// 9000*1234*5678# the part between the first star and the # is hidden, while *57 stays.
TEST(HiddenSecrets, ArePasswordsKeysAndDialledPins) {
    const struct {
        const char *line, *shown;
    } cases[] = {
        {"REGISTER\r\nProxy-Authorization: Digest response=\"1\"\r\nTo: a",
         "REGISTER\r\nProxy-Authorization:***\r\nTo: a"},
        {"a=crypto:1 AES_CM_128 inline:WVNfX19z|2^20", "a=crypto:1 AES_CM_128 inline:***|2^20"},
        {"authkey=77aa\r\ncm-address=1.2.3.4", "authkey=***\r\ncm-address=1.2.3.4"},
        {"<cp>secret</cp>", "<cp>***</cp>"},
        {"event=data\r\npasscode=4711\r\n", "event=data\r\npasscode=***\r\n"},
        {"request=create\r\ndigest=29AB\r\nnumber=1", "request=create\r\ndigest=***\r\nnumber=1"},
        {"<guest-password>12</guest-password>", "<guest-password>***</guest-password>"},
        {"INVITE sip:9000*1234*5678#@host", "INVITE sip:9000****#@host"},
        {"INVITE sip:*57@host, a * b", "INVITE sip:*57@host, a * b"},
        {"<server user=\"a\" password=\"top secret\" path=\"b\"/>", "<server user=\"a\" password=\"***\" path=\"b\"/>"},
        {"<room guest-password='12' number='9'/>", "<room guest-password='***' number='9'/>"},
        {"http://portal/login?user=1&password=top&x=1", "http://portal/login?user=1&password=***&x=1"},
    };
    for (const auto& [line, shown] : cases) EXPECT_EQ(without_secrets(line), shown);
}
