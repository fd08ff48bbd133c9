/*
 * Draws a panel at the top of the screen with the picture and the name of the node in a player's
 * view. Joining creates the HUD elements and keeps their ids in the player's metadata, through
 * which later changes find them; so `add_elements` has to come first. Each step then sends the
 * players whose lens is on through `look`, which casts a ray, picks a picture and calls `show` or
 * `unshow`. The metadata tells what is on the screen, while `players_` holds the switch and the
 * last sight, which spare needless work.
 */
#include "engine/content/cube_image.h"
#include "engine/objects/objects.h"
#include "engine/play/chat.h"
#include "mods/itemlens/itemlens.h"

namespace hearthvale {
namespace {

constexpr double REACH = 5;  // nodes; used when neither the held item nor the hand has a range
// The value of POINTED while the panel is empty. `show` and `unshow` rely on it to know whether
// the background is drawn.
constexpr const char* NOTHING = "ignore";

// Keys in the player's metadata. The first five store the ids of the HUD elements, the others what they show.
constexpr const char *LEFT = "ilens:background_left", *MIDDLE = "ilens:background_middle",
                     *RIGHT = "ilens:background_right", *IMAGE = "ilens:image", *NAME = "ilens:name";
constexpr const char *POINTED = "ilens:pointed_thing", *KIND = "ilens:item_type_in_pointer";

constexpr double HEIGHT = 35;  // pixels from the top of the screen to the middle of the images
// The two scales bring pictures to about the same size: 146 pixels times 0.3 are about 44, and 16
// times 2.5 are 40.
constexpr Vec BLOCK_SCALE{0.3, 0.3, 0}, ITEM_SCALE{2.5, 2.5, 0};

// One HUD element. `key` is where the player's metadata keeps its id, and `number` is the colour
// of a text.
struct Element {
    const char* key;
    const char* type;
    Vec offset;
    Vec alignment;
    Vec scale;
    int number = 0;
};
// Both `add_elements` and `unshow` go through this table, so a new row is created on joining and
// emptied with the rest. What it shows has to be written in `show`.
constexpr Element ELEMENTS[] = {
    {LEFT, "image", {-50, HEIGHT, 0}, {}, {2, 2, 0}},
    {MIDDLE, "image", {-37.5, HEIGHT, 0}, {1, 0, 0}, {2, 2, 0}},
    {RIGHT, "image", {0, HEIGHT, 0}, {}, {2, 2, 0}},
    {IMAGE, "image", {-35, HEIGHT, 0}, {}, BLOCK_SCALE},
    {NAME, "text", {0, 29, 0}, {1, 0, 0}, BLOCK_SCALE, 0xFFFFFF},
};

// The widths of the letters A to Z in pixels.
constexpr int CAPITALS[] = {12, 10, 13, 12, 11, 9,  13, 12, 3,  9,  11, 9,  13,
                            11, 13, 10, 13, 12, 10, 11, 11, 10, 15, 11, 11, 10};
// The same for a to z. Both tables need 26 entries, as they are indexed by the distance from the
// first letter.
constexpr int SMALL[] = {10, 8, 8, 9, 9, 5, 9, 9, 2, 6, 8, 4, 13, 8, 10, 8, 10, 4, 8, 5, 8, 8, 12, 8, 8, 8};

// Estimates the width of a text by adding up its characters: "Item" gives 3 + 5 + 9 + 13 = 30.
// Digits and other signs count 14 for each byte, so a letter of several bytes in UTF-8 counts
// several times.
int string_to_pixels(std::string_view text) {
    int width = 0;
    for (const char c : text)
        width += c >= 'A' && c <= 'Z'   ? CAPITALS[c - 'A']
                 : c >= 'a' && c <= 'z' ? SMALL[c - 'a']
                 : c == ' '             ? 5
                 : c == '_'             ? 9
                                        : 14;
    return width;
}

// Applies a change to the element whose id is stored under the key. An id that can't be read
// becomes -1, and without an element nothing happens.
template <class Change>
void redraw(Player& player, const char* key, Change change) {
    if (HudElement* element = player.hud(parse_int(player.meta(key)).value_or(-1))) change(*element);
}
// For an image element the text is its texture, so an empty text hides elements of both types.
void write(Player& player, const char* key, const std::string& text) {
    redraw(player, key, [&](HudElement& e) { e.text = text; });
}

}  // namespace

ItemLens::ItemLens(Engine& engine) : engine_(engine), players_(engine.players) {
    // The handlers keep `this`, so the lens must stay alive and in its place as long as the engine
    // may call them.
    engine.players.on_join.add([this](Player& player) { add_elements(player); });
    engine.on_step.add([this](double) {
        for (Player* player : engine_.players.connected())
            if (Lens& lens = players_[*player]; lens.on) look(*player, lens.seen);
    });
    engine.chat.add({.name = "lenspop",
                     .description = "Show and unshow the lenspop pop-up",
                     .func = [this](const std::string& name, const std::string&) {
                         // The sender may not be connected; then nothing is flipped, though the
                         // answer is the same.
                         if (Player* player = engine_.players.find(name)) {
                             Lens& lens = players_[*player];
                             // Also forgets the last sight, so that switching on draws the panel
                             // again even if the player hasn't moved.
                             lens = {.on = !lens.on};
                             // The step passes over players whose lens is off, so the panel has to
                             // be emptied here.
                             if (!lens.on) unshow(*player);
                         }
                         return "Option flipped";
                     }});
}

void ItemLens::add_elements(Player& player) {
    for (const Element& row : ELEMENTS) {
        const int id = player.add_hud({.type = row.type,
                                       .position = {0.5, 0, 0},
                                       .offset = row.offset,
                                       .alignment = row.alignment,
                                       .scale = row.scale,
                                       .number = row.number});
        player.set_meta(row.key, std::to_string(id));
    }
    // The new elements are empty. An old value here would make `look` believe that the node is
    // already shown.
    player.set_meta(POINTED, NOTHING);
    player.set_meta(KIND, "node");
    players_[player] = {};
}

// Gives up as early as it can: first when neither the sight nor the nodes near it have changed,
// then when the node has the same name as the one shown.
void ItemLens::look(Player& player, std::optional<Sight>& seen) const {
    const Sight now = sight(player);
    if (seen && seen->from == now.from && seen->to == now.to) {
        // The line may run towards smaller coordinates, so the corners are sorted for each axis.
        // The box is grown so that changes just beside the line count too.
        const Vec a = now.from, b = now.to;
        const Box around{node_at({std::min(a.x, b.x), std::min(a.y, b.y), std::min(a.z, b.z)}),
                         node_at({std::max(a.x, b.x), std::max(a.y, b.y), std::max(a.z, b.z)})};
        if (!engine_.map.changed_since(seen->changes, around.grown(NodeBoxes::REACH))) return;
    }
    // Stored before the exits below, so that a look into empty air isn't worked out again at each
    // step either.
    seen = now;
    const auto pos = first_node(now);
    if (!pos) return unshow(player);
    const std::string& node = engine_.map.name(*pos);
    // Moving along a wall of equal nodes needs no redrawing.
    if (node == player.meta(POINTED)) return;
    const Picture picture = get_node_tiles(node);
    if (picture.def)
        show(player, picture, node);
    else
        unshow(player);
}

std::optional<Pos> ItemLens::get_pointed_thing(const Player& player) const { return first_node(sight(player)); }

// The range is that of the held item, else that of the hand, else REACH. The count of changes is
// taken along, for `look` to compare with later.
ItemLens::Sight ItemLens::sight(const Player& player) const {
    const Registry& content = engine_.content;
    const Vec eyes = player.eyes() + player.eye_offset[0] / 10;  // `eye_offset` counts ten units to a node
    const auto reach = content.item(player.wielded().name).range;
    const double distance = reach ? *reach : content.item("").range.value_or(REACH);
    return {eyes, eyes + player.look() * distance, engine_.map.changes()};
}

// With the eyes in a liquid, the ray passes through liquids; otherwise their surface is the first
// hit.
std::optional<Pos> ItemLens::first_node(const Sight& sight) const {
    const bool dives = engine_.map.def(node_at(sight.from)).drawtype == DrawType::liquid;
    const auto hits = engine_.objects.ray(sight.from, sight.to, false, !dives);
    return hits.empty() ? std::nullopt : std::optional(hits.front().what.under);
}

ItemLens::Picture ItemLens::get_node_tiles(const std::string& node) const {
    const Registry& content = engine_.content;
    const ItemDef* def = content.is_node(node) ? content.find(node) : nullptr;
    // Only a drop given as a single text replaces the node. Its count is cut off by `ItemStack`:
    // "test:item 2" leads to "test:item". An unknown item leaves `def` null, which the next check
    // catches.
    if (def && def->group("not_in_creative_inventory") != 0 && def->drop)
        if (const auto* drop = std::get_if<std::string>(&*def->drop); drop && !drop->empty())
            def = content.find(ItemStack(*drop).name);
    if (!def || (def->tiles.empty() && def->inventory_image.empty())) return {};

    const std::string& image = def->inventory_image;
    // An inventory image goes before the tiles. One that is a cube already keeps the kind "node",
    // while a flat one becomes a "craft_item".
    if (image.starts_with(CUBE_IMAGE)) return {def, image + "^[resize:146x146"};
    if (!image.empty()) return {def, image + "^[resize:16x16", "craft_item"};
    // Takes the tile with the wanted number, else the second choice, else the first tile. With
    // three tiles, `face(5, 2)` gives tile 2; with one, all faces give tile 0. There is at least
    // one here, since a definition with neither tiles nor image has returned above.
    const auto face = [&](std::size_t number, std::size_t otherwise) {
        const auto& tiles = def->tiles;
        return tiles[number < tiles.size() ? number : otherwise < tiles.size() ? otherwise : 0].name + "^[resize:16x16";
    };
    return {def, cube_image(face(0, 0), face(5, 2), face(2, 0))};
}

void ItemLens::show(Player& player, const Picture& picture, const std::string& node) {
    // The background's textures stay the same from node to node, so they are only written when the
    // panel was empty. This must be asked before POINTED is set.
    if (player.meta(POINTED) == NOTHING) {
        write(player, LEFT, "ilens_left_side.png");
        write(player, MIDDLE, "ilens_middle.png");
        write(player, RIGHT, "ilens_right_side.png");
    }
    player.set_meta(POINTED, node);

    // The background fits the longer one of the description and the package's name.
    const std::string description = destrange(picture.def->description), package = node.substr(0, node.find(':'));
    // The longer one is chosen by its number of bytes, not by pixels. "Barrel (closed)" is 122
    // wide, which scales the middle to 122 / 16 + 2 = 9.625 and moves the right end to 122.
    const double width = string_to_pixels(description.size() >= package.size() ? description : package);
    redraw(player, MIDDLE, [&](HudElement& e) { e.scale = {width / 16 + 2, 2, 0}; });
    redraw(player, RIGHT, [&](HudElement& e) { e.offset = {width, HEIGHT, 0}; });
    write(player, NAME, description);
    write(player, IMAGE, picture.image);
    redraw(player, IMAGE, [&](HudElement& e) { e.scale = picture.kind == "node" ? BLOCK_SCALE : ITEM_SCALE; });
    player.set_meta(KIND, picture.kind);
}

// Returns at once if the panel is empty already, as it is called for each new sight that meets
// nothing.
void ItemLens::unshow(Player& player) {
    if (player.meta(POINTED) == NOTHING) return;
    player.set_meta(POINTED, NOTHING);
    for (const Element& row : ELEMENTS) write(player, row.key, "");
}

// Drops an escape character together with the group in brackets or the single character after it.
// "(closed)" without an escape before it is kept.
std::string ItemLens::destrange(const std::string& text) {
    constexpr char ESCAPE = 27;
    std::string plain;
    // An unclosed group ends the text: `find` then gives the largest number, which is limited to
    // the size, since the loop's increment would otherwise wrap it to 0 and start over.
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != ESCAPE)
            plain += text[i];
        else if (++i < text.size() && text[i] == '(')
            i = std::min(text.find(')', i), text.size());
    }
    return plain;
}

}  // namespace hearthvale
