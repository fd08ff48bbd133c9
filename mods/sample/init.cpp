/*
 * Registers a chest and a sign whose behaviour lies in callbacks. These keep no state of their
 * own: owner, items, form and text are in the metadata of the node at `pos`. They refer to the
 * engine's map and to nothing of the `Sample` object.
 */
#include "engine/engine.h"
#include "engine/world/map.h"
#include "mods/sample/sample.h"

namespace hearthvale {

Sample::Sample(Engine& engine) {
    Map& map = engine.map;

    ItemDef chest;
    chest.description = "Guarded Chest";
    chest.groups = {{"dig_immediate", 2}};
    chest.on_construct = [&map](Pos pos) {
        // The size has to fit the form on the next line, which shows `main` as one row of 8 above
        // the 8 by 4 slots of the player.
        map.meta(pos).inventory().set_size("main", 8);
        map.meta(pos).set("formspec", "size[8,6]list[context;main;0,0;8,1;]list[current_player;main;0,2;8,4;]");
    };
    chest.after_place_node = [&map](Pos pos, Actor placer, const ItemStack&, const Pointed&) {
        map.meta(pos).set("owner", placer.name());
        return false;
    };
    // This holds for the owner too: he has to empty the chest before he can dig it.
    chest.can_dig = [&map](Pos pos, Actor) { return map.meta(pos).inventory().empty("main"); };
    // Its owner alone takes things out; others may put them in, ten at a time.
    const auto owns = [&map](Pos pos, Actor player) { return map.meta(pos).text("owner") == player.name(); };
    // The result is the number of items that may move. Of a stack of 25 the owner puts in 25,
    // another player 10.
    chest.allow_metadata_inventory_put = [owns](Pos pos, const std::string&, int, const ItemStack& stack,
                                                Actor player) {
        return owns(pos, player) ? stack.count : std::min(stack.count, 10);
    };
    chest.allow_metadata_inventory_take = [owns](Pos pos, const std::string&, int, const ItemStack& stack,
                                                 Actor player) { return owns(pos, player) ? stack.count : 0; };
    engine.content.register_node("sample:chest", chest);

    ItemDef sign;
    sign.description = "Sign";
    sign.groups = {{"dig_immediate", 2}};
    sign.walkable = false;
    // `${text}` is filled in from the metadata field `text`, so the form opens with what was last
    // written.
    sign.on_construct = [&map](Pos pos) { map.meta(pos).set("formspec", "field[text;Text;${text}]"); };
    sign.on_receive_fields = [&map](Pos pos, const std::string&, const Fields& fields, Actor) {
        const auto text = fields.find("text");
        // A form that comes back without this field leaves the sign as it is.
        if (text == fields.end()) return;
        map.meta(pos).set("text", text->second);
        map.meta(pos).set("infotext", "\"" + text->second + "\"");
    };
    engine.content.register_node("sample:sign", sign);
}

}  // namespace hearthvale
