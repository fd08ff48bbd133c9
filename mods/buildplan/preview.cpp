// Draws what a building will look like.
#include "mods/buildplan/preview.h"

#include <algorithm>

namespace hearthvale {
namespace {

constexpr int LARGEST = 2500;  // views of larger buildings are left out; each view has its own measure
// Indices into `Views` and `VIEW_NAMES`; they have to change along with the order there.
constexpr int TOP = 4, FLOOR = 5;

// Returns for each name of the plan whether the views show what lies behind the node. Glass hides it.
std::vector<char> see_through(const BuildingRecord& building) {
    // Has one entry per name in the order of the plan, so the name index of a cell can be used
    // directly.
    std::vector<char> names;
    for (const std::string& name : building.plan.names)
        names.push_back(name.empty() || name == "air" || keeps(name) || name == "default:torch");
    return names;
}

// `seen` is the size of the view, with its depth as z. `cell_at(column, row, depth)` returns the position in the plan.
template <class CellAt>
View look(const BuildingRecord& building, Pos seen, CellAt cell_at) {
    // For each cell of the view, walks away from the viewer until a node hides the rest, and
    // stores its name index. That index is never negative, which ends the walk. A cell stays
    // NOTHING if the whole depth is see-through or the depth is 0.
    const std::vector<char> through = see_through(building);
    View view{seen.x, std::vector<int>(static_cast<std::size_t>(seen.x * seen.y), View::NOTHING)};
    auto cell = view.cells.begin();
    for (int row = 0; row < seen.y; ++row)
        for (int column = 0; column < seen.x; ++column, ++cell)
            for (int depth = 0; depth < seen.z && *cell == View::NOTHING; ++depth)
                if (const auto name = building.plan.at(cell_at(column, row, depth)).name; !through[name]) *cell = name;
    return view;
}

// Returns the view along +z after the given number of quarter turns.
std::optional<View> preview_image_create_one_view(const BuildingRecord& building, int quarters) {
    // An odd number of quarter turns swaps width and depth: a plan of 8 by 4 by 5 is seen as 5
    // wide and 8 deep.
    const Pos size = building.plan.size;
    const Pos seen = quarters % 2 == 0 ? size : Pos{size.z, size.y, size.x};
    // A building can have some side views and lack others. With x = 60 and z = 50, two quarter
    // turns give 3000 and no view, while the unturned view compares only 60.
    if ((quarters < 2 ? seen.x : seen.x * seen.z) > LARGEST) return {};
    return look(building, seen, [&](int column, int row, int depth) {
        return turn_cell({column, row, depth}, seen, quarters);
    });
}

// Looks down from layer `layers` - 1, so anything higher is cut away. The rows of the view run
// along z.
std::optional<View> preview_image_create_view_from_top(const BuildingRecord& building, int layers) {
    const Pos size = building.plan.size;
    if (size.z * size.y > LARGEST) return {};
    return look(building, {size.x, size.z, layers}, [&](int column, int row, int depth) {
        return Pos{column, layers - 1 - depth, row};
    });
}

}  // namespace

Statistic count_nodes(const BuildingRecord& building) {
    Statistic statistic;
    // Until the sort, entry i belongs to name i, which is what lets the loop over the cells use
    // the name index as a position. Names without cells stay in the result with a count of 0.
    for (std::size_t name = 0; name < building.plan.names.size(); ++name)
        statistic.emplace_back(static_cast<int>(name), 0);
    for (const Schematic::Cell& cell : building.plan.cells) ++statistic[cell.name].second;
    // Being stable, the sort keeps names with equal counts in the order of the plan.
    std::stable_sort(statistic.begin(), statistic.end(), [](auto a, auto b) { return a.second > b.second; });
    return statistic;
}

Views preview_image_create_views(const BuildingRecord& building) {
    // The rotation of the building shifts the start in this list. At 90 degrees the front takes
    // entry 1, which is 0 quarter turns, and the left wraps around to entry 0.
    constexpr int SIDES[] = {1, 0, 3, 2};  // quarter turns for the front, right, back and left
    Views views;
    for (int i = 0; i < 4; ++i)
        views[static_cast<std::size_t>(i)] =
            preview_image_create_one_view(building, SIDES[(i + building.rotated / 90) % 4]);
    const int height = building.plan.size.y;
    views[TOP] = preview_image_create_view_from_top(building, height);
    // A plan sunk deeper needs more layers to reach its floor: yoff 1 shows one layer, and yoff -1
    // shows three. The clamp keeps the count within the plan.
    views[FLOOR] = preview_image_create_view_from_top(building, std::clamp(2 - building.yoff, 0, height));
    return views;
}

std::string preview_image_formspec(const Replacements& names, const BuildingRecord& building, const Views& views,
                                   const ReplacementList& list, const std::string& shown) {
    std::size_t side = 0;
    for (std::size_t i = 0; i < views.size(); ++i)
        if (VIEW_NAMES[i] == shown) side = i;
    std::string form;
    for (std::size_t i = 0; i < views.size(); ++i) {
        const double x = 3.3 + 1.2 * static_cast<double>(i);
        form += i == side ? fmt::format("label[{:.1f},2.2;{}]", x, VIEW_NAMES[i])
                          : fmt::format("button[{:.1f},2.2;1,0.5;preview;{}]", x, VIEW_NAMES[i]);
    }
    // The buttons are already in the form, so the player can still switch to a view that exists.
    if (!views[side]) return form + "label[3,3;Sorry, this schematic is too big for a preview image.]";

    struct Drawn {
        const ItemDef* node = nullptr;
        std::string image;
    };
    // Works out the look of each name once instead of for each cell. A name that is replaced by
    // something undefined keeps neither node nor image, and `draw_tile` then draws nothing for it.
    // An undefined name without a replacement gets the image for unknown nodes.
    std::vector<Drawn> drawn;
    for (const std::string& name : building.plan.names) {
        Drawn& as = drawn.emplace_back();
        bool replaced = false;
        for (const auto& [from, to] : list)
            if (from == name) {
                replaced = true;
                if (const ItemDef* def = names.node_defined(to)) as.node = def;
            }
        if (replaced) continue;
        as.node = names.node_defined(name);
        if (as.node == nullptr) as.image = "unknown_node.png";
    }

    const Pos size = building.plan.size;
    const bool from_above = side == TOP || side == FLOOR;
    // The larger extent in proportion decides. Seen from above, 20 by 6 nodes give min(0.5, 1) =
    // 0.5.
    const double scale = from_above ? std::min(10.0 / size.x, 6.0 / size.z) : std::min(6.0 / size.y, 10.0 / size.z);
    const View& view = *views[side];
    for (std::size_t i = 0; i < view.cells.size(); ++i) {
        if (view.cells[i] == View::NOTHING) continue;
        const auto& [node, image] = drawn[static_cast<std::size_t>(view.cells[i])];
        // Both count from 1. In a view 5 wide, cell 7 is in column 3 and row 2.
        const int column = static_cast<int>(i) % view.width + 1, row = static_cast<int>(i) / view.width + 1;
        // Rows run upwards but y in a form runs downwards, hence the subtraction from 9.
        form += draw_tile(node, image, column * scale, 9 - row * scale, 1.3 * scale, 1.2 * scale, from_above ? 1 : 6);
    }
    return form;
}

std::string draw_tile(const ItemDef* node, const std::string& image, double x, double y, double width, double height,
                      int tile) {
    std::string picture = image;
    if (picture.empty()) {
        if (node == nullptr) return {};
        const auto count = static_cast<int>(node->tiles.size());
        // A number outside the node's tiles falls back to the first one, so a node with a single
        // tile looks the same from the side and from above.
        if (count > 0) picture = node->tiles[static_cast<std::size_t>(tile >= 1 && tile <= count ? tile - 1 : 0)].name;
        if (picture.empty()) picture = "unknown_object.png";
    }
    // Texture names may contain characters that have a meaning in forms, so they must be escaped.
    return fmt::format("image[{:.14g},{:.14g};{:.14g},{:.14g};{}]", x, y, width, height, escape_form(picture));
}

}  // namespace hearthvale
