/*
 * Finds the files of building plans by name and reads each one when it is first needed, sharing
 * the result with later callers.
 */
#include "engine/terrain/schematic.h"

#include "engine/base/package_files.h"
#include "mods/default/default.h"

namespace hearthvale {

std::string Default::schematic_path(const std::string& name) const {
    return package_files() / "default/schematics" / (name + ".vxp");
}

std::shared_ptr<const Schematic> Default::schematic(const std::string& name) {
    auto& plan = schematics_[name];
    // If reading throws, the entry stays null and the next call tries again.
    if (!plan) plan = std::make_shared<Schematic>(Schematic::read(schematic_path(name)));
    return plan;
}

}  // namespace hearthvale
