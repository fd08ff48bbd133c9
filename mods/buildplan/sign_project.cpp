// Makes a building of a chosen plan, and restores the land that was there before.
#include "engine/play/chat.h"
#include "engine/play/rules.h"
#include "engine/world/map.h"
#include "mods/buildplan/construction_sign.h"

namespace hearthvale {

// ---- The place of the building

SignPlace translate_param2_to_rotation(int param2, Pos start, const BuildingRecord& building) {
    // An empty list and a first entry of 0 both fall back on `rotated`, given in degrees: 180
    // counts as 2 quarter turns. Another first entry is already a number of turns and is taken as
    // it is.
    const int stored =
        building.orients.empty() || building.orients[0] == 0 ? building.rotated / 90 : building.orients[0];
    // The front of the building faces the sign.
    const int turns = (param2 + 3 + stored) & 3;
    // The box needs the size after the turn, because a quarter turn swaps width and depth. With
    // param2 0 and a stored 0, `turns` is 3, so the rotation is 270 degrees.
    const Pos size = Orientation(turns, false, 0).size_of(building.plan.size);
    // The box begins one node beyond the sign in the direction it faces, and one edge lines up
    // with the sign, so the sign's own column stays outside. For a sign at x 10, z 10 with facing
    // 2 and a turned size of 5 x 7, the box covers x 6 to 10 and z 3 to 9.
    switch (param2 & 3) {
        case 0: start += {0, 0, 1}; break;
        case 1: start += {1, 0, 1 - size.z}; break;
        case 2: start += {1 - size.x, 0, -size.z}; break;
        case 3: start += {-size.x, 0, 0}; break;
    }
    // Both corners belong to the box, hence the 1 taken off: a width of 5 from x 10 ends at 14.
    return {turns * 90, {start, start + size - Pos{1, 1, 1}}};
}

// Returns an empty text on success and a message otherwise. Both checks come before the first
// write, so a plan that can't be read leaves the sign's data as they were.
std::string ConstructionSign::get_start_pos(Pos sign, const std::string& key) const {
    if (!buildplan_.build_chest.building.contains(key)) return "No data found for this building.";
    const BuildChest::Building* building = buildplan_.build_chest.read_building(key);
    if (building == nullptr) return "Unable to read data file of this building.";
    const BuildingRecord& record = *building->record;
    // The lowest layer lies `yoff` - 1 above the sign: a `yoff` of 1 starts at the sign's own
    // height, 0 one node lower.
    const auto [rotate, box] = translate_param2_to_rotation(facing(sign), sign.above(record.yoff - 1), record);
    NodeMeta& meta = engine_.map.meta(sign);
    meta.set("start_pos", to_value(box.min).serialize());
    // The box has another layer on top, for the markers above nodes that have to be dug away.
    meta.set("end_pos", to_value(box.max.above()).serialize());
    // `proceed` finds the plan again through this key, and its box through the two positions
    // above.
    meta.set("building_name", key);
    meta.set("rotate", rotate);
    meta.set("mirror", "0");
    ReplacementList list;
    buildplan_.replacements.apply_global_replacements(list);
    // The sign starts with the global replacements alone. `proceed` reads the list back from the
    // material table.
    buildplan_.material_table.replacements_set_current(sign, {}, list);
    return {};
}

// Builds at once for creative players and only sets up scaffolding for others. What can refuse the
// project is tested before the first change, except for the backup, whose failure still stops the
// building itself.
std::string ConstructionSign::proceed(const Input& input) {
    const auto& [sign, sender, player, fields] = input;
    NodeMeta& meta = engine_.map.meta(sign);
    const std::string key = meta.text("building_name");
    const BuildChest::Building* building = buildplan_.build_chest.read_building(key);
    const auto box = project_box(sign);
    if (building == nullptr || !box) return {};
    const ReplacementList list = buildplan_.material_table.replacements_get_current(sign);
    // A single undefined material stops the project here, before anything in the box has changed.
    if (!MaterialTable::all_defined(buildplan_.material_table.rows(*building, list))) return {};
    const bool at_once = engine_.rules.is_creative(player);
    const std::string& owner = meta.text("owner");
    // Only the first run of a project by its owner makes a backup. A later one would record the
    // half-finished building as the land and take the place of the first backup's name in the
    // sign.
    const bool keeps_land = !has_project(sign) && owner == player;
    // Stored goods count as a loss only when the building is placed at once without a backup. A
    // new backup keeps them, and scaffolding alone doesn't replace the chests.
    if (!may_build(*box, player) || !can_change_without_loss(sign, *box, player, at_once && !keeps_land)) return {};
    // No goods may be kept in the topmost layer either. Nothing is built there, since it is for markers, so chests
    // would keep their contents. Restoring the land from its backup would then create these goods a second time.
    const Box built{box->min, box->max.below()}, above{{box->min.x, box->max.y, box->min.z}, box->max};
    if (at_once && !can_change_without_loss(sign, above, player, true)) return {};

    if (at_once) {
        buildplan_.scaffolding.remove(*box, sign);
        // Nothing is left to do by hand.
        meta.inventory().remove_list("needed");
        for (const char* number : {"nodes_to_dig", "nodes_to_place"}) meta.set(number, "");
    }
    if (keeps_land && !backup_landscape(sign, *box, player)) return {};
    // An owner without a project has either just made a backup or left above, so this message
    // reaches only other players. They may still go on.
    if (!has_project(sign))
        engine_.chat.send(player, "You build without a backup. Only the owner, namely " + owner +
                                      ", is allowed to create a backup of this landscape here.");
    // Must follow the backup, which would otherwise record emptied chests. The marker layer is
    // left out because nothing is built in it.
    if (at_once && keeps_land) buildplan_.clear_meta(built);

    // Marks the goal as building, in case an earlier restoration left a 1 here.
    meta.set("is_restore", "0");
    // The `finished` function holds a copy of the sign's position, so it doesn't depend on `input`
    // if it runs after this method has returned.
    const std::string error =
        buildplan_.place_building_from_file_or_cache(box->min, box->max, key, list,
                                                     {.rotate = meta.integer("rotate"),
                                                      .axis = building->record->axis,
                                                      .scaffolding_only = !at_once,
                                                      .plotmarker_pos = sign,
                                                      .builder = sender,
                                                      .finished = [=, this] { store_form(sign); }},
                                                     &*building->record);
    if (!error.empty()) engine_.chat.send(player, "Error: " + error);
    return {};
}

std::string ConstructionSign::ask_for_abort(const Input&) {
    return "label[3,3;Abort this project and select a new one?]"
           "button[3,3.7;1.5,0.5;yes_abort_project;Yes]button[5,3.7;1.5,0.5;no_abort;No]";
}

// Leaves standing what has been built so far. The sign forgets the name of its backup, so
// `restore_landscape` afterwards only reports missing data.
std::string ConstructionSign::abort_project(const Input& input) {
    if (!may_undo(input.sign, input.player, "abort the project")) return {};
    // The project only ends when its scaffolding is gone, so that no other building is begun there meanwhile.
    const auto end_project = [this, sign = input.sign] {
        engine_.map.meta(sign).set("backup", "");
        store_form(sign);
    };
    // Without a readable box there is no area to search for scaffolding, so the project ends right
    // away.
    if (const auto box = project_box(input.sign))
        buildplan_.scaffolding.remove(*box, input.sign, end_project);
    else
        end_project();
    // If the removal has already called `end_project`, the project is gone and no label is needed.
    // Otherwise the work is still going on.
    return has_project(input.sign) ? "label[3,3;The scaffolding is being taken away.]" : "";
}

// ---- The land of the project

std::optional<Box> ConstructionSign::project_box(Pos sign) const {
    // A sign without data, or with a corner that is missing or can't be read, has no box, so
    // callers have to test the result. The box includes the marker layer.
    const NodeMeta* meta = engine_.map.find_meta(sign);
    if (meta == nullptr) return {};
    Pos corners[2];
    for (const auto& [key, corner] : {std::pair{"start_pos", &corners[0]}, {"end_pos", &corners[1]}}) {
        const auto data = Value::parse(meta->text(key));
        if (!data || !from_value(*data, *corner)) return {};
    }
    return Box::spanning(corners[0], corners[1]);
}

// No flag is stored for this: a project is finished once no scaffolding of the sign is left in its
// box.
bool ConstructionSign::is_finished(Pos sign) const {
    const auto box = project_box(sign);
    return has_project(sign) && box && !buildplan_.scaffolding.stands_in(*box, sign);
}

bool ConstructionSign::may_build(Box box, const std::string& player) const {
    const auto refused = engine_.rules.protected_in(box, player, 1);
    if (refused) engine_.rules.report_violation(*refused, player);
    // Two opposite corners are enough for this test, since the rest of the box lies between them.
    if (!refused && in_world(box.min) && in_world(box.max)) return true;
    engine_.chat.send(player, translate("You may not change everything there."));
    return false;
}

// Tells the player about the first obstacle and returns false. The sign must already have data,
// because its owner is read without a test. `goods` decides whether stored goods count as a loss.
bool ConstructionSign::can_change_without_loss(Pos sign, Box box, const std::string& player, bool goods) const {
    const std::string& owner = engine_.map.find_meta(sign)->text("owner");
    const bool may_all = engine_.privileges.has(player, "protection_bypass");
    const std::string loss = buildplan_.find_loss(
        box,
        [&](Pos pos, const std::string& whose) {
            // Scaffolding that belongs to the sign's owner is no loss, so another player can
            // continue the project. Other property of that owner still is one.
            const bool of_project = whose == owner && is_scaffolding(engine_.map.name(pos));
            return whose != player && !may_all && !of_project;
        },
        [&](Pos, const std::string&) { return goods; });
    if (!loss.empty()) engine_.chat.send(player, loss);
    return loss.empty();
}

// `deed` completes the sentence of the refusal, as in "are allowed to abort the project." The sign
// must already have data.
bool ConstructionSign::may_undo(Pos sign, const std::string& player, const std::string& deed) const {
    const std::string& owner = engine_.map.find_meta(sign)->text("owner");
    if (owner == player || engine_.privileges.has(player, "protection_bypass")) return true;
    engine_.chat.send(player, "Only the owner, namely " + owner +
                                  ", or players with the protection_bypass privilege are allowed to " + deed + ".");
    return false;
}

bool ConstructionSign::backup_landscape(Pos sign, Box box, const std::string& owner) {
    // A backup of that name may belong to another project, so a free name is taken.
    const auto [x, y, z] = box.min;
    // The ending "_0_0" follows the names that `save_as` gives, with depth and rotation. A box of
    // sam from 10, 4, -7 gives "backup_sam_10:4:-7_0_0", and if that is taken,
    // "backup_sam_10:4:-7_2_0_0".
    const std::string place = fmt::format("backup_{}_{}:{}:{}", owner, x, y, z);
    std::string name = place + "_0_0";
    for (int number = 2; buildplan_.save_restore.plan_exists("schems/" + name); ++number)
        name = fmt::format("{}_{}_0_0", place, number);
    // The volume is tested first, so no schematic is attempted for a box with too many cells.
    if (box.volume() > Schematic::MOST_CELLS ||
        !buildplan_.create_schematic_with_meta(box, name, BuildPlan::Content::land)) {
        engine_.chat.send(owner, translate("Error: The landscape can't be kept, so nothing is built."));
        return false;
    }
    // Set only after the backup has been written, so the sign never names one that failed.
    engine_.map.meta(sign).set("backup", name);
    engine_.chat.send(owner, "CREATING backup schematic for this place in \"schems/" + name + ".vxp\".");
    return true;
}

// Creative players get the land back at once, others get scaffolding that leads them back to it.
// In the second case the backup's name stays in the sign, and the project goes on.
std::string ConstructionSign::restore_landscape(const Input& input) {
    const auto& [sign, sender, player, fields] = input;
    NodeMeta& meta = engine_.map.meta(sign);
    const auto tell = [&](const std::string& text) {
        engine_.chat.send(input.player, text);
        return std::string();
    };
    const std::string backup = meta.text("backup");
    const auto box = project_box(sign);
    if (!box || backup.empty()) return tell("Error: Missing data. Restoring of backup of landscape not possible.");
    const bool at_once = engine_.rules.is_creative(player);
    if (!may_undo(sign, player, "restore the backup") || !may_build(*box, player) ||
        !can_change_without_loss(sign, *box, player, at_once))
        return {};
    const std::string path = "schems/" + backup;
    // The backup is read before anything in the box changes, so a missing or unreadable file
    // leaves the building as it stands.
    const auto land =
        buildplan_.save_restore.file_exists(path + ".vxp") ? buildplan_.analyze_file({.scm = path}) : std::nullopt;
    if (!land) return tell("Error: Backup of landscape cannot be restored. File not found. Path: " + path);

    if (at_once) {
        buildplan_.scaffolding.remove(*box, sign);
        buildplan_.clear_meta(*box);
        VoxelBuffer buffer(engine_.map, *box);
        place_schematic(buffer, engine_.content, engine_.random, box->min, land->plan, {});
        buildplan_.write(buffer);
        // Comes after `clear_meta`, which would wipe the restored contents again, and after the
        // nodes that hold them have been written.
        buildplan_.restore_meta(buildplan_.read_meta(path), land->plan, box->min, {});
        // Ends the project: a second restoration would find no backup name and stop with an error.
        meta.set("backup", "");
        meta.set("is_restore", "0");
        return tell("Successfully restored backup of landscape.");
    }
    meta.set("is_restore", 1);
    tell("New goal: Restore the original landscape.");
    // The empty replacement list keeps the nodes as they were recorded, whatever materials were
    // chosen for the building.
    const std::string error = buildplan_.place_building_from_file_or_cache(
        box->min, box->max, path, {},
        {.scaffolding_only = true, .exact = true, .plotmarker_pos = sign, .finished = [=, this] { store_form(sign); }},
        &*land);
    if (!error.empty()) tell("Error: " + error);
    return {};
}

}  // namespace hearthvale
