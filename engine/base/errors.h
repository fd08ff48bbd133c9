#pragma once

#include <stdexcept>

namespace hearthvale {

// Content that can't be registered as it stands. It stops the start.
struct LoadError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// A world that can't be opened or saved.
struct WorldError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace hearthvale
