#include "events/client_names.h"

#include <unistd.h>

#include <algorithm>
#include <array>
#include <mutex>

#include "common/text.h"
#include "events/start_event.h"
#include "messages/message_sending.h"

namespace zan {

namespace {

constexpr size_t longest_client_name = 10;

std::mutex lock;
std::string own_name;
std::array<std::string, most_clients> clients;
std::string target;

std::string* find_client(std::string_view name) {
    const auto client = std::ranges::find(clients, name);
    return client == clients.end() ? nullptr : &*client;
}

std::string_view as_module(std::string_view name) { return name.substr(0, messaging::longest_name); }

}  // namespace

std::string client_name() {
    std::lock_guard guard(lock);
    if (own_name.empty()) own_name = ("P" + std::to_string(getpid())).substr(0, longest_client_name);
    return own_name;
}

bool choose_client_name(std::string_view name) {
    std::lock_guard guard(lock);
    if (!own_name.empty()) return false;
    own_name = name.substr(0, longest_client_name);
    return true;
}

bool add_client(std::string_view name) {
    name = as_module(name);
    if (name.empty()) return false;
    std::lock_guard guard(lock);
    if (find_client(name)) return true;
    std::string* free = find_client("");
    if (free) *free = name;
    return free != nullptr;
}

void remove_client(std::string_view name) {
    std::lock_guard guard(lock);
    if (std::string* client = find_client(as_module(name))) client->clear();
}

void for_each_client(const std::function<void(const std::string&)>& tell) {
    std::unique_lock guard(lock);
    const auto told = clients;
    guard.unlock();
    for (const std::string& name : told)
        if (!name.empty()) tell(name);
}

std::string event_target() {
    std::lock_guard guard(lock);
    return target;
}

void set_client_name(const char* name, bool is_target, bool is_add) {
    const std::string_view client = as_module(text_or_empty(name));
    if (is_add) {
        add_client(client);
        if (!is_target) return;
        {
            std::lock_guard guard(lock);
            target = client;
        }
        tell_late_start_result();
        return;
    }
    std::lock_guard guard(lock);
    std::string* row = client.empty() ? nullptr : find_client(client);
    if (!row) return;
    row->clear();
    if (is_target) target.clear();
}

}  // namespace zan
