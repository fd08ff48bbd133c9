#pragma once

#include <map>
#include <string>
#include <vector>

#include "engine/base/settings.h"
#include "engine/base/text.h"
#include "engine/content/item_def.h"
#include "engine/objects/per_player.h"

namespace hearthvale {

class Engine;
class PlayerApi;

// A bed's two halves: the foot is the item that players carry, the head lies before it.
struct BedDef {
    struct Half {
        std::vector<Tile> tiles;
        std::vector<Cuboid> nodebox;
    };

    std::string description;
    std::string image;
    Half bottom, top;
    Cuboid selectionbox;   // of the foot; it covers both
    NodeSoundsPtr sounds;  // those of wood when left out
};

// Beds, in which players sleep the night away, and wake after death.
class Beds {
public:
    Beds(Engine& engine, PlayerApi& player_api);

    struct Sleeper {
        Pos bed_position;  // the foot of his bed
        Vec pos;           // where he stood before
    };
    PerPlayer<Sleeper> player;         // who is in bed
    std::map<std::string, Vec> spawn;  // where players wake after death

    // What all forms of sleepers begin with.
    const std::string formspec = "size[8,11]no_prefix[]background_color[#080808BB;true]exit_button[2,10;4,0.75;leave;" +
                                 translate("Leave Bed") + "]";

    // Two node types, named with "_bottom" and "_top".
    void register_bed(const std::string& name, const BedDef& def);

    void on_rightclick(Pos foot, Actor clicker);
    bool can_dig(Pos foot) const;  // nobody lies in it
    void kick_players();           // everybody gets up
    void skip_night();

    void read_spawns();
    void save_spawns();
    void set_spawns();  // for all who are in bed
    void remove_spawns_at(Pos place);
    void move_spawns(Pos foot, int from_facing, int to_facing);  // with a bed that turns

private:
    std::optional<ItemStack> place_bed(const std::string& name, ItemStack stack, Actor placer, const Pointed& pointed);
    void half_destroyed(Pos half, Node old, Pos other, const std::string& other_name);
    bool rotate_bed(Pos foot, Node node, const std::string& name, Actor user, int new_param2);
    bool may_place(Pos place, const std::string& player);

    void register_sleeping();
    static Vec lying_place(Pos foot, int facing);
    void lie_down(Player& sleeper, Pos foot);
    void get_up(Player& sleeper);
    void let_go(Player& sleeper);
    void submitted(Player& sender, const Fields& fields);
    void show_form(bool finished);
    // All who are here lie in bed: a little later it is morning.
    void end_night_if_all_sleep(std::size_t connected);

    Engine& engine_;
    PlayerApi& player_api_;
    const Setting<bool> night_skip_enabled_;
};

}  // namespace hearthvale
