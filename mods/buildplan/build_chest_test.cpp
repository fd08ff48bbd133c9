// Tests for the list of plans from which players choose, and for their previews.
#include <filesystem>

#include "mods/buildplan/plans_test.h"

namespace hearthvale {

class BuildChestTest : public PlansTest {
protected:
    BuildChest& chest = buildplan.build_chest;

    // Returns the menu as text, with one line for each path to a key, such as "a > b > KEY".
    static std::string entries(const BuildChest::Menu& menu, const std::string& above = "") {
        // An entry with nothing below it ends a line, and others pass their path down. The menu is
        // a sorted map, so the order doesn't depend on when entries were added.
        std::string text;
        for (const auto& [entry, below] : menu)
            text += below.empty() ? above + entry + "\n" : entries(below, above + entry + " > ");
        return text;
    }
};

TEST_F(BuildChestTest, ListsNamePlansByTheirPaths) {
    // This puts the building into the table but not into the menu. The list below names the same
    // key, which must add the menu entry and leave the `yoff` alone.
    chest.add_building("a/b/c", {.entry = {.scm = "c", .vxp_path = "a/b/", .typ = "house", .yoff = -3}});
    // The lines mix both kinds of line ends, an empty line and several file endings.
    // "old.schematic" gives no entry, and "/srv/game" and "worlds" appear in keys but not as menu
    // levels.
    chest.add_files_to_menu(
        "/srv/game/mods/homes/schems/hut.vxp\r\n\r\na/b/c.vc\nhut.vcm\nold.schematic\nworlds/one/schems/inn.vxp");
    EXPECT_EQ(entries(chest.menu.at("main")),
              "b > c > a/b/c\n"
              "hut\n"
              "mods > homes > schems > hut > /srv/game/mods/homes/schems/hut\n"
              "one > schems > inn > worlds/one/schems/inn\n");
    EXPECT_EQ(chest.building.at("a/b/c").entry.yoff, -3) << "what is known stays";
}

TEST_F(BuildChestTest, PlansOfOtherWorldsAreReadAndNoLinkIsFollowed) {
    namespace fs = std::filesystem;
    const TemporaryFolder worlds;
    for (const char* world : {"here/schems", "one/schems", "two"}) fs::create_directories(worlds.path / world);
    const BuildingRecord plan = create_fake_vm({1, 1, 1});
    for (const char* file : {"here/schems/hut.vxp", "one/schems/hut.vxp", "one/secret.vxp"})
        plan.plan.write(worlds.path / file);
    // One link stands for a whole folder and the other for a single file that lies outside
    // "schems". Neither may lead to a plan.
    fs::create_directory_symlink(worlds.path / "one/schems", worlds.path / "two/schems");
    fs::create_symlink(worlds.path / "one/secret.vxp", worlds.path / "one/schems/link.vxp");

    // The disk is opened for the world "here". The others are reached by paths that start with
    // "worlds/".
    Files files(worlds.path / "here", engine.log);
    SaveRestore disk(files, engine.log);
    EXPECT_EQ(disk.world_name(), "here");
    EXPECT_EQ(disk.list("worlds").folders, (std::vector<std::string>{"here", "one", "two"}));
    EXPECT_EQ(disk.list("worlds/one/schems").files, (std::vector<std::string>{"hut.vxp"}));
    EXPECT_TRUE(disk.list("worlds/two/schems").files.empty());
    EXPECT_TRUE(disk.list("worlds/none/schems").files.empty());
    EXPECT_TRUE(disk.write_plan("schems/new", plan.plan));
    EXPECT_EQ(disk.list("schems").files, (std::vector<std::string>{"hut.vxp", "new.vxp"})) << "not yet on the disk";
    EXPECT_TRUE(disk.file_exists("worlds/one/schems/hut.vxp"));
    // In std::filesystem, joining a folder with an absolute path drops the folder, so such a path
    // is tried along with the links and "..".
    const std::string outside = (worlds.path / "one/secret.vxp").string();
    for (const std::string& path : std::initializer_list<std::string>{
             "worlds/two/schems/hut.vxp", "worlds/one/schems/link.vxp", "worlds/../x.vxp", "worlds/" + outside})
        EXPECT_FALSE(disk.file_exists(path)) << path;
    // Other worlds can be read but not written to, unlike this world's own "schems" above.
    EXPECT_FALSE(disk.write_plan("worlds/one/schems/new", plan.plan));
}

TEST_F(BuildChestTest, APlanThatCannotBeReadCountsAsDamaged) {
    const TemporaryFolder world;
    std::filesystem::create_directory(world.path / "schems");
    std::filesystem::create_symlink("/proc/self/mem", world.path / "schems/hut.vxp");  // not even root can read it
    Files files(world.path, engine.log);
    const SaveRestore disk(files, engine.log);
    EXPECT_TRUE(disk.plan_exists("schems/hut")) << "or else another plan would take its place";
    // An empty text tells an unreadable file from a missing one, for which `read_file` returns no
    // value and the readers of plans go on to another ending.
    EXPECT_EQ(disk.read_file("schems/hut.vxp"), "");
}

TEST_F(BuildChestTest, BuildingsMayBeMadeByCode) {
    // The generator captures the counter by reference, so it builds one stone on the first call
    // and two on the second. A stored record would show the height 1 twice.
    int made = 0;
    chest.add_building("tower", {.generator = [&](BuildingRecord air, int) {
                           for (int y = 0; y <= made; ++y) fake_vm_set_node_at(air, {0, y, 0}, "default:stone");
                           ++made;
                           return air;
                       }});
    for (const int height : {1, 2}) {
        const BuildChest::Building* tower = chest.read_building("tower");
        ASSERT_TRUE(tower);
        EXPECT_EQ(tower->record->plan.size, (Pos{11, 20, 14}));
        // Index 0 holds the air, which is by far the most frequent node: 3080 cells less one or
        // two. The stone comes next, as name 1 with its count.
        EXPECT_EQ(tower->statistic[1], (std::pair{1, height})) << "it is made anew";
    }
    EXPECT_FALSE(chest.read_building("castle"));
}

// Seen along +z, the plan is a wall of wood behind a torch on a stone floor. The left end of the wall is glass.
TEST_F(BuildChestTest, SixViewsAndACount) {
    BuildingRecord house = create_fake_vm({3, 2, 2});
    for (int x = 0; x < 3; ++x) {
        fake_vm_set_node_at(house, {x, 0, 0}, "default:stone");
        fake_vm_set_node_at(house, {x, 0, 1}, "default:stone");
        fake_vm_set_node_at(house, {x, 1, 1}, x == 0 ? "default:glass" : "default:wood");
    }
    fake_vm_set_node_at(house, {1, 1, 0}, "default:torch", 1);
    // Writes a view as rows with "/" between them. "default:" has 8 letters, so letter 8 is the
    // first of the node's own name, such as "s" for stone. The name "air" is too short for that,
    // so views have to give `NOTHING` for air.
    const auto drawn = [&](const std::optional<View>& view) {
        std::string text;
        for (std::size_t i = 0; i < view->cells.size(); ++i) {
            if (i > 0 && i % static_cast<std::size_t>(view->width) == 0) text += '/';
            const int cell = view->cells[i];
            text += cell == View::NOTHING ? '.' : house.plan.names[static_cast<std::size_t>(cell)][8];
        }
        return text;
    };
    const Views views = preview_image_create_views(house);
    // Side views start with the floor: "ss/g." is two stones below, then the glass end and an
    // empty cell. The torch stands before the wood, yet no view has a "t".
    const char* expected[] = {"ss/g.", "sss/gww", "ss/.w", "sss/wwg", "sss/gww", "sss/sss"};
    for (std::size_t i = 0; i < views.size(); ++i) EXPECT_EQ(drawn(views[i]), expected[i]) << VIEW_NAMES[i];
    // With a stored turn of 90 degrees, the first view shows what the second one showed before.
    house.rotated = 90;
    EXPECT_EQ(drawn(preview_image_create_views(house)[0]), "sss/gww");

    std::string counts;
    for (const auto& [name, count] : count_nodes(house))
        counts += house.plan.names[static_cast<std::size_t>(name)] + " " + std::to_string(count) + ", ";
    // The counts add up to the 12 cells of the plan and go from the most frequent node down.
    EXPECT_EQ(counts, "default:stone 6, air 2, default:wood 2, default:glass 1, default:torch 1, ");

    // The form gets glass replaced by brick, so it must show the brick's image and not mention
    // glass at all.
    const std::string form =
        preview_image_formspec(buildplan.replacements, house, views, {{"default:glass", "default:brick"}}, "top");
    EXPECT_NE(form.find("label[8.1,2.2;top]"), std::string::npos);
    EXPECT_NE(form.find(";default_brick.png"), std::string::npos);
    EXPECT_EQ(form.find("glass"), std::string::npos);
    EXPECT_FALSE(preview_image_create_views(create_fake_vm({60, 1, 60}))[2]);
}

}  // namespace hearthvale
