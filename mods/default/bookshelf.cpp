#include <fmt/format.h>

#include "engine/base/log.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr int SLOTS = 16;

// The form and the text that go with what stands on it.
void update_bookshelf(const Default& default_, Pos pos) {
    NodeMeta& meta = default_.engine.map.meta(pos);
    meta.inventory().bring_forward("books", Default::STORE_SHOWN);
    const Inventory::List& books = meta.inventory().list("books");

    std::string form = default_.store_form("context", "books");
    int written = 0, empty = 0;
    for (std::size_t i = 0; i < books.size(); ++i) {
        if (books[i].empty() && i < Default::STORE_SHOWN)
            form += fmt::format("image[{},0;1,1;default_bookshelf_slot.png]", i);
        (books[i].meta.contains("text") ? written : empty) += books[i].count;
    }
    meta.set("formspec", form);
    meta.set("infotext", written + empty == 0 ? translate("Empty Bookshelf")
                                              : translate("Bookshelf (@1 written, @2 empty books)",
                                                          {std::to_string(written), std::to_string(empty)}));
}

}  // namespace

void register_bookshelf(Default& default_) {
    Engine& engine = default_.engine;
    const auto changed = [&default_](Pos pos, Actor player, const char* deed) {
        default_.engine.log.action(player.name() + deed + position_text(pos));
        update_bookshelf(default_, pos);
    };

    ItemDef def;
    def.description = translate("Bookshelf");
    def.tiles = {"default_wood.png", "default_wood.png",      "default_wood.png",
                 "default_wood.png", "default_bookshelf.png", "default_bookshelf.png"};
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.groups = parse_groups("choppy 3, oddly_breakable_by_hand 2, flammable 3");
    def.sounds = node_sound_wood_defaults();
    def.on_construct = [&default_](Pos pos) {
        default_.engine.map.meta(pos).inventory().set_size("books", SLOTS);
        update_bookshelf(default_, pos);
    };
    def.can_dig = [&engine](Pos pos, Actor) {
        const NodeMeta* meta = engine.map.find_meta(pos);
        return !meta || meta->inventory().empty("books");
    };
    def.allow_metadata_inventory_put = [&engine](Pos, const std::string&, int, const ItemStack& stack, Actor) {
        return engine.content.group(stack.name, "book") != 0 ? stack.count : 0;
    };
    def.on_metadata_inventory_move = [changed](Pos pos, const std::string&, int, const std::string&, int, int,
                                               Actor player) { changed(pos, player, " moves stuff in bookshelf at "); };
    def.on_metadata_inventory_put = [changed](Pos pos, const std::string&, int, const ItemStack&, Actor player) {
        changed(pos, player, " puts stuff to bookshelf at ");
    };
    def.on_metadata_inventory_take = [changed](Pos pos, const std::string&, int, const ItemStack&, Actor player) {
        changed(pos, player, " takes stuff from bookshelf at ");
    };
    def.on_blast = [&default_](Pos pos, double) { return default_.blow_up(pos, {"books"}, "default:bookshelf"); };
    engine.content.register_node("default:bookshelf", def);
}

}  // namespace hearthvale
