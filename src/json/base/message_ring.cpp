/*
 * Passes heap pointers from a writer to a reader through two rings of fixed size. A push copies
 * the text or frame, stores the pointer in a slot and then raises the write count; a pop reads the
 * slot and then raises the read count. The counts run on without being reset, so their difference
 * is the number of unread items.
 */
#include "json/base/message_ring.h"

#include <atomic>
#include <cstdlib>
#include <cstring>

namespace zan {

namespace {

// The acquire here pairs with the release in advance: whoever sees the new count also sees what
// was done to the slot before it.
uint32_t seen(uint32_t& count) { return std::atomic_ref(count).load(std::memory_order_acquire); }

void advance(uint32_t& count) { std::atomic_ref(count).store(count + 1, std::memory_order_release); }

}  // namespace

// Requests bring passwords.
void FreeText::operator()(char* text) const {
    // The wipe needs the terminating zero to find the length and must come before the free. Unlike
    // memset, explicit_bzero isn't optimised away.
    explicit_bzero(text, std::strlen(text));
    std::free(text);
}

MessageRings::MessageRings() {
    for (MsgRing& ring : pair_.rings) ring = {new void* [capacity] {}, 0, 0, capacity};
}

MessageRings::~MessageRings() {
    for (const Ring ring : {requests, texts}) {
        while (pop(ring)) {
        }
        delete[] pair_.rings[ring].slots;
    }
}

bool MessageRings::push_item(Ring which, void* item) {
    MsgRing& ring = pair_.rings[which];
    // The unsigned difference survives a wrap of the counts: 2 written and 0xFFFFFFFF read makes 3
    // unread.
    if (!item || ring.write_count - seen(ring.read_count) >= capacity) return false;
    // The mask replaces a remainder and needs a capacity that is a power of two: count 1025 lands
    // in slot 1.
    ring.slots[ring.write_count & (capacity - 1)] = item;
    advance(ring.write_count);
    return true;
}

bool MessageRings::push(Ring ring, std::string_view text) {
    OwnedText copy(static_cast<char*>(std::malloc(text.size() + 1)));
    if (!copy) return false;
    std::memcpy(copy.get(), text.data(), text.size());
    copy.get()[text.size()] = '\0';
    // Until the push succeeds copy still owns the text, so a full ring frees it here.
    if (!push_item(ring, copy.get())) return false;
    static_cast<void>(copy.release());  // the reader frees it
    return true;
}

bool MessageRings::push_frame(std::span<const uint8_t> frame) {
    // A client that has stopped reading must not fill the whole memory.
    constexpr size_t most_unread = 128 << 20;
    MsgRing& ring = pair_.rings[requests];
    // Estimates the unread bytes as if the waiting items were as large as this frame. At 3,110,400
    // bytes each, 43 unread still pass and 44 are refused.
    if ((ring.write_count - seen(ring.read_count)) * frame.size() > most_unread) return false;

    constexpr size_t room_in_front = 16;
    auto* node = static_cast<FrameNode*>(std::malloc(sizeof(FrameNode)));
    auto* buffer = static_cast<uint8_t*>(std::malloc(room_in_front + frame.size()));
    if (node && buffer) {
        std::memcpy(buffer + room_in_front, frame.data(), frame.size());
        *node = {static_cast<uint32_t>(frame.size()), buffer};
        if (push_item(requests, node)) return true;
    }
    std::free(buffer);
    std::free(node);
    return false;
}

OwnedText MessageRings::pop(Ring which) {
    MsgRing& ring = pair_.rings[which];
    if (ring.read_count == seen(ring.write_count)) return nullptr;
    OwnedText text(static_cast<char*>(ring.slots[ring.read_count & (capacity - 1)]));
    // Raised only after the slot was read, since the writer may then use it again.
    advance(ring.read_count);
    return text;
}

}  // namespace zan
