// The far end of a call as far as presentations go: it writes down what this side wants, and a test speaks for it.
#pragma once

#include <string>

namespace zan::test {

// What this side has asked of the signalling since the last time, in its order: "asks; opens 512; closes; gives back".
std::string wanted();

// From now on the signalling refuses to open the channel, or to ask.
void cannot_open(bool refuses = true);
void cannot_ask(bool refuses = true);

}  // namespace zan::test
