/*
 * Registers a bookshelf that takes items of the group `book` and tells how many it holds. One
 * function works out the form and the infotext from the stored list, and it serves as the callback
 * for new shelves, for changed contents and for shelves of older worlds when they load. The
 * callbacks keep a reference to `default_`, which therefore has to outlive them.
 */
#include <fmt/format.h>

#include "engine/world/block_actions.h"
#include "engine/world/map.h"
#include "mods/default/default.h"
#include "mods/default/modules.h"

namespace hearthvale {
namespace {

constexpr int SLOTS = 16;

// Updates the form and the infotext after the books have changed.
void update_bookshelf(const Default& default_, Pos pos) {
    NodeMeta& meta = default_.engine.map.meta(pos);
    // Has to come before the list is read: the form shows just the first slots, and the loop below
    // draws empty ones by the order that this leaves.
    meta.inventory().bring_forward("books", Default::STORE_SHOWN);
    const Inventory::List& books = meta.inventory().list("books");

    std::string form = default_.store_form("node", "books");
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
    ItemDef def;
    def.description = translate("Bookshelf");
    def.tiles = {"default_wood.png", "default_wood.png",      "default_wood.png",
                 "default_wood.png", "default_bookshelf.png", "default_bookshelf.png"};
    def.paramtype2 = ParamType2::facedir;
    def.is_ground_content = false;
    def.groups = parse_groups("choppy 3, oddly_breakable_by_hand 2, flammable 3");
    def.sounds = node_sound_wood_defaults();

    const auto is_book = [&engine](Pos, const StackMove& move) {
        return engine.content.group(move.stack.name, "book") != 0;
    };
    // Accepts and ignores whatever follows the position, so that one lambda fits callbacks with
    // different arguments.
    const auto update = [&default_](Pos pos, const auto&...) { update_bookshelf(default_, pos); };
    default_.store_things(def,
                          {.lists = {{"books", SLOTS}},
                           .on_construct = update,
                           .accepts = is_book,
                           .on_change = update,
                           .log = {"moves stuff in bookshelf", "puts stuff to bookshelf", "takes stuff from bookshelf"},
                           .blast = Store::hands_out});
    engine.content.register_node("default:bookshelf", def);

    // In older worlds, the bookshelves of villages were filled without such an update.
    engine.actions.add(LoadAction{.name = "default:show_books",
                                  .label = "Let bookshelves tell what they hold",
                                  .nodenames = {"default:bookshelf"},
                                  .only_stored_before = true,
                                  .action = update});
}

}  // namespace hearthvale
