// Writes building plans into buffers.
#include "mods/buildplan/placing.h"

#include <algorithm>
#include <tuple>

namespace hearthvale {
namespace {

// Turns the cells of a building plan into nodes of a buffer, either as the finished building or as
// scaffolding for players to complete. Both ways start alike: Layout fixes the box and
// orientation, `translate` makes one Material per name of the plan, and `survey` reads the ground
// before anything is written over it. Then `decide` settles each cell from its material, the node
// already there and its column. `generate_building` takes a shortcut for plain nodes in air and
// notes those that need more work in ExtraCalls, whereas `generate_scaffolding` sets up supports
// and dig markers and counts the missing nodes.
const TurnedParam2 ALWAYS_0{};

bool is_placeholder_chest(const std::string& name) {
    return name == "cottages:chest_private" || name == "cottages:chest_work" || name == "cottages:chest_storage";
}

bool is_glass(DrawType type) {
    return type == DrawType::glasslike || type == DrawType::glasslike_framed ||
           type == DrawType::glasslike_framed_optional;
}

// A null list stands for a node without accepted substitutes, so nothing is found in it.
bool contains(const std::vector<NodeId>* nodes, NodeId id) {
    return nodes != nullptr && std::find(nodes->begin(), nodes->end(), id) != nodes->end();
}

}  // namespace

// The bounds are clipped to the buffer because `generate_building` writes to the buffer's arrays
// by index. Grass and snow are looked up with the replacements applied, so that `survey` compares
// the ground with what this building uses for them.
Placing::Placing(const BuildPlan& buildplan, const Registry& content, VoxelBuffer& buffer, Box bounds,
                 const ReplacementTable& replacements, const CidTable& cid)
    : buildplan_(buildplan),
      content_(content),
      buffer_(buffer),
      bounds_(bounds.intersection(buffer.area())),
      replacements_(replacements),
      cid_(cid),
      grass_(buildplan.replacements.get_content_id_replaced("default:dirt_with_grass", replacements)),
      snowy_grass_(buildplan.replacements.get_content_id_replaced("default:dirt_with_snow", replacements)),
      snow_(buildplan.replacements.get_content_id_replaced("default:snow", replacements)),
      support_(content.known_id("buildplan:support")),
      configured_support_(content.known_id("buildplan:support_setup")),
      marker_(content.known_id("buildplan:dig_here")) {}

Placing::Layout::Layout(const Plot& plot, const BuildingRecord& building)
    : plan(building.plan), orientation(plot.brotate, plot.mirror, building.axis) {
    // `yoff` shifts the building against its plot, usually downwards for a cellar or foundation:
    // with a plot at height 10, a `yoff` of -2 and a plan 5 high, the box reaches from 8 to 12.
    const Pos corner = plot.pos + Pos{0, building.yoff, 0};
    box = {corner, corner + orientation.size_of(plan.size) - Pos{1, 1, 1}};
}

// ---- Names of the plan

std::vector<Placing::Material> Placing::translate(const BuildingRecord& building, const Layout& layout) {
    const bool mirrored = layout.orientation.mirror != Mirror::none;
    // Mirroring can change which node a name stands for, so each case has its own cache. Rotation
    // isn't part of the key, and therefore the cached entries must not contain anything that
    // depends on it. A failed replacement is also reported just once per name and case.
    auto& known = known_[mirrored];
    std::vector<Material> materials;
    materials.reserve(building.plan.names.size());
    for (const std::string& name : building.plan.names) {
        auto it = known.find(name);
        if (it == known.end()) {
            it = known.try_emplace(name).first;
            // The key of the cache is passed instead of the plan's string, because the material
            // may keep a pointer to it and the cache outlasts this building.
            it->second = translate(it->first, building.entry.scm, mirrored);
        }
        Material& material = materials.emplace_back(it->second);
        // Still null means that the value depends on the orientation. The table is filled in on
        // the copy, so the cached material stays usable for a building that is turned differently.
        if (material.param2 == nullptr)
            material.param2 = material.corner ? &corner_rotation_table(layout.orientation)
                                              : &rotation_table(material.turns, layout.orientation);
    }
    return materials;
}

Placing::Material Placing::translate(const std::string& name, const std::string& building, bool mirrored) const {
    // These are static because `special_chest` may point to them long after the call has returned.
    static const std::string CHEST = "default:chest", BOOKSHELF = "default:bookshelf";
    const Replacements& names = buildplan_.replacements;
    Material material;
    const std::string* planned = &name;
    // Mirroring comes before the replacement, so the replacement table is searched for the
    // mirrored name.
    if (mirrored) planned = &buildplan_.mirrored_nodes.mirrored(name);
    if (const auto it = replacements_.find(*planned); it != replacements_.end()) planned = &it->second;
    if (*planned == "air") {
        material.param2 = &ALWAYS_0;
        return material;
    }

    // The contents of a chest depend on its name in the plan or on the name that replaces it.
    if (is_placeholder_chest(name)) {
        // A placeholder in the plan wins over its replacement: the node becomes a default chest,
        // while its contents still follow the placeholder's name.
        material.special_chest = &name;
        planned = &CHEST;
    } else if (is_placeholder_chest(*planned)) {
        material.special_chest = planned;
    } else if (name == CHEST || *planned == CHEST) {
        material.special_chest = &CHEST;
    } else if (name == BOOKSHELF || *planned == BOOKSHELF) {
        material.special_chest = &BOOKSHELF;
    } else if (buildplan_.is_bed(name) || buildplan_.is_bed(*planned)) {
        material.role = Material::Role::bed;
    } else if (name == "townweave:mob_workplace_marker" || *planned == "townweave:mob_workplace_marker") {
        material.role = Material::Role::workplace;
    }

    const ItemDef* def = keeps(*planned) ? nullptr : names.node_defined(*planned);
    // Both a node that is meant to keep what is there and one without a definition leave the place
    // untouched, but only the latter is worth a warning. Clearing `only_node` keeps `copy_plain`
    // away from such cells, where there is no node to write.
    if (def == nullptr) {
        material.rule = Material::Rule::keep;
        material.only_node = false;
        if (!keeps(*planned))
            buildplan_.warn("ERROR: Did not find a suitable replacement for " + name +
                            " (suggested but inexistant: " + *planned + "). Building: " + building + ".");
        return material;
    }
    const NodeId id = content_.known_id(def->name);
    material.id = id;
    material.construct_call = def->on_construct != nullptr;
    // The name in the plan decides here, since its `param2` was saved as a direction. The node
    // that replaces a stair may declare another `paramtype2`, and its value is still turned as a
    // facedir.
    const bool turns_always = name.starts_with("stairs:") || name.starts_with("doors:");
    material.turns = turns_always ? ParamType2::facedir : def->paramtype2;
    material.corner = def->name.starts_with("stairs:stair_outer_") || def->name.starts_with("stairs:stair_inner_");
    material.also_acceptable = buildplan_.substitutes.accepted_for(id);

    // The first match wins. The ids are compared with `cid_`, so whether grass or a chest is
    // recognised depends on the table that the caller chose.
    if (id == cid_.c_dirt_with_grass)
        material.rule = Material::Rule::grass;
    else if (id == cid_.c_dirt)
        material.rule = Material::Rule::dirt;
    else if (names.is_sapling(id))
        material.role = Material::Role::tree;
    else if (id == cid_.c_chest || id == cid_.c_bookshelf || id == cid_.c_chest_locked || id == cid_.c_chest_shelf)
        material.role = Material::Role::chest;
    else if (name.starts_with("doors:") && def->name.starts_with("doors:"))
        material.role = def->name.ends_with("_b") ? Material::Role::door : Material::Role::none;
    else if (is_glass(def->drawtype))
        material.param2 = &ALWAYS_0;
    else if (def->name == "default:torch" || def->name == "townweave:torch")
        material.rule = Material::Rule::torch;
    // Such a node needs neither a decision nor later work, which is what lets `copy_plain` write
    // it without calling `decide`.
    material.only_node =
        material.rule == Material::Rule::plain && material.role == Material::Role::none && !material.construct_call;
    return material;
}

// ---- Cells

std::vector<Placing::Column> Placing::survey(const Plot& plot, const Layout& layout,
                                             const std::vector<Material>& materials, Box part) const {
    // One column per x and z, with x running fastest; callers compute their index in the same
    // order. If the ground layer lies outside this part, the columns keep the building's own
    // grass.
    std::vector<Column> columns(static_cast<std::size_t>(part.size().x * part.size().z), Column{.ground = grass_});
    const int y = plot.pos.y;
    if (y < part.min.y || y > part.max.y) return columns;
    const std::vector<NodeId>* const for_grass = buildplan_.substitutes.accepted_for(grass_);
    auto column = columns.begin();
    for (int z = part.min.z; z <= part.max.z; ++z)
        for (int x = part.min.x; x <= part.max.x; ++x, ++column) {
            const Node ground = buffer_.get({x, y, z});
            const Material& planned = materials[layout.cell({x, y, z}).name];
            const bool natural = content_.node(ground.id).is_ground_content || contains(for_grass, ground.id);
            // If the replacements turn snow into air, the second test has to be skipped, or each
            // column under open sky would count as snowy.
            column->snow = ground.id == snowy_grass_ || (snow_ != AIR && buffer_.get({x, y + 1, z}).id == snow_);
            // Ground that isn't natural also counts as built: an older building may stand there, perhaps in other
            // materials.
            column->built = (planned.rule == Material::Rule::plain && planned.id == ground.id) ||
                            is_support(ground.id) || ground.id == marker_ || !natural;
            // A built column keeps `grass_`, so that an old floor isn't taken for the soil of the
            // area and spread over the garden.
            if (!column->built) column->ground = ground.id;
        }
    return columns;
}

Node Placing::decide(const Material& material, int param2, Node there, const Column& column) const {
    // Plot markers and mob spawners survive any plan. An entry of `cid_` may itself be air, and
    // without the first test each empty cell would then pass for a marker and stay empty.
    if (there.id != AIR && (there.id == cid_.c_plotmarker || there.id == cid_.c_mob_spawner)) return there;
    Node node(material.id, (*material.param2)[static_cast<std::uint8_t>(param2)]);
    const std::vector<NodeId>* accepted = material.also_acceptable;
    switch (material.rule) {
        case Material::Rule::plain: break;
        case Material::Rule::keep: return there;
        case Material::Rule::dirt:
            // Dirt only fills gaps, so stone or sand that is already in the ground stays.
            if (there.id != AIR) return there;
            break;
        case Material::Rule::grass:
            // Where something was built at ground level, existing nodes stay and grass only fills
            // air. Elsewhere the cell takes the node found on the surface, so a house in a desert
            // gets sand, and a substitute accepted for sand may stay too.
            if (column.built && there.id != AIR) return there;
            if (column.ground == AIR || column.ground == IGNORE) break;
            node.id = column.ground;
            accepted = buildplan_.substitutes.accepted_for(node.id);
            break;
        case Material::Rule::torch:
            // The kind of torch follows from the direction in the plan, before turning: 0 hangs
            // from the ceiling, 1 stands on the floor and the others are on a wall. The torch is
            // written without asking for substitutes.
            node.id = param2 == 0 ? cid_.c_torch_ceiling : param2 == 1 ? cid_.c_torch : cid_.c_torch_wall;
            return node;
    }
    return contains(accepted, there.id) ? there : node;
}

// ---- Buildings

// Most cells of a building are plain nodes in a place where there was air. Writes those at the beginning of a row of
// `count` cells, and returns their number.
std::size_t Placing::copy_plain(const Schematic::Cell* cells, std::ptrdiff_t step, const Material* materials,
                                NodeId* ids, std::uint8_t* param2, std::size_t count) {
    for (std::size_t i = 0; i < count; ++i) {
        const Schematic::Cell& cell = cells[static_cast<std::ptrdiff_t>(i) * step];
        const Material& material = materials[cell.name];
        // The caller has to handle the cell at the returned index itself. `step` may be negative,
        // since a turned plan can be read backwards, while the buffer's cells along x lie next to
        // each other.
        if (!material.only_node || ids[i] != AIR) return i;
        ids[i] = material.id;
        param2[i] = (*material.param2)[cell.param2];
    }
    return count;
}

void Placing::generate_building(Plot& plot, const BuildingRecord& building, bool keep_ground, ExtraCalls& calls) {
    const Layout layout(plot, building);
    const Box part = layout.box.intersection(bounds_);
    if (part.empty()) return;
    const std::vector<Material> materials = translate(building, layout);
    const bool asks_for_ground = std::any_of(materials.begin(), materials.end(), [](const Material& m) {
        return m.rule == Material::Rule::grass || m.role == Material::Role::tree;
    });
    const auto width = static_cast<std::size_t>(part.size().x);
    std::vector<Column> columns(width * static_cast<std::size_t>(part.size().z));
    // The survey must see the buffer as it was, so it runs before the first write. It is skipped
    // if no material uses grass or is a tree, as no other decision reads the columns.
    if (keep_ground && asks_for_ground) columns = survey(plot, layout, materials, part);

    // The pointers lead into `materials` and `columns`, so neither may be resized once cells are
    // being noted.
    struct Noted {
        Pos pos;
        Node node;
        const Material* material;
        const Column* column;
    };
    std::vector<Noted> noted;

    // Writes a cell that `copy_plain` doesn't handle.
    const auto decide_at = [&](Pos pos, std::size_t to, const Material& material, int param2, const Column& column) {
        const Node there(buffer_.ids[to], buffer_.param2[to]), node = decide(material, param2, there, column);
        // A node that stays in place of the planned one, such as an accepted substitute, isn't
        // noted. If the planned node already stands there it is noted all the same, so an old
        // chest is listed and `spare_used` can flag it afterwards.
        if (node == there && node.id != material.id) return;
        buffer_.ids[to] = node.id;
        buffer_.param2[to] = node.param2;
        if (material.construct_call || material.role != Material::Role::none)
            noted.push_back({pos, node, &material, &column});
    };
    // A step along one of the world's axes always covers the same distance in the list of cells.
    const auto index = [&](Pos offset) { return static_cast<std::ptrdiff_t>(layout.index(part.min + offset)); };
    // In a part that is one cell wide, the neighbour used for the step lies outside, but that step
    // is only ever multiplied by 0.
    const std::ptrdiff_t first = index({}), step_x = index({1, 0, 0}) - first, step_y = index({0, 1, 0}) - first,
                         step_z = index({0, 0, 1}) - first;
    const Pos size = part.size();
    for (int z = 0; z < size.z; ++z)
        for (int y = 0; y < size.y; ++y) {
            const Schematic::Cell* const cells = layout.plan.cells.data() + first + z * step_z + y * step_y;
            const Column* const row = columns.data() + static_cast<std::size_t>(z) * width;
            const std::size_t to = buffer_.index(part.min + Pos{0, y, z});
            for (std::size_t x = 0; x < width; ++x) {
                // Runs of plain cells alternate with single decisions. In a row of 5 with a chest
                // at 2 and air everywhere, the first call returns 2, the chest is decided, and the
                // next call starts at 3 and returns 2, which makes x 5 and ends the row.
                x += copy_plain(cells + static_cast<std::ptrdiff_t>(x) * step_x, step_x, materials.data(),
                                &buffer_.ids[to + x], &buffer_.param2[to + x], width - x);
                if (x == width) break;
                const Schematic::Cell cell = cells[static_cast<std::ptrdiff_t>(x) * step_x];
                decide_at(part.min + Pos{static_cast<int>(x), y, z}, to + x, materials[cell.name], cell.param2, row[x]);
            }
        }

    // Trees and chests draw random numbers in this order, so it has to be the same each time.
    std::sort(noted.begin(), noted.end(), [](const Noted& a, const Noted& b) {
        return std::tie(a.pos.x, a.pos.z, a.pos.y) < std::tie(b.pos.x, b.pos.z, b.pos.y);
    });
    const auto add_workplace = [&](Pos pos, Node node) {
        std::vector<PlacedNode>& list = plot.workplaces;
        // The list belongs to the plot and outlasts this call, so a later call whose bounds
        // overlap these would otherwise add the same workplace again.
        if (std::none_of(list.begin(), list.end(), [&](const PlacedNode& known) { return known.pos == pos; }))
            list.push_back({pos, node.id, node.param2});
    };
    for (const auto& [pos, node, material, column] : noted) {
        // The lists don't exclude each other: a chest with a construct handler is entered both
        // here and in `calls.chests`.
        if (material->construct_call) calls.on_constr[node.id].push_back(pos);
        switch (material->role) {
            case Material::Role::none: break;
            case Material::Role::tree: calls.trees.push_back({pos, node.id, column->snow}); break;
            case Material::Role::chest:
                calls.chests.push_back(
                    {pos, node.id, material->special_chest ? *material->special_chest : "", building.entry.typ});
                break;
            case Material::Role::door: calls.doors.push_back(pos); break;
            case Material::Role::bed: calls.beds.push_back({pos, node.id, node.param2}); break;
            case Material::Role::workplace: add_workplace(pos, node); break;
        }
    }
}

// ---- Scaffolding

HandWork Placing::generate_scaffolding(const Plot& plot, const BuildingRecord& building, bool keep_ground, bool exact) {
    const Layout layout(plot, building);
    const Box part = layout.box.intersection(bounds_);
    std::vector<Material> materials = translate(building, layout);
    // An exact building accepts nothing but the planned nodes, so the rules that adapt to the
    // surroundings and the substitutes are dropped. Cells that keep what is there still do so. The
    // materials are copies, and the cache isn't affected.
    if (exact)
        for (Material& material : materials) {
            if (material.rule != Material::Rule::keep) material.rule = Material::Rule::plain;
            material.also_acceptable = nullptr;
        }
    std::vector<Column> columns(static_cast<std::size_t>(part.size().x * part.size().z));
    if (keep_ground) columns = survey(plot, layout, materials, part);

    HandWork work;
    // A marker stands in the first free place above a node that has to be dug away. It lists all such nodes below it.
    const auto mark = [&](Pos pos, Node wanted) {
        // If the node at height 5 has to go and the first free place is at 8, the marker is set
        // there with a depth of 3 and lists height 5. A blocked node at 6 later finds this marker
        // and joins its list. If there is no free place up to the top of the bounds, nothing is
        // marked.
        const int height = pos.y;
        for (; pos.y <= bounds_.max.y; ++pos.y) {
            const NodeId there = buffer_.get(pos).id;
            if (there == marker_) {
                const auto dig = std::find_if(work.digs.begin(), work.digs.end(),
                                              [&](const HandWork::Dig& d) { return d.pos == pos; });
                if (dig == work.digs.end()) continue;  // a marker of another building
                dig->what_where.emplace_back(height, wanted);
                return;
            }
            if (there != AIR && !is_support(there)) continue;
            work.digs.push_back({pos, pos.y - height, {{height, wanted}}});
            buffer_.set(pos, marker_);
            return;
        }
    };

    for (int x = part.min.x; x <= part.max.x; ++x)
        for (int z = part.min.z; z <= part.max.z; ++z) {
            // Markers from an earlier run are removed so that the list starts afresh. From here
            // on, a marker found inside this part was set by `mark` for a lower cell of the same
            // column.
            for (int y = part.min.y; y <= part.max.y; ++y)
                if (buffer_.get({x, y, z}).id == marker_) buffer_.set({x, y, z}, AIR);
            const Column& column = columns[static_cast<std::size_t>((z - part.min.z) * part.size().x + x - part.min.x)];
            NodeId below = IGNORE;
            for (int y = part.min.y; y <= part.max.y; ++y) {
                const Pos pos{x, y, z};
                const Schematic::Cell& cell = layout.cell(pos);
                const Node there = buffer_.get(pos);
                const bool marked = there.id == marker_;
                const bool free = !marked && (is_support(there.id) || makes_room(content_.node(there.id)));
                // Supports and markers are aids that will disappear, so the decision is made as if
                // there were air. Otherwise a rule such as that for dirt would keep them as part
                // of the ground.
                const Node land = marked || is_support(there.id) ? Node(AIR) : there;
                Node wanted = decide(materials[cell.name], cell.param2, land, column);
                if (content_.traits(wanted.id).liquid == LiquidType::flowing) wanted = AIR;  // it forms by itself
                // A node that arrives together with the one below it isn't counted as missing,
                // though it still gets its support. `below` is updated before the next line can
                // skip the cell, because the cell above needs it even if this one is finished.
                const bool comes_along = buildplan_.substitutes.comes_with(below, wanted.id);
                below = wanted.id;
                // Only the ids are compared, so a node that is turned the wrong way counts as
                // done.
                if (wanted.id == there.id || buildplan_.substitutes.same_supply(wanted.id, there.id)) continue;
                const bool missing = wanted.id != AIR && wanted.id != IGNORE;
                // Below a marker no support is set up in water: the nodes underneath have to be dug away first.
                const Pos* const marker = work.digs.empty() ? nullptr : &work.digs.back().pos;
                // Columns are handled one after the other from the bottom up, so the last dig is
                // the only one that can matter here. The test comes before `mark`, which may add
                // to the list and leave the pointer dangling.
                const bool undermined = marker && marker->x == x && marker->z == z && marker->y > y;
                if (!free || (missing && undermined)) {
                    mark(pos, wanted);
                } else if (missing) {
                    work.supports.push_back({pos, wanted});
                    buffer_.set(pos, configured_support_);
                } else if (wanted.id == AIR) {
                    // Plants and leftover supports in a place that should be empty are removed at
                    // once, without a marker.
                    buffer_.set(pos, AIR);
                }
                // Cells that have to be dug first count as well: dirt where stone is planned gives
                // both an entry in a marker's list and one more missing stone.
                if (missing && !comes_along) ++work.missing[wanted.id];
            }
        }
    return work;
}

}  // namespace hearthvale
