#pragma once

#include <stdexcept>

namespace hearthvale {

// Says that a package has registered, declared or read something that isn't valid. It stops the start of the game.
struct LoadError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

// Says that a world or a Schematic can't be opened, read or saved.
struct WorldError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace hearthvale
