// The SIP library's headers, made fit for C++. Only the files of this folder include it.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>

#define HAVE_STDBOOL_H 1  // else bool, true and false become macros
#define USE_OPENSSL 1
#define DEBUG_MODULE "sip"
#define DEBUG_LEVEL 4
#include <re/re.h>

extern "C" {
#include <re/re_dbg.h>
}
#undef min
#undef max

namespace zan::sip {

inline std::string_view view(const pl& text) { return {text.p ? text.p : "", text.p ? text.l : 0}; }

// Keeps one of the library's counted objects.
template <typename T>
class Ref {
public:
    Ref() = default;
    explicit Ref(T* object) : object_(object) {}
    Ref(Ref&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    Ref& operator=(Ref&& other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }
    ~Ref() { reset(); }

    static Ref also(const T* object) { return Ref(static_cast<T*>(mem_ref(const_cast<T*>(object)))); }

    void reset() { mem_deref(std::exchange(object_, nullptr)); }  // it may call back while it goes
    T* release() { return std::exchange(object_, nullptr); }
    T** out() {
        reset();
        return &object_;
    }
    T** place() { return &object_; }  // for functions that read it too
    T* get() const { return object_; }
    T* operator->() const { return object_; }
    explicit operator bool() const { return object_ != nullptr; }

private:
    T* object_ = nullptr;
};

}  // namespace zan::sip
