// Anybody may link the library to a product: nothing that it loads binds them to the GPL.

#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>
#include <regex>
#include <set>
#include <sstream>

namespace {

std::string answer_to(const std::string& command) {
    std::string text;
    FILE* pipe = popen(command.c_str(), "r");
    for (int letter = 0; pipe && (letter = fgetc(pipe)) != EOF;) text += static_cast<char>(letter);
    if (pipe) pclose(pipe);
    return text;
}

// What holds for a package as a whole; empty where it doesn't say so in the usual form.
std::string licence_of(const std::string& package) {
    std::ifstream file("/usr/share/doc/" + package + "/copyright");
    std::string licence;
    bool is_of_all = false;
    for (std::string line; std::getline(file, line);) {
        if (line.empty()) is_of_all = false;
        if (std::regex_match(line, std::regex("Files: *\\* *"))) is_of_all = true;
        if (is_of_all && line.starts_with("License:")) licence = line.substr(line.find_first_not_of(' ', 8));
    }
    return licence;
}

}  // namespace

TEST(Library, LoadsNothingUnderTheGpl) {
    const std::string needed = answer_to("ldd " ZAN_BUILD "/libzan_call_service.so");
    std::string paths;  // packages know them with and without /usr
    const std::regex path("=> /(?:usr/)?(\\S+)");
    for (std::sregex_iterator found(needed.begin(), needed.end(), path), end; found != end; ++found)
        paths += " /" + found->str(1) + " /usr/" + found->str(1);
    std::istringstream owners(answer_to("dpkg -S" + paths + " 2>/dev/null"));
    std::set<std::string> packages;
    for (std::string line; std::getline(owners, line);) packages.insert(line.substr(0, line.find(':')));
    ASSERT_GT(packages.size(), 20) << needed;

    // Their tools are under the GPL, their libraries aren't.
    for (const char* known : {"libcom-err2", "libdw1", "libelf1", "libidn2-0", "libkeyutils1"}) packages.erase(known);
    for (const std::string& package : packages) {
        const std::string licence = licence_of(package);
        EXPECT_FALSE(licence.starts_with("GPL") && licence.find(" or ") == std::string::npos)
            << package << ": " << licence;
    }
}
