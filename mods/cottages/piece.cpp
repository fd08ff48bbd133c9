/*
 * Turns short descriptions of nodes into full definitions and registers them under the prefix of
 * the package. `register_pieces` asks each piece for its name and its definition, and properties
 * that a piece leaves empty keep the defaults of `ItemDef`.
 */
#include "mods/cottages/piece.h"

namespace hearthvale {

ItemDef Piece::def() const {
    ItemDef def;
    def.description = translate(description);
    def.tiles = tiles;
    def.is_ground_content = false;
    def.groups = parse_groups(groups);
    if (sounds) def.sounds = sounds({});
    if (!boxes.empty()) {
        def.drawtype = DrawType::nodebox;
        def.paramtype = ParamType::light;
        def.node_box = NodeBox::of(boxes);
    }
    // An explicit `turns` wins over the boxes. A full cube such as "slate_vertical" has no boxes
    // and turns only because it sets this to true.
    if (turns.value_or(!boxes.empty())) def.paramtype2 = ParamType2::facedir;
    if (outline) def.selection_box = NodeBox::of({*outline});
    if (!body.empty()) def.collision_box = NodeBox::of(body);
    if (!state_of.empty()) {
        def.drop = "cottages:" + state_of;
        def.groups["not_in_creative_inventory"] = 1;
    }
    // The handler copies the function out of the piece, so it still works when the table of pieces
    // is gone.
    if (on_rightclick)
        def.on_rightclick = [act = on_rightclick](Pos pos, Node node, Actor clicker, ItemStack,
                                                  const Pointed&) -> std::optional<ItemStack> {
            act(pos, node, clicker);
            return {};
        };
    return def;
}

void register_pieces(Registry& content, std::span<const Piece> pieces) {
    for (const Piece& piece : pieces) content.register_node(piece.full_name(), piece.def());
}

}  // namespace hearthvale
