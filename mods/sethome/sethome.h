#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/vec.h"

namespace hearthvale {

class Engine;

// One place for each player to which he can go back at any time. Homes of older worlds stand in a
// file; whoever sets a new one leaves it.
class SetHome {
public:
    explicit SetHome(Engine& engine);

    // All of players who are here. `set` and `go` answer whether they did it.
    bool set(const std::string& name, const Vec& pos);
    std::optional<Vec> get(const std::string& name) const;
    bool go(const std::string& name);

private:
    void read_file();
    void write_file();

    Engine& engine_;
    std::map<std::string, Vec> homes_;  // of the file
};

}  // namespace hearthvale
