#pragma once

namespace hearthvale {

// Requests to end the program. They come from the keyboard or the system, or because nobody reads the output any more.
// Once an EndSignal has been created, they don't kill the program but can be noticed, so that the world is saved first.
// The EndSignal has to exist before any other thread starts, since requests could still kill the program through that
// thread.
class EndSignal {
public:
    EndSignal();
    ~EndSignal();
    EndSignal(const EndSignal&) = delete;
    EndSignal& operator=(const EndSignal&) = delete;

    bool raised() const;
    int file() const { return file_; }  // a file descriptor that is readable once there is a request

private:
    int file_;
};

}  // namespace hearthvale
