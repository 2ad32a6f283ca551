#include "platform/media/picture/h264_encoder.h"

#include <wels/codec_api.h>

#include <algorithm>
#include <chrono>
#include <utility>

#include "common/log.h"
#include "platform/media/picture/h264_packets.h"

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
    bool is_too_fine(const SFrameBSInfo& coded) const;

    std::unique_ptr<ISVCEncoder, Destroy> encoder_;
    bool has_begun_ = false, is_sketching_ = false;
    PictureForm form_;
    bool is_key_due_ = false;
    double owed_ = 0;  // bits that the line hasn't had the time for yet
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
    all.uiIntraPeriod = form.key_frame_gap * form.frame_rate;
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
    // While little is known of the line it would need seconds for a large picture: the first one is but a sketch. All
    // others build on the second, whatever the line carries by then: one that begins blurred remains so for long.
    constexpr int coarse = 42;
    const uint32_t enough = form_.size.area() / 2000;  // kbit/s
    is_sketching_ = !std::exchange(has_begun_, true) && form_.bit_rate < enough;
    form_.bit_rate = std::max(form_.bit_rate, enough);
    SEncParamExt parameters = parameters_for(form_, usual);
    if (is_sketching_) parameters.iMinQp = coarse;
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
    if (!encoder_ || before != form) return begin();
    SBitrateInfo rate{SPATIAL_LAYER_ALL, static_cast<int>(form.bit_rate * 1000)};
    auto frame_rate = static_cast<float>(form.frame_rate);
    auto gap = static_cast<int>(form.key_frame_gap * form.frame_rate);
    return encoder_->SetOption(ENCODER_OPTION_FRAME_RATE, &frame_rate) == cmResultSuccess &&
           encoder_->SetOption(ENCODER_OPTION_IDR_INTERVAL, &gap) == cmResultSuccess &&
           encoder_->SetOption(ENCODER_OPTION_BITRATE, &rate) == cmResultSuccess;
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
// less time for a new beginning.
bool H264Coder::is_too_fine(const SFrameBSInfo& coded) const {
    constexpr double longest = 1;  // seconds of the line
    return coded.eFrameType == videoFrameTypeP && coded.iFrameSizeInBytes * 8.0 > longest * form_.bit_rate * 1000;
}

void H264Coder::code(const GstVideoFrame& picture, bool stands_alone, const PayloadTaker& taker) {
    is_key_due_ |= stands_alone;
    // Who asks for a whole picture has got little of those before.
    if (is_key_due_) owed_ = 0;
    if (!can_afford(std::chrono::nanoseconds(GST_BUFFER_PTS(picture.buffer)))) return;
    SSourcePicture source{};
    source.iColorFormat = videoFormatI420;
    source.iPicWidth = GST_VIDEO_FRAME_WIDTH(&picture);
    source.iPicHeight = GST_VIDEO_FRAME_HEIGHT(&picture);
    for (guint plane = 0; plane < 3; ++plane) {
        source.iStride[plane] = GST_VIDEO_FRAME_PLANE_STRIDE(&picture, plane);
        source.pData[plane] = static_cast<unsigned char*>(GST_VIDEO_FRAME_PLANE_DATA(&picture, plane));
    }
    source.uiTimeStamp = static_cast<long long>(GST_BUFFER_PTS(picture.buffer) / GST_MSECOND);
    if (std::exchange(is_key_due_, false)) encoder_->ForceIntraFrame(true);
    SFrameBSInfo coded{};
    int result = encoder_->EncodeFrame(&source, &coded);
    if (result == cmResultSuccess && is_too_fine(coded)) {
        has_begun_ = false;
        result = begin() ? encoder_->EncodeFrame(&source, &coded) : cmInitParaError;
    }
    if (result != cmResultSuccess) {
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
    // Nothing good can be built on it.
    if (std::exchange(is_sketching_, false)) encoder_.reset();
}

}  // namespace

std::unique_ptr<PictureCoder> make_h264_coder() { return std::make_unique<H264Coder>(); }

}  // namespace zan::media
