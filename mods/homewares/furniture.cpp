/*
 * Builds node definitions from `Furniture` values and supplies the behaviour that the pieces
 * share. `add` is the centre: it expands the tiles, sets shape and groups, attaches callbacks for
 * seats, storage, dyes and right clicks, lets the caller adjust the result and registers it last.
 * The callbacks run during play and hold a reference to the `Homewares` object, which must
 * therefore outlive them. Changes of state go through `become`, which keeps the facing. Who sits
 * where is kept in the `Seats` of the player API, while windows and tables work out their state
 * from the nodes around them.
 */
#include "mods/homewares/furniture.h"

#include <fmt/format.h>

#include "engine/base/facing.h"
#include "engine/base/text.h"
#include "engine/engine.h"
#include "engine/play/building.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/homewares/homewares.h"

namespace hearthvale {
namespace {

// Expands the short notation for tiles. "wood.png: ^ ^handle.png" gives "wood.png" and
// "wood.png^handle.png"; the word with the colon gives no tile itself. A word with "*" gives six,
// in the order of the faces below. A word that begins with "^" is joined to the base before "*" is
// looked for, so a "*" in it stays as it is.
std::vector<Tile> faces(const std::string& tiles) {
    std::vector<Tile> faces;
    std::string base;
    for (const std::string& tile : split(tiles, ' ')) {
        if (tile.ends_with(':'))
            base = tile.substr(0, tile.size() - 1);
        else if (tile.starts_with('^'))
            faces.push_back(tile == "^" ? base : base + tile);
        else if (tile.find('*') == std::string::npos)
            faces.push_back(tile);
        else
            for (const char* face : {"top", "bottom", "right", "left", "back", "front"})
                faces.push_back(replace_all(tile, "*", face));
    }
    return faces;
}

// Returns an `on_punch` that gives a piece the colour of the dye in the player's hand. It does nothing when there is no
// such piece or the player may not build there.
std::function<void(Pos, Node, Actor, const Pointed&)> recolouring(Homewares& homewares, const std::string& family) {
    // The new name is the family followed by the part after "dye:", so with a family of "chair_"
    // the dye "dye:red" leads to "homewares:chair_red". The family must contain any separator. The
    // dye isn't used up.
    return [&homewares, family](Pos pos, Node, Actor puncher, const Pointed&) {
        const std::string item = puncher.wielded().name;
        constexpr std::string_view DYE = "dye:";
        if (!item.starts_with(DYE) || !homewares.default_.who_may_build(pos, puncher)) return;
        const std::string recoloured = "homewares:" + family + item.substr(DYE.size());
        // Not every piece exists in every colour of dye, and `become` needs a registered name.
        if (homewares.engine.content.is_node(recoloured)) homewares.become(pos, recoloured);
    };
}

}  // namespace

std::vector<Cuboid> sixteenths(std::vector<Cuboid> boxes) {
    // A node reaches from -0.5 to 0.5, so -8 and 8 are its edges and -7 becomes -0.4375.
    for (Cuboid& box : boxes) box = {box.min / 16, box.max / 16};
    return boxes;
}

std::vector<Cuboid> on_legs(double reach, double thickness, double top, std::vector<Cuboid> carried) {
    // A reach of 8 and a thickness of 5 give an inner edge of 3, so the legs span -8 to -3 and 3
    // to 8 on both axes. The carried boxes are converted together with the legs and must not have
    // been through `sixteenths` before.
    const double inner = reach - thickness;
    for (const double x : {-reach, inner})
        for (const double z : {-reach, inner}) carried.emplace_back(x, -8, z, x + thickness, top, z + thickness);
    return sixteenths(std::move(carried));
}

std::vector<Cuboid> with(std::vector<Cuboid> boxes, const std::vector<Cuboid>& more) {
    boxes.insert(boxes.end(), more.begin(), more.end());
    return boxes;
}

void Homewares::add(const Furniture& piece, const std::function<void(ItemDef&)>& more) {
    ItemDef def;
    def.description = piece.description;
    def.tiles = faces(piece.tiles);
    def.groups = parse_groups(piece.groups);
    def.light_source = piece.light;
    if (!piece.opaque) def.paramtype = ParamType::light;
    if (piece.turns) def.paramtype2 = ParamType2::facedir;
    // With a mesh, the boxes serve only for pointing and collisions. With neither mesh nor boxes,
    // the default shape stays.
    if (!piece.mesh.empty()) {
        def.drawtype = DrawType::mesh;
        def.mesh = piece.mesh;
        if (!piece.boxes.empty()) def.selection_box = def.collision_box = NodeBox::of(piece.boxes);
    } else if (!piece.boxes.empty()) {
        def.drawtype = DrawType::nodebox;
        def.node_box = NodeBox::of(piece.boxes);
    }
    // This comes after the groups are parsed, since that assignment would wipe out the added
    // group.
    if (!piece.state_of.empty()) {
        def.drop = "homewares:" + piece.state_of;
        def.groups["not_in_creative_inventory"] = 1;
    }

    if (piece.use == Furniture::seat) {
        default_.player_api.seats.is_seat.set(def, true);
        def.on_rightclick = [this](Pos pos, Node node, Actor clicker, ItemStack,
                                   const Pointed& pointed) -> std::optional<ItemStack> {
            sit(pos, node, clicker, pointed);
            return {};
        };
        // A seat can't be dug while someone sits on it.
        def.can_dig = [this](Pos pos, Actor) { return sit_dig(pos); };
    }
    if (piece.use == Furniture::storage) store(def);
    if (!piece.family.empty()) def.on_punch = recolouring(*this, piece.family);
    // This replaces the right click of a seat, if both are set. The name is copied because `piece`
    // may be gone when the callback runs.
    if (!piece.other_state.empty())
        def.on_rightclick = [this, other = "homewares:" + piece.other_state](
                                Pos pos, Node, Actor, ItemStack, const Pointed&) -> std::optional<ItemStack> {
            become(pos, other);
            return {};
        };
    // The caller's function runs last, so it can override or wrap what was set above, such as the
    // `can_dig` of a store.
    if (more) more(def);
    engine.content.register_node("homewares:" + piece.name, def);
}

// Links two pieces so that a right click turns one into the other. The second counts as a state of
// the first: digging it yields the first, and it stays out of the creative list. `more` is applied
// to both.
void Homewares::add_switch(Furniture off, Furniture on, const std::function<void(ItemDef&)>& more) {
    off.other_state = on.name;
    on.other_state = on.state_of = off.name;
    add(off, more);
    add(on, more);
}

ItemDef::Use Homewares::place_high(std::function<bool(NodeId above)> makes_room) {
    return [this, makes_room = std::move(makes_room)](ItemStack stack, Actor placer, const Pointed& pointed) {
        // The node clicked on goes first, so its own right click still works with such an item in
        // hand. Each refusal below returns the stack without placing anything.
        if (engine.building.right_click(stack, placer, pointed)) return stack;
        const auto pos = engine.building.target(pointed);
        if (!pos || !makes_room(engine.map.get(pos->above()).id)) return stack;
        // The upper position is checked here because `place_node` isn't told that a second node
        // will follow.
        if (engine.rules.is_protected(pos->above(), placer.name())) return stack;
        return engine.building.place_node(stack, placer, pointed).stack;
    };
}

void Homewares::become(Pos pos, const std::string& name) {
    engine.map.swap(pos, Node(engine.content.id(name), engine.map.get(pos).param2));
}

void Homewares::store(ItemDef& def, double width, double height, bool darkens_screen) {
    // Centres the lists, which are 8 wide. A width of 9 gives 0.5, and the button, 3 wide, starts
    // at 3 and is centred too. A height of 5.6 puts it at 4.9.
    const double left = (width - 8) / 2;
    const std::string form = fmt::format(
        "size[{:g},{:g}]background_color[#080808BB;{}]list[node;storage;{:g},0;8,2;]list[player;main;{:g},2.1;8,2;]"
        "exit_button[{:g},{:g};3,1;;CLOSE]",
        width, height, darkens_screen, left, left, left + 2.5, height - 0.7);
    default_.store_things(def,
                          {.lists = {{"storage", 16}, {.name = "main", .slots = 16, .used = false}}, .form = form});
}

// ---- Seats

void Homewares::sit(Pos pos, Node seat, Actor clicker, const Pointed& pointed) {
    constexpr double AWAY_FROM_BACK[] = {3.15, 7.9, 6.28, 4.75};  // yaw of the player, by the facing of the seat
    Seats& seats = default_.player_api.seats;
    Player* const player = clicker.player();
    const bool on_top = pointed.is_node() && pointed.above.y > pointed.under.y;
    if (!player || !on_top || !seats.is_free(*player)) return;
    // The player who already uses this seat passes, so that the next line can let them get up.
    if (const ObjectId user = seats.user(pos); user && user != player->id()) return;
    // Getting up comes before the test for sneaking, which only prevents sitting down.
    if (seats.sitters.contains(player->name())) return seats.get_up(*player, pos);
    // Other values of `param2` would read past the end of the table.
    if (seat.param2 >= std::size(AWAY_FROM_BACK) || player->sneaking()) return;
    seats.sit_down(*player, {pos}, pos);
    player->rotation.y = AWAY_FROM_BACK[seat.param2];
}

bool Homewares::sit_dig(Pos pos) const { return !default_.player_api.seats.user(pos); }

// ---- Nodes that change with their neighbours

void Homewares::window_operate(Pos pos, const std::string& old_state, const std::string& new_state) {
    constexpr int REACH = 3;
    for (const int way : {-1, 1})
        for (int far = 1; far <= REACH; ++far) {
            const Pos other = pos.above(way * far);
            if (engine.map.name(other) != old_state) break;
            become(other, new_state);
            // `become` only swaps the node, so its `on_construct` is called here, once the new
            // node is in place.
            if (const auto& construct = engine.map.def(other).on_construct) construct(other);
        }
}

void Homewares::check_table(Pos pos, bool check_this, bool check_others) {
    // The shape of a table, by the sides on which it has neighbours: the sum of 1 for +z, 2 for +x, 4 for -z and 8 for
    // -x. Numbers from 0 on are the facing of a corner piece.
    constexpr int PLAIN = -1, CENTRE = -2;
    // Neighbours at +z and -z give 1 + 4 = 5, a centre piece. One at +x gives 2, a corner piece
    // with facing 0. Two at a right angle, such as +z and +x with the sum 3, give a plain table.
    constexpr int SHAPES[16] = {PLAIN, 3, 0, PLAIN, 1, CENTRE, PLAIN, 0, 2, PLAIN, CENTRE, 3, PLAIN, 2, 1, CENTRE};

    unsigned sides = 0;
    for (int facing = 0; facing < 4; ++facing)
        if (engine.map.def(pos + facing_to_dir(facing)).group("table") == 1) sides |= 1U << facing;

    // An empty material means that the node is no known table, and it is left alone. This matters
    // because the last line calls this for all four neighbours, whatever they are.
    const std::string& material = table_material[engine.map.get(pos).id];
    if (check_this && !material.empty()) {
        const int shape = SHAPES[sides];
        const char* const kind = shape == PLAIN ? "table_" : shape == CENTRE ? "table_center_" : "table_c_";
        // PLAIN and CENTRE are negative and become facing 0.
        engine.map.set(pos, Node(engine.content.id("homewares:" + (kind + material)), std::max(shape, 0)));
    }
    // The neighbours don't check their own neighbours in turn, or two tables would call each other
    // without end.
    for (int facing = 0; check_others && facing < 4; ++facing) check_table(pos + facing_to_dir(facing), true, false);
}

}  // namespace hearthvale
