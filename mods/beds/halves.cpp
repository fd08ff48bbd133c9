// The two nodes of a bed, which are placed, turned and removed together.
#include "engine/base/facing.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/play/chat.h"
#include "mods/beds/beds.h"
#include "mods/default/sounds.h"
#include "mods/player_api/player_api.h"

namespace hearthvale {

void Beds::register_bed(const std::string& name, const BedDef& bed) {
    const std::string bottom = name + "_bottom", top = name + "_top";
    ItemDef common;
    common.drawtype = DrawType::nodebox;
    common.use_texture_alpha = "clip";
    common.paramtype = ParamType::light;
    common.paramtype2 = ParamType2::facedir;
    common.is_ground_content = false;
    common.groups = parse_groups("choppy 2, oddly_breakable_by_hand 2, flammable 3");
    common.sounds = bed.sounds ? bed.sounds : node_sound_wood_defaults();

    ItemDef foot = common;
    foot.description = translate(bed.description);
    foot.inventory_image = foot.wield_image = bed.image;
    foot.tiles = bed.bottom.tiles;
    foot.stack_max = 1;
    foot.groups["bed"] = 1;
    foot.node_box = NodeBox::of(bed.bottom.nodebox);
    foot.selection_box = NodeBox::of({bed.selectionbox});
    foot.on_place = [this, name](ItemStack stack, Actor placer, const Pointed& pointed) {
        return place_bed(name, std::move(stack), placer, pointed);
    };
    foot.after_destruct = [this, top](Pos pos, Node old) {
        half_destroyed(pos, old, pos + facing_to_dir(old.param2), top);
    };
    foot.on_rightclick = [this](Pos pos, Node, Actor clicker, ItemStack, const Pointed&) -> std::optional<ItemStack> {
        on_rightclick(pos, clicker);
        return {};
    };
    foot.on_rotate = [this, name](Pos pos, Node node, Actor user, RotateMode, int new_param2) {
        return rotate_bed(pos, node, name, user, new_param2);
    };
    foot.can_dig = [this](Pos pos, Actor) { return can_dig(pos); };
    player_api_.seats.rest.set(foot, {Rest::On::bed_foot});
    engine_.content.register_node(bottom, foot);

    ItemDef head = common;
    head.tiles = bed.top.tiles;
    head.pointable = false;
    head.groups["bed"] = 2;
    head.groups["not_in_creative_inventory"] = 1;
    head.drop = bottom;
    head.node_box = NodeBox::of(bed.top.nodebox);
    head.after_destruct = [this, bottom](Pos pos, Node old) {
        half_destroyed(pos, old, pos - facing_to_dir(old.param2), bottom);
    };
    head.on_rotate = [](Pos, Node, Actor, RotateMode, int) { return false; };  // a bed is turned by its foot
    head.can_dig = [this](Pos pos, Actor) { return can_dig(pos - facing_to_dir(engine_.map.get(pos).param2)); };
    player_api_.seats.rest.set(head, {Rest::On::bed_head});
    engine_.content.register_node(top, head);
    engine_.content.register_alias(name, bottom);
}

// Whether half a bed fits there, and the player may place it.
bool Beds::may_place(Pos place, const std::string& name) {
    if (engine_.rules.is_protected(place, name) && !engine_.privileges.has(name, "protection_bypass")) {
        engine_.rules.report_violation(place, name);
        return false;
    }
    return engine_.map.def(place).buildable_to;
}

std::optional<ItemStack> Beds::place_bed(const std::string& name, ItemStack stack, Actor placer,
                                         const Pointed& pointed) {
    if (!pointed.is_node() || engine_.building.right_click(stack, placer, pointed)) return stack;
    const Pos foot = engine_.map.def(pointed.under).buildable_to ? pointed.under : pointed.above;
    const int facing = dir_to_facing(placer.look());
    const Pos head = foot + facing_to_dir(facing);
    if (!may_place(foot, placer.name()) || !may_place(head, placer.name())) return stack;
    engine_.map.set(foot, Node(engine_.content.id(name + "_bottom"), facing));
    engine_.map.set(head, Node(engine_.content.id(name + "_top"), facing));
    if (!engine_.rules.is_creative(placer.name())) stack.take();
    return stack;
}

// Removes the other half too, if it belongs to the same bed. This function is called again for that half, but then
// there is nothing more to remove.
void Beds::half_destroyed(Pos half, Node old, Pos other, const std::string& other_name) {
    if (engine_.map.get(half) == old) return;  // the same half was placed there again
    remove_spawns_at(half);
    const Node stands = engine_.map.get(other), belongs(engine_.content.id(other_name), old.param2);
    // `rotate_bed` turns the foot before it removes the old head, and has already moved the places where players wake.
    if (stands.id == belongs.id && stands != belongs) return;
    remove_spawns_at(other);
    if (stands != belongs) return;
    engine_.map.remove(other);
    engine_.falling.check_around(other);
}

bool Beds::rotate_bed(Pos foot, Node node, const std::string& name, Actor user, int new_param2) {
    Map& map = engine_.map;
    const Pos head = foot + facing_to_dir(node.param2);
    const Node old = map.get(head);
    if (engine_.content.node(old.id).group("bed") != 2 || old.param2 != node.param2) return false;
    if (!can_dig(foot) || engine_.rules.refuses(head, user.name()) || new_param2 % 32 > 3) return false;
    const Pos new_head = foot + facing_to_dir(new_param2);
    if (!map.def(new_head).buildable_to || engine_.rules.refuses(new_head, user.name())) return false;

    move_spawns(foot, node.param2, new_param2);
    // The foot turns first. Otherwise it would be removed with the old head.
    map.swap(foot, Node(node.id, new_param2));
    map.remove(head);
    map.set(new_head, Node(engine_.content.id(name + "_top"), new_param2));
    return true;
}

}  // namespace hearthvale
