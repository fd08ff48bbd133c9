/*
 * Examines a building that stands in the world, and gathers its faults and the ways people walk
 * through it. One pass over the plan's cells collects workplaces and checks single nodes; then the
 * reach of the furniture is tested; then ways are sought from beds and workplaces to the front
 * doors and on to the road. The searches share one breadth-first search that moves by single
 * steps. Work is done in world positions, and results are turned into plan cells when they are
 * stored. A fault from an early pass stops the search for ways, and ways are handed out only when
 * no fault was found.
 */
#include "tools/inspection.h"

#include <algorithm>
#include <functional>
#include <map>
#include <set>

#include "engine/base/facing.h"
#include "engine/world/map.h"
#include "mods/folkmind/places/locations.h"
#include "mods/folkmind/ways/walk_rules.h"

namespace hearthvale {
namespace {

constexpr int LIGHT_TO_SLEEP_BY = 5;
constexpr const char* WORKPLACE = "townweave:mob_workplace_marker";

class Inspector {
public:
    // Both corners of the area belong to it: a plan 5 wide at x 0 covers x 0 to 4. The ground is
    // worked back from the corner: with the corner at 7 and an offset of -1 it lies at 8, and
    // people outside stand at 9.
    Inspector(const Engine& engine, const Default& default_, const BuildingRecord& building, Pos corner)
        : map_(engine.map),
          rules_(engine.content, engine.map),
          default_(default_),
          building_(building),
          area_{corner, corner + building.plan.size - Pos{1, 1, 1}},
          ground_(corner.y - building.yoff) {
        // Indexed by the building's first orientation, which has to be 0 to 3. With 0 the road
        // lies towards smaller x. Even numbers put it along x, odd ones along z.
        constexpr Pos FRONTS[] = {{-1, 0, 0}, {0, 0, -1}, {1, 0, 0}, {0, 0, 1}};
        to_road_ = FRONTS[building.orients.front()];
    }

    Inspection inspect() {
        found_.beds = building_.bed_list;
        const Schematic& plan = building_.plan;
        for (int z = 0; z < plan.size.z; ++z)
            for (int y = 0; y < plan.size.y; ++y)
                for (int x = 0; x < plan.size.x; ++x) {
                    const Schematic::Cell& cell = plan.at({x, y, z});
                    if (plan.names[cell.name] == WORKPLACE) found_.workplaces.push_back({{x, y, z}, cell.param2});
                    look_at(area_.min + Pos{x, y, z});
                }
        check_access_to_furniture();
        if (!found_.beds.empty() || !found_.workplaces.empty()) find_ways();
        // Moves the result out, so an Inspector serves for one call.
        return std::move(found_);
    }

private:
    // Faults are kept relative to the lowest corner. A place just outside the building can thus
    // have a coordinate of -1, or one equal to the size.
    void fault(Pos pos, const std::string& what) { found_.faults.emplace_back(pos - area_.min, what); }
    const std::string& name(Pos p) const { return map_.name(p); }

    // ---- Faults of single nodes

    void look_at(Pos p) {
        const ItemDef& def = map_.def(p);
        const std::string& node = name(p);
        const int param2 = map_.get(p).param2;
        if (node.starts_with("doors:door_")) {
            if (name(p.above()) != "doors:hidden") fault(p, "the door has no upper part");
            // Someone must be able to step from the door to both sides, along the direction it
            // faces and against it. The fault is noted at the blocked side, not at the door.
            for (const Pos& side : {facing_to_dir(param2), -facing_to_dir(param2)})
                if (!step(p, side)) fault(p + side, "the door leads against " + name(p + side));
        }
        if (node == "default:chest" && default_.chest.chest_lid_obstructed(p))
            fault(p, "the chest can't be opened: " + name(p.above()) + " is above it");
        if (def.group("attached_node") != 0) {
            // A wallmounted node hangs on the neighbour its param2 points to; other attached nodes
            // rest on the one below.
            const bool wall = def.paramtype2 == ParamType2::wallmounted;
            if (!map_.def(p + (wall ? wall_to_dir(param2) : Pos{0, -1, 0})).walkable)
                fault(p, node + " has no support");
        }
        if (def.group("igniter") != 0)
            Box::around(p, 1).for_each([&](Pos near) {
                if (map_.def(near).group("flammable") != 0) fault(near, name(near) + " is beside a fire");
            });
        // An unknown light counts as 0, and so as dark. A light of exactly 5 is enough.
        if (default_.player_api.seats.rest[def].on == Rest::On::bed_head &&
            map_.light(p, 0).value_or(0) < LIGHT_TO_SLEEP_BY)
            fault(p, "the bed stands in the dark");
    }

    // ---- Where one can walk

    bool is_door(Pos p) const { return rules_.is_openable(p) && name(p).find("gate") == std::string::npos; }
    bool is_free(Pos p) const { return rules_.is_free(p); }
    bool stands(Pos p) const { return rules_.stands(p); }

    // Returns the place to which a step in that direction leads, perhaps one node up or down; nullopt when the way is
    // blocked.
    std::optional<Pos> step(Pos from, Pos side) const {
        // Level ground is tried first, then a climb, then a drop. Climbing from height 9 to 10
        // also needs the node at 11 above the start to be free. For a drop, the two nodes passed
        // through beside the start have to be free. A drop of two nodes is no step.
        const Pos next = from + side;
        if (stands(next)) return next;
        if (stands(next.above()) && is_free(from.above(2))) return next.above();
        if (stands(next.below()) && is_free(next) && is_free(next.above())) return next.below();
        return {};
    }

    // Height is left out, so places on the roof or below the floor count as inside too.
    bool is_inside(Pos p) const {
        return p.x >= area_.min.x && p.x <= area_.max.x && p.z >= area_.min.z && p.z <= area_.max.z;
    }
    // The road is a strip one node wide along the front: outside, but inside again after one node
    // back. With the front towards smaller x and the area starting at x 0, that is x -1, within
    // the building's range of z.
    bool is_on_road(Pos p) const { return !is_inside(p) && is_inside(p - to_road_); }

    using Test = std::function<bool(Pos)>;
    // Returns the shortest way from one of `starts` to a place that is a `goal`, over places that are `allowed`. The
    // way is empty when there is none.
    Inspection::Way way(const std::vector<Pos>& starts, const Test& allowed, const Test& goal) const {
        // Maps each place to the one it was reached from, and a start to itself, which marks the
        // end when the way is traced back. Starts are taken without asking `allowed`, and a start
        // given twice is searched once.
        std::map<Pos, Pos> from;
        std::vector<Pos> reached;
        for (const Pos& start : starts)
            if (from.emplace(start, start).second) reached.push_back(start);
        // The list serves as the queue and grows while it is walked. Places come in order of their
        // number of steps, so the first goal met has a shortest way.
        for (std::size_t i = 0; i < reached.size(); ++i) {
            Pos at = reached[i];
            if (goal(at)) {
                Inspection::Way way{at};
                for (; from.at(at) != at; way.push_back(at)) at = from.at(at);
                std::reverse(way.begin(), way.end());
                return way;
            }
            // A place is recorded only after it has passed `allowed`, and recording fails for one
            // that is already known, so nothing is queued twice and the search ends.
            for (int facing = 0; facing < 4; ++facing)
                if (const auto next = step(at, facing_to_dir(facing));
                    next && allowed(*next) && from.emplace(*next, at).second)
                    reached.push_back(*next);
        }
        return {};
    }
    std::set<Pos> region(const std::vector<Pos>& starts, const Test& allowed) const {
        std::set<Pos> region;
        // The goal notes each place and refuses it, so the search runs on until everything within
        // reach is collected, the starts included.
        way(starts, allowed, [&](Pos p) { return region.insert(p), false; });
        return region;
    }

    // ---- Ways

    // Whoever uses a thing stands on its first free side. Which side that is depends on how the house is turned, so all
    // free sides have to be within reach.
    void check_access_to_furniture() {
        // A single layer, one node wider than the building on each side, at the height where one
        // stands on the ground. People start from its outer ring, and may walk around the house
        // but not farther away.
        const Box around{{area_.min.x - 1, ground_ + 1, area_.min.z - 1},
                         {area_.max.x + 1, ground_ + 1, area_.max.z + 1}};
        std::vector<Pos> outside;
        around.for_each([&](Pos p) {
            if (!is_inside(p) && stands(p)) outside.push_back(p);
        });
        const auto reached = region(outside, [&](Pos p) { return is_inside(p) || around.contains(p); });

        const Locations::Nodes nodes;
        for (const NodeSet* things : {&nodes.bed, &nodes.sittable, &nodes.furnace, &nodes.storage})
            for (const Pos& thing : map_.find_in(area_, *things)) {
                bool has_place = false;
                for (int facing = 0; facing < 4; ++facing) {
                    const Pos beside = thing + facing_to_dir(facing);
                    if (!stands(beside)) continue;
                    // Set for a free side even when it can't be reached, so a thing gets either a
                    // fault for each cut-off side or the one about having no side at all.
                    has_place = true;
                    if (!reached.contains(beside)) fault(beside, "no way leads here, beside " + name(thing));
                }
                if (!has_place) fault(thing, "nobody can stand beside " + name(thing));
            }
    }

    std::vector<Pos> beside(const BuildingRecord::Bed& bed) const {
        const Pos head = area_.min + bed.pos, to_head = facing_to_dir(bed.param2);
        std::vector<Pos> places;
        // The bed's position is its head; the foot lies one node against its direction. Places
        // beside the head come first, and later faults name the first place.
        for (const Pos& half : {head, head - to_head})
            for (int facing = 0; facing < 4; ++facing)
                if (const Pos place = half + facing_to_dir(facing); stands(place)) places.push_back(place);
        return places;
    }

    // Returns the places inside, in front of each door that leads from the rooms of the building into the open. Those
    // nearest to the road come first.
    std::vector<Pos> front_doors(const std::vector<std::vector<Pos>>& starts) const {
        std::vector<Pos> road, all;
        Box{{area_.min.x - 1, ground_ + 1, area_.min.z - 1}, {area_.max.x + 1, ground_ + 1, area_.max.z + 1}}.for_each(
            [&](Pos p) {
                if (is_on_road(p) && stands(p)) road.push_back(p);
            });
        // What can be reached from the road without passing a door, such as a porch. Doors are
        // left out here but not from the rooms below, so that a front door belongs to the rooms.
        const auto open = region(road, [&](Pos p) { return (is_inside(p) || is_on_road(p)) && !is_door(p); });
        for (const auto& some : starts) all.insert(all.end(), some.begin(), some.end());
        const auto rooms = region(all, [&](Pos p) { return is_inside(p) && !open.contains(p); });

        std::vector<Pos> doors;
        for (const Pos& door : rooms)
            for (int facing = 0; facing < 4 && is_door(door); ++facing) {
                const Pos way = facing_to_dir(facing);
                // A front door has an open place on one side and a room on the other. The second
                // test against `open` is needed because the starts are in `rooms` unchecked, and a
                // workplace may lie in the open. A door between two rooms has no open side and
                // drops out.
                const auto out = step(door, way), in = step(door, -way);
                if (out && in && open.contains(*out) && rooms.contains(*in) && !open.contains(*in))
                    doors.push_back(*in);
            }
        // Smaller means nearer to the road: with the road towards smaller x this is x itself, with
        // the road towards larger x it is -x.
        const auto distance = [&](Pos p) { return -(p.x * to_road_.x + p.z * to_road_.z); };
        std::stable_sort(doors.begin(), doors.end(), [&](Pos a, Pos b) { return distance(a) < distance(b); });
        return doors;
    }

    void find_ways() {
        const Test inside = [&](Pos p) { return is_inside(p); }, out = [&](Pos p) { return is_on_road(p); },
                   anywhere = [&](Pos p) { return is_inside(p) || is_on_road(p); };
        // Beds come first and workplaces after them, in the order of the result, so an index below
        // the number of beds means a bed. The caller makes sure that there is at least one start.
        std::vector<std::vector<Pos>> starts;
        for (const auto& bed : found_.beds) {
            starts.push_back(beside(bed));
            if (starts.back().empty()) fault(area_.min + bed.pos, "nobody can get up from the bed");
        }
        for (const auto& workplace : found_.workplaces) {
            starts.push_back({area_.min + workplace.pos});
            if (!stands(starts.back().front())) fault(starts.back().front(), "nobody can stand at the workplace");
        }
        // Beyond this point each list of starts has a first place, which the code below relies on.
        // A bed without one has just been noted as a fault.
        if (!found_.faults.empty()) return;

        std::vector<Pos> doors = front_doors(starts);
        if (doors.empty()) {
            // Without a front door, the last place inside on the way out is used instead.
            const auto leaving = way(starts.front(), anywhere, out);
            if (leaving.size() > 1) doors.push_back(leaving[leaving.size() - 2]);
        }
        if (doors.empty()) return fault(starts.front().front(), "no way leads from here to the road");

        const auto in_plan = [&](Inspection::Way way) {
            for (Pos& place : way) place = place - area_.min;
            return way;
        };
        for (const Pos& door : doors) {
            std::vector<Inspection::Way> from_beds, from_workplaces;
            for (std::size_t i = 0; i < starts.size(); ++i) {
                auto to_door = way(starts[i], inside, [&](Pos p) { return p == door; });
                if (to_door.empty())
                    fault(starts[i].front(),
                          "no way leads from here to the door at " + position_text(door - area_.min));
                if (i < found_.beds.size()) {
                    // Places beside the bed were the starts, so the bed's own cell is put in
                    // front. A workplace is itself the start and needs no such addition.
                    to_door.insert(to_door.begin(), area_.min + found_.beds[i].pos);
                    from_beds.push_back(in_plan(to_door));
                } else {
                    from_workplaces.push_back(in_plan(to_door));
                }
            }
            const auto leaving = way({door}, anywhere, out);
            if (leaving.empty()) fault(door, "no way leads from here to the road");
            // Both lists get the way out as their last entry, even when there are no beds or no
            // workplaces. That is why a list without starts is emptied at the end.
            for (auto* ways : {&from_beds, &from_workplaces}) ways->push_back(in_plan(leaving));
            found_.from_beds.push_back(from_beds);
            found_.from_workplaces.push_back(from_workplaces);
        }
        if (found_.beds.empty() || !found_.faults.empty()) found_.from_beds.clear();
        if (found_.workplaces.empty() || !found_.faults.empty()) found_.from_workplaces.clear();
    }

    const Map& map_;
    const WalkRules rules_;
    const Default& default_;
    const BuildingRecord& building_;
    const Box area_;
    const int ground_;
    Pos to_road_;
    Inspection found_;
};

}  // namespace

Inspection inspect(const Engine& engine, const Default& default_, const BuildingRecord& building, Pos corner) {
    return Inspector(engine, default_, building, corner).inspect();
}

}  // namespace hearthvale
