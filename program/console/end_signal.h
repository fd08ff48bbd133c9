#pragma once

namespace hearthvale {

// Requests to end the program. They come from the keyboard or the system, or because nobody reads the output any more.
// While an EndSignal exists, they don't kill the program but can be noticed, so that the world is saved first. It has
// to be created before any other thread starts.
class EndSignal {
public:
    EndSignal();
    ~EndSignal();
    EndSignal(const EndSignal&) = delete;
    EndSignal& operator=(const EndSignal&) = delete;

    bool raised() const;
    int file() const { return file_; }  // readable once there is a request

private:
    int file_;
};

}  // namespace hearthvale
