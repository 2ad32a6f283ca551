#include "json/video/shared_picture.h"

#include <fcntl.h>
#include <sys/mman.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cstring>

#include "common/log.h"

namespace zan {

namespace {

constexpr size_t head = 2 * sizeof(uint32_t);

// Memory that somebody else made, or made shorter, could end this process on the first write.
bool is_ours(int file) {
    struct stat facts{};
    return fstat(file, &facts) == 0 && facts.st_uid == geteuid() &&
           facts.st_size >= static_cast<off_t>(SharedPicture::size);
}

}  // namespace

SharedPicture::~SharedPicture() {
    if (view_) munmap(view_, size);
    if (made_here_) shm_unlink(("/" + name_).c_str());
}

bool SharedPicture::map() {
    const std::string path = "/" + name_;
    int file = shm_open(path.c_str(), O_RDWR, 0600);
    if (file < 0) {
        file = shm_open(path.c_str(), O_RDWR | O_CREAT | O_EXCL, 0600);
        made_here_ = file >= 0 && ftruncate(file, size) == 0;
    }
    if (file < 0) return false;
    void* view = is_ours(file) ? mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_SHARED, file, 0) : MAP_FAILED;
    close(file);
    if (view == MAP_FAILED) {
        LOG_WARNING("no shared memory %s", name_.c_str());
        return false;
    }
    view_ = static_cast<uint8_t*>(view);
    return true;
}

bool SharedPicture::open() {
    const std::lock_guard lock(mutex_);
    return view_ || map();
}

bool SharedPicture::show(PictureSize picture_size, std::span<const uint8_t> picture) {
    if (picture.size() > size - head || !open()) return false;
    std::memcpy(view_, &picture_size.width, sizeof picture_size.width);
    std::memcpy(view_ + sizeof picture_size.width, &picture_size.height, sizeof picture_size.height);
    std::memcpy(view_ + head, picture.data(), picture.size());
    return true;
}

}  // namespace zan
