/*
 * Plays the client that takes video pictures from the service. The tests turn a stream on with
 * ActiveFrameQueue, push pictures in as the call side would and read the two rings of the stream's
 * store: ring 0 holds the pictures, ring 1 the notices in JSON. Stream 1 carries local pictures
 * and stream 2 remote ones. With 1 as the last argument of ActiveFrameQueue the pictures come
 * through the ring, with 2 they stand in shared memory and the notices tell of them. The stores
 * outlive a single test, so each test turns on its stream in the mode it needs.
 */
#include <fcntl.h>
#include <gtest/gtest.h>
#include <json/reader.h>
#include <sched.h>
#include <sys/mman.h>
#include <sys/mount.h>
#include <unistd.h>

#include <vector>

#include "json/video/video_frame_sink.h"
#include "support/told_process.h"
#include "zan_call/frame_queue.h"

namespace {

// Equal counts mean an empty ring. The counts run on without turning back and the mask finds the
// slot, so the capacity must be a power of two: with 8 slots, count 10 is slot 2.
void* next(MsgRing& ring) {
    if (ring.read_count == ring.write_count) return nullptr;
    return ring.slots[ring.read_count++ & (ring.capacity - 1)];
}

// The notice belongs to whoever takes it from the ring and is released with free.
Json::Value next_notice(uint32_t stream) {
    Json::Value notice;
    if (char* text = static_cast<char*>(next(GetVideoFrameStore(stream)->rings[1]))) {
        std::istringstream(text) >> notice;
        free(text);
    }
    return notice;
}

// Returns 0 when there is no picture. The length is copied first, because the node and its buffer,
// two separate allocations, are both freed here.
uint32_t next_frame_length(uint32_t stream) {
    auto* node = static_cast<FrameNode*>(next(GetVideoFrameStore(stream)->rings[0]));
    if (!node) return 0;
    const uint32_t length = node->length;
    free(node->buffer);
    free(node);
    return length;
}

}  // namespace

TEST(VideoFrames, AClientReadsThePicturesItAskedForInItsSize) {
    const std::vector<uint8_t> frame(1280 * 720 * 3 / 2);
    OnRemoteVideoFrame(1280, 720, frame.data(), frame.size());
    // Nobody has turned the stream on yet, so the picture isn't kept.
    EXPECT_EQ(next_frame_length(2), 0u);

    ActiveFrameQueue(2, true, 1);
    // The size asked for is rounded up: 642 becomes 648, the next multiple of 8, and 360 becomes
    // 368, the next multiple of 16. The notice and the frame length below must both follow the
    // rounded size.
    SetResampleParam(2, 642, 360);
    OnRemoteVideoFrame(1280, 720, frame.data(), frame.size());
    OnRemoteVideoFrame(1280, 720, frame.data(), 100);  // a broken picture is dropped
    const Json::Value notice = next_notice(2);
    EXPECT_EQ(notice["width"], 648);
    EXPECT_EQ(notice["height"], 368);
    EXPECT_EQ(notice["original_width"], 1280);
    EXPECT_EQ(next_frame_length(2), 648u * 368 * 3 / 2);
    EXPECT_EQ(next_frame_length(2), 0u);
    EXPECT_TRUE(next_notice(2).isNull());
}

TEST(VideoFrames, DontFillTheMemoryOfAClientThatStopsReading) {
    const std::vector<uint8_t> frame(1280 * 720 * 3 / 2);
    ActiveFrameQueue(2, true, 1);
    SetResampleParam(2, 0, 0);
    for (int i = 0; i < 300; ++i) OnRemoteVideoFrame(1280, 720, frame.data(), frame.size());
    int unread = 0;
    while (next_frame_length(2)) ++unread;
    // All 300 pictures at full size would take about 415 MB. Some must be dropped, yet enough kept
    // for a client that is merely slow.
    EXPECT_TRUE(unread > 50 && unread < 150) << unread;
}

TEST(VideoFrames, SharedMemoryTellsEachPicture) {
    const std::vector<uint8_t> frame(16 * 16 * 3 / 2);
    ActiveFrameQueue(1, true, 2);
    // Opened before the first picture comes: turning the stream on must already create the memory.
    const int file = shm_open("/localFrame", O_RDONLY, 0);
    EXPECT_GE(file, 0) << "readers may be there first";
    close(file);
    OnLocalVideoFrame(16, 16, frame.data(), frame.size());
    // Two notices wait after one picture. The first has type 0, the second counts the picture.
    EXPECT_EQ(next_notice(1)["type"], 0);
    EXPECT_EQ(next_notice(1)["cnt"], 1);
}

// That other tests can't see
static bool has_shared_memory_of(const char* size) {
    // Moves the process into mounts of its own, made private so that the new /dev/shm doesn't
    // spread to the rest of the system. This needs privileges; without them it returns false and
    // the tests are skipped.
    return unshare(CLONE_NEWNS) == 0 && mount(nullptr, "/", nullptr, MS_REC | MS_PRIVATE, nullptr) == 0 &&
           mount("tmpfs", "/dev/shm", "tmpfs", 0, size) == 0;
}

static std::string memory_of_next_picture() {
    static const std::vector<uint8_t> frame(1280 * 720 * 3 / 2);
    OnRemoteVideoFrame(1280, 720, frame.data(), frame.size());
    // Passes over notices of other types. One that names no memory means the usual "remoteFrame",
    // and "none" means that no picture was told.
    for (Json::Value notice = next_notice(2); !notice.isNull(); notice = next_notice(2))
        if (notice["type"] == 1) return notice.get("memory", "remoteFrame").asString();
    return "none";
}

TEST(VideoFrames, OfSeveralClientsStandInMemoriesOfTheirOwn) {
    if (!has_shared_memory_of("size=64m")) GTEST_SKIP() << "needs a shared memory of its own";
    // Runs in a process of its own for each client and turns the stream on there. The order
    // counts: Alice has her picture before Bob starts, so the plain name is taken and his gets a
    // number.
    const auto client = [] {
        ActiveFrameQueue(2, true, 2);
        return [](const std::string& words) { return words.empty() ? "" : memory_of_next_picture(); };
    };
    zan::test::ToldProcess alice(client);
    EXPECT_EQ(alice.does("sees a picture"), "remoteFrame");
    zan::test::ToldProcess bob(client);
    EXPECT_EQ(bob.does("sees a picture"), "remoteFrame.2");
    alice.dies();
    zan::test::ToldProcess carol(client);
    EXPECT_EQ(carol.does("sees a picture"), "remoteFrame") << "its owner is dead";
    // Carol has taken over the name of the dead client, and Bob's memory must not have moved
    // because of it.
    EXPECT_EQ(bob.does("sees a picture"), "remoteFrame.2");
}

TEST(VideoFrames, AreMissedWhereTheSharedMemoryIsFullAndNobodyDies) {
    if (!has_shared_memory_of("size=1m")) GTEST_SKIP() << "needs a shared memory of its own";
    ActiveFrameQueue(2, true, 2);
    // A picture of 1280 x 720 needs 1382400 bytes, more than the 1 MB there is. Writing to mapped
    // memory that the file system can't back would kill the process with SIGBUS, so the picture
    // has to be given up before that.
    EXPECT_EQ(memory_of_next_picture(), "none");
}

// As the service does it when a client leaves during a call.
TEST(VideoFrames, MayComeWhileTheProcessEnds) {
    // Static, so that the exit handler can reach it without capturing. It is built before the
    // handler is registered and therefore destroyed after the handler has run.
    static const std::vector<uint8_t> frame(640 * 360 * 3 / 2);
    const auto leave = [] {
        // Exit handlers and destructors of statics run in reverse order. Registered before the
        // stream is turned on, this one runs after the destruction of whatever is first built from
        // then on, and the picture must still get through.
        std::atexit([] {
            OnRemoteVideoFrame(640, 360, frame.data(), frame.size());
            // Exits with 7 if both pictures, the one from before the exit and the one during it,
            // can be read in full. std::_Exit then ends the process without any further cleanup.
            std::_Exit(next_frame_length(2) + next_frame_length(2) == 2 * frame.size() ? 7 : 8);
        });
        ActiveFrameQueue(2, true, 1);
        OnRemoteVideoFrame(640, 360, frame.data(), frame.size());
        std::exit(0);
    };
    EXPECT_EXIT(leave(), testing::ExitedWithCode(7), "");
}
