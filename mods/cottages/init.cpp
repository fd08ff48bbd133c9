#include "engine/content/registry.h"
#include "engine/engine.h"
#include "mods/cottages/cottages.h"
#include "mods/cottages/modules.h"

namespace hearthvale {
namespace {

// Stored worlds may have nodes from when the package was called "random_buildings". Apart from that prefix, these nodes
// had the names that they have today.
constexpr const char* RENAMED =
    "barrel barrel_open barrel_lying barrel_lying_open tub window_shutter_open window_shutter_closed half_door "
    "half_door_inverted gate_closed gate_open bed_foot bed_head sleeping_mat bench table shelf stovepipe washing "
    "chest_private chest_work chest_storage roof_wood roof_connector_wood roof_flat_wood roof_straw "
    "roof_connector_straw roof_flat_straw feldweg loam straw_ground glass_pane wagon_wheel straw_mat straw_bale straw";
// Wooden roofs also had names without a material.
constexpr const char* ROOFS[] = {"roof", "roof_connector", "roof_flat"};

}  // namespace

Cottages::Cottages(Engine& engine_, Default& base, Stairs& stairs_) : engine(engine_), default_(base), stairs(stairs_) {
    register_furniture(*this);
    register_doorlike(*this);
    register_roads(*this);
    register_roofs(*this);
    register_building_material(*this);
    register_grain(*this);
    register_anvil(*this);
    register_well(*this);
    register_barrels(*this);
    register_hay(*this);

    const std::string old = "random_buildings:", now = "cottages:";
    for (const std::string& name : split(RENAMED, ' ')) engine.content.register_alias(old + name, now + name);
    for (const char* name : ROOFS) engine.content.register_alias(old + name, now + name + "_wood");
}

}  // namespace hearthvale
