// The sizes in which a presentation may be sent to this far end.

#include <algorithm>
#include <cmath>

#include "calls/policy/call_policy.h"
#include "calls/policy/video_policy.h"

namespace zan {

namespace {

constexpr PresentationFormats lowest_only = {1};

// The position is the switch number in PresentationFormats, so both have to keep the same order.
constexpr Picture sizes[] = {{352, 288},  {768, 448},   {640, 480},  {704, 576},   {800, 600},   {1024, 768},
                             {1280, 720}, {1280, 1024}, {1440, 900}, {1680, 1050}, {1920, 1080}, {1920, 1200}};

uint32_t area(const Picture& picture) { return picture.width * picture.height; }

// Pictures are coded in blocks.
uint32_t whole_blocks(double length) { return static_cast<uint32_t>(length) / 16 * 16; }

void clear(PresentationFormats& formats, size_t first, size_t last) {
    std::fill(formats.begin() + first, formats.begin() + last + 1, 0);
}

}  // namespace

PresentationFormats presentation_formats(std::string_view remote_product, bool is_h323, bool upgrade,
                                         uint32_t call_class, uint32_t level, bool only_cif) {
    if (only_cif && level < 21) return lowest_only;

    // 352x288 and 1920x1200 start switched off, and nothing below switches them on.
    PresentationFormats formats = {0, 1, 1, 1, 1, 1, 1, 1, 1, 1, 1, 0};
    const bool takes_all = is_presenter_product(remote_product) || (!is_h323 && upgrade);
    if (takes_all && call_class != 2) {
        if (is_video_endpoint_product(remote_product)) {
            clear(formats, level < 40 ? 8 : 9, 10);
            return formats;
        }
        // Call class 3 goes on to the limits by level, as class 2 does by skipping this branch.
        if (call_class != 3) return formats;
    }
    // Below level 31 switches 1 to 5 remain, up to 1024x768; level 31 adds 1280x720, levels 32 to
    // 39 add 1280x1024, and from 40 on all ten stay.
    if (level < 31) clear(formats, 6, 10);
    if (level == 31) clear(formats, 7, 10);
    if (level > 31 && level < 40) clear(formats, 8, 10);
    return formats;
}

PresentationFormats h263_presentation_formats(const CALL_S_USER_CAP_SET& negotiated, bool only_cif) {
    if (only_cif) return lowest_only;
    PresentationFormats formats{};
    formats[3] = 1;
    for (const CALL_S_H263_CUSTOM_CAP& custom : negotiated.astAuxH263Custom) {
        // The frame rate is 0 because == compares it as well and `sizes` has none.
        const Picture size{custom.maxCustomPictureWidth, custom.maxCustomPictureHeight, 0};
        if (const auto known = std::ranges::find(sizes, size); size.width && known != std::end(sizes))
            formats[known - std::begin(sizes)] = 1;
    }
    return formats;
}

Picture within_formats(const PresentationFormats& formats, const Picture& picture) {
    // Areas don't always rise with the position: 1280x1024 has 1310720 pixels and 1440x900 after
    // it 1296000. So every size that is switched on is compared.
    Picture largest;
    for (size_t format = 0; format < formats.size(); ++format)
        if (formats[format] && area(sizes[format]) > area(largest)) largest = sizes[format];
    // With no switch on, the largest area is 0 and the picture passes unchanged.
    return area(largest) && area(picture) > area(largest) ? Picture{largest.width, largest.height, picture.frame_rate}
                                                          : picture;
}

Picture picture_of_screen(const Picture& screen, uint32_t level) {
    constexpr Picture full_hd{1920, 1080}, widest{1920, 1200};
    const uint32_t most = area(size_of_format(h264_format_of_level(level)));
    double width = screen.width, height = screen.height;
    // Screens that are a little higher than television fit where television does.
    const bool fits = area(screen) <= most || (most >= area(full_hd) && area(screen) <= area(widest));
    if (!fits) {
        // Keeps the screen's proportions within the area of the level: 1600x1200 at level 31 has
        // 921600 pixels to spend, which gives about 1108x831 and, in whole blocks, 1104x816.
        const double ratio = width / height;
        width = std::sqrt(most * ratio);
        height = std::sqrt(most / ratio);
    }
    // Screens that fit are rounded down too: 1920x1080 at level 40 becomes 1920x1072.
    return {std::min(whole_blocks(width), widest.width), std::min(whole_blocks(height), widest.height),
            screen.frame_rate};
}

}  // namespace zan
