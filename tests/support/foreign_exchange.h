// A registrar with proxy and telephones, all made by others: kamailio and baresip.
#pragma once

#include <string>

#include "support/foreign_program.h"

namespace zan::test {

bool exchange_is_installed();
bool foreign_phones_have_pictures();

// Everybody may register here whose password is "secret".
class ForeignExchange {
public:
    // Requests for conferences go to `conference_server`, and calls to whom nobody here has heard of to `outside`.
    explicit ForeignExchange(const std::string& address, const std::string& algorithm = "MD5",
                             const std::string& conference_server = "127.0.0.1",
                             const std::string& outside = "127.0.0.1");

private:
    Folder folder_;
    ForeignProgram kamailio_;
};

// Takes every call, hums one tone into it and keeps what it hears.
class ForeignPhone {
public:
    // A camera shows three upright stripes: red, green and blue.
    ForeignPhone(const std::string& number, const std::string& exchange, const std::string& address, int hertz = 440,
                 bool has_camera = false);
    // It speaks Opus only, as wide as that goes, and says what is in a file of 48 kHz.
    ForeignPhone(const std::string& number, const std::string& exchange, const std::string& address,
                 const std::string& sound);

    bool says(const std::string& text) const { return baresip_.says(text); }
    std::string recording() const;  // of the latest call

    // As if typed at the telephone: "video_dir", "sendrecv".
    void is_told(const std::string& command, const std::string& parameters) const;
    std::string snapshot() const;  // of what it sees: the path of a PNG; "" when it sees nothing

private:
    const std::string address_;
    Folder folder_;
    ForeignProgram baresip_;
};

}  // namespace zan::test
