// The right to present as another implementation passes it: one that comes with the SIP library. It lives on the
// library's thread, so a stack has to run.
#pragma once

#include <atomic>
#include <chrono>
#include <mutex>
#include <string>

#include "platform/bfcp/seat.h"
#include "support/patience.h"

struct bfcp_conn;
struct bfcp_msg;

namespace zan::test {

class ForeignFloor {
public:
    explicit ForeignFloor(const std::string& host);
    ~ForeignFloor();

    // Its line in a session description, with the role that it takes.
    std::string line(const std::string& role) const;
    // What the other side's description says of it.
    void reads(const std::string& description);

    const bfcp::Seat& seat() const { return seat_; }  // there

    void asks();
    void gives_back();
    void says(const std::string& bytes);    // whatever they are
    std::atomic<bool> lets_present = true;  // the other side

    // What it was asked, and which answers it got: "FloorRequest", "Granted", "silence". A word is taken off, and all
    // before it.
    bool heard(const std::string& word);
    bool hears(const std::string& word, std::chrono::milliseconds limit = patience);

private:
    void on_message(const bfcp_msg& message);
    void on_answer(const bfcp_msg* message);
    void note(const std::string& word);

    const std::string host_;
    const bfcp::Seat given_{4321, 1234, 2};  // to the other side
    bfcp::Seat seat_;                        // there
    std::string far_end_;
    uint16_t far_port_ = 0, port_ = 0, request_ = 0;
    bfcp_conn* connection_ = nullptr;
    std::mutex guard_;
    std::string heard_;
};

}  // namespace zan::test
