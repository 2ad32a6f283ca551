// The handbook in docs/ says what the service does now.

#include <gtest/gtest.h>

#include <fstream>
#include <sstream>

// Gives an empty string for a file that can't be read.
static std::string text_of_file(const std::string& path) {
    std::ostringstream text;
    text << std::ifstream(path).rdbuf();
    return text.str();
}

TEST(Handbook, IsCurrent) {
    for (const std::string list : {"commands.md", "events.md", "settings.md"}) {
        const std::string now = text_of_file(ZAN_BUILD "/handbook/" + list);
        // Without this, two missing files would both read as empty and pass as equal.
        EXPECT_FALSE(now.empty());
        // Compared inside EXPECT_TRUE, so that a failure prints the short hint and not two whole
        // documents.
        EXPECT_TRUE(text_of_file(ZAN_SOURCE "/docs/" + list) == now)
            << "docs/" << list << " is old: cp " ZAN_BUILD "/handbook/*.md docs/";
    }
}
