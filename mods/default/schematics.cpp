#include "engine/terrain/schematic.h"

#include "mods/default/default.h"
#include "tools/package_files.h"

namespace hearthvale {

std::string Default::schematic_path(const std::string& name) const {
    return package_files() / "default/schematics" / (name + ".vxp");
}

std::shared_ptr<const Schematic> Default::schematic(const std::string& name) {
    auto& plan = schematics_[name];
    if (!plan) plan = std::make_shared<Schematic>(Schematic::read(schematic_path(name)));
    return plan;
}

}  // namespace hearthvale
