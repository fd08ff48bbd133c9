// Players build the houses of villages by hand.
#include "engine/terrain/terrain.h"
#include "engine/world/map.h"
#include "mods/buildplan/buildplan.h"
#include "mods/buildplan/sign_test.h"
#include "mods/game_test.h"
#include "mods/packages.h"
#include "mods/townweave/townweave.h"

namespace hearthvale {
namespace {

// Gives each test a level site, a sign at its edge and a player, alice, whose clicks and form
// fields drive the building. Tests compare snapshots from `nodes` with `expect_same`.
struct BuildersTest : GameTest {
    static constexpr Pos SIGN{0, 9, 0};
    static constexpr Box SITE{{0, -16, -47}, {47, 47, 8}};
    static constexpr const char* TOOL = "test:tool";

    Packages packages{engine};
    BuildPlan& buildplan = packages.buildplan();

    BuildersTest() : GameTest(WITH_SIGN) {
        ItemDef tool;
        // The loop below dereferences the capabilities, so they have to exist first.
        tool.tool_capabilities.emplace();
        // One tool digs all these groups at ratings 1 to 3, so alice needn't change tools while
        // she clears a site.
        for (const char* group : {"cracky", "crumbly", "choppy", "snappy", "dig_immediate", "oddly_breakable_by_hand"})
            tool.tool_capabilities->groupcaps[group] = {.times = {{1, 1}, {2, 1}, {3, 1}}, .maxlevel = 3};
        engine.content.register_tool(TOOL, tool);
        start();
        engine.terrain.emerge(SITE);
        level_land();
    }
    // Gives grass at y 8, dirt from 7 down to -11, stone from -12 down, and air from 9 up.
    // Whatever stood on the site is overwritten, and its metadata is cleared in a step of its own.
    void level_land() {
        VoxelBuffer land(SITE);
        SITE.for_each([&](Pos p) {
            land.set(p, id(p.y > 8     ? "air"
                           : p.y == 8  ? "default:dirt_with_grass"
                           : p.y > -12 ? "default:dirt"
                                       : "default:stone"));
        });
        engine.map.write(land);
        buildplan.clear_meta(SITE);
    }
    NodeMeta& sign() { return engine.map.meta(SIGN); }
    // Acts as if alice had sent the sign's form with a single field. Buttons are told by their
    // field's name, so "x" does as their value.
    void send(const std::string& field, const std::string& value = "x") {
        engine.content.item("buildplan:build").on_receive_fields(SIGN, "", {{field, value}}, *alice);
    }
    // Air is left out, so a position that is missing from the result means air. Each text is a
    // name with its param2, such as "default:dirt 0". For "doors:hidden" the param2 is dropped, so
    // it isn't compared.
    std::map<Pos, std::string> nodes(Box box) const {
        std::map<Pos, std::string> all;
        box.for_each([&](Pos p) {
            const Node node = engine.map.get(p);
            if (node.id != AIR) all[p] = name(p) + (name(p) == "doors:hidden" ? "" : " " + std::to_string(node.param2));
        });
        return all;
    }
    // The first loop finds nodes that changed or vanished, the second those that stand where air
    // was expected. They share one counter, so at most five differences are reported in all.
    static void expect_same(const std::map<Pos, std::string>& now, const std::map<Pos, std::string>& expected) {
        int shown = 0;
        for (const auto& [pos, node] : expected)
            if (const auto it = now.find(pos); (it == now.end() || it->second != node) && ++shown <= 5)
                ADD_FAILURE() << position_text(pos) << ": " << node << " became "
                              << (it == now.end() ? "air" : it->second);
        for (const auto& [pos, node] : now)
            if (!expected.contains(pos) && ++shown <= 5) ADD_FAILURE() << position_text(pos) << ": new " << node;
    }
    // Lets alice finish the sign's project, with a tool and just the items that the sign lists.
    void work() {
        // This replaces alice's whole main inventory, so an item that the sign forgot to list
        // leaves its support standing and fails the check at the end.
        Inventory::List items = sign().inventory().list("needed");
        items.insert(items.begin(), TOOL);
        alice->inventory()->set_list("main", items);
        const Box box = project_box(sign());
        // The search goes two layers beyond the top of the project, so markers that stand above
        // its highest nodes are found too.
        const auto left = [&] {
            return engine.map.find_in({box.min, box.max.above(2)}, {"buildplan:support_setup", "buildplan:dig_here"});
        };
        // Each round works through the list that was taken at its start. Markers that remain or
        // are new wait for the next round, and the limit of 100 ends the loop when no progress is
        // made.
        for (int rounds = 0; rounds < 100 && !left().empty(); ++rounds)
            for (const Pos pos : left()) engine.player_actions.place(*alice, face(pos));
        // The message is evaluated only on failure, so `left()[0]` is never read from an empty
        // list.
        EXPECT_TRUE(left().empty()) << position_text(left()[0]) << ": " << engine.map.meta(left()[0]).text("infotext");
    }
};

TEST_F(BuildersTest, ByHandTheyStandAsThoseThatArePlacedAtOnce) {
    // The land isn't level: ferns stand on heaps of earth.
    for (int x = 1; x <= SITE.max.x; ++x)
        for (int z = SITE.min.z; z <= SITE.max.z; ++z) {
            // Heights run from -6 to 2, and those below 0 leave the ground level. For x 1 and z 0,
            // 7 % 9 - 6 is 1: dirt at y 9 and a fern at 10. Squaring z keeps the remainder from
            // being negative.
            const int height = (x * 7 + z * z * 5) % 9 - 6;
            for (int y = 9; y < 9 + height; ++y) set({x, y, z}, "default:dirt");
            if (height >= 0) set({x, 9 + height, z}, "default:fern_1");
        }
    set(SIGN, "buildplan:build", 1);
    // The heaps are made once, before the loop, so each building has to leave the land and the
    // sign's menu as it found them.
    for (const auto& [number, building] : buildplan.buildings) {
        const BuildingEntry& entry = building.entry;
        SCOPED_TRACE(entry.scm);
        for (const std::string& step : {std::string("main"), std::string("townweave"), entry.typ, entry.scm})
            send("selection", step);
        ASSERT_EQ(sign().text("building_name"), entry.vxp_path + entry.scm);
        const Box box = project_box(sign());
        // A project that covered the sign would overwrite the node that all later steps are sent
        // to.
        ASSERT_FALSE(box.contains(SIGN));
        const auto land = nodes(box);

        // With this privilege the house stands after one click, which gives the pattern for the
        // work by hand.
        engine.privileges.grant("alice", "creative");
        send("proceed_with_scaffolding");
        // The top layer is left out when houses are compared. The comparisons of the restored land
        // cover the whole box.
        const Box walls{box.min, box.max.below()};
        const auto house = nodes(walls);
        send("restore_backup");
        expect_same(nodes(box), land);

        engine.privileges.revoke("alice", "creative");
        send("proceed_with_scaffolding");
        work();
        expect_same(nodes(walls), house);
        // Once the house is complete, another click must find nothing to bring and nothing to dig.
        send("proceed_with_scaffolding");
        EXPECT_TRUE(sign().inventory().empty("needed"));
        EXPECT_EQ(sign().integer("nodes_to_dig"), 0);

        // Without "creative", restoring also sets up work to be done by hand, so `work` has to run
        // before the land is compared.
        send("restore_backup");
        work();
        expect_same(nodes(box), land);
        send("yes_abort_project");
        while (!sign().text("current_path").empty() && sign().text("current_path") != "return {}") send("back");
        // Later buildings would start from damaged land, so the first one that fails ends the
        // test.
        if (HasFailure()) return;
    }
}

// Furniture that is two nodes high costs one item, and everything works as if it had been placed by hand.
TEST_F(BuildersTest, FurnitureIsWhatItsItemsMake) {
    // Each pair has the lower and the upper node of one column. The second column has the top of a
    // fridge on cobble, where it must cost an item of its own.
    const std::pair<const char*, const char*> pieces[] = {
        {"homewares:fridge_white", "homewares:fridge_top_white"},
        {"default:cobble", "homewares:fridge_top_white"},
        {"homewares:lamp_1", "homewares:lamp_2_off"},
        {"homewares:toaster_with_breadslice", "air"},
        {"homewares:smoke_detector", "air"},
        {"cottages:pitchfork_placed", "air"},
    };
    constexpr int WIDTH = std::size(pieces);
    const Box box{{1, 9, 1}, {WIDTH, 10, 1}};
    BuildingRecord room = create_fake_vm(box.size());
    for (int x = 0; x < WIDTH; ++x) {
        fake_vm_set_node_at(room, {x, 0, 0}, pieces[x].first);
        fake_vm_set_node_at(room, {x, 1, 0}, pieces[x].second);
    }
    sign().set("owner", "alice");
    // Sets up supports only, and returns what the sign then asks for. The last check calls it
    // again to see that the finished room needs nothing.
    const auto set_up = [&] {
        EXPECT_EQ(buildplan.place_building_from_file_or_cache(
                      box.min, {}, "room", {}, {.scaffolding_only = true, .plotmarker_pos = SIGN}, &room),
                  "");
        return sign().inventory().list("needed");
    };
    Inventory::List items = set_up();
    std::string needed;
    for (ItemStack& stack : items) {
        if (!stack.empty()) needed += stack.to_text() + ", ";
        // The wear is a mark to follow: it must turn up in the metadata of the placed pitchfork.
        if (stack.name == "cottages:pitchfork") stack.wear = 500;
    }
    EXPECT_EQ(needed,
              "cottages:pitchfork, default:cobble, homewares:fridge_top_white, homewares:fridge_white, "
              "homewares:lamp_1, homewares:smoke_detector, homewares:toaster, ");
    items.insert(items.begin(), ItemStack());  // an empty first slot: alice works with her bare hand
    alice->inventory()->set_list("main", items);

    const auto left = [&] { return engine.map.find_in(box, {"buildplan:support_setup"}); };
    // `replace` takes a function that gets the old rule and returns the new one. Here every
    // position becomes protected, whoever asks.
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return true; }; });
    engine.player_actions.place(*alice, face(left()[0]));
    // Of the 12 cells 3 are air, which leaves 9 supports, and the refused click must not use up
    // one of them. Only 7 items are needed, since a whole fridge and a lamp take one each for two
    // nodes.
    EXPECT_EQ(left().size(), 9u) << "the place has been protected since";
    engine.rules.is_protected.replace([](auto) { return [](Pos, const std::string&) { return false; }; });
    // The supports are searched again for each click, because placing one item can fill two cells.
    for (int clicks = 0; clicks < 20 && !left().empty(); ++clicks) engine.player_actions.place(*alice, face(left()[0]));
    for (int x = 0; x < WIDTH; ++x) {
        EXPECT_EQ(name(box.min + Pos{x, 0, 0}), pieces[x].first);
        EXPECT_EQ(name(box.min + Pos{x, 1, 0}), pieces[x].second);
    }
    EXPECT_TRUE(alice->inventory()->empty("main"));
    // Columns start at x 1, so x 5 is the smoke detector and x 6 the pitchfork.
    EXPECT_TRUE(engine.map.timer_left({5, 9, 1})) << "it looks for smoke";
    EXPECT_EQ(engine.map.meta({6, 9, 1}).integer("wear"), 500);
    EXPECT_EQ(set_up(), Inventory::List(48)) << "nothing is missing";
}

TEST_F(BuildersTest, PlotMarkersPutHousesUpAnewAsTheyStood) {
    TownWeave& townweave = packages.townweave();
    engine.settings.set("enable_village_protection", "true");
    // Collects the infotexts of beds and workplaces, which `nodes` doesn't cover, so that a
    // rebuilt house can be checked for its inhabitants as well.
    const auto owners = [&](Box box) {
        std::string text;
        for (const Pos pos : engine.map.find_in(box, {"group:bed", "townweave:mob_workplace_marker"}))
            text += engine.map.meta(pos).text("infotext") + "\n";
        return text;
    };
    for (const auto& [number, building] : buildplan.buildings) {
        SCOPED_TRACE(building.entry.scm);
        level_land();
        Village village;
        village.vx = number;
        village.vs = 20;
        VillagePlot plot;
        plot.pos = {4, 8, -43};
        plot.btype = number;
        // Turning and mirroring follow from the number, so the buildings cover various cases: 6 is
        // turned twice and mirrored, 7 is turned three times and not mirrored.
        plot.brotate = plot.o = number % 4;
        plot.mirror = number % 3 == 0;
        // A quarter turn swaps width and depth, so the plot takes the turned size.
        const Pos size = Orientation(plot.brotate, false, 0).size_of(building.plan.size);
        plot.bsizex = size.x;
        plot.bsizez = size.z;
        village.to_add_data.bpos = {plot};
        Village& stored = townweave.villages.add(village);
        VoxelBuffer buffer(engine.map, SITE);
        // The nodes go into a buffer first. The calls that it returns work on the map, so they
        // have to wait until the buffer has been written.
        const ExtraCalls calls = buildplan.place_buildings(buffer, SITE, {.id = village.id()}, stored.to_add_data.bpos);
        engine.map.write(buffer);
        buildplan.call_on_construct(calls);
        buildplan.call_door_setup(calls);
        townweave.inhabitants.assign_mobs(village.id());
        townweave.labels.prepare_metadata(stored);

        // Both corners belong to the box, hence the -1 in x and z. In y nothing is taken off: with
        // a `yoff` of 1, a house on a plot at y 8 reaches up to 8 + `size.y`.
        const Box box{plot.pos.above(std::min(0, building.yoff)), plot.pos + size + Pos{-1, 0, -1}};
        const auto stood = nodes(box);
        const std::string whose = owners(box);
        // The marker is looked up anew for each request, which also checks that it outlasts the
        // removal of the house.
        const auto ask = [&](const Fields& fields) {
            const Pos marker = get_pos_in_front_of_house(plot).pos;
            EXPECT_EQ(name(marker), "townweave:plotmarker");
            townweave.plot_marker.plotmarker_formspec(marker, fields, *alice);
        };
        // Without this privilege the request must leave the house untouched.
        engine.privileges.revoke("alice", "protection_bypass");
        ask({{"remove_building", "x"}});
        expect_same(nodes(box), stood);
        engine.privileges.grant("alice", "protection_bypass");
        ask({{"remove_building", "x"}});
        // Only the ground may remain, at the plot's own height or below.
        for (const auto& [pos, node] : nodes(box)) EXPECT_LE(pos.y, plot.pos.y) << node;
        ask({{"reset_building", "x"}});
        expect_same(nodes(box), stood);
        EXPECT_EQ(owners(box), whose);

        ask({{"wood_selection", "3"}, {"set_wood", "default:wood"}});
        ask({{"reset_building", "x"}});
        // After the rebuild, the chosen wood must have replaced planks, trunks and stairs alike.
        for (const Pos pos : engine.map.find_in(box, {"default:wood", "default:tree", "stairs:stair_wood"}))
            ADD_FAILURE() << position_text(pos) << " is still " << name(pos);
        if (HasFailure()) return;
    }
}

}  // namespace
}  // namespace hearthvale
