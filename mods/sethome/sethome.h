#pragma once

#include <map>
#include <optional>
#include <string>

#include "engine/base/vec.h"

namespace hearthvale {

class Engine;

// One home for each player, to which he can go back at any time. Homes of older worlds are in a file, where they stay
// until the player sets a new one.
class SetHome {
public:
    explicit SetHome(Engine& engine);

    // These only work for connected players. `set` and `go` return whether they succeeded.
    bool set(const std::string& name, const Vec& pos);
    std::optional<Vec> get(const std::string& name) const;
    bool go(const std::string& name);

private:
    void read_file();
    void write_file();

    Engine& engine_;
    std::map<std::string, Vec> homes_;  // from the file of older worlds
};

}  // namespace hearthvale
