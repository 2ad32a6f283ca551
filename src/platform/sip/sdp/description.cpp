/*
 * Turns SDP text into a Description and back. Parsing goes line by line: until the first m= line,
 * values go to the session or to a set of defaults, afterwards to the latest stream. Once all
 * lines are read, rtx, red and ulpfec entries are folded into the formats or the stream that they
 * serve, so that the list of formats holds what can be chosen by itself. Writing unfolds them
 * again. A port of 0 stands for a refused stream in both directions.
 */
#include "platform/sip/sdp/description.h"

#include <algorithm>

#include "platform/sip/wire/addresses.h"
#include "platform/sip/wire/text.h"

namespace zan::sip {

namespace {

constexpr size_t longest_line = 1024;
constexpr size_t most_lines = 500;
// One m= line more makes the whole description fail, and not just that stream.
constexpr size_t most_media = 16;

// Formats of their own in descriptions, here a part of the format whose packets they send again ...
constexpr Codec resent{{}, {.name = "rtx", .clock_rate = 90000}, {}, {}};
// ... or of the pictures that they correct.
constexpr Codec wrapped{{}, {.name = "red", .clock_rate = 90000}, {}, {}};
constexpr Codec correction{{}, {.name = "ulpfec", .clock_rate = 90000}, {}, {}};

// The place of a name is the value of its MediaDirection. Reading and writing both index by it, so
// the order here has to follow the enumeration.
constexpr std::string_view direction_names[] = {"sendrecv", "sendonly", "recvonly", "inactive"};

// Takes the next word off the front of the text and leaves what comes after its space. At the end
// both are empty, so callers can ask for words that may be absent without checking first.
std::string_view word(std::string_view& text) {
    text = trimmed(text);
    const size_t end = text.find(' ');
    const std::string_view first = text.substr(0, end);
    text = end == text.npos ? std::string_view() : text.substr(end + 1);
    return first;
}

// The pointer goes into media.formats, and holds only until a format is added or erased.
Format* find(MediaLine& media, uint32_t payload_type) {
    const auto found = std::ranges::find(media.formats, payload_type, &Format::payload_type);
    return found == media.formats.end() ? nullptr : &*found;
}

bool read_media(std::string_view value, Description& session) {
    if (session.media.size() == most_media) return false;
    MediaLine media;
    media.kind = lower(word(value));
    const std::string_view port = word(value);  // "4000/2": the first of two
    media.port = number<uint16_t>(port.substr(0, port.find('/')));
    media.protocol = word(value);
    // Only a start: a c= line further down in this stream replaces it.
    media.address = session.address;
    if (!media.is_rtp()) {
        media.other_formats = trimmed(value);
    } else {
        while (!trimmed(value).empty()) {
            // Payload types have seven bits, so 128 can't be one. As the second argument it is a
            // number that is never stored here, and for which find() has no match in what was
            // read.
            const uint32_t payload_type = number(word(value), 128u);
            if (payload_type < 128 && !find(media, payload_type))
                media.formats.push_back({find_codec(payload_type), payload_type});
        }
    }
    session.media.push_back(std::move(media));
    return true;
}

// For "96 VP8/90000" this looks up format 96, then the codec by "vp8" and 90000. A number that the
// m= line didn't list is passed over. A channel count after the rate isn't looked at.
void read_codec_name(std::string_view value, MediaLine& media) {
    Format* format = find(media, number(word(value), 128u));
    if (!format) return;
    const std::string name = lower(cut(value, '/'));
    const uint32_t clock_rate = number(cut(value, '/'), 8000u);
    // The lookup may leave no codec, and the format then stays as a bare number. The helpers are
    // compared afterwards, so for them this result is replaced.
    format->codec = find_codec(name, clock_rate);
    for (const Codec* helper : {&resent, &wrapped, &correction, &fast_digits})
        if (name == helper->name && clock_rate == helper->clock_rate) format->codec = helper;
}

// With "apt=96" in the parameters of rtx format 97, format 96 gets resent_as = 97 and entry 97
// goes away. An rtx that names no listed format, or another rtx, loses its codec instead: it then
// escapes the erasing below and remains as a number that nobody can use.
void join_resent(MediaLine& media) {
    for (Format& again : media.formats) {
        if (again.codec != &resent) continue;
        Format* const format = find(media, number(parameter(again.parameters, "apt"), 128u));
        if (format && format->codec != &resent)
            format->resent_as = again.payload_type;
        else
            again.codec = nullptr;
    }
    // Erased only after the loop, which holds pointers and references into this vector.
    std::erase_if(media.formats, [](const Format& format) { return format.codec == &resent; });
}

// One kind is of no use without the other.
void join_corrections(MediaLine& media) {
    // Expects join_resent to have run, since the resent_as of the red format is taken over from
    // there. A payload type of 0 means that none was found.
    CorrectionTypes types;
    for (const Format& format : media.formats) {
        if (format.codec == &correction) types.payload_type = format.payload_type;
        if (format.codec == &wrapped) types.wrapped_as = format.payload_type, types.resent_as = format.resent_as;
    }
    // With only one of the two, corrections stays empty, but the entry is erased all the same:
    // neither carries a picture of its own.
    if (types.payload_type && types.wrapped_as) media.corrections = types;
    std::erase_if(media.formats,
                  [](const Format& format) { return format.codec == &correction || format.codec == &wrapped; });
}

// Undoes both joins. Format 96 resent as 97, with corrections 98 wrapped as 99 and resent as 100,
// comes out as 96, 99, 98, 97, 100: what can be resent first, then the rtx entries.
std::vector<Format> written_formats(const MediaLine& media) {
    std::vector<Format> formats = media.formats;
    if (const auto& [payload_type, wrapped_as, resent_as] = media.corrections; payload_type) {
        formats.push_back({&wrapped, wrapped_as});
        formats.back().resent_as = resent_as;
        formats.push_back({&correction, payload_type});
    }
    // The count is taken before the loop adds anything, so the new rtx entries aren't visited.
    // Indices are used because push_back may move the vector.
    for (size_t i = 0, count = formats.size(); i < count; ++i)
        if (formats[i].resent_as)
            formats.push_back({&resent, formats[i].resent_as, "apt=" + std::to_string(formats[i].payload_type)});
    return formats;
}

// What is said of all formats is kept for each: a few long lines must not fill the memory.
void read_feedback(std::string_view value, MediaLine& media) {
    // Limits the text kept for each format. An entry that would reach it is left out whole, and a
    // shorter one later may still fit.
    constexpr size_t most = 256;
    const std::string_view payload = word(value);
    for (Format& format : media.formats)
        if ((payload == "*" || format.payload_type == number(payload, 128u)) &&
            format.feedback.size() + value.size() < most)
            format.feedback += std::string(value) + ',';
}

// Splits what read_feedback joined: "nack,nack pli," for payload 96 gives "a=rtcp-fb:96 nack" and
// "a=rtcp-fb:96 nack pli". Empty feedback gives no line.
std::string feedback_lines(const std::string& payload, std::string_view feedback) {
    std::string lines;
    while (!feedback.empty()) lines += "a=rtcp-fb:" + payload + ' ' + std::string(cut(feedback, ',')) + "\r\n";
    return lines;
}

// From "1 AES_CM_128_HMAC_SHA1_80 inline:KEY|2^31|1:4" this keeps tag 1, the suite's name, KEY,
// and "1:4" as mki. The name isn't compared with the known suites here, and session parameters
// after the key are ignored.
void read_crypto(std::string_view value, MediaLine& media) {
    CryptoLine crypto;
    crypto.tag = number(word(value));
    crypto.suite = word(value);
    std::string_view key = word(value);
    // A line with another way of giving the key is dropped whole.
    if (!key.starts_with("inline:")) return;
    key.remove_prefix(7);
    crypto.key = cut(key, '|');
    while (!key.empty())  // the key's lifetime has no colon, its index has
        if (const std::string_view part = cut(key, '|'); part.find(':') != part.npos) crypto.mki = part;
    media.cryptos.push_back(std::move(crypto));
}

// "SIM 11 12 13": several pictures at once. Other groups tell which packets repeat others.
void read_sources(std::string_view value, MediaLine& media) {
    constexpr size_t most = 16;
    if (word(value) != "SIM") return;
    // A later SIM group replaces an earlier one instead of adding to it. Zeros are skipped, and so
    // is whatever comes after the sixteenth source.
    media.sources.clear();
    while (!trimmed(value).empty() && media.sources.size() < most)
        if (const uint32_t source = number(word(value))) media.sources.push_back(source);
}

void read_attribute(std::string_view value, MediaLine& media) {
    // Kept word for word, since these attributes are looked up by name later, as floor control
    // does, and are written back unchanged.
    if (!media.is_rtp()) return media.attributes.emplace_back(value), void();
    for (uint32_t direction = send_and_receive; direction <= inactive; ++direction)
        if (value == direction_names[direction]) media.direction = static_cast<MediaDirection>(direction);
    const size_t colon = value.find(':');
    // Directions have no colon and end here, as do other attributes that are mere flags.
    if (colon == value.npos) return;
    const std::string_view name = value.substr(0, colon);
    value.remove_prefix(colon + 1);
    if (name == "rtpmap") read_codec_name(value, media);
    if (name == "rtcp-fb") read_feedback(value, media);
    if (name == "crypto") read_crypto(value, media);
    if (name == "rtcp") media.rtcp_port = number<uint16_t>(word(value));
    if (name == "ptime") media.packet_time = number(value);
    if (name == "maxptime") media.longest_packet = number(value);
    if (name == "content") media.content = value;
    if (name == "label") media.label = value;
    if (name == "record" && (value == "on" || value == "off" || value == "paused")) media.recording = value;
    if (name == "ssrc-group") read_sources(value, media);
    if (name == "fmtp") {
        Format* format = find(media, number(word(value), 128u));
        // Some answer with our number for the format, and go on to describe it by theirs.
        if (!format && media.formats.size() == 1) format = media.formats.data();
        if (format) format->parameters = trimmed(value);
    }
}

// One pass fills two strings, because the group line has to name all sources before their own
// lines follow. Sources 11 and 12 give "a=ssrc-group:SIM 11 12" and then an a=ssrc line for each.
void write_sources(const std::vector<uint32_t>& sources, std::string& text) {
    if (sources.empty()) return;
    std::string group = "a=ssrc-group:SIM", names;
    for (const uint32_t source : sources) {
        group += ' ' + std::to_string(source);
        names += "a=ssrc:" + std::to_string(source) + " cname:" + std::to_string(source) + "@call\r\n";
    }
    text += group + "\r\n" + names;
}

// The result is in kbit/s. TIAS counts bits, so "TIAS:512000" gives 512, and anything under 1000
// gives 0. The caller takes 0 as nothing said and keeps the limit it had.
uint32_t read_bandwidth(std::string_view value) {
    const std::string_view kind = cut(value, ':');
    if (kind == "TIAS") return number(value) / 1000;
    return kind == "AS" || kind == "CT" ? number(value) : 0;
}

std::string_view read_address(std::string_view value) {
    word(value);  // IN
    word(value);  // IP4
    return trimmed(value.substr(0, value.find('/')));
}

}  // namespace

std::optional<Description> Description::parse(std::string_view text) {
    text = text.substr(0, text.find('\0'));  // some telephones send the end of their string along
    Description session;
    MediaLine defaults;  // what is said before the first stream holds for all of them
    size_t count = 0;
    bool has_version = false;
    while (!text.empty()) {
        const size_t end = text.find('\n');
        const std::string_view line = trimmed(text.substr(0, end));
        text = end == text.npos ? std::string_view() : text.substr(end + 1);
        if (line.empty()) continue;
        // Any such line fails the whole description. Empty lines aren't counted, and the length is
        // checked before line[1] is read.
        if (line.size() > longest_line || ++count > most_lines || line.size() < 2 || line[1] != '=') return {};
        std::string_view value = line.substr(2);
        MediaLine& media = session.media.empty() ? defaults : session.media.back();
        switch (line[0]) {
            case 'v':
                has_version = true;
                break;
            case 'o':
                session.user = word(value);
                session.session = word(value);
                session.version = word(value);
                break;
            case 'c':
                (session.media.empty() ? session.address : media.address) = read_address(value);
                break;
            case 'b':
                if (const uint32_t limit = read_bandwidth(value))
                    (session.media.empty() ? session.bandwidth : media.bandwidth) = limit;
                break;
            case 'm':
                if (!read_media(value, session)) return {};
                // Not through the reference above: it was bound before read_media added this
                // stream, so it means the defaults or the previous stream, and may dangle after
                // the vector has grown.
                session.media.back().direction = defaults.direction;
                session.media.back().recording = defaults.recording;
                break;
            case 'a':
                read_attribute(value, media);
                break;
        }
    }
    // The v= line may stand anywhere; only its absence matters.
    if (!has_version) return {};
    // Nobody looks names up here: what would be sent to one is refused, and the far end hears that.
    for (MediaLine& media : session.media)
        if (!is_numeric(media.address)) media.port = 0;
    // Waits until here because a format's rtpmap and fmtp lines may come in either order.
    // Corrections come second, as they copy what this step finds out about red.
    std::ranges::for_each(session.media, join_resent);
    std::ranges::for_each(session.media, join_corrections);
    return session;
}

bool Description::has_picture() const {
    return std::ranges::any_of(media, [](const MediaLine& line) {
        return line.kind == "video" && line.port && line.direction != inactive && !line.is_presentation();
    });
}

std::string Description::text() const {
    // Only IPv6 addresses contain a colon, so that decides the family.
    const auto family = [](const std::string& address) {
        return (address.find(':') == address.npos ? " IP4 " : " IP6 ") + address;
    };
    std::string text = "v=0\r\no=" + user + ' ' + session + ' ' + version + " IN" + family(address) +
                       "\r\ns=-\r\nc=IN" + family(address) + "\r\n";
    if (bandwidth) text += "b=CT:" + std::to_string(bandwidth) + "\r\n";
    text += "t=0 0\r\n";
    for (const MediaLine& media : this->media) {
        text += "m=" + media.kind + ' ' + std::to_string(media.port) + ' ' + media.protocol;
        const std::vector<Format> formats = written_formats(media);
        // Said once it is short: a long description doesn't fit into a datagram.
        const bool share_feedback =
            media.formats.size() > 1 && std::ranges::all_of(media.formats, [&](const Format& format) {
                // Compares the far end's or our own formats, without the helpers that
                // written_formats adds.
                return format.feedback == media.formats.front().feedback;
            });
        for (const Format& format : formats) text += ' ' + std::to_string(format.payload_type);
        if (!media.other_formats.empty()) text += ' ' + media.other_formats;
        text += "\r\n";
        // A refused stream still needs its m= line, since offer and answer match streams by their
        // place. Nothing more is said of it.
        if (media.port == 0) continue;
        if (media.address != address) text += "c=IN" + family(media.address) + "\r\n";
        for (const std::string& attribute : media.attributes) text += "a=" + attribute + "\r\n";
        if (!media.is_rtp()) continue;
        // A limit of 512 is written as "b=AS:512" and "b=TIAS:512000"; the zeros turn kbit into
        // bits.
        if (media.bandwidth)
            text +=
                "b=AS:" + std::to_string(media.bandwidth) + "\r\nb=TIAS:" + std::to_string(media.bandwidth) + "000\r\n";
        for (const Format& format : formats) {
            if (!format.codec) continue;  // a far end's own: only its number is known
            const Codec& codec = *format.codec;
            const std::string payload = std::to_string(format.payload_type);
            text += "a=rtpmap:" + payload + ' ' + std::string(codec.name) + '/' + std::to_string(codec.clock_rate);
            if (codec.channels > 1) text += '/' + std::to_string(codec.channels);
            text += "\r\n";
            if (!format.parameters.empty()) text += "a=fmtp:" + payload + ' ' + format.parameters + "\r\n";
            if (!share_feedback) text += feedback_lines(payload, format.feedback);
        }
        // There are at least two formats if this holds, so front() exists.
        if (share_feedback) text += feedback_lines("*", media.formats.front().feedback);
        if (media.packet_time) text += "a=ptime:" + std::to_string(media.packet_time) + "\r\n";
        // RTCP is expected on the next port: with media on 4000, 4001 goes without saying. The sum
        // is an int and can't wrap at 65535.
        if (media.rtcp_port && media.rtcp_port != media.port + 1)
            text += "a=rtcp:" + std::to_string(media.rtcp_port) + "\r\n";
        // The key's lifetime isn't kept when reading, so a key with an MKI is written with 2^31.
        // Without an MKI both are left out.
        for (const CryptoLine& crypto : media.cryptos)
            text += "a=crypto:" + std::to_string(crypto.tag) + ' ' + crypto.suite + " inline:" + crypto.key +
                    (crypto.mki.empty() ? "" : "|2^31|" + crypto.mki) + "\r\n";
        if (!media.content.empty()) text += "a=content:" + media.content + "\r\n";
        if (!media.label.empty()) text += "a=label:" + media.label + "\r\n";
        if (!media.recording.empty()) text += "a=record:" + media.recording + "\r\n";
        write_sources(media.sources, text);
        text += "a=" + std::string(direction_names[media.direction]) + "\r\n";
    }
    return text;
}

// Swaps the one-way directions; the other two look alike from both ends. Applied twice, it gives
// back the first value.
MediaDirection mirrored(MediaDirection direction) {
    if (direction == send_only) return receive_only;
    if (direction == receive_only) return send_only;
    return direction;
}

// Both must be seen from the same side, so a far end's direction has to be mirrored first.
// Send_and_receive with send_only gives send_only, and send_only with receive_only gives inactive.
MediaDirection both_allow(MediaDirection a, MediaDirection b) {
    const bool sending = sends(a) && sends(b), receiving = receives(a) && receives(b);
    return sending ? (receiving ? send_and_receive : send_only) : (receiving ? receive_only : inactive);
}

}  // namespace zan::sip
