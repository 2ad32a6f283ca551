// What the service remembers from its start to its stop: the next start finds it as it was before the first.
#pragma once

namespace zan {

class RunState {
public:
    // When the service has stopped.
    static void forget_all() {
        for (RunState* state = first_; state; state = state->next_) state->forget();
    }

protected:
    RunState() : next_(first_) { first_ = this; }
    ~RunState() = default;
    RunState(const RunState&) = delete;
    RunState& operator=(const RunState&) = delete;

private:
    virtual void forget() = 0;

    static inline constinit RunState* first_ = nullptr;
    RunState* next_;
};

// For variables that live as long as the program.
template <typename T>
class DuringRun : RunState {
public:
    T& operator*() { return value_; }
    T* operator->() { return &value_; }

private:
    void forget() override { value_ = T{}; }

    T value_{};
};

}  // namespace zan
