// Turns the drawings of buildings into the plans that villages place, and finds the ways through the buildings. Fails
// when a building has a fault, such as a bed that nobody can reach:
//     make_buildings mods build/mods
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <set>

#include "engine/base/log.h"
#include "engine/base/settings.h"
#include "engine/base/temporary_folder.h"
#include "engine/engine.h"
#include "engine/terrain/drawing.h"
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "engine/world/voxel_buffer.h"
#include "mods/beds/beds.h"
#include "mods/bucket/bucket.h"
#include "mods/buildplan/buildplan.h"
#include "mods/cottages/cottages.h"
#include "mods/default/default.h"
#include "mods/doors/doors.h"
#include "mods/dye/dye.h"
#include "mods/farming/farming.h"
#include "mods/fire/fire.h"
#include "mods/flowers/flowers.h"
#include "mods/player_api/player_api.h"
#include "mods/stairs/stairs.h"
#include "mods/townweave/building_list.h"
#include "mods/townweave/buildings.h"
#include "mods/walls/walls.h"
#include "mods/wool/wool.h"
#include "mods/xpanes/xpanes.h"
#include "mods/zudazer_ozarer_urivur/building_list.h"
#include "tools/inspection.h"

namespace hearthvale {
namespace {

namespace fs = std::filesystem;

// A world of level stone, with the packages whose nodes buildings consist of.
struct Site {
    static constexpr int GROUND = 8;

    // Runs after the members below have been built, so the packages have registered their nodes by
    // then. The destructor's body likewise stops the engine before any package is destroyed.
    Site() { engine.start(); }
    ~Site() { engine.stop(); }

    // Members are built from top to bottom and destroyed in reverse. The folder has to come before
    // the engine that uses its path, and each package after those it is handed, so the order can't
    // be changed freely.
    const TemporaryFolder folder;
    Engine engine{{.world = folder.path, .generator = "bare", .scripted = true}};
    PlayerApi player_api{engine};
    Default default_{engine, player_api};
    Dye dye{engine};
    Wool wool{engine, dye};
    Stairs stairs{engine};
    Walls walls{engine, default_};
    Doors doors{engine, default_};
    Xpanes xpanes{engine, doors};
    Bucket bucket{engine};
    Farming farming{engine, stairs};
    Flowers flowers{engine};
    Fire fire{engine};
    Beds beds{engine, player_api};
    Cottages cottages{engine, default_, stairs};
    // The package `townweave` can't be loaded here, since it needs the plans that this program makes. Plans use only
    // this one of its nodes.
    bool marker = [this] {
        // The bool exists to run this code at the right moment: after the engine is built and
        // before it starts. The inspection looks for workplaces by this same name, and one can
        // stand in the node because it isn't walkable.
        ItemDef def;
        def.drawtype = DrawType::airlike;
        def.paramtype = ParamType::light;
        def.paramtype2 = ParamType2::facedir;
        def.walkable = false;
        engine.content.register_node("townweave:mob_workplace_marker", def);
        return true;
    }();
    BuildPlan buildplan{engine, farming};

    // Puts a building on the bare ground, in place of the last one. Returns where its lowest corner lies.
    Pos place(const BuildingRecord& building) {
        // An offset of -1 puts the corner at height 7, one layer into the stone. The inspection
        // works the ground back from the same sum, so both must agree on the meaning of the
        // offset.
        const Pos size = building.plan.size, corner{0, GROUND + building.yoff, 0};
        // Leaves two nodes around the building: a plan 10 wide fills x 0 to 9, and the box spans
        // -2 to 11. The inspection walks one node outside the walls and needs level ground and air
        // there.
        const Box box{{-2, std::min(GROUND, corner.y), -2}, {size.x + 1, corner.y + size.y + 1, size.z + 1}};
        // Joins the box of the last building with the new one, so that a large building leaves no
        // walls behind when a smaller one follows.
        last_ =
            Box{{std::min(last_.min.x, box.min.x), std::min(last_.min.y, box.min.y), std::min(last_.min.z, box.min.z)},
                {std::max(last_.max.x, box.max.x), std::max(last_.max.y, box.max.y), std::max(last_.max.z, box.max.z)}};
        engine.terrain.emerge(last_);
        VoxelBuffer buffer(last_);
        // Every node of the joined box is set, stone up to the ground and air above, so writing it
        // wipes out the last building. This has to come before the new one is placed.
        last_.for_each([&](Pos p) { buffer.set(p, p.y <= GROUND ? engine.content.id("default:stone") : AIR); });
        engine.map.write(buffer);
        // Keeps just the new box, since the rest is bare again; otherwise the cleared space could
        // grow with each building.
        last_ = box;
        buildplan.place_building_from_file_or_cache(corner, {}, building.entry.vxp_path + building.entry.scm, {}, {},
                                                    &building);
        return corner;
    }

private:
    // One node of the ground to start with, so the first call clears little more than its own box.
    Box last_{{0, GROUND, 0}, {0, GROUND, 0}};
};

std::string read(const fs::path& file) {
    // A file that can't be opened gives an empty text and no exception.
    std::ifstream in(file);
    return {std::istreambuf_iterator<char>(in), {}};
}

using Ways = PathInfo::mapped_type;
// Returns ways in the form in which `PathInfo` stores them. Where a way starts at a bed or workplace, element
// `param2_at` of its first place is the `param2` of that node.
Ways as_stored(const Inspection::Ways& ways, const std::vector<BuildingRecord::Bed>& starts, std::size_t param2_at) {
    Ways stored;
    for (const auto& door : ways) {
        auto& to_door = stored.emplace_back();
        for (const Inspection::Way& way : door) {
            auto& places = to_door.emplace_back();
            // Plan cells count from 0 and stored places from 1, so {0, 1, 4} becomes {1, 2, 5}.
            for (const Pos& p : way) places.push_back({p.x + 1, p.y + 1, p.z + 1});
            // Ways stand in the order of the starts, and the last one leads from the door to the
            // outside. With two beds, the first and second way get a param2 and the third is left
            // as it is.
            if (to_door.size() > starts.size()) continue;
            // With 4, the place x, y, z grows to five elements, with param2 last and a default one
            // before it. With 3, param2 follows z directly.
            places.front().resize(param2_at + 1);
            places.front().back() = starts[to_door.size() - 1].param2;
        }
    }
    return stored;
}

// Returns the points in which a building's plan doesn't fit its entry in the list of buildings.
std::vector<std::string> mismatches(const BuildingRecord& building, const Inspection& found) {
    const BuildingEntry& entry = building.entry;
    const int beds = static_cast<int>(found.beds.size());
    std::vector<std::string> broken;
    // Also true for an entry without any weight.
    if (std::ranges::all_of(entry.weight,
                            [](const auto& weight) { return weight.first == "single" || weight.first == "fields"; }))
        broken.push_back("its weight names no type of villages besides single and fields, so it would be left out");
    if (entry.inh > 0 && beds != entry.inh)
        broken.push_back(fmt::format("{} live there, and there are {} beds", entry.inh, beds));
    // A negative number asks for more beds than its amount: with -2, two beds are too few and
    // three are enough.
    if (entry.guests < 0 && beds <= -entry.guests) broken.push_back("there is no bed for a guest");
    // An even orientation has the road along x, so the front runs along z. It must be longer than
    // the number of beds: three beds need at least 4 nodes.
    const int front = building.orients.front() % 2 == 0 ? building.plan.size.z : building.plan.size.x;
    if (front <= beds) broken.push_back("the front is too short for so many");
    return broken;
}

class Maker {
public:
    Maker(fs::path drawings, fs::path plans) : drawings_(std::move(drawings)), plans_(std::move(plans)) {}

    // Makes all plans, and returns whether there was nothing wrong with them.
    bool make() {
        auto buildings = village_buildings(), modern = modern_buildings();
        buildings.insert(buildings.end(), modern.begin(), modern.end());
        std::set<std::string> folders;
        for (const BuildingEntry& entry : buildings) folders.insert(entry.vxp_path);
        // All drawings are read before the first check, since checks look plans up in `drawn_`.
        // The set has each folder read once, though many buildings share it.
        for (const std::string& folder : folders) read_drawings(folder);

        std::set<std::string> used;
        for (const BuildingEntry& entry : buildings)
            if (used.insert(entry.vxp_path + entry.scm).second) check(entry);
        for (const auto& [path, plan] : drawn_)
            if (!used.contains(path)) complain(plan.source + ": no building of the list is called " + path);
        // Written even after complaints. A building with a fault has no ways in it, and the
        // returned value tells the caller that something was wrong.
        std::ofstream(plans_ / "townweave/townweave_path_info.data")
            << to_value(static_cast<const PathInfo::map&>(paths_)).serialize();
        return faultless_;
    }

private:
    void complain(const std::string& what) {
        fmt::print(stderr, "{}\n", what);
        faultless_ = false;
    }

    void read_drawings(const std::string& folder) {
        const fs::path shared = drawings_ / "townweave/schems/legend";
        const Legend legend{read(shared), shared.string(), site_.engine.content};
        fs::create_directories(plans_ / folder);
        for (const auto& file : fs::directory_iterator(drawings_ / folder)) {
            if (file.path().extension() != ".txt") continue;
            // Caught for each file, so one bad drawing is reported and the others are still read.
            try {
                for (auto& [name, plan] : read_drawing(read(file.path()), file.path().string(), &legend)) {
                    // The plan is written out before it is moved into the map, which would leave
                    // nothing dependable to write. The key joins folder and name just as `check`
                    // joins the two parts of an entry's path.
                    plan.write(plans_ / folder / (name + ".vxp"));
                    drawn_[folder + name] = std::move(plan);
                }
            } catch (const std::exception& error) {
                complain(error.what());
            }
        }
    }

    void check(const BuildingEntry& entry) {
        const std::string path = entry.vxp_path + entry.scm;
        const auto drawn = drawn_.find(path);
        if (drawn == drawn_.end()) return complain(path + " isn't drawn");
        const DrawnPlan& plan = drawn->second;
        const auto building = site_.buildplan.analyze_file(entry);
        if (!building) return complain(plan.source + ": the plan doesn't read");
        // A wrong height is reported, but the check goes on, and the building is placed by the
        // height of the list.
        if (building->yoff != plan.lowest)
            complain(fmt::format("{}: the lowest layer lies at {} by the list, and is drawn at {}", plan.source,
                                 building->yoff, plan.lowest));

        // The building is placed while the arguments are worked out, so it stands in the world
        // before the inspection begins.
        const Inspection found = inspect(site_.engine, site_.default_, *building, site_.place(*building));
        // Faults carry plan cells, which the drawn plan turns into a position a reader of the
        // drawing can find.
        for (const auto& [pos, fault] : found.faults) complain(plan.where(pos) + ": " + fault);
        for (const std::string& mismatch : mismatches(*building, found)) complain(plan.source + ": " + mismatch);
        // Ways from beds and from workplaces go under separate keys, and keep param2 at different
        // elements. Without starts, or with a fault, the list is empty and no key is added.
        if (!found.from_beds.empty()) paths_[path] = as_stored(found.from_beds, found.beds, 4);
        if (!found.from_workplaces.empty())
            paths_[path + "|WORKPLACE"] = as_stored(found.from_workplaces, found.workplaces, 3);
    }

    const fs::path drawings_, plans_;
    Site site_;
    std::map<std::string, DrawnPlan> drawn_;  // by path, such as "townweave/schems/inn_1_0"
    PathInfo paths_;
    bool faultless_ = true;
};

}  // namespace
}  // namespace hearthvale

// The try covers the whole body, so a failure while the site is being built is printed too. The
// status is 0 when nothing was wrong, 1 after a complaint or an exception, and 2 for a wrong
// number of arguments; the count of 3 includes the program's name.
int main(int count, char** arguments) try {
    if (count != 3) {
        fmt::print(stderr, "make_buildings DRAWINGS PLANS\n");
        return 2;
    }
    return hearthvale::Maker(arguments[1], arguments[2]).make() ? 0 : 1;
} catch (const std::exception& error) {
    fmt::print(stderr, "{}\n", error.what());
    return 1;
}
