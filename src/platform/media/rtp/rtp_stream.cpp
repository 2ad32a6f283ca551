#include "platform/media/rtp/rtp_stream.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <random>
#include <utility>

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr ArrivalTime first_report = 1s;
constexpr ArrivalTime report_interval = 5s;

uint32_t random_number() {
    static thread_local std::random_device source;
    return source();
}

// Reports of many calls that began together must not stay in step.
ArrivalTime spread(ArrivalTime interval) { return interval / 2 + interval * (random_number() % 1000) / 1000; }

// A name that says nothing about the machine or its user.
std::string canonical_name(uint32_t ssrc) { return std::to_string(ssrc) + "@call"; }

}  // namespace

RtpStream::RtpStream(PortPair ports)
    : ports_(std::move(ports)), ssrc_(random_number()), sequence_(static_cast<uint16_t>(random_number() & 0x7fff)) {}

std::shared_ptr<RtpStream> RtpStream::branch() {
    const std::lock_guard lock(mutex_);
    const auto made = branches_.emplace_back(std::make_shared<RtpStream>(ports_.branch()));
    made->remote_rtp_ = remote_rtp_;
    made->remote_rtcp_ = remote_rtcp_;
    made->sources_ = sources_;
    made->follows_source_ = follows_source_;
    for (const auto& [own, its] : {std::pair{&out_, &made->out_}, {&in_, &made->in_}}) {
        its->is_secure = own->is_secure;
        if (own->crypto.is_on()) its->crypto.set_key(own->crypto.key());
    }
    return made;
}

void RtpStream::speak_as(uint32_t ssrc) {
    const std::lock_guard lock(mutex_);
    ssrc_ = ssrc;
}

void RtpStream::follow(uint32_t ssrc) {
    const std::lock_guard lock(mutex_);
    ports_.follow(ssrc);
}

void RtpStream::close() {
    const std::lock_guard lock(mutex_);
    if (closed_) return;
    closed_ = true;
    tell_branches(&RtpStream::close);
    if (sent_packets_ || reception_.has_source()) write_control({}, true);
    ports_.close();
}

void RtpStream::send_from(const Endpoint& local) {
    const std::lock_guard lock(mutex_);
    ports_.send_from(local);
    tell_branches(&RtpStream::send_from, local);
}

void RtpStream::send_to(const Endpoint& rtp, const Endpoint& rtcp) {
    const std::lock_guard lock(mutex_);
    remote_rtp_ = rtp;
    remote_rtcp_ = rtcp;
    // A far end that wants to hear nothing for a while may still play music, from where it was.
    if (rtp) sources_.name(rtp, wall_clock());
    tell_branches(&RtpStream::send_to, rtp, rtcp);
}

bool RtpStream::has_far_end() const {
    const std::lock_guard lock(mutex_);
    return static_cast<bool>(remote_rtp_);
}

void RtpStream::set_tolerance(Tolerance tolerance) {
    const std::lock_guard lock(mutex_);
    sources_.set_tolerance(tolerance);
}

void RtpStream::follow_source(bool on) {
    const std::lock_guard lock(mutex_);
    follows_source_ = on;
}

void RtpStream::set_dscp(uint32_t dscp) {
    const std::lock_guard lock(mutex_);
    ports_.set_dscp(dscp);
}

void RtpStream::set_keep_alive(std::chrono::seconds interval) {
    const std::lock_guard lock(mutex_);
    keep_alive_ = interval;
}

void RtpStream::set_clock_rate(uint32_t clock_rate) {
    const std::lock_guard lock(mutex_);
    clock_rate_ = clock_rate;
    reception_.set_clock_rate(clock_rate);
}

void RtpStream::set_secure(Direction direction, bool on) {
    const std::lock_guard lock(mutex_);
    way(direction).is_secure = on;
    tell_branches(&RtpStream::set_secure, direction, on);
}

bool RtpStream::is_encrypted() const {
    const std::lock_guard lock(mutex_);
    return is_secure();
}

bool RtpStream::set_key(Direction direction, const CryptoRecord& crypto) {
    const std::lock_guard lock(mutex_);
    for (const auto& branch : branches_) branch->set_key(direction, crypto);
    return way(direction).crypto.set_key(crypto);
}

bool RtpStream::send(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload,
                     bool matters_more) {
    const std::lock_guard lock(mutex_);
    if (corrects()) corrections_.add({payload_type, marker, sequence_, timestamp, ssrc_, payload});
    const bool is_sent = send_packet(payload_type, timestamp, marker, payload);
    if (!corrects() || !marker) return is_sent;
    const auto type = static_cast<uint8_t>(correction_types_.payload_type);
    for (const auto& correction : corrections_.write(matters_more ? corrections_for_more_ : corrections_for_others_))
        send_packet(type, timestamp, false, correction);
    return is_sent;
}

bool RtpStream::send_packet(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload) {
    alignas(8) std::array<uint8_t, 1500> packet;
    const size_t wrapping = corrects() ? 1 : 0;
    size_t size = rtp_head_size + wrapping + payload.size();
    if (size + SecureRtp::trailer > packet.size()) return false;
    if (closed_ || (out_.is_secure && !out_.crypto.is_on())) return false;
    if (wrapping) packet[rtp_head_size] = payload_type;
    const auto outer_type = wrapping ? static_cast<uint8_t>(correction_types_.wrapped_as) : payload_type;
    write_rtp_head(std::span(packet).first<rtp_head_size>(), {outer_type, marker, sequence_, timestamp, ssrc_});
    std::memcpy(&packet[rtp_head_size + wrapping], payload.data(), payload.size());
    // The number is used up even when the packet can't leave: SRTP must never see it twice.
    ++sequence_;
    // In a stream of its own it is encrypted once more.
    const auto resent_type = wrapping ? static_cast<uint8_t>(correction_types_.resent_as) : resent_type_;
    if (resent_type) sent_.add({packet.data(), size}, resent_type);
    if (out_.is_secure && !out_.crypto.rtp(packet, size)) return false;
    if (!resent_type) sent_.add({packet.data(), size}, 0);
    if (!ports_.send(PortPair::rtp, remote_rtp_, {packet.data(), size})) return false;
    last_timestamp_ = timestamp;
    last_sent_ = wall_clock();
    ++sent_packets_;
    sent_bytes_ += payload.size();
    return true;
}

void RtpStream::receive(uint32_t event_type, const Taker& taker) {
    const std::lock_guard lock(mutex_);
    ports_.receive(PortPair::rtp, [&](std::span<uint8_t> bytes, const Endpoint& from, ArrivalTime at) {
        if (looks_like_rtcp(bytes)) return read_control(bytes, from, at);
        size_t size = bytes.size();
        if (size < rtp_head_size) return;
        if (!sources_.may_speak(from, at, in_.is_secure)) return sources_.refused(from, at);
        if (in_.is_secure && (!in_.crypto.is_on() || !in_.crypto.rtp(bytes, size))) return;
        bytes = bytes.first(size);
        const auto packet = read_rtp(bytes);
        if (!packet) return;
        sources_.spoke(from, at);
        const auto resent = std::ranges::find(resent_types_, packet->payload_type, &ResentTypes::value_type::first);
        if (resent != resent_types_.end()) {
            bytes = as_it_was(bytes, *packet, resent->second);
            return hand_on(bytes, at, false, taker);
        }
        const auto verdict = reception_.take(*packet, at, packet->payload_type != event_type);
        if (verdict == Reception::Verdict::ignored) return keep_newcomer(bytes, at);
        received_bytes_ += packet->payload.size();
        if (follows_source_ && remote_rtp_ && !(remote_rtp_ == from)) {
            remote_rtp_ = from;
            remote_rtcp_ = from.with_port(static_cast<uint16_t>(from.port + 1));
        }
        bool is_first = verdict == Reception::Verdict::restarted;
        for (auto& [before, arrival] : std::exchange(newcomers_, {}))
            if (verdict == Reception::Verdict::restarted)
                hand_on(before, arrival, std::exchange(is_first, false), taker);
        hand_on(bytes, at, is_first, taker);
    });
    // Only now it is known who speaks, also when his packets had to wait for us: his next one finds room.
    ports_.admit(PortPair::rtp, sources_.admission(PortPair::rtp, wall_clock(), in_.is_secure));
}

// When a server switches to somebody else, his first word has come before it is sure that nobody else speaks.
void RtpStream::keep_newcomer(std::span<const uint8_t> packet, ArrivalTime at) {
    constexpr size_t most = 256;
    if (reception_.candidates() <= 1) newcomers_.clear();
    if (newcomers_.size() < most) newcomers_.emplace_back(std::vector(packet.begin(), packet.end()), at);
}

void RtpStream::exchange_reports() {
    const std::lock_guard lock(mutex_);
    if (closed_) return;
    ports_.admit(PortPair::rtcp, sources_.admission(PortPair::rtcp, wall_clock(), is_secure()));
    ports_.receive(PortPair::rtcp, [&](std::span<uint8_t> bytes, const Endpoint& from, ArrivalTime at) {
        read_control(bytes, from, at);
    });
    const ArrivalTime now = wall_clock();
    if (keep_alive_ > 0s && remote_rtp_ && has_passed(keep_alive_, last_sent_, now)) {
        ports_.send(PortPair::rtp, remote_rtp_, {});
        last_sent_ = now;
    }
    if (!sent_packets_ && !reception_.has_source()) return;
    if (next_report_ == ArrivalTime{}) next_report_ = now + spread(first_report);
    // The wall clock may be set back: no report waits longer than it would after being sent.
    if (now < next_report_ && next_report_ - now < 2 * report_interval) return;
    next_report_ = now + spread(report_interval);
    write_control();
}

void RtpStream::read_control(std::span<uint8_t> bytes, const Endpoint& from, ArrivalTime at) {
    if (!sources_.may_report(from, is_secure())) return;
    size_t size = bytes.size();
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
    far_.far_loss = block.fraction_lost * 100.0 / 256;
    far_.far_lost_packets = block.lost > 0 ? static_cast<uint32_t>(block.lost) : 0;
    far_.far_jitter_ms = block.jitter * 1000.0 / clock_rate_;
    if (block.last_report) {
        const uint32_t now = middle_of(ntp_time(at.count()));
        const auto trip = static_cast<int32_t>(now - block.last_report - block.delay_since_report);
        if (trip >= 0 && trip < 60 * 65536) far_.round_trip_ms = trip * 1000.0 / 65536;
    }
}

bool RtpStream::write_control(const Wishes& wishes, bool goodbye) {
    if (is_secure() && !out_.crypto.is_on()) return false;
    const ArrivalTime now = wall_clock();
    Report report{.ssrc = ssrc_, .wishes = wishes, .goodbye = goodbye};
    if (sent_packets_ != packets_at_report_) {
        const auto since = static_cast<uint32_t>((now - last_sent_).count() * clock_rate_ / 1'000'000'000);
        report.sender = SenderInfo{ntp_time(now.count()), last_timestamp_ + since, sent_packets_,
                                   static_cast<uint32_t>(sent_bytes_)};
        packets_at_report_ = sent_packets_;
    }
    if (reception_.has_source()) {
        ReportBlock block;
        block.ssrc = reception_.ssrc();
        const uint32_t expected = reception_.expected() - expected_at_report_;
        const uint32_t received = reception_.received() - received_at_report_;
        expected_at_report_ += expected;
        received_at_report_ += received;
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

bool RtpStream::ask_for_rate(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    if (closed_ || !reception_.has_source()) return false;
    return write_control(Wishes{.ssrc = reception_.ssrc(), .most_kbits = kbits});
}

bool RtpStream::tell_carried(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    if (closed_ || !reception_.has_source()) return false;
    return write_control(Wishes{.ssrc = reception_.ssrc(), .carried_kbits = kbits});
}

void RtpStream::tell_rate(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    if (!closed_ && far_rate_asker_) write_control(Wishes{.ssrc = far_rate_asker_, .granted_kbits = kbits});
}

RtpStream::FarRates RtpStream::take_far_rates() {
    const std::lock_guard lock(mutex_);
    return std::exchange(far_rates_, {});
}

void RtpStream::grant(const Wishes& wishes, uint32_t asker) {
    if (wishes.most_kbits) far_rates_.asked = wishes.most_kbits, far_rate_asker_ = asker;
    if (wishes.granted_kbits) far_rates_.granted = wishes.granted_kbits;
    if (wishes.carried_kbits) far_rates_.carried = wishes.carried_kbits;
    if (wishes.picture_lost) is_picture_wanted_ = true;
    // The same order may come several times, in case one gets lost.
    const std::pair request{asker, wishes.picture_request};
    if (wishes.picture_request && std::exchange(far_picture_request_, request) != request) is_picture_wanted_ = true;
    for (const uint16_t number : wishes.missing_packets) send_again(number);
}

void RtpStream::send_again(uint16_t number) {
    auto [packet, in_own_stream] = sent_.again(number);
    if (packet.empty()) return;
    if (in_own_stream && out_.is_secure) {
        size_t size = packet.size();
        packet.resize(size + SecureRtp::trailer);
        if (!out_.crypto.is_on() || !out_.crypto.rtp(packet, size)) return;
        packet.resize(size);
    }
    ports_.send(PortPair::rtp, remote_rtp_, packet);
    ++far_.repeated_packets;
}

void RtpStream::hand_on(std::span<uint8_t> bytes, ArrivalTime at, bool restarted, const Taker& taker) {
    if (!corrected_.expects_any()) {
        if (const auto packet = read_rtp(bytes)) taker(*packet, at, restarted);
        return;
    }
    if (restarted) corrected_.forget();
    for (const RtpPacket& packet : corrected_.read(bytes)) taker(packet, at, std::exchange(restarted, false));
}

// Nothing when it is no packet that could have been missed.
std::span<uint8_t> RtpStream::as_it_was(std::span<uint8_t> bytes, const RtpPacket& resent, uint8_t payload_type) const {
    constexpr size_t number_size = 2;
    if (!reception_.has_source() || resent.payload.size() <= number_size) return {};
    const uint16_t number = read16(resent.payload.data());
    if (static_cast<int16_t>(number - reception_.highest()) > 0) return {};
    bytes = unwrapped(bytes, resent, number_size, payload_type);
    write16(&bytes[2], number);
    write32(&bytes[8], reception_.ssrc());
    return bytes;
}

bool RtpStream::is_picture_wanted() {
    const std::lock_guard lock(mutex_);
    return std::exchange(is_picture_wanted_, false);
}

void RtpStream::keep_sent(size_t packets, uint8_t resent_type) {
    const std::lock_guard lock(mutex_);
    sent_.keep(packets);
    resent_type_ = resent_type;
}

void RtpStream::expect_resent(ResentTypes types) {
    const std::lock_guard lock(mutex_);
    resent_types_ = std::move(types);
}

void RtpStream::correct(const CorrectionTypes& types, uint8_t for_more, uint8_t for_others) {
    const std::lock_guard lock(mutex_);
    correction_types_ = types;
    corrections_for_more_ = types.payload_type ? for_more : 0;
    corrections_for_others_ = types.payload_type ? for_others : 0;
    if (!corrects()) corrections_ = {};
}

void RtpStream::expect_corrections(const CorrectionTypes& types) {
    const std::lock_guard lock(mutex_);
    corrected_.expect(types);
}

std::optional<ArrivalTime> RtpStream::age_of(uint32_t timestamp, ArrivalTime now) const {
    const std::lock_guard lock(mutex_);
    if (!far_report_ || far_report_from_ != reception_.ssrc()) return std::nullopt;
    const auto since_report = static_cast<int64_t>(ntp_time(now.count()) - far_report_->ntp);  // 2^-32 s
    const auto report_to_packet = static_cast<int32_t>(timestamp - far_report_->timestamp);
    const double seconds = static_cast<double>(since_report) / 4294967296.0 - 1.0 * report_to_packet / clock_rate_;
    return std::chrono::duration_cast<ArrivalTime>(std::chrono::duration<double>(seconds));
}

int RtpStream::socket(PortPair::Part part) const {
    const std::lock_guard lock(mutex_);
    return ports_.socket(part);
}

std::optional<Unheard> RtpStream::unheard() const {
    const std::lock_guard lock(mutex_);
    return sources_.unheard();
}

StreamCounters RtpStream::counters() const {
    const std::lock_guard lock(mutex_);
    StreamCounters counters = far_;
    counters.sent_packets = sent_packets_;
    counters.sent_bytes = sent_bytes_;
    counters.received_packets = reception_.received();
    counters.received_bytes = received_bytes_;
    counters.expected_packets = reception_.expected();
    counters.lost_packets = reception_.lost();
    counters.jitter_ms = reception_.jitter_ms();
    return counters;
}

}  // namespace zan::media
