#include <gtest/gtest.h>

#include "platform/bfcp/fragments.h"
#include "platform/bfcp/message.h"
#include "platform/sip/wire/library.h"

namespace zan::bfcp {

static std::string bytes(std::initializer_list<int> values) {
    std::string text;
    for (const int value : values) text += static_cast<char>(value);
    return text;
}

// The example of RFC 4582, section 4: a floor is asked for, and the request waits.
static const Message request{
    .primitive = Primitive::floor_request, .conference = 0x01020304, .transaction = 123, .user = 234, .floors = {543}};
static const Message pending{.primitive = Primitive::floor_request_status,
                             .conference = 0x01020304,
                             .transaction = 123,
                             .user = 234,
                             .requests = {{789, RequestStatus::pending, {543}}}};
// clang-format off
static const std::string request_bytes = bytes({
    0x20, 1, 0, 1,   1, 2, 3, 4,   0, 123, 0, 234,
    2 << 1 | 1, 4, 543 >> 8, 543 & 0xFF});
static const std::string pending_bytes = bytes({
    0x20, 4, 0, 4,   1, 2, 3, 4,   0, 123, 0, 234,
    15 << 1 | 1, 16, 789 >> 8, 789 & 0xFF,
        18 << 1 | 1, 8, 789 >> 8, 789 & 0xFF,
            5 << 1 | 1, 4, 1, 0,
        17 << 1 | 1, 4, 543 >> 8, 543 & 0xFF});
// clang-format on

TEST(BfcpMessages, LookAsTheStandardHasThem) {
    EXPECT_EQ(write(request), request_bytes);
    EXPECT_EQ(write(pending), pending_bytes);
    Message read_back;
    EXPECT_EQ(read(request_bytes, read_back), Error::none);
    EXPECT_EQ(read_back, request);
    EXPECT_EQ(read(pending_bytes, read_back), Error::none);
    EXPECT_EQ(read_back, pending);
}

TEST(BfcpMessages, ComeBackAsTheyWereWritten) {
    const Message messages[] = {
        {.primitive = Primitive::floor_status,
         .version = for_datagrams,
         .is_answer = true,
         .floors = {1},
         .requests = {{1, RequestStatus::granted, {1, 2}, 7}, {2, RequestStatus::pending, {1}}}},
        {.primitive = Primitive::floor_release, .request = 65535, .beneficiary = 3},
        {.primitive = Primitive::error, .error = Error::unknown_mandatory_attribute, .error_details = "\x62"},
        {.primitive = Primitive::hello_ack, .supported = {Primitive::hello, Primitive::hello_ack, Primitive::error}},
        {.primitive = Primitive::conference_control, .data = std::string(1000, 'x')},
    };
    for (const Message& message : messages) {
        Message read_back;
        EXPECT_EQ(read(write(message), read_back), Error::none);
        EXPECT_EQ(read_back, message);
    }
}

TEST(BfcpMessages, AreRefusedWhenTheyAreWrong) {
    const auto changed = [](size_t place, int value) {
        std::string text = pending_bytes;
        text[place] = static_cast<char>(value);
        return text;
    };
    const struct {
        const char* what;
        std::string text;
        Error error;
    } cases[] = {
        {"nothing", "", Error::wrong_length},
        {"half a header", request_bytes.substr(0, 11), Error::wrong_length},
        {"shorter than it says", pending_bytes.substr(0, 24), Error::wrong_length},
        {"longer than it says", pending_bytes + "more", Error::wrong_length},
        {"version 0", changed(0, 0), Error::unsupported_version},
        {"version 3", changed(0, 0x60), Error::unsupported_version},
        {"a fragment", changed(0, 0x48), Error::unreadable},
        {"an attribute without room for itself", changed(13, 1), Error::unreadable},
        {"an attribute beyond the end", changed(13, 17), Error::unreadable},
        {"a group shorter than its number", changed(13, 3), Error::unreadable},
        {"a group inside its own kind", changed(20, 17 << 1 | 1), Error::unreadable},
        {"an unknown attribute that matters", changed(12, 99 << 1 | 1), Error::unknown_mandatory_attribute},
        {"an unknown attribute", changed(12, 99 << 1), Error::none},
    };
    for (const auto& one : cases) {
        Message message;
        EXPECT_EQ(read(one.text, message), one.error) << one.what;
    }
}

// It goes back in the refusal, which has no room for more.
TEST(BfcpMessages, NameTheAttributeThatIsUnknown) {
    std::string text =
        write({.primitive = Primitive::error, .error = Error::other, .error_details = std::string(250, 'x')});
    text += bytes({99 << 1 | 1, 4, 0, 0});
    ++text[3];
    Message message;
    EXPECT_EQ(read(text, message), Error::unknown_mandatory_attribute);
    EXPECT_EQ(message.error_details, bytes({99 << 1}));
}

TEST(BfcpMessages, TravelInPiecesWhenTheyAreLong) {
    const std::string text =
        write({.primitive = Primitive::conference_control, .transaction = 7, .data = std::string(5000, 'x')});
    std::vector<std::string> pieces = fragments_of(text);
    ASSERT_EQ(pieces.size(), 5U);
    Message part;
    EXPECT_EQ(read(pieces[0], part), Error::unreadable) << "alone";

    Fragments fragments;
    std::string beyond_the_end = pieces[4], too_short = pieces[1];
    beyond_the_end[13] = '\x7F';
    too_short.pop_back();
    EXPECT_FALSE(fragments.take(beyond_the_end));
    EXPECT_FALSE(fragments.take(too_short));
    std::ranges::reverse(pieces);
    for (size_t i = 0; i < 4; ++i) {
        EXPECT_FALSE(fragments.take(pieces[i]));
        EXPECT_FALSE(fragments.take(pieces[i])) << "twice";
    }
    EXPECT_EQ(fragments.take(pieces[4]), text);
}

// Another implementation has the last word on what we write, and on what we read.
TEST(BfcpMessages, AreUnderstoodByOthers) {
    sip::Ref<mbuf> buffer(mbuf_alloc(100));
    mbuf_write_mem(buffer.get(), reinterpret_cast<const uint8_t*>(pending_bytes.data()), pending_bytes.size());
    mbuf_set_pos(buffer.get(), 0);
    sip::Ref<bfcp_msg> theirs;
    ASSERT_EQ(bfcp_msg_decode(theirs.out(), buffer.get()), 0);
    const bfcp_attr* information = bfcp_msg_attr(theirs.get(), BFCP_FLOOR_REQ_INFO);
    ASSERT_NE(information, nullptr);
    EXPECT_EQ(information->v.floorreqid, 789);
    const bfcp_attr* overall = bfcp_attr_subattr(information, BFCP_OVERALL_REQ_STATUS);
    ASSERT_NE(overall, nullptr);
    EXPECT_EQ(bfcp_attr_subattr(overall, BFCP_REQUEST_STATUS)->v.reqstatus.status, BFCP_PENDING);

    uint16_t floor = 543;
    sip::Ref<mbuf> written(mbuf_alloc(100));
    ASSERT_EQ(bfcp_msg_encode(written.get(), BFCP_VER1, false, BFCP_FLOOR_REQUEST, 0x01020304, 123, 234, 1,
                              BFCP_FLOOR_ID | BFCP_MANDATORY, 0, &floor),
              0);
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(written->buf), written->end), request_bytes);
}

}  // namespace zan::bfcp
