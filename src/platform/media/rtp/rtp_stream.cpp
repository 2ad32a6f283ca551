/*
 * Carries one RTP stream in both directions. What is sent passes leave_or_wait, which lets it go
 * at once or queues it for send_waiting, and then leave, which adds copies and corrections;
 * send_packet numbers, encrypts and keeps it. What arrives is checked by its address, decrypted,
 * judged by the reception and handed to the taker, with resent and corrected packets put back into
 * their old form. One mutex guards all state: the public methods take it, the private helpers
 * count on it being held. Branches share the ports and are told of changes while their parent is
 * locked.
 */
#include "platform/media/rtp/rtp_stream.h"

#include <algorithm>
#include <array>
#include <cstring>
#include <random>
#include <utility>

namespace zan::media {

namespace {

uint32_t random_number() { return std::random_device()(); }

// Some telephones take each copy of a packet for number 0, and miss thousands where that isn't far away.
constexpr uint16_t far_from_0 = 3000;

// Numbers from 3000 to 62535 are far enough from 0 on both sides.
bool may_be_copied(uint16_t number) { return number >= far_from_0 && number < 0x10000 - far_from_0; }

// Between 3000 and 31671: copies are allowed from the first packet on, and the number doesn't
// begin anew soon. An SRTP receiver has to count those rounds itself and could miss an early one.
uint16_t first_sequence() { return static_cast<uint16_t>(far_from_0 + random_number() % 0x7000); }

}  // namespace

RtpStream::RtpStream(PortPair ports) : ports_(std::move(ports)), ssrc_(random_number()), sequence_(first_sequence()) {}

std::shared_ptr<RtpStream> RtpStream::branch() {
    const std::lock_guard lock(mutex_);
    const auto made = branches_.emplace_back(std::make_shared<RtpStream>(ports_.branch()));
    made->remote_rtp_ = remote_rtp_;
    made->remote_rtcp_ = remote_rtcp_;
    made->sources_ = sources_;
    made->follows_source_ = follows_source_;
    // Each branch has crypto of its own, set up with the same key; its own ssrc keeps the two
    // apart under that key. That it is secure is passed on even without a key, so it sends nothing
    // until it gets one.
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

// The branches say goodbye first, while the ports they share are still open, then this stream
// does, and the sockets go last. There is no goodbye where nothing was sent or heard. A second
// call does nothing.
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
    sources_.tell_own(local);
    tell_branches(&RtpStream::send_from, local);
}

void RtpStream::send_to(const Endpoint& rtp, const Endpoint& rtcp) {
    const std::lock_guard lock(mutex_);
    remote_rtp_ = rtp;
    remote_rtcp_ = rtcp;
    // Somebody else is there now, and whoever was there before isn't to be heard.
    if (rtp && !(rtp == sources_.named())) in_.crypto.forget_last_key();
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

// A branch takes this over when it is made; those that exist already keep what they have.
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
    // Jitter is counted in units of this clock, so a new rate makes it start at 0 again.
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

void RtpStream::mix_in(std::span<const uint32_t> sources) {
    // The head of a packet has four bits for their number, and send_packet puts it there
    // unchecked. Further sources are left out.
    constexpr size_t most = 15;
    const std::lock_guard lock(mutex_);
    const auto told = sources.first(std::min(sources.size(), most));
    mixed_.assign(told.begin(), told.end());
}

bool RtpStream::far_end_mixes() const {
    const std::lock_guard lock(mutex_);
    return !mixed_by_far_end_.empty();
}

bool RtpStream::far_end_mixes(uint32_t ssrc) const {
    const std::lock_guard lock(mutex_);
    return std::ranges::find(mixed_by_far_end_, ssrc) != mixed_by_far_end_.end();
}

uint32_t RtpStream::ssrc() const {
    const std::lock_guard lock(mutex_);
    return ssrc_;
}

uint32_t RtpStream::far_ssrc() const {
    const std::lock_guard lock(mutex_);
    // 0 stands for nobody heard yet.
    return reception_.has_source() ? reception_.ssrc() : 0;
}

bool RtpStream::send(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload,
                     bool matters_more) {
    const std::lock_guard lock(mutex_);
    last_timestamp_ = timestamp;
    last_timestamp_at_ = wall_clock();
    PacedPackets::Packet packet{.payload_type = payload_type,
                                .timestamp = timestamp,
                                .marker = marker,
                                .matters_more = matters_more,
                                .payload = {payload.begin(), payload.end()}};
    // True may also mean that the packet waits for its turn.
    const bool is_sent = leave_or_wait(packet);
    // A copy gets no number of its own: leave sends the last packet once more, byte for byte. So
    // copies have to go right behind their original. Whether they left doesn't change the answer.
    packet.kind = PacedPackets::Packet::copy;
    // Who lacks a part of a whole picture may show nothing until the next one, and not even ask for it.
    const uint32_t copies = copies_ && matters_more ? copies_ + 1 : copies_;
    for (uint32_t i = 0; i < copies; ++i) leave_or_wait(packet);
    return is_sent;
}

void RtpStream::pace(uint32_t kbits) {
    const std::lock_guard lock(mutex_);
    paced_.set_rate(kbits);
    // send_waiting may sleep until a time that the old rate gave. It has to wake to reckon anew,
    // or to end when pacing is off.
    paced_changes_.notify_all();
}

void RtpStream::drop_waiting() {
    const std::lock_guard lock(mutex_);
    paced_.drop_usual();
}

// Meant for a thread of its own, which stays here as long as pacing is on. The lock is free only
// while it waits. Whatever wakes it, the loop asks again what may leave, so waking too early does
// no harm.
void RtpStream::send_waiting() {
    std::unique_lock lock(mutex_);
    while (paced_.is_on()) {
        const auto now = std::chrono::steady_clock::now();
        if (const auto packet = paced_.take(now)) {
            leave(*packet);
        } else {
            paced_changes_.wait_until(lock, paced_.next(now));
        }
    }
}

std::chrono::nanoseconds RtpStream::wait() const {
    const std::lock_guard lock(mutex_);
    return paced_.wait(std::chrono::steady_clock::now());
}

bool RtpStream::leave_or_wait(PacedPackets::Packet packet) {
    if (!paced_.is_on()) return leave(packet);
    // Asked before the packet is added. If others wait already, it has to stay behind them, and
    // send_waiting knows when to wake for the first of them.
    const bool did_wait = paced_.has_any();
    paced_.add(std::move(packet));
    if (did_wait) return true;
    // Where the line is free nobody has to wake for it.
    const auto first = paced_.take(std::chrono::steady_clock::now());
    if (first) return leave(*first);
    // The queue was empty until now, so send_waiting doesn't know of this packet's time yet.
    paced_changes_.notify_all();
    return true;
}

bool RtpStream::leave(const PacedPackets::Packet& packet) {
    using Packet = PacedPackets::Packet;
    const auto& [kind, payload_type, timestamp, marker, matters_more, number, payload] = packet;
    // These bytes are a whole packet with its head, encrypted where needed. They get no new number
    // and are counted apart from the packets sent.
    if (kind == Packet::repeated) {
        sent_.has_left_again(number, wall_clock());
        ++far_.repeated_packets;
        far_.repeated_bytes += payload.size();
        return ports_.send(PortPair::rtp, remote_rtp_, payload);
    }
    if (kind == Packet::copy) {
        const auto number = static_cast<uint16_t>(sequence_ - 1);
        // Leaving out a copy on purpose is no failure.
        if (!may_be_copied(number)) return true;
        const auto sent = sent_.find(number);
        if (sent.empty() || !ports_.send(PortPair::rtp, remote_rtp_, sent)) return false;
        ++copies_since_report_;
        ++sent_packets_;
        sent_bytes_ += payload.size();
        return true;
    }
    const bool is_corrected = corrects() && kind == Packet::fresh;
    // Has to come before send_packet, which moves on to the next number: the correction must know
    // the packet by the number it leaves with.
    if (is_corrected) corrections_.add({payload_type, marker, sequence_, timestamp, ssrc_, payload});
    const bool is_sent = send_packet(payload_type, timestamp, marker, payload);
    // Corrections are made once the marker has closed a group of packets, not behind each one.
    // They pass through here as well, but as they aren't fresh, no corrections are made for them
    // in turn.
    if (!is_corrected || !marker) return is_sent;
    const auto type = static_cast<uint8_t>(correction_types_.payload_type);
    for (auto& correction : corrections_.write(matters_more ? corrections_for_more_ : corrections_for_others_))
        leave_or_wait({.kind = Packet::correction,
                       .payload_type = type,
                       .timestamp = timestamp,
                       .payload = std::move(correction)});
    return is_sent;
}

bool RtpStream::send_packet(uint8_t payload_type, uint32_t timestamp, bool marker, std::span<const uint8_t> payload) {
    alignas(8) std::array<uint8_t, 1500> packet;
    // With corrections on, each payload gets one byte in front that tells its real type, while the
    // head shows the type of the wrapping. With two mixed sources the head ends at 20, this byte
    // stands there and the payload begins at 21.
    const size_t wrapping = corrects() ? 1 : 0;
    const size_t head = rtp_head_size + 4 * mixed_.size();
    size_t size = head + wrapping + payload.size();
    // SRTP appends its trailer in place, so room for it is kept free even when nothing is
    // encrypted.
    if (size + SecureRtp::trailer > packet.size()) return false;
    // A secure stream without a key sends nothing rather than plain sound or pictures. No number
    // is used up here.
    if (closed_ || (out_.is_secure && !out_.crypto.is_on())) return false;
    if (wrapping) packet[head] = payload_type;
    const auto outer_type = wrapping ? static_cast<uint8_t>(correction_types_.wrapped_as) : payload_type;
    write_rtp_head(std::span(packet).first<rtp_head_size>(), {outer_type, marker, sequence_, timestamp, ssrc_});
    packet[0] |= static_cast<uint8_t>(mixed_.size());
    for (size_t i = 0; i < mixed_.size(); ++i) write32(&packet[rtp_head_size + 4 * i], mixed_[i]);
    std::memcpy(&packet[head + wrapping], payload.data(), payload.size());
    // The number is used up even when the packet can't leave: SRTP must never see it twice.
    ++sequence_;
    // In a stream of its own it is encrypted once more.
    const auto resent_type = wrapping ? static_cast<uint8_t>(correction_types_.resent_as) : resent_type_;
    // Kept plain if it would be resent in a stream of its own, since send_again then encrypts it
    // with a new head. Otherwise it is kept below as it leaves, already encrypted and with its
    // trailer, so that a repeat has the very same bytes and no number is encrypted twice.
    if (resent_type) sent_.add({packet.data(), size}, resent_type);
    if (out_.is_secure && !out_.crypto.rtp(packet, size)) return false;
    if (!resent_type) sent_.add({packet.data(), size}, 0);
    if (!ports_.send(PortPair::rtp, remote_rtp_, {packet.data(), size})) return false;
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
        // The address is judged first, before any work is spent on decrypting. That the source
        // spoke is noted only further down, when its packet could be decrypted and read.
        if (!sources_.may_speak(from, at, in_.is_secure)) return sources_.refused(from, at);
        // Decrypting happens in place and makes `size` shorter. Without a key a secure stream
        // hears nothing.
        if (in_.is_secure && (!in_.crypto.is_on() || !in_.crypto.rtp(bytes, size))) return;
        bytes = bytes.first(size);
        const auto packet = read_rtp(bytes);
        if (!packet) return;
        sources_.spoke(from, at);
        // Resent packets have numbers of their own, so they go past the reception: there they
        // would look like another source and disturb its counts.
        const auto resent = std::ranges::find(resent_types_, packet->payload_type, &ResentTypes::value_type::first);
        if (resent != resent_types_.end()) {
            bytes = as_it_was(bytes, *packet, resent->second);
            return hand_on(bytes, at, false, taker);
        }
        const auto verdict = reception_.take(*packet, at, packet->payload_type != event_type);
        if (verdict == Reception::Verdict::ignored) return keep_newcomer(bytes, at);
        received_bytes_ += packet->payload.size();
        mixed_by_far_end_.clear();
        for (size_t i = 0; i < packet->mixed.size(); i += 4) mixed_by_far_end_.push_back(read32(&packet->mixed[i]));
        // Only a packet that belongs to the stream gets this far, so a stray one can't turn the
        // stream away. RTCP is then expected on the next port.
        if (follows_source_ && remote_rtp_ && !(remote_rtp_ == from)) {
            remote_rtp_ = from;
            remote_rtcp_ = from.with_port(static_cast<uint16_t>(from.port + 1));
        }
        bool is_first = verdict == Reception::Verdict::restarted;
        // If packet 501 proves that a new count began with 500, the kept 500 goes out first and is
        // marked as the beginning, then 501 without that mark. If the old stream just goes on, the
        // kept packets were strays and are dropped. The list is empty afterwards in both cases.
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
    // At most one candidate means that this packet doesn't follow the ones kept, so they belong to
    // no common beginning. Later ones pile up until the old source has been silent long enough.
    if (reception_.candidates() <= 1) newcomers_.clear();
    if (newcomers_.size() < most) newcomers_.emplace_back(std::vector(packet.begin(), packet.end()), at);
}

void RtpStream::send_again(uint16_t number) {
    // Milliseconds to nanoseconds: a trip of 40 ms is 40000000. What was repeated within the last
    // round trip may still be on its way while the far end asks for it.
    const ArrivalTime trip(static_cast<int64_t>(far_.round_trip_ms * 1e6));
    auto [packet, in_own_stream] = sent_.again(number, wall_clock() - trip);
    if (packet.empty()) return;
    // What goes in a stream of its own was kept plain and is encrypted now, with room added for
    // the trailer and cut to the size that results. Anything else is already as it has to leave.
    if (in_own_stream && out_.is_secure) {
        size_t size = packet.size();
        packet.resize(size + SecureRtp::trailer);
        if (!out_.crypto.is_on() || !out_.crypto.rtp(packet, size)) return;
        packet.resize(size);
    }
    leave_or_wait({.kind = PacedPackets::Packet::repeated, .number = number, .payload = std::move(packet)});
}

void RtpStream::hand_on(std::span<uint8_t> bytes, ArrivalTime at, bool restarted, const Taker& taker) {
    if (!corrected_.expects_any()) {
        if (const auto packet = read_rtp(bytes)) taker(*packet, at, restarted);
        return;
    }
    // Packets kept from the old source share no numbers with the new one and would only spoil its
    // corrections. So they go before the first new packet is read.
    if (restarted) corrected_.forget();
    // One packet may bring several to light, or none. Only the first of them is marked as a
    // beginning.
    for (const RtpPacket& packet : corrected_.read(bytes)) taker(packet, at, std::exchange(restarted, false));
}

// Nothing when it is no packet that could have been missed.
std::span<uint8_t> RtpStream::as_it_was(std::span<uint8_t> bytes, const RtpPacket& resent, uint8_t payload_type) const {
    constexpr size_t number_size = 2;
    if (!reception_.has_source() || resent.payload.size() <= number_size) return {};
    // Read before unwrapping, because the head then moves over these two bytes.
    const uint16_t number = read16(resent.payload.data());
    // The signed distance holds across the wrap: with 2 as the highest, 65534 is 4 behind and
    // could be missing, while 5 is ahead and can't have been missed yet.
    if (static_cast<int16_t>(number - reception_.highest()) > 0) return {};
    bytes = unwrapped(bytes, resent, number_size, payload_type);
    // The packet takes back its old number and the ssrc of the main stream, so that nobody behind
    // this can tell it from one that came the first time.
    write16(&bytes[2], number);
    write32(&bytes[8], reception_.ssrc());
    return bytes;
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
    // Without a payload type for corrections none are made, whatever amounts are asked for.
    corrections_for_more_ = types.payload_type ? for_more : 0;
    corrections_for_others_ = types.payload_type ? for_others : 0;
    if (!corrects()) corrections_ = {};
}

void RtpStream::send_copies(uint32_t copies) {
    const std::lock_guard lock(mutex_);
    copies_ = copies;
}

void RtpStream::expect_corrections(const CorrectionTypes& types) {
    const std::lock_guard lock(mutex_);
    corrected_.expect(types);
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
    // Starts from what is gathered in far_, the repeated packets among it, and adds our own
    // counts. Copies are among the packets sent, repeats aren't. All are read under one lock, so
    // they fit together.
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
