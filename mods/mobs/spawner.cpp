// A node around which creatures of a chosen type keep appearing.
#include <fmt/format.h>

#include "engine/play/rules.h"
#include "engine/world/block_actions.h"
#include "engine/world/node_meta.h"
#include "mods/mobs/mobs.h"

namespace hearthvale {
namespace {

constexpr const char* SPAWNER = "mobs:spawner";
// Creatures are counted within this distance of the spawner itself, not of the place where the
// next one would appear.
constexpr double CROWDED_WITHIN = 9;
constexpr int APPEAR_WITHIN = 5;

// The text that a player enters in the spawner: the name of a type and then these numbers, of which the last may be
// left out.
struct Command {
    std::string name;
    double min_light = 0, max_light = 0;
    double amount = 0;           // no creature appears while this many are near
    double player_distance = 0;  // a player has to be this near; 0: none needs to
    double y_offset = 0;         // nodes above the spawner at which creatures appear

    // Returns nothing if the name or one of the first four numbers is missing, or if a number is
    // unreadable or out of range. Whether the type exists is left to the callers.
    static std::optional<Command> parse(const std::string& text) {
        std::vector<std::string> words = split(text, ' ');
        // Two spaces in a row yield an empty word, which would shift all the numbers after it.
        std::erase(words, "");
        if (words.empty()) return {};
        Command command{.name = words[0]};
        // The references let the loop write straight into `command`. The order of the rows is the
        // order in which the player types the numbers.
        const struct {
            double& value;
            double min, max;
        } numbers[] = {{command.min_light, 0, 15},
                       {command.max_light, 0, 15},
                       {command.amount, 0, 10},
                       {command.player_distance, 0, 20}};
        // Word 0 is the name, hence `i + 1`. "mobs_animal:pumba 10 15 0 0 0" gives a light from 10
        // to 15, an amount of 0, a distance of 0 and an offset of 0.
        for (std::size_t i = 0; i < std::size(numbers); ++i) {
            const auto number = i + 1 < words.size() ? parse_number(words[i + 1]) : std::nullopt;
            if (!number || *number < numbers[i].min || *number > numbers[i].max) return {};
            numbers[i].value = *number;
        }
        // An offset that can't be read counts as 0 instead of making the command fail, unlike the
        // numbers before it.
        if (words.size() > 5) command.y_offset = parse_number(words[5]).value_or(0);
        return std::abs(command.y_offset) < 10 ? std::optional(command) : std::nullopt;
    }
};

}  // namespace

void Mobs::register_spawner() {
    ItemDef def;
    def.description = translate("Mob Spawner");
    def.tiles = {"mob_spawner.png"};
    def.drawtype = DrawType::glasslike;
    def.paramtype = ParamType::light;
    def.groups = {{"cracky", 1}};
    def.on_construct = [this](Pos pos) {
        NodeMeta& meta = engine.map.meta(pos);
        // The doubled braces come out of the formatting as `${command}`, the name of the metadata
        // field that is set below.
        meta.set("formspec",
                 fmt::format(
                     "size[10,3.5]label[0.15,0.5;{}]field[1,2.5;8.5,0.8;text;{};${{command}}]",
                     escape_form(translate("(mob name) (min light) (max light) (amount) (player distance) (Y offset)")),
                     translate("Command:")));
        meta.set("infotext", translate("Spawner Not Active (enter settings)"));
        // The amount of 0 keeps a new spawner idle: the periodic action runs for it, but no count
        // is below 0.
        meta.set("command", "mobs_animal:pumba 10 15 0 0 0");
    };
    def.on_receive_fields = [this](Pos pos, const std::string&, const Fields& fields, Actor sender) {
        const auto text = fields.find("text");
        // Ends without a message if the form brings no text or if the rules refuse this player the
        // position.
        if (text == fields.end() || text->second.empty() || engine.rules.refuses(pos, sender.name())) return;
        const auto command = Command::parse(text->second);
        if (!command || !spawning_mobs.contains(command->name)) {
            tell(sender, "Mob Spawner settings failed!");
            tell(sender,
                 "Syntax: “name min_light[0-14] max_light[0-14] max_mobs_in_area[0 to disable] player_distance[1-20] "
                 "y_offset[-10 to 10]”");
            return;
        }
        NodeMeta& meta = engine.map.meta(pos);
        // The text is stored as typed and `run_spawner` parses it again on each run, so both go
        // through the same checks.
        meta.set("command", text->second);
        meta.set("infotext", translate("Spawner Active (@1)", {command->name}));
    };
    engine.content.register_node(SPAWNER, def);

    engine.actions.add(PeriodicAction{.label = "Mob spawner node",
                                      .nodenames = {SPAWNER},
                                      .interval = 10,
                                      .chance = 4,
                                      .catch_up = false,
                                      .action = [this](Pos pos, Node, int objects_around) {
                                          // The number of objects around is known already, so a
                                          // crowded place costs no parsing or searching.
                                          if (objects_around < settings.max_objects_per_block) run_spawner(pos);
                                      }});
}

// Makes one attempt to add one creature. Every condition that isn't met simply ends it, and the
// next run of the periodic action starts afresh.
void Mobs::run_spawner(Pos pos) {
    const auto command = Command::parse(engine.map.meta(pos).text("command"));
    const MobDef* const type = command ? def(command->name) : nullptr;
    // With an amount of 3, a third creature may still join two, but none joins three. A player is
    // looked for only if a distance above 0 is set.
    if (type == nullptr || engine.objects.count_type(command->name, pos, CROWDED_WITHIN) >= command->amount ||
        (command->player_distance > 0 && !player_within(pos, command->player_distance)))
        return;
    // Rounds to whole nodes: an offset of 1.5 means 2 nodes up, and a negative one leads below the
    // spawner.
    const Pos layer = pos.above(static_cast<int>(std::lround(command->y_offset)));
    // The search covers a single flat layer of 11 by 11 nodes, since the reach is 5 to each side
    // and 0 in height.
    const Pos reach{APPEAR_WITHIN, 0, APPEAR_WITHIN};
    const std::vector<Pos> places = engine.map.find_in({layer - reach, layer + reach}, type->fly_in);
    if (places.empty()) return;
    const Pos place = engine.random.pick(places);
    // Where the light isn't known it counts as 0, so a creature appears there only if `min_light`
    // is 0. Just the one place picked is tested, and if its light is wrong no other is tried in
    // this run.
    const int light = engine.map.light(place).value_or(0);
    if (light >= command->min_light && light <= command->max_light)
        engine.objects.add(command->name, Vec(place) + Vec{0, 0.5, 0});
}

}  // namespace hearthvale
