/*
 * Cuts a message that is too long for one datagram into fragments, and joins those that arrive, in
 * whatever order. Each fragment has a copy of the message's header, then its place, then its
 * piece. Fragments::take() collects the pieces by transaction in incomplete_ and returns the
 * message once no word of it is missing.
 */
#include "platform/bfcp/fragments.h"

#include <algorithm>

#include "platform/bfcp/message.h"
#include "platform/timers/timers.h"

namespace zan::bfcp {

namespace {

constexpr size_t word = 4;
constexpr size_t place_size = 4;        // of the numbers behind the header: where the fragment begins, and its length
constexpr size_t longest_piece = 1184;  // fits everywhere
constexpr size_t longest_message = 1 << 17;
constexpr size_t most_incomplete = 4;
constexpr char fragment_flag = 8;

// High byte first: 0x01 0x28 gives 296. The casts keep bytes from 0x80 up from turning negative
// where char is signed.
size_t number(std::string_view bytes, size_t place) {
    return static_cast<size_t>(static_cast<uint8_t>(bytes[place]) << 8 | static_cast<uint8_t>(bytes[place + 1]));
}

void add(std::string& bytes, size_t value) {
    bytes += static_cast<char>(value >> 8);
    bytes += static_cast<char>(value);
}

}  // namespace

std::vector<std::string> fragments_of(const std::string& message) {
    if (message.size() <= header_size + longest_piece) return {message};
    std::vector<std::string> fragments;
    // Places and lengths count words of 4 bytes, so the message's size must be a multiple of 4.
    // 3000 bytes behind the header become pieces at words 0, 296 and 592, of 296, 296 and 158
    // words.
    for (size_t begin = header_size; begin < message.size(); begin += longest_piece) {
        const size_t length = std::min(longest_piece, message.size() - begin);
        std::string fragment = message.substr(0, header_size);
        fragment[0] = static_cast<char>(fragment[0] | fragment_flag);
        add(fragment, (begin - header_size) / word);
        add(fragment, length / word);
        fragments.push_back(fragment + message.substr(begin, length));
    }
    return fragments;
}

bool is_fragment(std::string_view bytes) {
    return bytes.size() >= header_size + place_size && (bytes[0] & fragment_flag) != 0;
}

std::optional<std::string> Fragments::take(std::string_view fragment) {
    // Call this only if is_fragment() holds, as the place is read unchecked.
    const auto size = size_of_first(fragment);
    const size_t begin = number(fragment, header_size), length = number(fragment, header_size + 2);
    const std::string_view piece = fragment.substr(header_size + place_size);
    // The piece has to lie wholly within the message, because it is copied below into a buffer of
    // exactly that size.
    if (!size || *size > longest_message || piece.empty() || piece.size() != length * word ||
        header_size + begin * word + piece.size() > *size)
        return std::nullopt;

    const auto now = timers::now();
    std::erase_if(incomplete_, [&](const auto& one) { return one.second.forgotten_at <= now; });
    const auto transaction = static_cast<uint16_t>(number(fragment, 8));
    // A fifth message has to wait until one of the four is complete or forgotten; its fragments
    // are dropped.
    if (!incomplete_.contains(transaction) && incomplete_.size() >= most_incomplete) return std::nullopt;
    Incomplete& whole = incomplete_[transaction];
    // True for a new entry, whose message is empty, and for a transaction that returns with
    // another size, which starts afresh. The 10 s count from here, and later pieces don't extend
    // them.
    if (whole.message.size() != *size) {
        whole.message = fragment.substr(0, header_size);
        whole.message[0] = static_cast<char>(whole.message[0] & ~fragment_flag);
        whole.message.resize(*size);
        whole.is_there.assign((*size - header_size) / word, false);
        whole.forgotten_at = now + std::chrono::seconds(10);
    }
    // A piece that comes twice just overwrites itself.
    std::ranges::copy(piece, whole.message.begin() + static_cast<std::ptrdiff_t>(header_size + begin * word));
    std::fill_n(whole.is_there.begin() + static_cast<std::ptrdiff_t>(begin), length, true);
    if (std::ranges::find(whole.is_there, false) != whole.is_there.end()) return std::nullopt;
    return std::move(incomplete_.extract(transaction).mapped().message);
}

}  // namespace zan::bfcp
