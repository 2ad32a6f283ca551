#include "platform/media/picture/h264_encoder.h"

#include <gst/video/video.h>
#include <wels/codec_api.h>

#include <atomic>
#include <mutex>
#include <optional>
#include <utility>

#include "common/log.h"
#include "platform/media/picture/h264_packets.h"

namespace zan::media {

namespace {

class H264Coder : public PictureCoder {
public:
    void set(const PictureForm& form) override {
        const std::lock_guard lock(mutex_);
        wanted_ = form;
    }
    void ask_for_key_frame() override { wants_key_frame_ = true; }
    void code(GstSample* picture, const PayloadTaker& taker) override;

private:
    struct Destroy {
        void operator()(ISVCEncoder* encoder) const { WelsDestroySVCEncoder(encoder); }
    };

    bool follow(const PictureForm& form);
    bool begin(const PictureForm& form);

    std::mutex mutex_;
    PictureForm wanted_;  // its size is that of the pictures
    std::atomic<bool> wants_key_frame_{false};

    // Of the thread that codes
    std::unique_ptr<ISVCEncoder, Destroy> encoder_;
    PictureForm form_;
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
    all.bEnableDenoise = false;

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

bool H264Coder::begin(const PictureForm& form) {
    encoder_.reset();
    ISVCEncoder* made = nullptr;
    if (WelsCreateSVCEncoder(&made) != 0) return false;
    encoder_.reset(made);
    int quiet = WELS_LOG_QUIET;
    encoder_->SetOption(ENCODER_OPTION_TRACE_LEVEL, &quiet);
    SEncParamExt usual;
    encoder_->GetDefaultParams(&usual);
    const SEncParamExt parameters = parameters_for(form, usual);
    if (encoder_->InitializeExt(&parameters) == cmResultSuccess) return true;
    LOG_ERROR("pictures: no encoder for %ux%u", form.size.width, form.size.height);
    encoder_.reset();
    return false;
}

// A new rate changes nothing else; everything else needs a new beginning.
bool H264Coder::follow(const PictureForm& form) {
    PictureForm before = std::exchange(form_, form);
    before.bit_rate = form.bit_rate;
    if (!encoder_ || before != form) return begin(form);
    SBitrateInfo rate{SPATIAL_LAYER_ALL, static_cast<int>(form.bit_rate * 1000)};
    return encoder_->SetOption(ENCODER_OPTION_BITRATE, &rate) == cmResultSuccess;
}

void H264Coder::code(GstSample* picture, const PayloadTaker& taker) {
    GstVideoInfo info;
    GstVideoFrame frame;
    if (!gst_video_info_from_caps(&info, gst_sample_get_caps(picture))) return;
    PictureForm form;
    {
        const std::lock_guard lock(mutex_);
        form = wanted_;
    }
    form.size = {static_cast<uint32_t>(info.width), static_cast<uint32_t>(info.height)};
    if ((!encoder_ || form != form_) && !follow(form)) return;
    if (!gst_video_frame_map(&frame, &info, gst_sample_get_buffer(picture), GST_MAP_READ)) return;

    SSourcePicture source{};
    source.iColorFormat = videoFormatI420;
    source.iPicWidth = info.width;
    source.iPicHeight = info.height;
    for (guint plane = 0; plane < 3; ++plane) {
        source.iStride[plane] = GST_VIDEO_FRAME_PLANE_STRIDE(&frame, plane);
        source.pData[plane] = static_cast<unsigned char*>(GST_VIDEO_FRAME_PLANE_DATA(&frame, plane));
    }
    source.uiTimeStamp = static_cast<long long>(GST_BUFFER_PTS(gst_sample_get_buffer(picture)) / GST_MSECOND);
    if (wants_key_frame_.exchange(false)) encoder_->ForceIntraFrame(true);
    SFrameBSInfo coded{};
    const bool is_coded = encoder_->EncodeFrame(&source, &coded) == cmResultSuccess;
    gst_video_frame_unmap(&frame);
    if (!is_coded) {
        // Once it has failed it always does: the next picture gets a new one.
        encoder_.reset();
        return;
    }
    if (coded.eFrameType == videoFrameTypeSkip) return;

    for (int i = 0; i < coded.iLayerNum; ++i) {
        const SLayerBSInfo& layer = coded.sLayerInfo[i];
        const uint8_t* unit = layer.pBsBuf;
        for (int k = 0; k < layer.iNalCount; ++k) {
            constexpr size_t start_code = 4;
            const auto size = static_cast<size_t>(layer.pNalLengthInByte[k]);
            const bool is_last = i + 1 == coded.iLayerNum && k + 1 == layer.iNalCount;
            const std::span<const uint8_t> bytes{unit + start_code, size - start_code};
            cut_h264(bytes, form.whole_units ? bytes.size() : form.largest_payload, is_last, taker);
            unit += size;
        }
    }
}

}  // namespace

std::unique_ptr<PictureCoder> make_h264_coder() { return std::make_unique<H264Coder>(); }

}  // namespace zan::media
