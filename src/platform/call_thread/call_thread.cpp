#include "platform/call_thread/call_thread.h"

#include <atomic>
#include <condition_variable>
#include <deque>
#include <mutex>
#include <unordered_map>
#include <utility>

#include "platform/call_thread/call_queue.h"
#include "platform/call_thread/place.h"
#include "platform/timers/timers.h"

namespace zan {

using Work = std::function<void()>;

struct call_thread::Place {
    std::deque<Work> requests;
    bool is_complete = false;
};

namespace {

std::mutex queue_lock;
std::condition_variable arrived;
bool woken = false;

// The call thread takes all of a queue at once: whoever posts seldom finds the lock held.
struct Queue {
    std::deque<Work> arriving;
    std::atomic<bool> has_arrivals = false;
    std::atomic<size_t> length = 0;
    std::deque<Work> taken;  // of the call thread alone

    bool is_empty() {
        if (taken.empty() && has_arrivals) {
            std::lock_guard guard(queue_lock);
            taken.swap(arriving);
            has_arrivals = false;
        }
        return taken.empty();
    }
};
Queue requests, news;

// Whose turn it is among the requests; none: their own queue's. And where a thread makes its requests.
std::shared_ptr<call_thread::Place> open_place;
thread_local call_thread::PlacePointer own_place;
thread_local bool handles_texts = false;
std::deque<std::shared_ptr<call_thread::Place>> kept_places;  // of texts whose turn has yet to come

// Of the call thread alone
struct SecondHalf {
    Work work;
    int generation = 0;
};
std::deque<SecondHalf> second_halves;
int generation = 0;  // of the work that runs; 0: it came from elsewhere
bool requests_had_their_turn = false;
thread_local bool at_work = false;
void (*conclusion)() = nullptr;

void add(Queue& queue, Work work) {
    {
        std::lock_guard guard(queue_lock);
        queue.arriving.push_back(std::move(work));
        queue.has_arrivals = true;
        ++queue.length;
    }
    arrived.notify_one();
}

Work take_first(std::deque<Work>& works) {
    Work work = std::move(works.front());
    works.pop_front();
    return work;
}

// The queue in which the next request stands. Null: there is none, or it has yet to be made.
std::deque<Work>* next_requests() {
    if (open_place) {
        std::lock_guard guard(queue_lock);
        if (!open_place->requests.empty()) return &open_place->requests;
        if (!open_place->is_complete) return nullptr;
        open_place = nullptr;
    }
    return requests.is_empty() ? nullptr : &requests.taken;
}

Work take_request(std::deque<Work>& works) {
    --requests.length;
    if (&works == &requests.taken) return take_first(works);
    std::lock_guard guard(queue_lock);
    return take_first(works);
}

// Nothing: nothing waits.
Work next() {
    generation = 0;
    if (!second_halves.empty()) {
        SecondHalf half = std::move(second_halves.front());
        second_halves.pop_front();
        generation = half.generation;
        return std::move(half.work);
    }
    std::deque<Work>* const next_request = requests_had_their_turn && !news.is_empty() ? nullptr : next_requests();
    requests_had_their_turn = next_request != nullptr;
    if (next_request) return take_request(*next_request);
    if (news.is_empty()) return {};
    --news.length;
    return take_first(news.taken);
}

bool has_work_come() {
    if (woken || news.has_arrivals) return true;
    return open_place ? open_place->is_complete || !open_place->requests.empty() : requests.has_arrivals.load();
}

void wait_for_arrivals(std::chrono::milliseconds limit) {
    std::unique_lock guard(queue_lock);
    arrived.wait_for(guard, limit, has_work_come);
    woken = false;
}

struct CallTimer {
    timers::Id clock = 0;
    bool often = false;
    Work work;
};
std::mutex timers_lock;
std::unordered_map<call_thread::TimerId, CallTimer> call_timers;
call_thread::TimerId last_timer = 0;

// The expiry may have been posted before the timer was cancelled, so the table has the last word.
void run_timer(call_thread::TimerId id) {
    Work work;
    {
        std::lock_guard guard(timers_lock);
        const auto timer = call_timers.find(id);
        if (timer == call_timers.end()) return;
        if (timer->second.often) {
            work = timer->second.work;
        } else {
            work = std::move(timer->second.work);
            call_timers.erase(timer);
        }
    }
    work();
}

call_thread::TimerId start_timer(call_thread::milliseconds time, bool often, Work work) {
    std::lock_guard guard(timers_lock);
    do ++last_timer;
    while (last_timer == 0 || call_timers.contains(last_timer));
    const call_thread::TimerId id = last_timer;
    auto expire = [id] { call_thread::post([id] { run_timer(id); }); };
    // The timer can't fire into an empty table: run_timer() waits for the lock held here.
    const timers::Id clock = often ? timers::every(time, expire) : timers::after(time, expire);
    call_timers.emplace(id, CallTimer{clock, often, std::move(work)});
    return id;
}

}  // namespace

namespace call_queue {

bool run_next(std::chrono::milliseconds limit) {
    Work work = next();
    if (!work) {
        wait_for_arrivals(limit);
        work = next();
    }
    if (!work) return false;
    const bool was_at_work = std::exchange(at_work, true);
    work();
    if (conclusion) conclusion();
    at_work = was_at_work;
    return true;
}

void wake() {
    {
        std::lock_guard guard(queue_lock);
        woken = true;
    }
    arrived.notify_all();
}

void clear() {
    std::unordered_map<call_thread::TimerId, CallTimer> stopped;
    {
        std::lock_guard guard(timers_lock);
        stopped.swap(call_timers);
    }
    for (const auto& [id, timer] : stopped) timers::cancel(timer.clock);
    // What is dropped may post when it goes, so it goes without the lock.
    const std::shared_ptr<call_thread::Place> dropped_place = std::move(open_place);
    const std::deque<SecondHalf> dropped_halves = std::exchange(second_halves, {});
    std::deque<std::shared_ptr<call_thread::Place>> dropped_places;
    std::deque<Work> dropped[4];
    dropped[0].swap(requests.taken);
    dropped[1].swap(news.taken);
    std::lock_guard guard(queue_lock);
    dropped_places.swap(kept_places);
    dropped[2].swap(requests.arriving);
    dropped[3].swap(news.arriving);
    for (Queue* queue : {&requests, &news}) {
        queue->has_arrivals = false;
        queue->length = 0;
    }
    woken = false;
}

size_t waiting_requests() { return requests.length; }

}  // namespace call_queue

namespace call_thread {

void post(Work work) {
    // Work that posts itself again until something has happened has to let that happen.
    constexpr int most_generations = 20;
    if (at_work && generation < most_generations)
        second_halves.push_back({std::move(work), generation + 1});
    else
        add(news, std::move(work));
}

void conclude_with(void (*work)()) { conclusion = work; }

void post_news(Work work) { add(news, std::move(work)); }

void post_request(Work work) {
    // A thread that looks at its place for the first time waits while any other loads a library.
    const std::shared_ptr<Place> own = handles_texts ? own_place.lock() : nullptr;
    {
        std::lock_guard guard(queue_lock);
        Place* place = own.get();
        // The text that starts the service came before there were places. Behind the next text, which waits for it,
        // what it asks for would never be done.
        if (!place && handles_texts && !kept_places.empty()) place = kept_places.front().get();
        (place ? place->requests : requests.arriving).push_back(std::move(work));
        if (!place) requests.has_arrivals = true;
        ++requests.length;
    }
    arrived.notify_one();
}

PlacePointer keep_place() {
    const auto place = std::make_shared<Place>();
    {
        std::lock_guard guard(queue_lock);
        kept_places.push_back(place);
    }
    add(requests, [place] { open_place = place; });
    return place;
}

void take_place(PlacePointer place) {
    const std::shared_ptr<Place> last = own_place.lock(), next = place.lock();
    {
        std::lock_guard guard(queue_lock);
        if (last) last->is_complete = true;
        if (!kept_places.empty() && kept_places.front() == next) kept_places.pop_front();
    }
    arrived.notify_one();
    handles_texts = true;
    own_place = std::move(place);
}

TimerId after(milliseconds delay, Work work) { return start_timer(delay, false, std::move(work)); }

TimerId every(milliseconds period, Work work) { return start_timer(period, true, std::move(work)); }

void cancel(TimerId id) {
    if (id == 0) return;
    CallTimer timer;
    {
        std::lock_guard guard(timers_lock);
        const auto found = call_timers.find(id);
        if (found == call_timers.end()) return;
        timer = std::move(found->second);
        call_timers.erase(found);
    }
    timers::cancel(timer.clock);
}

void Timer::start(milliseconds delay, std::function<void()> work) {
    stop();
    id_ = after(delay, [this, work = std::move(work)] {
        id_ = 0;
        work();
    });
}

}  // namespace call_thread

}  // namespace zan
