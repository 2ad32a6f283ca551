// What both sides of a stream tell each other beside it: how it arrives, and what they would like.

#include <algorithm>
#include <random>
#include <utility>

#include "platform/media/rtp/rtp_stream.h"

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr ArrivalTime first_report = 1s;

// Reports of many calls that began together must not stay in step.
ArrivalTime spread(ArrivalTime interval) { return interval / 2 + interval * (std::random_device()() % 1000) / 1000; }

// A name that says nothing about the machine or its user.
std::string canonical_name(uint32_t ssrc) { return std::to_string(ssrc) + "@call"; }

}  // namespace

// Reads the control packets that wait, sends an empty packet if the stream was silent for too
// long, and a report when it is due. The answer is how long the caller may wait before the next
// call: 100 ms while closed or while nothing has been sent or heard.
std::chrono::milliseconds RtpStream::exchange_reports() {
    constexpr auto rarely = 100ms;
    const std::lock_guard lock(mutex_);
    if (closed_) return rarely;
    ports_.admit(PortPair::rtcp, sources_.admission(PortPair::rtcp, wall_clock(), is_secure()));
    ports_.receive(PortPair::rtcp, [&](std::span<uint8_t> bytes, const Endpoint& from, ArrivalTime at) {
        read_control(bytes, from, at);
    });
    const ArrivalTime now = wall_clock();
    if (keep_alive_ > 0s && remote_rtp_ && has_passed(keep_alive_, last_sent_, now)) {
        ports_.send(PortPair::rtp, remote_rtp_, {});
        last_sent_ = now;
    }
    if (!sent_packets_ && !reception_.has_source()) return rarely;
    const ArrivalTime interval = report_interval_.load();
    // The first report comes early: with an interval of 5 s it waits 0.5 to 1.5 s, later ones 2.5
    // to 7.5 s.
    if (next_report_ == ArrivalTime{}) next_report_ = now + spread(std::min(first_report, interval));
    // The wall clock may be set back: no report waits longer than it would after being sent.
    if (now >= next_report_ || next_report_ - now >= 2 * interval) {
        next_report_ = now + spread(interval);
        write_control();
    }
    // Rounded up: 0.4 ms cut to 0 would have the caller spin until the report is due.
    return std::chrono::ceil<std::chrono::milliseconds>(next_report_ - now);
}

void RtpStream::read_control(std::span<uint8_t> bytes, const Endpoint& from, ArrivalTime at) {
    if (!sources_.may_report(from, is_secure())) return;
    size_t size = bytes.size();
    // On a secure stream a control packet counts only once it is decrypted; without a key it is
    // dropped. Decryption may change its length, hence `size`.
    if (is_secure() && (!in_.crypto.is_on() || !in_.crypto.rtcp(bytes, size))) return;
    const auto report = read_report(bytes.first(size), ssrc_);
    if (!report) return;
    if (report->sender) {
        far_report_from_ = report->ssrc;
        far_report_ = report->sender;
        far_report_at_ = at;
    }
    grant(report->wishes, report->ssrc);
    if (!report->block) return;
    const ReportBlock& block = *report->block;
    ++far_.reports_about_us;
    // Who reports often tells of a moment only.
    const std::chrono::duration<double> seconds = at - std::exchange(far_loss_at_, at);
    const double loss = block.fraction_lost * 100.0 / 256;
    // The weight is half the seconds since the last report: after 0.5 s a loss of 25 % moves an
    // average of 0 to 6.25, after 2 s it replaces the average. If the clock went back, the weight
    // is 0.
    far_.far_loss += (loss - far_.far_loss) * std::clamp(seconds.count() / 2, 0.0, 1.0);
    hear_lost(block.lost);
    far_.far_received_packets = block.highest_sequence - static_cast<uint32_t>(block.lost);
    far_.far_jitter_ms = block.jitter * 1000.0 / clock_rate_;
    if (block.last_report) {
        const uint32_t now = middle_of(ntp_time(at.count()));
        // All three are in 1/65536 s: 49152 since our report left, less 32768 that the far end
        // held it, give 16384, thus 250 ms. Unsigned subtraction survives the wrap of the 32 bits.
        // A result below zero, or of a minute and more, is ignored.
        const auto trip = static_cast<int32_t>(now - block.last_report - block.delay_since_report);
        if (trip >= 0 && trip < 60 * 65536) far_.round_trip_ms = trip * 1000.0 / 65536;
        const auto own = std::ranges::find(own_reports_, block.last_report, &OwnReport::name);
        // Some far ends don't tell how long they waited with their answer: nobody knows what the line took then.
        if (own != own_reports_.end() && block.delay_since_report) {
            far_.answered_report = own->left;
            far_.bytes_before_answered = own->bytes_before;
            // An answer without sender info must not leave the way of an older one beside the new
            // report.
            far_.way_there_ms.reset();
            if (report->sender) {
                const uint32_t told = middle_of(report->sender->ntp);
                // The moment our report arrived by the far clock, less the moment it left by ours.
                // The difference between both clocks is in it, so it may be negative and only its
                // changes tell something.
                const auto way = static_cast<int32_t>(told - block.delay_since_report - block.last_report);
                far_.way_there_ms = way * 1000.0 / 65536;
            }
        }
    }
}

// Who counts copies, too, seems to lose fewer packets than none.
void RtpStream::hear_lost(int32_t lost) {
    const int32_t before = std::exchange(far_lost_, lost), copies = std::exchange(copies_since_report_, 0);
    if (before < 0 && lost >= 0) counted_copies_ = 0;  // it has begun anew
    // A total that falls shows that copies were counted as received. From 3 to 1, with 2 copies
    // since the last report and none counted before, gives 1 + 2 = 3 lost packets.
    far_.far_counts_copies = lost < before;
    if (lost < before) counted_copies_ += copies;
    far_.far_lost_packets = static_cast<uint32_t>(std::max(lost + counted_copies_, 0));
}

// Builds one packet from sender info, reception and wishes, so a wish sent between two reports
// also ends the period that the loss figures cover. The callers here hold mutex_ already. On a
// secure stream without a key nothing goes out in clear.
bool RtpStream::write_control(const Wishes& wishes, bool goodbye) {
    if (is_secure() && !out_.crypto.is_on()) return false;
    const ArrivalTime now = wall_clock();
    Report report{.ssrc = ssrc_, .wishes = wishes, .goodbye = goodbye};
    const bool has_just_sent = sent_packets_ && !has_passed(1s, last_timestamp_at_, now);
    if (sent_packets_ != packets_at_report_ || has_just_sent) {
        // Both times in a sender report must mean the same instant, so the last RTP timestamp is
        // moved on to now: 20 ms at 90000 Hz add 1800.
        const auto since = static_cast<uint32_t>((now - last_timestamp_at_).count() * clock_rate_ / 1'000'000'000);
        report.sender = SenderInfo{ntp_time(now.count()), last_timestamp_ + since, sent_packets_,
                                   static_cast<uint32_t>(sent_bytes_)};
        packets_at_report_ = sent_packets_;
        // read_control() finds this entry by its name when the far end answers; the ring
        // overwrites the oldest.
        own_reports_[next_own_report_++ % own_reports_.size()] = {middle_of(report.sender->ntp), now,
                                                                  sent_bytes_ + far_.repeated_bytes};
    }
    if (reception_.has_source()) {
        ReportBlock block;
        block.ssrc = reception_.ssrc();
        const uint32_t expected = reception_.expected() - expected_at_report_;
        const uint32_t received = reception_.received() - received_at_report_;
        expected_at_report_ += expected;
        received_at_report_ += received;
        // 255 rather than 256 keeps a total loss within the byte; 10 lost of 200 give 12. Copies
        // may make more received than expected, then the field is left alone.
        if (expected > received) block.fraction_lost = static_cast<uint8_t>((expected - received) * 255 / expected);
        block.lost = static_cast<int32_t>(reception_.expected() - reception_.received());
        block.highest_sequence = reception_.highest();
        block.jitter = reception_.jitter();
        if (far_report_) {
            block.last_report = middle_of(far_report_->ntp);
            block.delay_since_report = static_cast<uint32_t>((now - far_report_at_).count() * 65536 / 1'000'000'000);
        }
        report.block = block;
    }
    alignas(8) std::array<uint8_t, 512> packet;
    size_t size = write_report(packet, report, canonical_name(ssrc_));
    if (is_secure() && !out_.crypto.rtcp(packet, size)) return false;
    return ports_.send(PortPair::rtcp, remote_rtcp_, {packet.data(), size});
}

void RtpStream::grant(const Wishes& wishes, uint32_t asker) {
    // 0 means that the packet didn't speak of it, so the older value stays. tell_rate() answers
    // whoever asked last.
    if (wishes.most_kbits) far_rates_.asked = wishes.most_kbits, far_rate_asker_ = asker;
    if (wishes.granted_kbits) far_rates_.granted = wishes.granted_kbits;
    if (wishes.carried_kbits) far_rates_.carried = wishes.carried_kbits;
    // A loss doesn't replace a request that still waits, whereas a new order does.
    if (wishes.picture_lost && !wanted_picture_) wanted_picture_ = PictureRequest::loss;
    // The same order may come several times, in case one gets lost.
    const std::pair request{asker, wishes.picture_request};
    if (wishes.picture_request && std::exchange(far_picture_request_, request) != request)
        wanted_picture_ = PictureRequest::order;
    for (const uint16_t number : wishes.missing_packets) send_again(number);
}

bool RtpStream::ask_for_picture(PictureRequest how) {
    const std::lock_guard lock(mutex_);
    if (closed_ || !reception_.has_source()) return false;
    Wishes wishes{.ssrc = reception_.ssrc(), .picture_lost = how == PictureRequest::loss};
    if (how == PictureRequest::order) wishes.picture_request = ++picture_requests_;
    return write_control(wishes);
}

bool RtpStream::ask_for_packets(std::span<const uint16_t> missing) {
    const std::lock_guard lock(mutex_);
    if (closed_ || !reception_.has_source() || missing.empty()) return false;
    return write_control(Wishes{.ssrc = reception_.ssrc(), .missing_packets = {missing.begin(), missing.end()}});
}

bool RtpStream::tell_carried(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    if (closed_ || !reception_.has_source()) return false;
    return write_control(Wishes{.ssrc = reception_.ssrc(), .carried_kbits = kbits});
}

void RtpStream::tell_rate(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    // Goes to whoever asked for a rate, which needn't be the source received here; before anybody
    // has asked there is nothing to answer.
    if (!closed_ && far_rate_asker_) write_control(Wishes{.ssrc = far_rate_asker_, .granted_kbits = kbits});
}

RtpStream::FarRates RtpStream::take_far_rates() {
    const std::lock_guard lock(mutex_);
    return std::exchange(far_rates_, {});
}

std::optional<PictureRequest> RtpStream::take_picture_request() {
    const std::lock_guard lock(mutex_);
    return std::exchange(wanted_picture_, std::nullopt);
}

// The far sender report ties an RTP timestamp to a time. If it is 2 s old and the packet's
// timestamp lies 90000 after its own at 90000 Hz, the age is 1 s. `now` is by our clock and the
// report by the far one, so the difference between them is in the result.
std::optional<ArrivalTime> RtpStream::age_of(uint32_t timestamp, ArrivalTime now) const {
    const std::lock_guard lock(mutex_);
    if (!far_report_ || far_report_from_ != reception_.ssrc()) return std::nullopt;
    const auto since_report = static_cast<int64_t>(ntp_time(now.count()) - far_report_->ntp);  // 2^-32 s
    // Signed, as a packet may be older than the report, and right across the wrap: 100 after
    // 4294967196 is 200.
    const auto report_to_packet = static_cast<int32_t>(timestamp - far_report_->timestamp);
    const double seconds = static_cast<double>(since_report) / 4294967296.0 - 1.0 * report_to_packet / clock_rate_;
    return std::chrono::duration_cast<ArrivalTime>(std::chrono::duration<double>(seconds));
}

}  // namespace zan::media
