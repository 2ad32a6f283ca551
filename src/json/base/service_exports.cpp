// One service object and one worker for the whole process.

#include <pthread.h>

#include <memory>
#include <mutex>

#include "common/thread_name.h"
#include "json/cmd/json_commands.h"
#include "zan_call/json_service.h"

namespace {

using namespace zan;

std::mutex lock;
// Whoever uses it holds a share, so the worker can end meanwhile. It may even end after main().
std::shared_ptr<JsonCommands>& current = *new std::shared_ptr<JsonCommands>;
bool started = false;

std::shared_ptr<JsonCommands> service() {
    std::lock_guard guard(lock);
    return current;
}

void* work(void*) {
    name_this_thread("zan-json");
    const std::shared_ptr<JsonCommands> own = service();
    while (const OwnedText request = own->next_request()) own->handle_message(request.get());
    set_notify_instance(nullptr);
    std::lock_guard guard(lock);
    current.reset();
    return nullptr;
}

}  // namespace

int ServiceStartup() {
    std::lock_guard guard(lock);
    if (started) return 0;
    current = std::make_shared<JsonCommands>();
    pthread_t worker;
    if (const int error = pthread_create(&worker, nullptr, work, nullptr); error != 0) {
        current.reset();
        return error;
    }
    pthread_detach(worker);
    started = true;
    return 0;
}

void ServiceShutDown() {
    if (const auto own = service()) own->stop();
}

bool RecvMsgImport(const char* text, uint32_t length) {
    const auto own = service();
    return own && text && own->push_request({text, length});
}

bool SendMsgExport(char** text) {
    const auto own = service();
    if (!own || !text) return false;
    OwnedText next = own->next_text();
    if (!next) return false;
    *text = next.release();
    return true;
}
