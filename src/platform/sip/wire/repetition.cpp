#include "platform/sip/wire/repetition.h"

#include <unordered_map>

#include "platform/sip/sip_api.h"
#include "platform/sip/wire/engine.h"

namespace zan::sip {

namespace {

// RFC 3261 calls them T1 and T2. In ms, as the library has them.
constexpr uint64_t usual_first = 500, usual_longest = 4000;
// A network where all answers are slower, or nobody waits for a lost one; not one that drowns in repetitions.
constexpr uint64_t shortest = 100, longest_first = 4000, longest_of_all = 16000;

// All for the library's thread.
uint64_t first = usual_first, longest = usual_longest;
bool sends_request = false, is_call = false;
tmr_h* repeat = nullptr;  // the library's own

struct Repeated {
    uint64_t pause;
    bool is_call;
};
std::unordered_map<const tmr*, Repeated> repeated;  // the next request there takes its place

}  // namespace

void set_repetition(const RepetitionTimes& times) {
    engine::post([times] {
        first = times.first ? std::clamp<uint64_t>(times.first, shortest, longest_first) : usual_first;
        longest = std::clamp<uint64_t>(times.longest ? times.longest : usual_longest, first, longest_of_all);
        repeated.clear();
    });
}

RepeatedRequest::RepeatedRequest(bool calls) {
    sends_request = true;
    is_call = calls;
}
RepeatedRequest::~RepeatedRequest() { sends_request = is_call = false; }

uint64_t pause_of(const tmr* timer, uint64_t usual, tmr_h* then) {
    constexpr size_t most = 1000;
    if (sends_request && usual == usual_first) repeat = then;
    if (!then || then != repeat || (first == usual_first && longest == usual_longest)) return usual;
    if (usual == usual_first) {
        if (repeated.size() >= most) repeated.clear();
        repeated[timer] = {first, is_call};
        return first;
    }
    const auto known = repeated.find(timer);
    if (known == repeated.end()) return usual;
    uint64_t& pause = known->second.pause;
    return pause = known->second.is_call ? pause * 2 : std::min(pause * 2, longest);
}

}  // namespace zan::sip
