#include "calls/media/picture_formats.h"

#include <iterator>

namespace zan {

std::string picture_formats_in(const CALL_S_USER_CAP_SET& set) {
    constexpr const char* names[] = {"MPEG_STD",    "H264_BASE",    "H264_MAIN",   "H264_HIGH",    "H264_SVC",
                                     "H263CUS_SIF", "H263CUS_4SIF", "H263CUS_VGA", "H263CUS_SVGA", "H263CUS_XGA",
                                     "H26316CIF",   "H2634CIF",     "MPEG4CIF",    "H263CIF",      "H261CIF",
                                     "MPEG4QCIF",   "H263QCIF",     "H261QCIF",    "H263SQCIF",    "CAP_MSRTV",
                                     "MSH264UC",    "H264EC"};
    static_assert(std::size(names) == std::size(decltype(set.abVideo){}));
    std::string text;
    for (size_t format = 0; format < std::size(names); ++format)
        if (set.abVideo[format]) text += (text.empty() ? "" : ",") + std::string(names[format]);
    return text;
}

}  // namespace zan
