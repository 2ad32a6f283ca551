#include "platform/media/picture/h264_encoder.h"

#include <wels/codec_api.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "common/log.h"
#include "platform/media/picture/h264_packets.h"
#include "platform/media/picture/softening.h"

namespace zan::media {

namespace {

class H264Coder : public PictureCoder {
    struct Destroy {
        void operator()(ISVCEncoder* encoder) const { WelsDestroySVCEncoder(encoder); }
    };

    bool follow(const PictureForm& form) override;
    void code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) override;
    bool begin();
    bool can_afford(std::chrono::nanoseconds time);
    double share_of_next();
    bool code(const GstVideoFrame& picture, SFrameBSInfo& coded);
    bool code_softly(const GstVideoFrame& picture, SFrameBSInfo& coded);
    bool code_whole(const GstVideoFrame& picture, SFrameBSInfo& coded);
    bool code_alone(const GstVideoFrame& picture, SFrameBSInfo& coded);
    bool is_too_fine(const SFrameBSInfo& coded);

    std::unique_ptr<ISVCEncoder, Destroy> encoder_;
    PictureForm form_;
    int bit_rate_ = 0;         // that the encoder keeps to at the moment
    uint32_t usual_rate_ = 0;  // kbit/s, of the last pictures: they get coarser by and by
    bool is_key_due_ = false;
    std::chrono::nanoseconds key_at_{0};  // when the last picture came that stands alone
    uint32_t pictures_since_key_ = 0;
    int softness_ = 1;  // so many pixels beside each other look alike
    double owed_ = 0;   // bits that the line hasn't had the time for yet
    std::chrono::nanoseconds last_{0};
};

SEncParamExt parameters_for(const PictureForm& form, SEncParamExt usual) {
    SEncParamExt all = usual;
    const auto rate = static_cast<int>(form.bit_rate * 1000);
    all.iUsageType = CAMERA_VIDEO_REAL_TIME;
    all.iPicWidth = static_cast<int>(form.size.width);
    all.iPicHeight = static_cast<int>(form.size.height);
    all.iTargetBitrate = rate;
    all.iMaxBitrate = UNSPECIFIED_BIT_RATE;
    all.iRCMode = RC_BITRATE_MODE;
    all.fMaxFrameRate = static_cast<float>(form.frame_rate);
    all.iComplexityMode = LOW_COMPLEXITY;
    all.uiIntraPeriod = 0;
    all.iMultipleThreadIdc = 1;
    all.bEnableFrameSkip = false;
    // It saves for long after a key frame, the more the faster the rate grows: pictures would remain blurred.
    all.bFixRCOverShoot = false;
    all.bEnableDenoise = false;
    all.bEnableBackgroundDetection = false;  // what stands still would remain as blurred as it began
    all.bEnableSceneChangeDetect = false;    // it takes movement for a new scene, and makes one key frame after another
    all.eSpsPpsIdStrategy = CONSTANT_ID;     // simple decoders know one set of parameters

    SSpatialLayerConfig& layer = all.sSpatialLayers[0];
    layer.iVideoWidth = all.iPicWidth;
    layer.iVideoHeight = all.iPicHeight;
    layer.fFrameRate = all.fMaxFrameRate;
    layer.iSpatialBitrate = rate;
    layer.iMaxSpatialBitrate = UNSPECIFIED_BIT_RATE;
    layer.uiProfileIdc = PRO_BASELINE;
    if (form.whole_units) {
        constexpr unsigned int kept_free_by_encoder = 50;
        all.uiMaxNalSize = static_cast<unsigned int>(form.largest_payload);
        layer.sSliceArgument.uiSliceMode = SM_SIZELIMITED_SLICE;
        layer.sSliceArgument.uiSliceSizeConstraint = all.uiMaxNalSize - kept_free_by_encoder;
    }
    return all;
}

bool H264Coder::begin() {
    encoder_.reset();
    ISVCEncoder* made = nullptr;
    if (WelsCreateSVCEncoder(&made) != 0) return false;
    encoder_.reset(made);
    int quiet = WELS_LOG_QUIET;
    encoder_->SetOption(ENCODER_OPTION_TRACE_LEVEL, &quiet);
    SEncParamExt usual;
    encoder_->GetDefaultParams(&usual);
    const SEncParamExt parameters = parameters_for(form_, usual);
    bit_rate_ = parameters.iTargetBitrate;
    is_key_due_ = true;
    key_at_ = {};
    if (encoder_->InitializeExt(&parameters) == cmResultSuccess) return true;
    LOG_ERROR("pictures: no encoder for %ux%u", form_.size.width, form_.size.height);
    encoder_.reset();
    return false;
}

// A line that gets worse changes both rates again and again: each new beginning would cost it a key frame.
bool H264Coder::follow(const PictureForm& form) {
    if (encoder_ && form == form_) return true;
    PictureForm before = std::exchange(form_, form);
    before.bit_rate = form.bit_rate;
    before.frame_rate = form.frame_rate;
    before.key_frame_gap = form.key_frame_gap;
    if (!form.whole_units) before.largest_payload = form.largest_payload;
    if (!encoder_ || before != form) return begin();
    auto frame_rate = static_cast<float>(form.frame_rate);
    return encoder_->SetOption(ENCODER_OPTION_FRAME_RATE, &frame_rate) == cmResultSuccess;
}

// The coarsest picture of a noisy scene may still have many times the bits that were agreed on: fewer go out then.
bool H264Coder::can_afford(std::chrono::nanoseconds time) {
    constexpr double tolerance = 1.15, most_owed = 1;  // seconds of the line
    const double bits_a_second = form_.bit_rate * 1000.0;
    const std::chrono::duration<double> passed = time - std::exchange(last_, time);
    owed_ = std::max(owed_ - std::max(passed.count(), 0.0) * bits_a_second * tolerance, 0.0);
    return owed_ < most_owed * bits_a_second;
}

// What is black, or stands still, gets as fine as can be. All that appears behind it would be so, too: the line needs
// less time for a new beginning. But the first pictures on a line that has become narrower are only as fine as those
// before: a new beginning would lose what is sharp already.
bool H264Coder::is_too_fine(const SFrameBSInfo& coded) {
    constexpr double longest = 1;  // seconds of the line
    usual_rate_ = std::max(usual_rate_ / 2, form_.bit_rate);
    return coded.eFrameType == videoFrameTypeP && coded.iFrameSizeInBytes * 8.0 > longest * usual_rate_ * 1000;
}

// What stands still remains as sharp as the best picture of it: one of a few gets more bits than the others.
double H264Coder::share_of_next() {
    constexpr uint32_t few = 8;
    constexpr double more = 3, less = (few - more) / (few - 1);
    const uint32_t number = pictures_since_key_++;
    return number == 0 ? 1 : number % few == 1 ? more : less;
}

bool H264Coder::code(const GstVideoFrame& picture, SFrameBSInfo& coded) {
    const int bit_rate = static_cast<int>(form_.bit_rate * 1000 * share_of_next());
    SBitrateInfo rate{SPATIAL_LAYER_ALL, bit_rate};
    if (std::exchange(bit_rate_, bit_rate) != bit_rate) encoder_->SetOption(ENCODER_OPTION_BITRATE, &rate);

    SSourcePicture source{};
    source.iColorFormat = videoFormatI420;
    source.iPicWidth = GST_VIDEO_FRAME_WIDTH(&picture);
    source.iPicHeight = GST_VIDEO_FRAME_HEIGHT(&picture);
    for (guint plane = 0; plane < 3; ++plane) {
        source.iStride[plane] = GST_VIDEO_FRAME_PLANE_STRIDE(&picture, plane);
        source.pData[plane] = static_cast<unsigned char*>(GST_VIDEO_FRAME_PLANE_DATA(&picture, plane));
    }
    source.uiTimeStamp = static_cast<long long>(GST_BUFFER_PTS(picture.buffer) / GST_MSECOND);
    return encoder_->EncodeFrame(&source, &coded) == cmResultSuccess;
}

bool H264Coder::code_softly(const GstVideoFrame& picture, SFrameBSInfo& coded) {
    if (softness_ == 1) return code(picture, coded);
    GstBuffer* soft = softened(picture, softness_);
    GstVideoFrame frame;
    const bool is_mapped = gst_video_frame_map(&frame, &picture.info, soft, GST_MAP_READ);
    const bool is_coded = is_mapped && code(frame, coded);
    if (is_mapped) gst_video_frame_unmap(&frame);
    gst_buffer_unref(soft);
    return is_coded;
}

// The others wait until it has left. Where the line has no time for all of it, it leaves without its details.
bool H264Coder::code_whole(const GstVideoFrame& picture, SFrameBSInfo& coded) {
    constexpr double longest = 0.5;  // seconds of the line
    constexpr int softest = 16;
    const double bits = longest * form_.bit_rate * 1000;
    is_key_due_ = false;
    key_at_ = std::chrono::nanoseconds(GST_BUFFER_PTS(picture.buffer));
    softness_ = 1;
    bool is_coded = code_alone(picture, coded);
    while (is_coded && coded.iFrameSizeInBytes * 8.0 > bits && softness_ < softest) {
        // Twice as soft a picture has about half the bits.
        for (double left = coded.iFrameSizeInBytes * 8.0; left > bits && softness_ < softest; left /= 2) softness_ *= 2;
        is_coded = code_alone(picture, coded);
    }
    return is_coded;
}

bool H264Coder::code_alone(const GstVideoFrame& picture, SFrameBSInfo& coded) {
    pictures_since_key_ = 0;
    encoder_->ForceIntraFrame(true);
    return code_softly(picture, coded);
}

void H264Coder::code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) {
    const std::chrono::nanoseconds time(GST_BUFFER_PTS(picture.buffer));
    // Who asks for a whole picture has got little of those before.
    if (stands_alone) owed_ = 0;
    is_key_due_ |= stands_alone;
    is_key_due_ |= form_.key_frame_gap && time - key_at_ >= std::chrono::seconds(form_.key_frame_gap);
    if (!can_afford(time)) return;
    SFrameBSInfo coded{};
    // All details at once would need as long as the whole picture: each of those behind it brings a part of them.
    softness_ = std::max(softness_ / 2, 1);
    bool is_coded = is_key_due_ ? code_whole(picture, coded) : code_softly(picture, coded);
    if (is_coded && is_too_fine(coded)) is_coded = begin() && code_whole(picture, coded);
    if (!is_coded) {
        // Once it has failed it always does: the next picture gets a new one.
        encoder_.reset();
        return;
    }
    if (coded.eFrameType == videoFrameTypeSkip) return;
    owed_ += coded.iFrameSizeInBytes * 8.0;

    for (int i = 0; i < coded.iLayerNum; ++i) {
        const SLayerBSInfo& layer = coded.sLayerInfo[i];
        const uint8_t* unit = layer.pBsBuf;
        for (int k = 0; k < layer.iNalCount; ++k) {
            constexpr size_t start_code = 4;
            const auto size = static_cast<size_t>(layer.pNalLengthInByte[k]);
            const bool is_last = i + 1 == coded.iLayerNum && k + 1 == layer.iNalCount;
            const std::span<const uint8_t> bytes{unit + start_code, size - start_code};
            cut_h264(bytes, form_.whole_units ? bytes.size() : form_.largest_payload, is_last, taker);
            unit += size;
        }
    }
}

}  // namespace

std::unique_ptr<PictureCoder> make_h264_coder() { return std::make_unique<H264Coder>(); }

}  // namespace zan::media
