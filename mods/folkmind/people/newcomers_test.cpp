/*
 * Checks how villagers are made, saved and read back, and also tests relationships, the villager
 * inventory and the search by tags. The cases on FolkTest work on creatures in a running engine:
 * they create one, often from a stored text, let time pass and then compare what the creature
 * holds. Two of them repeat their work 10,000 times, one to measure shares of random draws and one
 * to try many damaged texts. The last three cases build their objects directly and need no engine.
 */
#include "mods/folkmind/folk_test.h"
#include "mods/folkmind/hands/inventory.h"
#include "mods/folkmind/mind/leisure.h"
#include "mods/folkmind/ways/walking.h"

namespace hearthvale {
namespace {

// Makes the same creature a villager again and again and compares the shares of men and children
// with what the house should call for. A house with one man and no woman, for example, should get
// a man in a quarter of the draws, so about 2,500 of 10,000. Two grown-ups without a child raise
// the share of children from 0.15 to 0.75.
TEST_F(FolkTest, ComeAsTheirHouseNeedsThem) {
    const struct {
        NpcStats stats;
        double men, children;
    } rows[] = {{{}, 0.50, 0.15},
                {{.male = {.total = 1}, .adult_total = 1}, 0.25, 0.15},
                {{.female = {.total = 1}, .adult_total = 1}, 0.75, 0.15},
                {{.male = {.total = 1}, .female = {.total = 1}, .adult_total = 2}, 0.50, 0.75},
                {{.male = {.total = 2}, .female = {.total = 1}, .adult_total = 2, .child_total = 1}, 0.25, 0.40},
                {{.male = {.total = 1}, .female = {.total = 2}, .adult_total = 3}, 0.75, 0.40}};
    Creature& self = villager();
    const MobTraits grown = self;
    constexpr int MANY = 10'000;
    for (const auto& row : rows) {
        int men = 0, children = 0, friendly = 0;
        for (int i = 0; i < MANY; ++i) {
            // Each round starts from the same grown traits, so that the smaller measures of a
            // child can't carry over into the next round.
            static_cast<MobTraits&>(self) = grown;
            self.child = false;
            // Gender and age are left out here, so they are drawn from the row's stats.
            folkmind.newcomers.initialize(self, &row.stats, {.occupation_name = "smith"});
            const Villager& he = *FolkMind::villager(self);
            men += he.gender == Gender::male;
            friendly += he.can_have_relationship;
            EXPECT_EQ(he.can_have_relationship, he.can_receive_gifts);
            if (he.age == Age::adult) {
                EXPECT_EQ(he.occupation_name, "smith");
                continue;
            }
            // Only children get this far. The occupation asked for above must not have stuck to
            // them.
            ++children;
            EXPECT_TRUE(self.child && !he.can_receive_gifts && he.occupation_name.empty());
            EXPECT_EQ(self.properties().visual_size.x, 0.65);
            EXPECT_EQ(self.properties().collisionbox.min.y, grown.collisionbox.min.y) << "they share a model";
        }
        // The tolerance is 200 of 10,000. A share of one half has a standard deviation of 50 at
        // this number of draws, so chance alone hardly ever fails the test.
        EXPECT_NEAR(men, row.men * MANY, 0.02 * MANY);
        EXPECT_NEAR(children, row.children * MANY, 0.02 * MANY);
        // Children are never friendly in this sense, so the share is taken from the grown-ups
        // alone: with 1,500 children, about 0.7 * 8,500 = 5,950.
        EXPECT_NEAR(friendly, 0.7 * (MANY - children), 0.02 * MANY);
    }
    folkmind.newcomers.initialize(self);
    EXPECT_EQ(FolkMind::villager(self)->age, Age::adult) << "the first in a house is grown up";
}

// Sends the only villager out of the loaded world and back several times and expects the same
// stored fields each time. With one name for each gender, the name also shows that the draw
// respected the gender.
TEST_F(FolkTest, StayWhoTheyAre) {
    folkmind.info.register_name("Ada", {"female"});
    folkmind.info.register_name("Otto", {"male"});
    villager();
    engine.step(0.1);
    // Looks the villager up anew on each call, because unloading destroys the creature and loading
    // makes another, so a reference kept across the waits would dangle. The exception doubles as
    // the sign that nobody is loaded.
    const auto somebody = [&]() -> Creature& {
        for (Object* object : engine.objects.all())
            if (Creature* mob = Mobs::creature(object)) return *mob;
        throw std::runtime_error("Nobody is there");
    };
    const auto shown = [&] {
        auto fields = somebody().own();
        // These fields change while the villager merely lives on, so they would differ without
        // anything being lost.
        for (const char* passing : {"remove_ok", "timers_at", "execution", "schedules"}) fields.erase(passing);
        return fields;
    };
    const Villager he = *FolkMind::villager(somebody());
    EXPECT_EQ(he.npc_name, he.gender == Gender::male ? "Otto" : "Ada");
    EXPECT_TRUE(he.inventory[0].count >= 5 && he.inventory[0].count <= 10);
    EXPECT_EQ(somebody().owner, "");

    const auto before = shown();
    // Five rounds also show a change that adds up with each saving and loading. Alice has to stay
    // away long enough for the villager to be unloaded, which the ASSERT_THROW confirms before she
    // returns.
    for (int i = 0; i < 5; ++i) {
        alice->set_position({2000, 50, 0});
        wait(40, 1);
        ASSERT_THROW(somebody(), std::runtime_error);
        alice->set_position({0, 8.5, 0});
        wait(1);
        EXPECT_EQ(shown(), before);
    }
}

// The stored child has a box from -0.5 to 0.4 around a position 0.5 above the floor. Loading moves
// the box up by 0.5, to 0 and 0.9, and the position down by 0.5, so the feet stay on the floor and
// the height stays 0.9.
TEST_F(FolkTest, ChildrenOfOlderWorldsComeDown) {
    Vec at{2, FLOOR + 0.5, 0};
    std::string stored =
        "return {initialized = true, npc_name = \"Ada\", age = \"child\", child = true, "
        "collisionbox = {-0.1, -0.5, -0.1, 0.1, 0.4, 0.1}}";
    for (int times_loaded = 0; times_loaded < 3; ++times_loaded) {
        Creature& child = villager(at, stored);
        EXPECT_EQ(child.position(), Vec(2, FLOOR, 0));
        EXPECT_EQ(child.properties().collisionbox, Cuboid(-0.1, 0, -0.1, 0.1, 0.9, 0.1));
        wait(1);
        // The next round loads what this one saved. A conversion that ran again on converted data
        // would sink the child by another 0.5.
        at = child.position();
        stored = child.static_data();
        child.remove();
    }
}

// A field of the wrong kind costs only that field: gender 7 gives the default, the 5 in the
// inventory gives an empty slot, and the text in place of the schedules leaves them enabled. The
// fields around them are still read.
TEST_F(FolkTest, AreMadeFromATextAsFarAsItReads) {
    Creature& self = villager({2, FLOOR, 0},
                              "return {initialized = true, npc_name = \"Ada\", gender = 7, hobby = \"chess\", "
                              "inventory = {\"default:apple 3\", 5}, flags = {tired = true}, schedules = \"never\"}");
    engine.step(0.1);
    const Villager& she = *FolkMind::villager(self);
    EXPECT_EQ(she.npc_name, "Ada");
    EXPECT_EQ(she.gender, Gender::male);
    EXPECT_EQ(she.inventory[0], ItemStack("default:apple 3"));
    EXPECT_TRUE(she.inventory[1].empty() && self.data<Habits>()->schedules.enabled);
    EXPECT_EQ(she.flags.at("tired"), Value(true));
    EXPECT_EQ(self.own().at("hobby"), "\"chess\"") << "what nobody knows is kept";
}

// Loads villagers from stored texts of which pieces are missing, doubled or changed.
TEST_F(FolkTest, OutliveDamagedTexts) {
    // The neighbour takes no part in the damage. His id is compared at the end to show that the
    // broken villagers left him alone.
    Creature& neighbour = villager({-3, FLOOR, 0});
    Creature& busy = villager({-6, FLOOR, 0});
    engine.step(0.1);
    const std::string name = FolkMind::villager(neighbour)->npc_id;
    Npc he = folkmind.npc(busy);
    // From here on the busy villager gets a relationship, a schedule, a timer, a state program and
    // an interrupted walk, so that his text has many kinds of data to damage.
    busy.change_data<Friends>().relationships = {{.name = "alice", .points = 3}};
    busy.change_data<Habits>().schedules.generic[0][13] = {program(Idle{}),
                                                           program(Wander{}, {.allow_rightclick = false})};
    he.start_timer("folkmind:idle:burnout_reversal");
    he.set_state_program(program(Wander{}));
    he.interrupt(program(WalkToPos{.end_pos = to_value(Pos{-6, 9, 9})}));
    wait(1);
    const std::string whole = busy.static_data();
    // Makes sure that the text was saved in the middle of a walk; otherwise the damage would never
    // touch a running program.
    ASSERT_NE(whole.find("folkmind:walk_step"), std::string::npos);
    busy.remove();
    // The fixed seed gives the same damage in each run, so a failure can be repeated.
    Random dice(1);
    for (int i = 0; i < 10'000; ++i) {
        std::string text = whole;
        for (int damage = dice.between(1, 3); damage > 0; --damage) {
            const auto at = static_cast<std::size_t>(dice.between(0, static_cast<int>(text.size()) - 1));
            // The length may reach past the end of the text, since erase and substr stop there by
            // themselves.
            const auto length = static_cast<std::size_t>(dice.between(0, 30));
            switch (dice.between(0, 2)) {
                case 0: text.erase(at, length); break;
                case 1: text.insert(at, text.substr(at, length)); break;
                default: text[at] = static_cast<char>(dice.between(32, 126));
            }
            // Erasing can leave nothing, and the next round of damage needs at least one character
            // to draw a position from.
            if (text.empty()) text = "return {";
        }
        Creature& damaged = villager({2, FLOOR, 0}, text);
        // Every tenth villager also lives for a while, so that programs run on the damaged data;
        // doing so for all 10,000 would take far longer.
        if (i % 10 == 0) wait(3, 1);
        damaged.remove();
    }
    engine.step(0.1);
    EXPECT_EQ(FolkMind::villager(neighbour)->npc_id, name);
}

// An interval of 1e-300 fits 1e307 times into the time passed, so neither counting the steps one
// by one nor storing their number in an integer would work. The points still have to fall for each
// interval.
TEST(RelationshipTest, PassesYearsWithADamagedInterval) {
    for (const double interval : {0.0, 1e-300, -5.0, std::numeric_limits<double>::quiet_NaN()}) {
        Relationship relationship{.name = "alice", .relationship_decrease_interval = interval};
        relationship.pass_time(1e7);
        EXPECT_LT(relationship.points, 0);
    }
}

// Adding fills stacks of the same item up to 99 before it takes an empty slot: 10 apples added to
// 95 make 99 and 6. It is all or nothing, so 4 apples for the last 3 free places change nothing.
// The rest goes into one slot even above 99, as the 296 show.
TEST(VillagerInventoryTest, KeepsWhatFits) {
    using Slots = std::vector<std::string>;
    // Puts the given items first, fills up with dirt to `full` slots and leaves the others empty.
    // Dirt takes up room without stacking with apples.
    const auto with = [](Slots slots, std::size_t full) {
        Villager self;
        for (std::size_t i = 0; i < self.inventory.size(); ++i)
            self.inventory[i] = i < slots.size() ? ItemStack(slots[i])
                                : i < full       ? ItemStack("default:dirt")
                                                 : ItemStack();
        return self;
    };
    const auto slots = [](const Villager& self, std::size_t count) {
        Slots texts;
        for (std::size_t i = 0; i < count; ++i) texts.push_back(self.inventory[i].to_text());
        return texts;
    };
    const struct {
        Slots before;
        std::size_t full;  // the number of slots that hold an item
        const char* added;
        bool fits;
        Slots after;
    } rows[] = {
        {{}, 0, "a:apple 7", true, {"a:apple 7", ""}},
        {{"a:apple 89"}, 1, "a:apple 10", true, {"a:apple 99", ""}},
        {{"a:apple 95"}, 1, "a:apple 10", true, {"a:apple 99", "a:apple 6"}},
        {{"a:apple 95"}, 16, "a:apple 10", false, {"a:apple 95", "default:dirt"}},
        {{"a:apple 95"}, 1, "a:apple 300", true, {"a:apple 99", "a:apple 296"}},
        {{"a:apple 99", "a:apple 6"}, 2, "a:apple 5", true, {"a:apple 99", "a:apple 11", ""}},
        {{"a:apple 97", "a:apple 98"}, 16, "a:apple 3", true, {"a:apple 99", "a:apple 99"}},
        {{"a:apple 97", "a:apple 98"}, 16, "a:apple 4", false, {"a:apple 97", "a:apple 98"}},
        {{"a:apple_tree 2"}, 1, "a:apple", true, {"a:apple_tree 2", "a:apple"}},
        {{}, 16, "a:apple", false, {"default:dirt"}},
    };
    for (const auto& row : rows) {
        Villager self = with(row.before, row.full);
        EXPECT_EQ(add_item_to_inventory(self, row.added), row.fits) << row.added;
        // Only as many slots are compared as the row lists; a trailing \"\" therefore checks that
        // nothing spilled into the next one.
        EXPECT_EQ(slots(self, row.after.size()), row.after) << row.added;
    }

    // The apple tree comes first to show that the whole name has to match. Taking 2 of 5 apples
    // leaves 3, and the request for 9 then gets those 3, although the next slot holds 9.
    Villager self = with({"a:apple_tree 2", "a:apple 5", "a:apple 9"}, 3);
    EXPECT_EQ(take_item_from_inventory(self, "a:apple 2").to_text(), "a:apple 2");
    EXPECT_EQ(take_item_from_inventory(self, "a:apple 9").to_text(), "a:apple 3") << "from one slot only";
    EXPECT_EQ(take_item_from_inventory(self, "a:pear").to_text(), "");
    EXPECT_EQ(slots(self, 3), (Slots{"a:apple_tree 2", "", "a:apple 9"}));
}

TEST(InfoTest, IsSearchedByTags) {
    using Criteria = Info::SearchCriteria;
    using Names = std::vector<std::string>;
    Info info;
    // A name keeps the tags of its first registration, so the second Mary adds nothing for men.
    info.register_name("Mary", {"female"});
    info.register_name("Mary", {"male"});
    EXPECT_EQ(info.get_names({"male"}), Names{});
    // A texture gathers tags instead: after both calls it has male, adult, basic and farmer. The
    // exact match below needs all four, in any order, and an empty list of tags finds nothing.
    info.register_texture("npc.png", {"male", "adult", "basic"});
    info.register_texture("npc.png", {"male", "adult", "farmer"});
    const struct {
        Info::Tags tags;
        Criteria criteria;
        bool found;
    } rows[] = {{{"male", "adult"}, Criteria::all_match, true},
                {{"male", "farmer", "basic", "adult"}, Criteria::exact_match, true},
                {{"male", "adult"}, Criteria::exact_match, false},
                {{"male", "child"}, Criteria::all_match, false},
                {{"male", "child"}, Criteria::any_match, true},
                {{}, Criteria::all_match, false}};
    for (const auto& row : rows)
        EXPECT_EQ(info.get_textures(row.tags, row.criteria), row.found ? Names{"npc.png"} : Names{});
}

}  // namespace
}  // namespace hearthvale
