// A library that takes its time to be loaded: it says that it has begun, and waits for a word.
#include <stdlib.h>
#include <unistd.h>

__attribute__((constructor)) static void load(void) {
    const int to_test = atoi(getenv("ZAN_TEST_LOADING"));
    char word = 0;
    if (write(to_test, &word, 1) != 1 || read(to_test, &word, 1) != 1) abort();
}
