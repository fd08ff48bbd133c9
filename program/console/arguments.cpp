/*
 * Converts the typed words of a command, one parameter after the other, into numbers, places,
 * items, objects and inventories. Arguments::call picks a `read` by the type of each parameter,
 * and larger types build on smaller ones: a Box reads two Pos, a Pos reads a Vec, and a Vec may
 * read three doubles. They share the position `at_`, which only moves forward. The kind of error
 * matters: after a NoCommand, Console::run tries the next row of the same name, while a
 * CommandError ends the line at once.
 */
#include "program/console/arguments.h"

#include <algorithm>

#include "engine/objects/objects.h"
#include "engine/objects/player.h"
#include "engine/play/forms.h"
#include "mods/folkmind/folkmind.h"

namespace hearthvale {
namespace {

constexpr struct {
    std::string_view name;
    Pos direction;
} FACES[] = {{"+x", {1, 0, 0}},  {"-x", {-1, 0, 0}}, {"+y", {0, 1, 0}},
             {"-y", {0, -1, 0}}, {"+z", {0, 0, 1}},  {"-z", {0, 0, -1}}};

// Returns a hint that lists items with this text in their names or descriptions, those that fit best first.
std::string item_hint(const Registry& content, const std::string& text) {
    constexpr std::size_t MOST_SHOWN = 8;
    const std::string wanted = lower(text);
    const auto holds = [&](const std::string& name) { return lower(name).find(wanted) != std::string::npos; };
    std::vector<std::string> found;
    for (const std::string& item : content.names())
        if (const ItemDef& def = content.item(item);
            def.group("not_in_creative_inventory") == 0 && (holds(item) || holds(def.description)))
            found.push_back(item);
    if (found.empty()) return "; names *TEXT* finds what is called so";
    // Items that have the text in their names go before those that have it only in their
    // descriptions. The next step then moves exact names to the front, so `chest` lists
    // default:chest first. Both steps must be stable and in this order, or the second would spoil
    // the first.
    std::stable_partition(found.begin(), found.end(), holds);
    std::stable_partition(found.begin(), found.end(),
                          [&](const std::string& name) { return name.ends_with(":" + wanted); });
    // Asked before the list is cut, since afterwards it never holds more than 8.
    const bool more = found.size() > MOST_SHOWN;
    if (more) found.resize(MOST_SHOWN);
    return fmt::format("; called so: {}{}", fmt::join(found, ", "), more ? " and more" : "");
}

}  // namespace

void need_registered(Game& game, const std::string& name) {
    const Registry& content = game.engine().content;
    if (game.at_terminal() && content.find(name) == nullptr)
        throw CommandError("there is no " + word(name) + item_hint(content, name));
}

void need_item(Game& game, const std::string& name) {
    // So `chest` is looked up, while `group:none`, `*gone*` and `gone:chest` pass.
    if (name.find_first_of(":*") == std::string::npos) need_registered(game, name);
}

const Inventory::List& list_at(Engine& engine, Player& player, const InventoryPlace& place) {
    // Static, because a reference to it is returned and must outlive the call.
    static const Inventory::List none;
    if (place.owner == InventoryPlace::Owner::player) return player.items().list(place.list);
    if (place.owner == InventoryPlace::Owner::node) {
        const NodeMeta* meta = engine.map.find_meta(place.pos);
        return meta != nullptr ? meta->inventory().list(place.list) : none;
    }
    const DetachedInventory* detached = engine.forms.find_detached(place.name);
    return detached != nullptr ? detached->inventory.list(place.list) : none;
}

const std::string& Arguments::next_word() {
    if (!more()) throw NoCommand("too few words: " + usage_);
    // The word counts as read before anybody checks it. `dig 1 2 x` therefore fails with 3 words
    // read, and Console::run reports the error of the row that got farthest.
    return words_[at_++];
}

void Arguments::need_alive() const {
    if (game_.at_terminal() && game_.player().hp() == 0)
        throw CommandError(game_.player().name() + " is dead: respawn brings him back to life");
}

double Arguments::read(As<double>) {
    const std::string& text = next_word();
    if (const auto n = parse_number(text)) return *n;
    throw NoCommand(word(text) + " is no number");
}

int Arguments::read(As<int>) { return whole_number<int>(next_word()); }
std::uint64_t Arguments::read(As<std::uint64_t>) { return whole_number<std::uint64_t>(next_word()); }

Count Arguments::read(As<Count>) {
    const int n = whole_number<int>(next_word());
    // The word is a number, only too small, so no other row gets to try it.
    if (n < 1) throw CommandError("slots and amounts begin with 1, not with " + std::to_string(n));
    return {n};
}

Vec Arguments::read(As<Vec>) {
    Vec point;
    if (more() && words_[at_].starts_with('(')) {
        const std::string& text = next_word();
        const auto place = parse_position(text);
        if (!place) throw NoCommand(word(text) + " is no place: they are X Y Z or (X,Y,Z)");
        point = *place;
    } else {
        // The pointers to members fix the order x, y, z, in which the words are typed.
        for (const auto axis : {&Vec::x, &Vec::y, &Vec::z}) point.*axis = read(As<double>{});
    }
    if (in_world(node_at(point))) return point;
    throw CommandError(position_text(point) + " lies outside the world");
}

Pos Arguments::read(As<Pos>) { return node_at(read(As<Vec>{})); }

Box Arguments::read(As<Box>) {
    // The first corner has a statement of its own, because C++ doesn't fix the order in which the
    // arguments of a function are evaluated.
    const Pos corner = read(As<Pos>{});
    const Box box = Box::spanning(corner, read(As<Pos>{}));
    // The limit itself is allowed: 1000 x 1000 x 200 nodes are exactly 200,000,000.
    if (box.volume() > MOST_NODES) throw CommandError("the box is too large");
    return box;
}

NodeArgument Arguments::read(As<NodeArgument>) {
    NodeArgument node{next_word()};
    if (!Registry::is_name(node.name)) throw CommandError("no node can be named " + word(node.name));
    need_item(game_, node.name);
    // Any word that follows is taken as param2, so a NodeArgument must be the last parameter that
    // takes words.
    if (more()) node.param2 = read(As<int>{});
    if (node.param2 < 0 || node.param2 > 255) throw CommandError("param2 goes from 0 to 255");
    return node;
}

ProgramName Arguments::read(As<ProgramName>) {
    const std::string& name = next_word();
    if (game_.packages().folkmind().skills.programs.find(name) == nullptr)
        throw NoCommand("villagers know no program " + word(name));
    return {name};
}

InstructionName Arguments::read(As<InstructionName>) {
    const std::string& name = next_word();
    if (game_.packages().folkmind().skills.instructions.find(name) == nullptr)
        throw NoCommand("villagers know no program or instruction " + word(name));
    return {name};
}

FaceArgument Arguments::read(As<FaceArgument>) {
    const Pos under = read(As<Pos>{});
    // Without a face, the upper one is meant. With +x, (2,9,0) gives (3,9,0) as the position in
    // front.
    if (!more()) return {under, under.above()};
    const std::string& face = next_word();
    for (const auto& [name, direction] : FACES)
        if (name == face) return {under, under + direction};
    throw NoCommand(word(face) + " is no face: they are +x -x +y -y +z -z");
}

ItemStack Arguments::read(As<ItemStack>) {
    // The amount, wear and metadata after the name belong to the item, unless later parameters need these words.
    std::string text = next_word();
    // In `put 4 9 0 main 3 default:cobble 12`, nothing comes after the item, so 12 joins it as the
    // amount. If one more parameter came, the loop would leave the last word to it. `to_come_`
    // counts parameters, even optional ones, and not words.
    const auto goes_on = [](const std::string& w) {
        return w.starts_with('{') || w.starts_with("wear=") || parse_int(w);
    };
    while (words_.size() > at_ + to_come_ && goes_on(words_[at_])) text += " " + words_[at_++];
    auto stack = ItemStack::parse(text);
    if (!stack) throw NoCommand(word(text) + " is no item");
    need_item(game_, stack->name);
    // `*stack` is no local variable but a part of one, so without std::move it would be copied.
    return std::move(*stack);
}

ItemName Arguments::read(As<ItemName>) {
    const std::string& name = next_word();
    need_item(game_, name);
    return {name};
}

InventoryPlace Arguments::read(As<InventoryPlace>) {
    const std::string& text = next_word();
    InventoryPlace place;
    // The last colon separates the list, since what stands before it may contain colons too:
    // `detached:NAME:LIST`. Without a colon, the owner keeps its default.
    const std::size_t colon = text.rfind(':');
    if (colon == std::string::npos) {
        place.list = text;
        return place;
    }
    place.list = text.substr(colon + 1);
    // A lone `detached:main` has the owner `detached`, without a colon, and so ends in the error
    // about positions below.
    if (const std::string owner = text.substr(0, colon); owner.starts_with("detached:")) {
        place.owner = InventoryPlace::Owner::detached;
        place.name = owner.substr(std::string_view("detached:").size());
    } else {
        // Parentheses are added if they are missing, so that `4,9,0:main` and `(4,9,0):main` mean
        // the same.
        const auto pos = parse_position(owner.starts_with('(') ? owner : "(" + owner + ")");
        if (!pos || !in_world(node_at(*pos)))
            throw CommandError(word(text) + " is no inventory: they are LIST, X,Y,Z:LIST and detached:NAME:LIST");
        place.owner = InventoryPlace::Owner::node;
        place.pos = node_at(*pos);
    }
    return place;
}

Object& Arguments::read(As<Object&>) {
    const std::string& text = next_word();
    // This NoCommand is what lets commands such as `punch` have one row for positions and another
    // for objects.
    if (!text.starts_with('#')) throw NoCommand(word(text) + " names no player or entity: they begin with #");
    const std::string name = text.substr(1);
    const Objects& objects = game_.engine().objects;
    const std::vector<Object*> all = objects.all();
    // The order of these attempts decides what an ambiguous name means: `last`, then a number,
    // then a player, then the nearest object of that type. A number that finds nothing is still
    // tried as a name.
    if (name == "last" && !all.empty()) return *all.back();
    if (const auto number = parse_int(name); number && *number > 0)
        if (Object* object = objects.find({static_cast<std::uint32_t>(*number)})) return *object;
    if (Player* player = game_.engine().players.find(name)) return *player;

    Object* nearest = nullptr;
    for (Object* object : all) {
        if (object->type() != name) continue;
        const Vec here = game_.player().position();
        // At equal distances, the object that comes first in the list stays chosen.
        if (nearest == nullptr || distance(object->position(), here) < distance(nearest->position(), here))
            nearest = object;
    }
    if (nearest != nullptr) return *nearest;
    // He may be dead, or back with another number after he was far away.
    const bool had_number = game_.at_terminal() && parse_int(name);
    throw CommandError("there is no " + word(text) + (had_number ? "; objects tells who is near, and his number" : ""));
}

}  // namespace hearthvale
