// What a client gives with a request, copied: it may have stopped waiting before the work is done. Passwords are among
// it, so the copies are wiped.
#pragma once

#include <cstring>
#include <span>
#include <string>
#include <type_traits>
#include <vector>

namespace zan {

// A number, or a small record of the service's own.
template <typename T>
struct Copy {
    static_assert(std::is_trivially_copyable_v<T>);
    using Given = T;

    explicit Copy(T given) : value(given) {}
    bool is_there() const { return true; }
    T get() const { return value; }
    void hand_back(T) const {}

    T value;
};

template <typename T>
struct RecordCopy {
    explicit RecordCopy(const T* given) : there(given != nullptr) {
        if (given) value = *given;
    }
    ~RecordCopy() { explicit_bzero(&value, sizeof value); }
    bool is_there() const { return there; }
    void hand_back(const T*) const {}

    T value{};
    bool there;
};

template <typename T>
struct Copy<const T*> : RecordCopy<T> {
    using Given = const T*;
    using RecordCopy<T>::RecordCopy;
    const T* get() const { return &this->value; }
};

template <typename T>
struct Copy<const T&> : RecordCopy<T> {
    using Given = const T*;
    using RecordCopy<T>::RecordCopy;
    const T& get() const { return this->value; }
};

// Room for an answer.
template <typename T>
struct Copy<T*> {
    using Given = T*;

    explicit Copy(T* given) : there(given != nullptr) {}
    bool is_there() const { return there; }
    T* get() { return &value; }
    void hand_back(T* given) const { *given = value; }

    T value{};
    bool there;
};

template <>
struct Copy<const char*> {
    using Given = const char*;

    explicit Copy(const char* given) : text(given ? given : ""), there(given != nullptr) {}
    ~Copy() { explicit_bzero(text.data(), text.size()); }
    bool is_there() const { return there; }
    const char* get() const { return text.c_str(); }
    void hand_back(const char*) const {}

    std::string text;
    bool there;
};

// A list: one that is too long to be meant counts as none.
template <typename T>
struct Copy<std::span<const T>> {
    using Given = std::span<const T>;
    static constexpr size_t most = 61380 / sizeof(T);

    explicit Copy(Given given) : there(given.data() && given.size() <= most) {
        if (there) rows.assign(given.begin(), given.end());
    }
    ~Copy() {
        if (!rows.empty()) explicit_bzero(rows.data(), rows.size() * sizeof(T));
    }
    bool is_there() const { return there; }
    Given get() const { return rows; }
    void hand_back(Given) const {}

    std::vector<T> rows;
    bool there;
};

}  // namespace zan
