// What a core file of the telephone shows.
#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/mman.h>
#include <unistd.h>

#include <fstream>
#include <string_view>

#include "support/client.h"
#include "zan_call/accounts.h"

namespace zan::test {
namespace {

// The password never stands in one piece here, or this test would find its own.
constexpr std::string_view first_half = "correct-horse-", second_half = "battery-staple";

// Searches the writable memory of the test's own process for a password, to check that a login
// leaves no copy behind. copies_in counts the copies in one block, and copies_in_this_process
// feeds it block after block from /proc/self/mem. The test counts once before the login, where the
// one copy of its own must be found, and once after that copy has been wiped.
int copies_in(std::string_view memory) {
    int copies = 0;
    for (size_t at = memory.find(first_half); at != memory.npos; at = memory.find(first_half, at + 1))
        copies += memory.substr(at + first_half.size()).starts_with(second_half);
    return copies;
}

int copies_in_this_process() {
    // Neighbouring blocks share 64 bytes. The password has 28, so a copy that is cut off at the
    // end of one block is whole in the next.
    constexpr size_t part = 1 << 20, overlap = 64;
    void* const room = mmap(nullptr, part, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
    const int memory = open("/proc/self/mem", O_RDONLY | O_CLOEXEC);
    int copies = 0;
    std::ifstream regions("/proc/self/maps");
    for (std::string line; std::getline(regions, line);) {
        size_t begin = 0, end = 0;
        char rights[5] = "";
        // The rights look like rw-p, so the second letter tells whether a region can be written
        // to; the others are passed over.
        if (std::sscanf(line.c_str(), "%zx-%zx %4s", &begin, &end, rights) != 3 || rights[1] != 'w') continue;
        for (; begin < end; begin += part - overlap) {
            const auto own = reinterpret_cast<size_t>(room);
            if (begin < own + part && own < begin + part) continue;  // what was read before
            // Not every mapped page can be read this way. A failed read gives -1, and the block is
            // passed over.
            const ssize_t length = pread(memory, room, std::min(part, end - begin), static_cast<off_t>(begin));
            if (length > 0) copies += copies_in({static_cast<const char*>(room), static_cast<size_t>(length)});
        }
    }
    close(memory);
    munmap(room, part);
    return copies;
}

TEST(Account, LeavesNoPasswordInMemory) {
#ifdef __SANITIZE_ADDRESS__
    GTEST_SKIP() << "the sanitizer keeps what was freed, and has terabytes to look through";
#endif
    Client client;
    client.set_server(CALL_D_CFG_SERVER_REG_PRIMARY, own_address(2));
    char password[32] = "";
    first_half.copy(password, first_half.size());
    // copy writes no terminator. The array was zeroed and 28 of its 32 bytes are used, so the text
    // ends properly.
    second_half.copy(password + first_half.size(), second_half.size());
    ASSERT_EQ(copies_in_this_process(), 1) << "this one";
    EXPECT_EQ(zan_call_register("1001", "1001", password), 0U);
    // Unlike memset, explicit_bzero isn't optimised away. Without it the test would count its own
    // copy at the end.
    explicit_bzero(password, sizeof password);
    ASSERT_TRUE(client.next(CALL_E_EVT_SIPACCOUNT_INFO));
    EXPECT_EQ(copies_in_this_process(), 0);
}

}  // namespace
}  // namespace zan::test
