/*
 * Checks the registry together with the classes that build on it: added fields, node sets,
 * inventories and recipes. Each test gets a fresh, open registry from the fixture and registers
 * the few items it needs. Several tests ask the same question before and after a change, so that
 * stale look-ups would show.
 */
#include "engine/content/registry.h"

#include <gtest/gtest.h>

#include "engine/base/errors.h"
#include "engine/content/inventory.h"
#include "engine/content/item_field.h"
#include "engine/content/recipes.h"

namespace hearthvale {

class RegistryTest : public testing::Test {
protected:
    void node(const std::string& name, Groups groups = {}) {
        ItemDef def;
        def.groups = std::move(groups);
        content.register_node(name, def);
    }
    // `content` is constructed with `log` and keeps a reference to it, so `log` has to be declared
    // first.
    Log log;
    Registry content{log};
};

TEST_F(RegistryTest, AliasesLeadThroughChainsToLaterNames) {
    content.register_alias("old:a", "old:b");
    content.register_alias("old:b", "new:c");
    // The chain already leads to "new:c", but nobody has registered that name yet.
    EXPECT_EQ(content.find("old:a"), nullptr);
    node("new:c", {{"stone", 1}});
    ASSERT_NE(content.find("old:a"), nullptr);
    EXPECT_EQ(content.find("old:a")->name, "new:c");
    EXPECT_EQ(content.id("old:a"), content.id("new:c"));
    EXPECT_FALSE(content.is_node("old:a"));
    content.register_alias("x:1", "x:2");
    content.register_alias("x:2", "x:1");  // a circle leads nowhere
    EXPECT_EQ(content.find("x:1"), nullptr);
}

TEST_F(RegistryTest, RegisteringAgainReplacesAndOverridingKeepsTheRest) {
    node("a:b", {{"stone", 1}});
    content.override_item("a:b", [](ItemDef& def) { def.description = "B"; });
    EXPECT_EQ(content.item("a:b").group("stone"), 1);
    const NodeId id = content.id("a:b");
    // The leading colon is dropped, so this replaces "a:b" itself. It keeps its number but loses
    // the description.
    node(":a:b");
    EXPECT_EQ(content.id("a:b"), id);
    EXPECT_EQ(content.node(id).description, "");
    EXPECT_THROW(content.override_item("a:none", [](ItemDef&) {}), LoadError);
    EXPECT_THROW(node("a b"), LoadError);
    content.close();
    EXPECT_THROW(node("a:late"), LoadError);
}

TEST_F(RegistryTest, AddedFieldsGoWithTheirDefinitions) {
    const ItemField<std::string> next{content, "next"};
    ItemDef def;
    next.set(def, "a:2");
    content.register_node("a:1", def);
    // The registry has its own copy of the definition, so reusing `def` for "a:2" doesn't touch
    // the field of "a:1".
    next.set(def, "a:3");
    content.register_node("a:2", def);
    content.register_alias("old:1", "a:1");
    content.override_item("a:1", [](ItemDef& changed) { changed.description = "One"; });
    EXPECT_EQ(next[content.id("old:1")], "a:2");
    EXPECT_EQ(next[content.id("a:2")], "a:3");
    EXPECT_EQ(next[AIR], "");
    next.set("old:1", "a:4");
    // `same` gets the number of `next` because name and type agree, and so reads the value that
    // `next` has set.
    const ItemField<std::string> same{content, "next"}, other{content, "other"};
    EXPECT_EQ(same[content.item("a:1")], "a:4");
    EXPECT_EQ(other[content.item("a:1")], "");
    EXPECT_THROW(ItemField<int>(content, "next"), LoadError);
    // The values lie in the definition, so replacing it removes them too.
    node("a:1");
    EXPECT_EQ(next[content.id("a:1")], "") << "registered anew";
}

TEST_F(RegistryTest, NumbersOfTheWorldStayWithTheirNames) {
    content.restore_ids({"", "ignore", "air", "gone:node", "a:b"});
    node("new:first");
    node("a:b");
    // The constructor has taken 0 to 2, and the list adds "gone:node" as 3 and "a:b" as 4.
    // "new:first" isn't in the list and gets the next number, 5, although it registers before
    // "a:b".
    EXPECT_EQ(content.id("a:b"), 4);
    EXPECT_EQ(content.id("new:first"), 5);
    EXPECT_EQ(content.name(3), "gone:node");
    EXPECT_FALSE(content.traits(3).registered);
    EXPECT_TRUE(content.traits(3).walkable);
}

TEST_F(RegistryTest, NodeSetsFollowDefinitions) {
    node("a:dirt", {{"soil", 3}, {"none", 0}});
    // The set is kept for the whole test, so the later checks use a table that has to be rebuilt
    // or extended.
    const NodeSet soils{"group:soil", "air", "gone:node"};
    EXPECT_TRUE(soils.table(content)[content.id("a:dirt")]);
    EXPECT_TRUE(soils.table(content)[AIR]);
    // "gone:node" has no number yet, and its look-up gives IGNORE. That must not count as a
    // member.
    EXPECT_FALSE(soils.table(content)[IGNORE]);
    EXPECT_FALSE(NodeSet{"group:none"}.table(content)[content.id("a:dirt")]);
    content.override_item("a:dirt", [](ItemDef& def) { def.groups.clear(); });
    EXPECT_FALSE(soils.table(content)[content.id("a:dirt")]);
    // This adds a number without raising the revision, so the table is extended rather than
    // rebuilt.
    const NodeId gone = content.id("gone:node");  // nobody registers this name, but worlds may hold it
    EXPECT_TRUE(soils.table(content)[gone]);
}

TEST_F(RegistryTest, InventoriesFillLikeStacksFirst) {
    node("a:b");
    Inventory inventory(content);
    EXPECT_EQ(inventory.add("main", "a:b 5").count, 5);  // there is no such list yet
    inventory.set_size("main", 3);
    inventory.set("main", 2, "a:b 90");
    // Three slots hold 3 * 99 = 297 items, and 90 are there already, which leaves room for 207.
    EXPECT_TRUE(inventory.room_for("main", "a:b 207"));
    EXPECT_FALSE(inventory.room_for("main", "a:b 208"));
    inventory.add("main", "a:b 10");
    // Slot 2 is filled up first with 9 of the 10, although slot 1 is empty and comes before it.
    EXPECT_EQ(inventory.get("main", 1).count, 1);
    EXPECT_EQ(inventory.get("main", 2).count, 99);
    inventory.set("main", 3, "a:b 4 {key=\"x\"}");
    // 1 + 99 + 4 = 104, so the stack with its own data counts as well.
    EXPECT_TRUE(inventory.contains("main", "a:b 104"));
    EXPECT_EQ(inventory.remove("main", "a:b 50").count, 50);
    // Slot 2 gave 46 of the 50, from 99 down to 53. The other 4 are as many as slot 3 held.
    EXPECT_EQ(inventory.get("main", 2).count, 53);
    inventory.set_size("main", 2);
    EXPECT_EQ(inventory.get("main", 2).count, 53);
}

TEST_F(RegistryTest, RecipesFitWhereverTheyLie) {
    node("a:oak", {{"wood", 1}});
    Recipes recipes(content);
    recipes.add({.output = "a:table 2", .recipe = {{"group:wood", "group:wood"}, {"a:leg", ""}}});
    recipes.add({.type = "shapeless",
                 .output = "a:toast",
                 .recipe = {{"a:knife", "a:bread"}},
                 .replacements = {{"a:knife", "a:knife"}}});
    recipes.add({.type = "cooking", .output = "a:coal", .recipe = {{"group:wood"}}, .cooktime = 5});
    recipes.add({.type = "fuel", .recipe = {{"a:oak"}}, .burntime = 7});
    // Without its empty first row and first column, this grid is {"a:oak", "a:oak"}, {"a:leg",
    // ""}, just like the recipe.
    const std::vector<ItemStack> grid{"", "", "", "", "a:oak", "a:oak", "", "a:leg", ""};
    EXPECT_EQ(recipes.craft(grid, 3).to_text(), "a:table 2");
    // The ingredients are the same, but they lie in one row instead of two.
    EXPECT_TRUE(recipes.craft({"a:oak", "a:leg", "a:oak"}, 3).empty());
    const std::vector<ItemStack> bread{"a:bread 2", "a:knife"};
    EXPECT_EQ(recipes.craft(bread, 2).to_text(), "a:toast");
    // One bread of two is used up. The knife's cell becomes empty, and its replacement puts the
    // knife back there.
    EXPECT_EQ(recipes.craft_rest(bread, 2).grid, (std::vector<ItemStack>{"a:bread", "a:knife"}));
    recipes.add({.output = "a:chip", .recipe = {{"a:log"}}, .replacements = {{"a:log", "a:log 2"}}});
    // These three cover both sides of the limit: 97 + 2 just fits into the cell, while 98 + 2 =
    // 100 doesn't, so the 2 logs end up in `over`.
    EXPECT_EQ(recipes.craft_rest({"a:log 98"}, 1).grid, std::vector<ItemStack>{"a:log 99"});
    EXPECT_EQ(recipes.craft_rest({"a:log 99"}, 1).grid, std::vector<ItemStack>{"a:log 98"});
    EXPECT_EQ(recipes.craft_rest({"a:log 99"}, 1).over, std::vector<ItemStack>{"a:log 2"});
    EXPECT_EQ(recipes.cook("a:oak").seconds, 5);
    EXPECT_EQ(recipes.cook("a:leg").seconds, 0);
    EXPECT_EQ(recipes.fuel("a:oak").seconds, 7);
    EXPECT_EQ(
        recipes.yielding("a:toast").at(0).to_shown(),
        R"({output="a:toast", recipe={"a:knife", "a:bread"}, replacements={{"a:knife", "a:knife"}}, type="shapeless"})");
}

}  // namespace hearthvale
