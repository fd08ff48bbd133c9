/*
 * Checks how node names are exchanged when a building is planned, and how facings change when a
 * plan is turned or mirrored. The name tests share the fixture `PlansTest`, whose `buildplan`
 * holds the replacements, the materials chosen at a sign and the substitutes. They go from the
 * pairs of a list to the form that edits them, then to the node that is finally placed, supplied
 * or accepted. The rotation test uses no fixture, since `rotation_table` needs only a kind and an
 * orientation.
 */
#include "mods/buildplan/plans_test.h"

namespace hearthvale {

TEST_F(PlansTest, FamiliesOfMaterialTakeEachOthersPlace) {
    const Replacements& names = buildplan.replacements;
    // The order matters as well as the names: the selection numbers in the next test count from 1,
    // and number 1 of the woods is default:wood.
    EXPECT_EQ(names.wood.found, (std::vector<std::string>{"default:wood", "default:junglewood", "default:pine_wood",
                                                          "default:acacia_wood", "default:aspen_wood"}));
    EXPECT_EQ(names.farming.found, (std::vector<std::string>{"farming:wheat", "farming:cotton"}));

    // The list already sends default:wood to default:brick. With {} as the old family, the group's
    // usual wood is replaced, so this pair gets a new target where it stands, and the ten missing
    // members follow behind it.
    ReplacementList list{{"default:wood", "default:brick"}};
    EXPECT_EQ(names.replace_material(list, names.wood, {}, "default:junglewood"), "default:junglewood");
    EXPECT_EQ(list, (ReplacementList{{"default:wood", "default:junglewood"},
                                     {"default:tree", "default:jungletree"},
                                     {"default:leaves", "default:jungleleaves"},
                                     {"default:sapling", "default:junglesapling"},
                                     {"stairs:stair_wood", "stairs:stair_junglewood"},
                                     {"stairs:slab_wood", "stairs:slab_junglewood"},
                                     {"default:fence_wood", "default:fence_junglewood"},
                                     {"doors:gate_wood_open", "doors:gate_junglewood_open"},
                                     {"doors:gate_wood_closed", "doors:gate_junglewood_closed"},
                                     {"stairs:stair_inner_wood", "stairs:stair_inner_junglewood"},
                                     {"stairs:stair_outer_wood", "stairs:stair_outer_junglewood"}}));

    struct Case {
        const MaterialGroup& group;
        const char* from;
        const char* to;
        std::size_t pairs;
        const char* in_use;
    };
    // The old family needn't be in `found`, as farming:pumpkin shows. A family that replaces
    // itself adds no pair. Neither does default:stone, which has no family among the woods, but
    // its name is still returned as the one in use.
    for (const auto& [group, from, to, pairs, in_use] :
         {Case{names.wood, "default:wood", "default:pine_wood", 9, "default:pine_wood"},
          Case{names.farming, "farming:cotton", "farming:wheat", 8, "farming:wheat"},
          Case{names.farming, "farming:pumpkin", "farming:wheat", 9, "farming:wheat"},
          Case{names.wood, "default:wood", "default:wood", 0, "default:wood"},
          Case{names.wood, "default:wood", "", 0, "default:wood"},
          Case{names.wood, "default:wood", "default:stone", 0, "default:stone"}}) {
        // Each row starts with an empty list, so that its size is the number of pairs added by
        // this row alone.
        ReplacementList swapped;
        EXPECT_EQ(names.replace_material(swapped, group, from, to), in_use);
        EXPECT_EQ(swapped.size(), pairs) << from << " to " << to;
    }
    // A new wood that isn't registered leads to a random choice, so the test can only check that
    // the result is one of the families in `found`.
    ReplacementList drawn;
    const std::string wood = names.replace_material(drawn, names.wood, {}, "default:no_such_wood");
    EXPECT_NE(std::find(names.wood.found.begin(), names.wood.found.end(), wood), names.wood.found.end());
}

TEST_F(PlansTest, OnlyTheLastChoiceForEachFamilyCounts) {
    using Choices = std::vector<std::pair<const char*, std::size_t>>;  // a family, and the number of another one
    const MaterialTable& table = buildplan.material_table;
    // Sends the choices one after another, as the form of a sign would, and returns the pairs that
    // are left. For the group "wood" and the choice {"default:wood", 2}, the fields are set_wood =
    // default:wood and wood_selection = 2.
    const auto after = [&](const std::string& group, const Choices& choices) {
        constexpr Pos SIGN{0, 9, 0};
        // Each call uses the same position, so the list has to be set anew, or the choices of the
        // call before would still count.
        table.replacements_set_current(SIGN, {}, {{"default:wood", "default:brick"}, {"default:chest", "air"}});
        for (const auto& [family, number] : choices) {
            Fields fields{{"set_" + group, family}, {group + "_selection", std::to_string(number)}};
            EXPECT_TRUE(table.replacements_receive_fields(SIGN, {}, fields));
        }
        const ReplacementList list = table.replacements_get_current(SIGN);
        // A map drops the order of the pairs, which may differ between two sequences of choices
        // that mean the same.
        return std::map<std::string, std::string>(list.begin(), list.end());
    };
    // Number 1 is default:wood itself, so the plan's own wood is used again: the pair that led to
    // default:brick is gone. The pair for the chest belongs to no wood and stays.
    EXPECT_EQ(after("wood", {{"default:wood", 1}}), (std::map<std::string, std::string>{{"default:chest", "air"}}));

    const Replacements& names = buildplan.replacements;
    // Tries every two numbers in turn, 5 x 5 for wood and 2 x 2 for farming. The first choice for
    // a family must leave no pair behind once the second is made, even if the two new families
    // differ in their number of members. The choice for the other family must give the same result
    // before or after.
    for (const auto& [group, count, family, other] :
         {std::tuple{"wood", names.wood.found.size(), "default:wood", "default:junglewood"},
          {"farming", names.farming.found.size(), "farming:wheat", "farming:cotton"}})
        for (std::size_t first = 1; first <= count; ++first)
            for (std::size_t last = 1; last <= count; ++last)
                EXPECT_EQ(after(group, {{other, 1}, {family, first}, {family, last}}),
                          after(group, {{family, last}, {other, 1}}))
                    << group << " " << first << ", then " << last;
}

TEST_F(PlansTest, NamesPassThroughAllLayers) {
    const Replacements& names = buildplan.replacements;
    // The second pair for default:wood counts, not the first. default:no_such_tree isn't
    // registered, so its pair has no effect and default:tree itself is placed.
    const ReplacementTable table = names.get_replacement_table({{"default:wood", "default:junglewood"},
                                                                {"default:wood", "default:pine_wood"},
                                                                {"default:tree", "default:no_such_tree"}});
    struct Case {
        const char* name;
        const char* placed;
    };
    // A name that the table lacks can still lead to another node, as doors:door_wood_b_1 leads to
    // doors:door_wood_a. A name for which there is no node at all gives air.
    for (const auto& [name, placed] :
         {Case{"default:wood", "default:pine_wood"}, Case{"default:tree", "default:tree"},
          Case{"doors:door_wood_b_1", "doors:door_wood_a"}, Case{"doors:door_steel_t_2", "doors:hidden"},
          Case{"stairs:stair_pinewood", "stairs:stair_pine_wood"}, Case{"default:nothing_of_the_kind", "air"},
          Case{"", "ignore"}})
        EXPECT_EQ(engine.content.name(names.get_content_id_replaced(name, table)), placed) << name;

    // The global name doors:door_wood_b_1 leads to doors:door_wood_a, which this list turns into
    // default:brick, so the added pair has to name the end of that chain. doors:door_wood_t_1
    // already has a pair, which must not be overwritten.
    ReplacementList list{{"doors:door_wood_a", "default:brick"}, {"doors:door_wood_t_1", "air"}};
    names.apply_global_replacements(list);
    const ReplacementTable complete = names.get_replacement_table(list);
    EXPECT_EQ(complete.at("doors:door_wood_b_1"), "default:brick") << "the list replaces what the global name leads to";
    EXPECT_EQ(complete.at("doors:door_wood_t_1"), "air") << "the list counts first";
    EXPECT_EQ(complete.at("doors:door_wood_b_2"), "doors:door_wood_b");
}

TEST_F(PlansTest, PlayersSupplyWhatCanBeHeld) {
    struct Case {
        const char* wanted;
        const char* supplied;
    };
    // Some nodes are supplied as a different item: grass as plain dirt, a half-grown crop as its
    // seed, water as a full bucket, and a placed door as the door item. default:stone and
    // default:brick supply themselves.
    for (const auto& [wanted, supplied] :
         {Case{"default:dirt_with_grass", "default:dirt"}, Case{"farming:wheat_5", "farming:seed_wheat"},
          Case{"default:water_source", "bucket:bucket_water"}, Case{"default:stone", "default:stone"},
          Case{"doors:door_wood_a", "doors:door_wood"}, Case{"doors:hidden", ""},
          Case{"default:brick", "default:brick"}, Case{"townweave:mob_workplace_marker", ""}})
        EXPECT_EQ(buildplan.substitutes.get_what_player_can_provide(wanted), supplied) << wanted;
}

TEST_F(PlansTest, SomeNodesMayStayWhereOthersAreWanted) {
    struct Case {
        const char* wanted;
        const char* there;
        bool stays;
    };
    // Acceptance has a direction: gravel may stay where grass is wanted, but grass may not stay
    // where gravel is wanted. The doors ending in _a and _b accept each other, so both directions
    // are listed, and so do the open and the closed gate.
    for (const auto& [wanted, there, stays] :
         {Case{"default:dirt", "default:stone_with_coal", true}, Case{"default:dirt", "default:stone", false},
          Case{"default:dirt_with_grass", "default:gravel", true},
          Case{"default:gravel", "default:dirt_with_grass", false},
          Case{"doors:door_wood_a", "doors:door_wood_b", true}, Case{"doors:door_wood_b", "doors:door_wood_a", true},
          Case{"doors:door_wood_a", "doors:door_wood_c", false},
          Case{"doors:gate_wood_open", "doors:gate_wood_closed", true},
          Case{"doors:gate_wood_closed", "doors:gate_wood_open", true},
          Case{"default:torch_wall", "default:torch", false}}) {
        // The result may be nullptr, which counts here as a list without any accepted node.
        const auto* accepted = buildplan.substitutes.accepted_for(id(wanted));
        EXPECT_EQ(accepted && std::find(accepted->begin(), accepted->end(), id(there)) != accepted->end(), stays)
            << there << " for " << wanted;
    }
}

// Each row has the facings after 0 to 3 quarter turns. The three values are for a plan that isn't mirrored, mirrored
// along x, and mirrored along z.
TEST(Rotation, TurnsAndMirrorsFacings) {
    struct Case {
        ParamType2 kind;
        int param2;
        int values[4][3];
    };
    // Facing 1 shows how the columns arise: one turn makes it 2, and mirroring along x then gives
    // 0, because the plan's x axis now lies along z. Values that aren't facings, such as 30 for
    // facedir, must come back unchanged.
    for (const auto& [kind, param2, values] :
         {Case{ParamType2::facedir, 0, {{0, 0, 2}, {1, 1, 3}, {2, 2, 0}, {3, 3, 1}}},
          Case{ParamType2::facedir, 1, {{1, 3, 1}, {2, 0, 2}, {3, 1, 3}, {0, 2, 0}}},
          Case{ParamType2::facedir, 5, {{5, 7, 9}, {14, 14, 18}, {11, 11, 7}, {16, 16, 12}}},
          Case{ParamType2::facedir, 13, {{13, 17, 13}, {10, 6, 10}, {19, 13, 19}, {4, 8, 4}}},
          Case{ParamType2::facedir, 21, {{21, 23, 21}, {20, 22, 20}, {23, 21, 23}, {22, 20, 22}}},
          Case{ParamType2::facedir, 30, {{30, 30, 30}, {30, 30, 30}, {30, 30, 30}, {30, 30, 30}}},
          Case{ParamType2::wallmounted, 0, {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}}},
          Case{ParamType2::wallmounted, 2, {{2, 3, 2}, {5, 4, 5}, {3, 2, 3}, {4, 5, 4}}},
          Case{ParamType2::wallmounted, 4, {{4, 4, 5}, {2, 2, 3}, {5, 5, 4}, {3, 3, 2}}},
          Case{ParamType2::none, 7, {{7, 7, 7}, {7, 7, 7}, {7, 7, 7}, {7, 7, 7}}}})
        for (int turns = 0; turns < 4; ++turns)
            for (const int mirror : {0, 1, 2}) {
                // `mirror` is the column of `values`. Column 1 asks for axis 1, which is x, and
                // column 2 passes 0, which selects the default, z. In column 0 the axis has no
                // effect.
                const int axis = mirror == 1 ? 1 : 0;
                const int now = rotation_table(kind, {turns, mirror != 0, axis})[static_cast<std::size_t>(param2)];
                EXPECT_EQ(now, values[turns][mirror]) << param2 << " after " << turns << ", mirror " << mirror;
            }
}

}  // namespace hearthvale
