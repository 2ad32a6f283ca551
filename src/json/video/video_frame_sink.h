// Decoded pictures on their way to the client. A stream that the client didn't ask for is dropped here.
#pragma once

#include <cstdint>

extern "C" {
void OnLocalVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length);
void OnRemoteVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length);
void OnDataVideoFrame(uint32_t width, uint32_t height, const uint8_t* frame, uint32_t length);
}
