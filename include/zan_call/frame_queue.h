/* Decoded pictures for the client: through queues that it reads directly, or through shared memory. */
#ifndef ZAN_CALL_FRAME_QUEUE_H
#define ZAN_CALL_FRAME_QUEUE_H

#include <stdbool.h>
#include <stdint.h>

#include "export.h"

/* Both counts only grow. The next item stands in slots[read_count & (capacity - 1)]; equal counts: there is none.
 * The reader takes it first and then advances read_count. */
typedef struct MsgRing {
    void** slots;
    uint32_t write_count;
    uint32_t read_count;
    uint32_t capacity;
} MsgRing;

typedef struct MsgQueuePair {
    MsgRing rings[2]; /* pictures (FrameNode*), notices (char*) */
} MsgQueuePair;

/* The picture begins 16 bytes into its buffer: planes Y, U and V. The reader frees both blocks with free(). */
typedef struct FrameNode {
    uint32_t length;
    uint8_t* buffer;
} FrameNode;

/* Streams: 1 local, 2 remote, 3 presentation. Mode 1 fills the queue; mode 2 the shared memory "localFrame",
 * "remoteFrame" or "dataFrame": width, height, picture. Where another client of this machine writes there, each notice
 * of a picture names the memory that has it: "memory": "remoteFrame.2". */
ZAN_CALL_API void ActiveFrameQueue(uint32_t stream, bool active, uint32_t mode);
ZAN_CALL_API MsgQueuePair* GetVideoFrameStore(uint32_t stream);

/* Pictures that are larger come scaled down. */
ZAN_CALL_API void SetResampleParam(uint32_t stream, uint32_t width, uint32_t height);

/* The next picture of each stream tells its size again. */
ZAN_CALL_API void ResetForceFrame(void);

#endif
