/*
 * Checks that text which doesn't fit its field is cut to leave room for the end, and that reading
 * stops at the field's edge.
 */
#include "common/text.h"

#include <gtest/gtest.h>

using namespace zan;

TEST(text, ALongTextIsCutInsideItsField) {
    char field[6];
    EXPECT_FALSE(copy_text(field, "123456"));
    EXPECT_EQ(text_of(field), "12345");
    EXPECT_TRUE(copy_text(field, "12345"));
    // The last letter takes two bytes, so 4 + 2 + 1 for the end makes 7, one too many, and the
    // letter is dropped whole. With "123" before it, it fits exactly.
    EXPECT_FALSE(copy_text(field, "1234\u00e9"));
    EXPECT_EQ(text_of(field), "1234") << "the name goes on to the client, and ends with a whole letter";
    EXPECT_TRUE(copy_text(field, "123\u00e9"));
}

TEST(text, AFieldWithoutItsEndIsReadToItsEdge) {
    const char field[4] = {'a', 'b', 'c', 'd'};
    EXPECT_EQ(text_of(field), "abcd");
}
