#include "json/video/shared_picture.h"

#include <fcntl.h>
#include <sys/file.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <utility>

#include "common/log.h"

namespace zan {

namespace {

constexpr size_t head = 2 * sizeof(uint32_t);
constexpr int most_names = 20;
constexpr std::chrono::seconds pause{10};  // before the next try

std::string path_of(const std::string& name) { return "/" + name; }

// Whoever writes there holds a lock, which dies with his process: what it leaves behind is free. Memory that somebody
// else made he could make shorter, and that would end this process on the next write.
bool is_free(int file) {
    struct stat facts{};
    return fstat(file, &facts) == 0 && facts.st_uid == geteuid() && flock(file, LOCK_EX | LOCK_NB) == 0 &&
           fstat(file, &facts) == 0 && facts.st_nlink > 0;
}

// A size alone promises no memory: where there is none left, a write ends the process.
int reserve(int file) {
    int error = EINTR;
    while (error == EINTR) error = posix_fallocate(file, 0, SharedPicture::size);
    return error;
}

}  // namespace

// A child of the process that made it ends by here, too.
void SharedPicture::forget_name() const {
    if (maker_ == getpid()) shm_unlink(path_of(name_).c_str());
}

int SharedPicture::take(const std::string& name) {
    const int made = shm_open(path_of(name).c_str(), O_RDWR | O_CREAT | O_EXCL, 0600);
    file_ = made >= 0 ? made : shm_open(path_of(name).c_str(), O_RDWR, 0600);
    if (file_ >= 0 && is_free(file_)) {
        name_ = name;
        maker_ = made >= 0 ? getpid() : 0;
        return 0;
    }
    const int error = errno;
    if (file_ >= 0) close(std::exchange(file_, -1));
    return error;
}

bool SharedPicture::map() {
    int error = take(usual_name_);
    if (error) error = take(usual_name_);  // whoever had it may have left between two looks at it
    for (int number = 2; error && number <= most_names; ++number)
        error = take(usual_name_ + '.' + std::to_string(number));
    if (!error) error = reserve(file_);
    if (!error) {
        void* view = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file_, 0);
        if (view != MAP_FAILED) {
            view_ = static_cast<uint8_t*>(view);
            on_exit([](int, void* picture) { static_cast<SharedPicture*>(picture)->forget_name(); }, this);
            return true;
        }
        error = errno;
    }
    if (!std::exchange(is_missed_, true)) LOG_WARNING("no shared memory %s: %s", usual_name_.c_str(), strerror(error));
    forget_name();
    maker_ = 0;
    if (file_ >= 0) close(std::exchange(file_, -1));
    return false;
}

bool SharedPicture::open() {
    const std::lock_guard lock(mutex_);
    if (view_) return true;
    const auto now = std::chrono::steady_clock::now();
    if (now < next_try_) return false;
    next_try_ = now + pause;
    return map();
}

bool SharedPicture::show(PictureSize picture_size, std::span<const uint8_t> picture) {
    if (picture.size() > size - head || !open()) return false;
    std::memcpy(view_, &picture_size.width, sizeof picture_size.width);
    std::memcpy(view_ + sizeof picture_size.width, &picture_size.height, sizeof picture_size.height);
    std::memcpy(view_ + head, picture.data(), picture.size());
    return true;
}

}  // namespace zan
