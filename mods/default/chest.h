#pragma once

#include <functional>
#include <map>
#include <string>

#include "engine/content/item_field.h"

namespace hearthvale {

class Default;

// Stores whose lid stands open while somebody looks into them.
class Chest {
public:
    static constexpr int SLOTS = 32;

    explicit Chest(Default& default_);

    // What a definition says of a chest, or of a door.
    ItemField<bool> protected_;  // it belongs to its placer
    ItemField<std::string> sound_open, sound_close;

    struct Open {
        Pos pos;
        std::string sound;  // of closing
        std::string swap;   // the closed node type
        int lid;            // counts how often one was opened
    };
    std::map<std::string, Open> open_chests;  // by the player who looks into it

    // Registers the closed type under the name, and the opened one with "_open" behind it. Tiles: top,
    // bottom, side, side, front, inside. A `protected_` chest belongs to its placer.
    void register_chest(const std::string& name, ItemDef def);
    std::string get_chest_formspec(Pos pos) const;
    // Whether what stands on the chest keeps its lid down.
    bool chest_lid_obstructed(Pos pos) const;
    // The player looks away. The lid closes when he was the last one.
    void chest_lid_close(const std::string& player);

private:
    // What its placer and the keys of a chest that is his can do.
    void lock(ItemDef& def);
    void open(Pos pos, Actor clicker, const std::string& name);
    void show(const std::string& player, Pos pos, const std::string& form, std::function<void()> on_end = {});
    bool is_open(Pos pos) const;

    Default& default_;
    int lids_opened_ = 0;
};

}  // namespace hearthvale
