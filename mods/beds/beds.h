#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/content/item_def.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

class Engine;
class PlayerApi;

// A type of bed. It consists of two nodes: the foot (`bottom`), which is also the item that players carry, and the head
// (`top`) in front of it.
struct BedDef {
    struct Half {
        std::vector<Tile> tiles;
        std::vector<Cuboid> nodebox;
    };

    std::string description;
    std::string image;
    Half bottom, top;
    Cuboid selectionbox;   // of the foot; covers both halves
    NodeSoundsPtr sounds;  // if null, the sounds of wood
};

// Beds, in which players skip the night and where they wake up after death.
class Beds {
public:
    Beds(Engine& engine, PlayerApi& player_api);

    struct Sleeper {
        Pos bed_position;  // the foot of his bed
        Vec pos;           // where he stood before
    };
    PerPlayer<Sleeper> player;         // the players who are in bed
    std::map<std::string, Vec> spawn;  // the places in beds where players wake after death

    // The beginning of all forms that are shown to sleepers.
    const std::string formspec = "size[8,11]no_prefix[]background_color[#080808BB;true]exit_button[2,10;4,0.75;leave;" +
                                 translate("Leave Bed") + "]";

    // Registers the two node types of a bed, `name`_bottom and `name`_top.
    void register_bed(const std::string& name, const BedDef& def);

    void on_rightclick(Pos foot, Actor clicker);
    bool can_dig(Pos foot) const;  // whether nobody lies in the bed
    void kick_players();           // makes everybody get up
    void skip_night();

    void read_spawns();
    void save_spawns();
    void set_spawns();  // makes all sleepers wake in their beds after death, except on land protected against them
    void remove_spawns_at(Pos place);
    void move_spawns(Pos foot, int from_facing, int to_facing);  // when a bed is turned

private:
    std::optional<ItemStack> place_bed(const std::string& name, ItemStack stack, Actor placer, const Pointed& pointed);
    void half_destroyed(Pos half, Node old, Pos other, const std::string& other_name);
    bool rotate_bed(Pos foot, Node node, const std::string& name, Actor user, int new_param2);
    bool may_place(Pos place, const std::string& player);

    void register_sleeping();
    static Vec lying_place(Pos foot, int facing);
    void lie_down(Player& sleeper, Pos foot);
    void get_up(Player& sleeper);
    // Returns where a player wakes after death who slept at this place: there or, when he has no room to stand on the
    // bed or would be hurt, beside it. Returns nullopt when he would be hurt and no place beside it is safe either.
    std::optional<Vec> waking_place(const Player& dead, const Vec& lay) const;
    void let_go(Player& sleeper);
    void submitted(Player& sender, const Fields& fields);
    void show_form(bool finished);
    // If all `connected` players are in bed, ends the night two seconds later, unless skipping it is switched off.
    void end_night_if_all_sleep(std::size_t connected);

    Engine& engine_;
    PlayerApi& player_api_;
    const Setting<bool> night_skip_enabled_;
};

}  // namespace hearthvale
