#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/content/item_field.h"

namespace hearthvale {

class Default;

// Chests, whose lid is open while a player looks into them.
class Chest {
public:
    static constexpr int SLOTS = 32;

    explicit Chest(Default& default_);

    // Fields of the definitions of chests and doors.
    ItemField<bool> protected_;  // the node belongs to its placer
    ItemField<std::string> sound_open, sound_close;

    // A chest into which a player looks.
    struct Open {
        Pos pos;
        std::string sound;  // played when the lid closes
        std::string swap;   // the name of the closed chest
        int lid;            // the number of this opening, which tells it from later ones
    };
    std::map<std::string, Open> open_chests;  // by the name of the player who looks into the chest

    // Registers the closed chest under `name`, and the open one under `name` with "_open". The tiles of `def` are top,
    // bottom, side, side, front, inside. A `protected_` chest belongs to its placer.
    void register_chest(const std::string& name, ItemDef def);
    std::string get_chest_formspec(Pos pos) const;
    // Whether the node above the chest keeps the lid from opening.
    bool chest_lid_obstructed(Pos pos) const;
    // Called when a player stops looking into a chest. The lid closes when nobody else looks into it.
    void chest_lid_close(const std::string& player);

private:
    // Makes the placer the owner of a chest, and lets keys open it.
    void lock(ItemDef& def);
    void open(Pos pos, Actor clicker, const std::string& name);
    void show(const std::string& player, Pos pos, const std::string& form, std::function<void()> on_end = {});
    bool is_open(Pos pos) const;

    Default& default_;
    int lids_opened_ = 0;
};

}  // namespace hearthvale
