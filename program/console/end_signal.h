#pragma once

namespace hearthvale {

// Requests to end the program, from the keyboard or the system, or since nobody reads its output any more. While this
// lives they don't kill it but wait to be noticed, so that the world is saved first. Make it before any other thread
// starts.
class EndSignal {
public:
    EndSignal();
    ~EndSignal();
    EndSignal(const EndSignal&) = delete;
    EndSignal& operator=(const EndSignal&) = delete;

    bool raised() const;
    int file() const { return file_; }  // readable once it is raised

private:
    int file_;
};

}  // namespace hearthvale
