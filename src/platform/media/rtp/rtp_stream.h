// One stream of media between two ends: its ports, its keys, its packets both ways and the reports about them.
// It knows nothing of what the packets carry. Any thread may call it; no call waits for the network.
#pragma once

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "platform/media/channel_record.h"
#include "platform/media/rtp/correction_packets.h"
#include "platform/media/rtp/known_sources.h"
#include "platform/media/rtp/paced_packets.h"
#include "platform/media/rtp/port_pair.h"
#include "platform/media/rtp/reception.h"
#include "platform/media/rtp/rtcp.h"
#include "platform/media/rtp/secure_rtp.h"
#include "platform/media/rtp/sent_packets.h"

namespace zan::media {

// Since the stream began. What the far end tells of our packets is empty until its first report.
struct StreamCounters {
    uint32_t sent_packets = 0;
    uint64_t sent_bytes = 0;
    uint32_t repeated_packets = 0;  // sent once more, because the far end missed them
    uint64_t repeated_bytes = 0;
    uint32_t received_packets = 0;
    uint64_t received_bytes = 0;
    uint32_t expected_packets = 0;
    uint32_t lost_packets = 0;
    double jitter_ms = 0;
    uint32_t reports_about_us = 0;
    uint32_t far_lost_packets = 0;
    uint32_t far_received_packets = 0;  // from any number on: only changes count
    bool far_counts_copies = false;     // else nobody knows what gets lost while copies are sent
    double far_loss = 0;                // percent, since the report before
    double far_jitter_ms = 0;
    double round_trip_ms = 0;
    // The report of ours that the far end answered last: when it left, what had been sent before it, and how long it
    // took to the far end, by a clock that nobody knows. Not every far end tells the time.
    ArrivalTime answered_report{};
    uint64_t bytes_before_answered = 0;
    std::optional<double> way_there_ms{};
};

// For streams without telephone events
constexpr uint32_t no_event_type = 0xffffffff;

// Two ways of asking for a picture that stands alone; the far end says which it understands.
enum class PictureRequest { loss, order };  // PLI, FIR

class RtpStream {
public:
    explicit RtpStream(PortPair ports);
    ~RtpStream() { close(); }

    uint16_t port(PortPair::Part part) const { return ports_.port(part); }

    // One more stream on the same ports, for another source of each side. Addresses, keys and the end are this one's.
    std::shared_ptr<RtpStream> branch();
    // Where the descriptions name the sources: ours, and the one of the far end that a branch belongs to.
    void speak_as(uint32_t ssrc);
    void follow(uint32_t ssrc);

    // Says goodbye and frees the ports at once.
    void close();

    void send_from(const Endpoint& local);
    // Where the far end's description says: what comes from elsewhere is not heard. Without a port nothing leaves.
    void send_to(const Endpoint& rtp, const Endpoint& rtcp);
    bool has_far_end() const;
    void set_tolerance(Tolerance tolerance);
    // Behind some networks the far end is only reached where its packets come from.
    void follow_source(bool on);
    void set_dscp(uint32_t dscp);
    void set_keep_alive(std::chrono::seconds interval);
    void set_clock_rate(uint32_t clock_rate);
    void report_every(std::chrono::milliseconds interval) { report_interval_ = interval; }

    // Once a direction is secure nothing leaves, or is taken, in the clear: also while its key is still missing.
    void set_secure(Direction direction, bool on);
    bool is_encrypted() const;  // in one direction at least
    bool set_key(Direction direction, const CryptoRecord& crypto);

    // For a conference, which has sound alone: whose is mixed into ours, and whether the far end says that it mixes
    // any, or this one, into its.
    void mix_in(std::span<const uint32_t> sources);
    bool far_end_mixes() const;
    bool far_end_mixes(uint32_t ssrc) const;
    uint32_t ssrc() const;
    uint32_t far_ssrc() const;  // 0: nobody has spoken yet

    // `matters_more`: than others, if it gets lost.
    bool send(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload,
              bool matters_more = false);

    // What `send` is given waits from now on, and leaves at this rate (kbit/s) while somebody runs `send_waiting`. With
    // 0 that comes to its end, and what still waits never leaves.
    void pace(uint32_t kbits);
    void send_waiting();
    // Only what the far end has asked for leaves of it.
    void drop_waiting();
    // How long a packet has to wait that is sent now.
    std::chrono::nanoseconds wait() const;

    // `taker` gets the packets that belong to the stream, `restarted` with the first of a new source. Packets of
    // `event_type` don't count for the jitter.
    using Taker = std::function<void(const RtpPacket& packet, ArrivalTime at, bool restarted)>;
    void receive(uint32_t event_type, const Taker& taker);

    // Reads and writes the reports that are due. Answers how long the next one of ours has time.
    std::chrono::milliseconds exchange_reports();

    StreamCounters counters() const;
    std::optional<Unheard> unheard() const;

    // For pictures. Requests leave at once.
    bool ask_for_picture(PictureRequest how);
    bool ask_for_packets(std::span<const uint16_t> missing);
    // Once, when the far end has asked for a picture that stands alone.
    std::optional<PictureRequest> take_picture_request();
    // Rates in kbit/s: what we keep to since the far end asked us.
    void tell_rate(uint32_t kbits);
    // How much of what the far end sends gets through.
    bool tell_carried(uint32_t kbits);
    struct FarRates {
        std::optional<uint32_t> asked{}, granted{}, carried{};
    };
    // What the far end has asked for, granted and told since the last call.
    FarRates take_far_rates();
    // So many of the newest packets are sent again when the far end misses them; see SentPackets.
    void keep_sent(size_t packets, uint8_t resent_type = 0);
    // What the far end sends again as a stream of its own, by its payload type, comes as what it was.
    using ResentTypes = std::vector<std::pair<uint8_t, uint8_t>>;
    void expect_resent(ResentTypes types);
    // Behind each marked packet go corrections, so many for 255 packets that matter more, and for others; see
    // CorrectionWriter.
    void correct(const CorrectionTypes& types, uint8_t for_more, uint8_t for_others);
    // `receive` hands them on, too.
    void expect_corrections(const CorrectionTypes& types);
    // Of each packet, right behind it, for far ends that can do nothing else about a loss.
    void send_copies(uint32_t copies);
    // How long ago the far end took what bears this timestamp. Its clock may be wrong, but sound and pictures of one
    // far end are wrong alike. Nothing until the source that is heard has reported.
    std::optional<ArrivalTime> age_of(uint32_t timestamp, ArrivalTime now) const;

    // What a driver waits for; -1 when closed.
    int socket(PortPair::Part part) const;

private:
    struct Way {
        SecureRtp crypto;
        bool is_secure = false;
    };

    template <class... Given, class... Values>
    void tell_branches(void (RtpStream::*what)(Given...), const Values&... values) {
        for (const auto& branch : branches_) (branch.get()->*what)(values...);
    }
    void read_control(std::span<uint8_t> packet, const Endpoint& from, ArrivalTime at);
    bool write_control(const Wishes& wishes = {}, bool goodbye = false);
    void hear_lost(int32_t lost);
    void grant(const Wishes& wishes, uint32_t asker);
    void send_again(uint16_t number);
    bool leave_or_wait(PacedPackets::Packet packet);
    bool leave(const PacedPackets::Packet& packet);
    bool send_packet(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload);
    void keep_newcomer(std::span<const uint8_t> packet, ArrivalTime at);
    void hand_on(std::span<uint8_t> bytes, ArrivalTime at, bool restarted, const Taker& taker);
    std::span<uint8_t> as_it_was(std::span<uint8_t> bytes, const RtpPacket& resent, uint8_t payload_type) const;
    bool corrects() const { return corrections_for_more_ || corrections_for_others_; }
    // Reports travel both ways even when the media doesn't.
    bool is_secure() const { return out_.is_secure || in_.is_secure; }
    Way& way(Direction direction) { return direction == media::send ? out_ : in_; }

    mutable std::mutex mutex_;
    PortPair ports_;
    std::vector<std::shared_ptr<RtpStream>> branches_;
    bool closed_ = false;
    Endpoint remote_rtp_, remote_rtcp_;
    KnownSources sources_;
    bool follows_source_ = false;
    std::chrono::seconds keep_alive_{0};
    uint32_t clock_rate_ = 8000;

    Way out_{SecureRtp(SecureRtp::Use::protect)};
    Way in_{SecureRtp(SecureRtp::Use::open)};

    uint32_t ssrc_;
    std::vector<uint32_t> mixed_, mixed_by_far_end_;
    uint16_t sequence_;
    uint32_t last_timestamp_ = 0;
    ArrivalTime last_timestamp_at_{}, last_sent_{};
    uint32_t sent_packets_ = 0;
    uint64_t sent_bytes_ = 0;
    PacedPackets paced_;
    std::condition_variable paced_changes_;

    Reception reception_;
    std::vector<std::pair<std::vector<uint8_t>, ArrivalTime>> newcomers_;  // packets of who may be the next to speak
    uint64_t received_bytes_ = 0;

    std::atomic<std::chrono::milliseconds> report_interval_{std::chrono::seconds(5)};
    ArrivalTime next_report_{};
    struct OwnReport {
        uint32_t name = 0;  // by which the far end answers it
        ArrivalTime left{};
        uint64_t bytes_before = 0;
    };
    std::array<OwnReport, 32> own_reports_{};
    size_t next_own_report_ = 0;
    uint32_t packets_at_report_ = 0;
    uint32_t expected_at_report_ = 0, received_at_report_ = 0;
    uint32_t far_report_from_ = 0;
    std::optional<SenderInfo> far_report_;
    ArrivalTime far_report_at_{};
    ArrivalTime far_loss_at_{};
    StreamCounters far_;  // only the fields about the far end's view
    int32_t far_lost_ = 0, counted_copies_ = 0;
    uint32_t copies_ = 0;
    int32_t copies_since_report_ = 0;

    uint8_t picture_requests_ = 0;
    std::pair<uint32_t, std::optional<uint8_t>> far_picture_request_;  // who asked, the number
    std::optional<PictureRequest> wanted_picture_;
    FarRates far_rates_;
    uint32_t far_rate_asker_ = 0;
    SentPackets sent_;
    uint8_t resent_type_ = 0;
    ResentTypes resent_types_;
    CorrectionTypes correction_types_;
    uint8_t corrections_for_more_ = 0, corrections_for_others_ = 0;
    CorrectionWriter corrections_;
    CorrectionReader corrected_;
};

}  // namespace zan::media
