// While a process ends, its other threads may still call the service, and a child that it has forked lacks the threads
// that objects would wait for. So what lives as long as the process isn't destroyed with it.

extern "C" {

int __real___cxa_atexit(void (*function)(void*), void* object, void* library);

// What std::atexit() is given comes without an object.
int __wrap___cxa_atexit(void (*function)(void*), void* object, void* library) {
    return object ? 0 : __real___cxa_atexit(function, object, library);
}
}
