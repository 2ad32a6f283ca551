// What a user sees in one window, whichever window that is: a worker opens and closes it while pictures go on coming.
#pragma once

#include <memory>
#include <mutex>
#include <optional>

#include "platform/media/picture/window.h"
#include "platform/media/worker.h"

namespace zan::media {

class View : public std::enable_shared_from_this<View> {
public:
    explicit View(Worker& worker) : worker_(worker) {}
    ~View();

    // Without a handle nothing is drawn; without a look nobody sees these pictures: another call is looked at.
    void use(const std::optional<Window::Look>& look);
    bool is_seen() const;
    void show(const Picture& picture);

private:
    void change(std::unique_ptr<Window> window);
    void show_start_image(const std::string& file);

    Worker& worker_;
    mutable std::mutex mutex_;
    std::optional<Window::Look> look_ = Window::Look();
    std::unique_ptr<Window> window_;
    bool has_pictures_ = false;
};

}  // namespace zan::media
