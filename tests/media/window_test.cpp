// What people see in the windows of a client, on a display of the test's own.

#include "media/picture_test.h"
#include "support/foreign_program.h"

// Last: it defines everyday words.
#include <X11/Xlib.h>
#include <X11/Xutil.h>

namespace zan::media {

using namespace std::chrono_literals;

namespace {

constexpr unsigned long empty = 0x707070;

class Screen {
public:
    Screen() {
        // The server writes its number as soon as it is ready, among other things that it has to say.
        for (int i = 0; i < 1000 && !display_; ++i) {
            std::ifstream said(folder_.path("said"));
            for (std::string line; std::getline(said, line);)
                if (!line.empty() && std::ranges::all_of(line, [](char c) { return std::isdigit(c); }))
                    setenv("DISPLAY", (":" + line).c_str(), 1), display_ = XOpenDisplay(nullptr);
            std::this_thread::sleep_for(10ms);
        }
    }
    ~Screen() {
        if (display_) XCloseDisplay(display_);
    }

    uint32_t window(uint32_t width, uint32_t height) {
        const auto made = XCreateSimpleWindow(display_, DefaultRootWindow(display_), 0, 0, width, height, 0, 0, empty);
        XMapWindow(display_, made);
        XSync(display_, 0);
        return static_cast<uint32_t>(made);
    }
    void resize(uint32_t window, uint32_t width, uint32_t height) {
        XResizeWindow(display_, window, width, height);
        XSync(display_, 0);
    }
    void destroy(uint32_t window) {
        XDestroyWindow(display_, window);
        XSync(display_, 0);
    }

    // Red, green and blue; waits until the colour is there.
    bool shows(uint32_t window, int x, int y, unsigned long colour) {
        unsigned long seen = 0;
        for (int i = 0; i < 300; ++i) {
            XImage* image = XGetImage(display_, window, x, y, 1, 1, AllPlanes, ZPixmap);
            if (!image) return false;
            seen = XGetPixel(image, 0, 0) & 0xffffff;
            XDestroyImage(image);
            const auto far = [&](int shift) {
                return std::abs(static_cast<int>(seen >> shift & 255) - static_cast<int>(colour >> shift & 255)) > 30;
            };
            if (!far(0) && !far(8) && !far(16)) return true;
            std::this_thread::sleep_for(10ms);
        }
        ADD_FAILURE() << std::hex << "0x" << seen << " instead of 0x" << colour;
        return false;
    }

private:
    test::Folder folder_;
    test::ForeignProgram server_{{"Xvfb", "-displayfd", "1", "-screen", "0", "1280x800x24", "-nolisten", "tcp"},
                                 folder_.path("said")};
    Display* display_ = nullptr;
};

// Green, with a white stripe on its left
void write_image(const std::string& path) { write_bmp(path, 64, 36, 0x00c800, 0xffffff); }

}  // namespace

// It must be there until nothing draws on it any more.
struct WithScreen {
    Screen screen_;
};

class WindowTest : public WithScreen, public PictureTest {
protected:
    WindowTest() {
        VideoCaps image{.capture_file = file("green.bmp")};
        write_image(*image.capture_file);
        set_video_capabilities(&image);
    }

    static constexpr unsigned long green = 0x00c800, white = 0xffffff, black = 0;
};

TEST_F(WindowTest, ShowTheFarEndAndOurselves) {
    const uint32_t remote = screen_.window(400, 400), local = screen_.window(160, 90);
    const uint32_t shows = new_session(), sees = new_session();
    VideoCaps caps{.session = sees,
                   .local_window = VideoWindow{.render = local, .mirror = 1},
                   .remote_window = VideoWindow{.render = remote}};
    ASSERT_EQ(set_video_capabilities(&caps), done);
    run(sees, video_to(picture_port(shows), media::receive));
    run(shows, video_to(picture_port(sees), media::send));

    EXPECT_TRUE(screen_.shows(remote, 200, 200, green));
    EXPECT_TRUE(screen_.shows(remote, 10, 200, white));
    EXPECT_TRUE(screen_.shows(remote, 200, 20, black)) << "a wide picture in a square window has bars";
    EXPECT_TRUE(screen_.shows(local, 10, 45, green));
    EXPECT_TRUE(screen_.shows(local, 155, 45, white)) << "people expect themselves as in a mirror";

    caps = {.session = sees, .remote_window = VideoWindow{.display_type = 1}};
    ASSERT_EQ(set_video_capabilities(&caps), done);
    EXPECT_TRUE(screen_.shows(remote, 200, 20, green)) << "filled";
    EXPECT_TRUE(screen_.shows(remote, 5, 200, green)) << "the sides are cut off, not squeezed in";
    screen_.resize(remote, 640, 360);
    EXPECT_TRUE(screen_.shows(remote, 10, 200, white)) << "now everything fits";

    // The client needn't ask before it closes a window.
    screen_.destroy(remote);
    std::this_thread::sleep_for(300ms);
    const uint32_t another = screen_.window(320, 180);
    caps = {.session = sees, .remote_window = VideoWindow{.render = another, .display_type = 0}};
    ASSERT_EQ(set_video_capabilities(&caps), done);
    EXPECT_TRUE(screen_.shows(another, 200, 90, green));
}

TEST_F(WindowTest, PreviewTheCameraWithoutACall) {
    VideoPreview preview{.window = screen_.window(320, 180)};
    ASSERT_EQ(start_video_preview(&preview), done);
    EXPECT_TRUE(screen_.shows(preview.window, 100, 90, green));
    uint32_t width = 0, height = 0;
    EXPECT_EQ(get_local_resolution(&width, &height), done);
    EXPECT_EQ(width, 640);
    EXPECT_EQ(end_video_preview(preview.session), done);
    EXPECT_EQ(end_video_preview(preview.session), no_session);
    preview.camera = 5;
    EXPECT_EQ(start_video_preview(&preview), no_device);
}

}  // namespace zan::media
