// Whatever a client gives to a function of the C interface, it has its answer in time, and the service lives on.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <regex>
#include <set>

#include "support/client.h"
#include "zan_call/accounts.h"
#include "zan_call/calls.h"
#include "zan_call/conferences.h"
#include "zan_call/config.h"
#include "zan_call/errors.h"
#include "zan_call/media.h"
#include "zan_call/video.h"

namespace zan::test {
namespace {

// Room for every record and row that a function reads or writes.
alignas(16) std::byte records[65536];

// Numbers are 1, 2, 3 by position, or 0xFFFFFFFF for highest_numbers. Strings are null only for
// nothing, while other pointers lead to records only for small_numbers and are null otherwise.
enum class Given { small_numbers, highest_numbers, nothing };

// The type of the parameter picks the branch at compile time, so a function with a new signature
// needs no code here. Text must be tested before pointers in general, as const char* is one of
// them and records can't stand in for it.
template <typename T>
T argument(Given given, size_t position) {
    static const char text[64] = "12345";  // some functions take several numbers from fields side by side
    if constexpr (std::is_same_v<T, const char*>)
        return given == Given::nothing ? nullptr : text;
    else if constexpr (std::is_pointer_v<T>)
        return given == Given::small_numbers ? reinterpret_cast<T>(records) : nullptr;  // no room fits the highest
    else
        return given == Given::highest_numbers ? static_cast<T>(0xFFFFFFFF) : static_cast<T>(position + 1);
}

template <typename... Arguments>
uint32_t call(uint32_t (*function)(Arguments...), Given given) {
    // A function may have written to the records, so they are cleared before each call; otherwise
    // the outcome would depend on the order of the list.
    std::ranges::fill(records, std::byte{0});
    // The index sequence pairs each parameter type with its position: for (uint32_t, const char*)
    // and small_numbers the call becomes function(1, "12345").
    return [&]<size_t... position>(std::index_sequence<position...>) {
        return function(argument<Arguments>(given, position)...);
    }(std::index_sequence_for<Arguments...>());
}

// The list comes from functions.def, where each entry is expanded to its name and a lambda without
// captures, which fits a plain function pointer. A function added there takes part in the tests
// below by itself.
const struct {
    const char* name;
    uint32_t (*call)(Given given);
} functions[] = {
#define FUNCTION(name, ...) {#name, [](Given given) { return call(name, given); }},
#include "api/functions.def"
#undef FUNCTION
};

}  // namespace

TEST(EveryFunction, AnswersInTimeWhateverItIsGiven) {
    Client client;
    for (const auto& [name, call] : functions)
        for (const Given given : {Given::small_numbers, Given::highest_numbers, Given::nothing}) {
            const auto begin = std::chrono::steady_clock::now();
            EXPECT_NE(call(given), static_cast<uint32_t>(ZAN_MSG_ERR_TIMEOUT)) << name;
            EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(2)) << name;
        }
    // A last request with a known good answer shows that the service still works after all of
    // that.
    uint32_t port = 0;
    EXPECT_EQ(zan_call_get_cfg(CALL_D_CFG_SIP_PORT, &port, sizeof port), 0u);
}

// What the headers say of them: a client's author sees it there.
std::set<std::string> refused_functions() {
    std::set<std::string> names;
    // The marker, the return type and the name must stand on one line of a header, since the files
    // are read line by line. A declaration broken in between would not be found.
    const std::regex declaration("ZAN_CALL_API_REFUSED uint32_t (zan_call_\\w+)\\(");
    for (const auto& header : std::filesystem::directory_iterator(ZAN_HEADERS)) {
        std::ifstream file(header.path());
        for (std::string line; std::getline(file, line);)
            if (std::smatch match; std::regex_search(line, match, declaration)) names.insert(match[1]);
    }
    return names;
}

TEST(EveryFunction, DoesItsWorkUnlessItsHeaderSaysThatItDoesnt) {
    Client client;
    const std::set<std::string> refused = refused_functions();
    // An empty set would mean that the pattern no longer fits the headers.
    EXPECT_FALSE(refused.empty());
    // The comparison works both ways: a function marked as refused must answer
    // CALL_E_ERR_OPERATION_ERROR, and one without the mark must not.
    for (const auto& [name, call] : functions)
        EXPECT_EQ(call(Given::small_numbers) == CALL_E_ERR_OPERATION_ERROR, refused.contains(name)) << name;
}

TEST(EveryFunction, IsNamedAsItsClientsKnowItInTheLogOfTheirRequests) {
    const std::filesystem::path logs =
        std::filesystem::temp_directory_path() / ("zan_requests_" + std::to_string(getpid()));
    zan_call_log_start(3, 10000, 1, logs.c_str());
    {
        Client client;
        for (const auto& function : functions) function.call(Given::small_numbers);
    }
    // The client is gone and the log is stopped before the file is read, so no line is still being
    // written.
    zan_call_log_stop();

    // The name is what stands between the last bracket and a hexadecimal number at the end of the
    // line. One more blank character must follow the number, even though getline has already taken
    // the newline.
    const std::regex request("\\]([^\\]]+) 0x[0-9a-f]+\\s$");
    std::ifstream file(logs / "zan_callapi.log");
    std::set<std::string> names;
    for (std::string line; std::getline(file, line);)
        if (std::smatch match; std::regex_search(line, match, request)) names.insert(match[1]);
    // Without a least number of names, an empty log would pass the check of their beginnings.
    EXPECT_GT(names.size(), std::size(functions) / 2);
    for (const std::string& name : names) EXPECT_TRUE(name.starts_with("zan_call_")) << name;
    std::filesystem::remove_all(logs);
}

}  // namespace zan::test
