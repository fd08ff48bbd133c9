/*
 * Blocks the signals that ask the program to end and receives them through a file descriptor
 * instead.
 */
#include "program/console/end_signal.h"

#include <poll.h>
#include <pthread.h>
#include <sys/signalfd.h>
#include <unistd.h>

#include <csignal>

namespace hearthvale {

EndSignal::EndSignal() {
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGINT, SIGTERM, SIGHUP, SIGPIPE}) sigaddset(&signals, signal);
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    file_ = signalfd(-1, &signals, SFD_CLOEXEC);
}

EndSignal::~EndSignal() { close(file_); }

// Looks without waiting and doesn't take the signal out, so the answer stays true.
bool EndSignal::raised() const {
    pollfd waiting{file_, POLLIN, 0};
    return poll(&waiting, 1, 0) > 0;
}

}  // namespace hearthvale
