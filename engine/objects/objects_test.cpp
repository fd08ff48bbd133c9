/*
 * Exercises `Objects` in a small world: finding, waking and storing entities, blows, attachment,
 * falling items and nodes, rays, sight and paths. The fixture registers a scripted entity under
 * two type names, and every such entity writes its callbacks into one shared story string. A test
 * places objects, lets time pass with `wait` or a single `step`, then compares ids, positions,
 * stored blocks or the story with exact values. Players and entities draw their ids from one count
 * that starts at 1, so the order in which a test creates them decides the numbers it expects.
 */
#include "engine/objects/dropped_item.h"
#include "engine/objects/player.h"
#include "engine/objects/tiny_world.h"

namespace hearthvale {

// An entity that does what a test wants in each of its callbacks, and writes down which ones ran.
class Puppet : public Entity {
public:
    // Belongs to the fixture and is shared by all puppets, so what a puppet wrote can still be
    // read after it was removed, and one story shows the order of callbacks across several
    // entities.
    struct Strings {
        std::string story;
        // Runs inside each callback with the word just written, and may change or remove the
        // entity there. Empty means that nothing happens.
        std::function<void(Entity&, const std::string& when)> pull;
        bool stays = true;
    };
    Puppet(Objects& objects, Strings& strings) : Entity(objects), strings_(strings) {}

    // The time away is added only when it is positive: a new entity writes "activate", one woken
    // after 90 seconds writes "activate90".
    void on_activate(const std::string& data, double away) override {
        data_ = data;
        tell("activate" + (away > 0 ? number_text(away) : ""));
    }
    void on_step(double, const Contacts&) override { tell("step"); }
    // With false the blow takes its usual course, so the tests still see the hit points fall.
    bool on_punch(const Punch&, int damage) override {
        tell("punch" + std::to_string(damage));
        return false;
    }
    void on_death(Actor killer) override { tell("death:" + killer.name()); }
    void on_detach_child(Object& child) override { tell("free:" + child.type()); }
    // The cast is needed because `pull` takes an entity that it may change. Puppets are never
    // created const, so this is allowed. A test that calls this itself also adds "ask" to the
    // story.
    std::string static_data() const override {
        const_cast<Puppet*>(this)->tell("ask");
        return data_;
    }
    // The mark shows in stored data that this ran before `static_data` was asked: "text" is stored
    // as "text!". When `stays` is false, the entity is dropped instead of stored.
    bool leave() override {
        data_ += "!";
        tell("leave");
        return strings_.stays;
    }

private:
    // Writes before it calls `pull`, so the story has the word even if the entity removes itself
    // in that callback.
    void tell(const std::string& what) {
        strings_.story += what + " ";
        if (strings_.pull) strings_.pull(*this, what);
    }
    Strings& strings_;
    std::string data_;
};

class ObjectsTest : public TinyWorld {
protected:
    // Both types make the same class with the same strings. Two names let a test tell a parent
    // from its child. The type registered as ":puppet" is found as "puppet".
    ObjectsTest() {
        EntityDef def{.make = [this](Objects& o) { return std::make_unique<Puppet>(o, strings); }};
        objects.register_entity(":puppet", def);
        objects.register_entity("other", def);
    }
    // The player must be adopted before he is placed, since adopting gives him his id and
    // `set_position` works on an object that is already in the world. The cast holds because the
    // adopted object was made as a `Player` right here.
    Player& player(const std::string& name, Vec at) {
        auto& player = static_cast<Player&>(objects.adopt(std::make_unique<Player>(objects, name, content)));
        player.set_position(at);
        return player;
    }
    // Keeps the order of the list, so a comparison checks the order as well as the members. Each
    // number is followed by a space, also the last.
    std::string numbers(const std::vector<Object*>& found) {
        std::string text;
        for (const Object* o : found) text += std::to_string(o->id().number) + " ";
        return text;
    }
    // The block must be in memory, since the pointer is followed without a check.
    Block& block(BlockPos pos) { return *map.block(pos); }

    Puppet::Strings strings;
};

TEST_F(ObjectsTest, ObjectsAreFoundByPlaceInOrder) {
    for (const Vec at : {Vec{0, 1, 0}, Vec{-3, 1, 0}, Vec{17, 1, 0}, Vec{0, 4, 0}, Vec{0, 4.01, 0}})
        objects.add("puppet", at);
    // The radius includes its edge: objects 2 and 4 are exactly 3 away, object 5 is 3.01 away and
    // is left out.
    EXPECT_EQ(numbers(objects.within({0, 1, 0}, 3)), "1 2 4 ");
    EXPECT_EQ(numbers(objects.within({0, 1, 0}, 500)), "1 2 3 4 5 ");
    objects.find({1})->set_position({20, 1, 0});
    objects.find({3})->remove();
    // Object 1 is now 2 away. Object 3 would be 1 away, but it vanishes from searches at once,
    // without waiting for `end_step`.
    EXPECT_EQ(numbers(objects.within({18, 1, 0}, 3)), "1 ");
    EXPECT_EQ(objects.find({3}), nullptr);
    // Objects 4 and 5. Object 1 has moved to the next block, and object 2 at x = -3 was never in
    // this one.
    EXPECT_EQ(objects.count_in({0, 0, 0}), 2);
    EXPECT_EQ(objects.add("unknown", {}), nullptr);
    EXPECT_EQ(objects.add("puppet", {100, 0, 0}), nullptr);
}

// An entity may remove itself in every callback, and the caller notices it.
TEST_F(ObjectsTest, EntitiesMayGoAtAnyMoment) {
    const ToolCapabilities tool{.damage_groups = {{"fleshy", 4}}};
    for (const std::string when : {"activate", "step", "punch4", "ask", "leave", "free:puppet"}) {
        SCOPED_TRACE(when);
        // The function from the last round refers to that round's `when`, which no longer exists.
        // Creating the child would call it.
        strings.pull = {};
        Entity* child = objects.add("puppet", {0, 1, 0});
        strings.story.clear();
        strings.pull = [&](Entity& e, const std::string& now) {
            if (now == when && e.type() == "other") e.remove();
        };
        // Is nullptr in the "activate" round, because the entity is gone before `add` returns.
        Entity* entity = objects.add("other", {0, 1, 0});
        if (entity != nullptr) {
            const ObjectId id = entity->id();
            child->attach(*entity);
            objects.step(0.1);
            entity->punch({.tool = &tool});
            objects.stored_in({0, 0, 0});
            objects.put_away(block({0, 0, 0}));
            // Removed objects stay in memory until `end_step`, so the pointer may still be read
            // here, though `find` no longer returns the entity.
            EXPECT_TRUE(entity->removed());
            EXPECT_EQ(objects.find(id), nullptr);
        }
        // Makes sure that the callback of this round really ran; otherwise the round would prove
        // nothing.
        EXPECT_NE(strings.story.find(when), std::string::npos) << strings.story;
        for (Object* o : objects.all()) o->remove();
        // Only the child may have been stored. An entity that removes itself while it is being put
        // away must not come back from the block later.
        for (const StoredObject& stored : block({0, 0, 0}).objects) EXPECT_EQ(stored.type, "puppet");
        block({0, 0, 0}).objects.clear();
        objects.end_step();
    }
}

TEST_F(ObjectsTest, BlowsCountByToolTimeAndArmour) {
    const ToolCapabilities tool{.full_punch_interval = 2, .damage_groups = {{"fleshy", 5}, {"fire", 4}, {"none", 9}}};
    struct Case {
        std::optional<double> seconds;
        std::map<std::string, int> armor;
        int hp;
    };
    // Damage is summed over the groups that the armour names, so "none" never counts. No time
    // given means a full blow: 20 - 5 = 15. Time beyond the interval adds nothing: after 9 seconds
    // the blow is 5 * 50% + 4 * 200% = 10.5, which counts as 11 and leaves 9. The group "immortal"
    // prevents all damage.
    const Case cases[] = {
        {{}, {{"fleshy", 100}}, 15},
        {1, {{"fleshy", 100}}, 17},  // 2.5, rounded
        {9, {{"fleshy", 50}, {"fire", 200}}, 9},
        {9, {{"fleshy", 100}, {"immortal", 1}}, 20},
    };
    Player& ann = player("ann", {0, 1, 0});
    for (const Case& c : cases) {
        Entity& target = *objects.add("puppet", {0, 1, 0});
        target.change([](ObjectProperties& p) { p.hp_max = 20; });
        target.set_hp(20);
        target.armor_groups = c.armor;
        target.punch({ann, c.seconds, &tool, {}});
        EXPECT_EQ(target.hp(), c.hp);
        // With 1 hit point left, a full blow kills in every case but the immortal one.
        target.set_hp(1);
        target.punch({ann, {}, &tool, {}});
        EXPECT_EQ(target.removed(), !c.armor.contains("immortal"));
    }
    EXPECT_NE(strings.story.find("punch5 death:ann"), std::string::npos) << strings.story;
}

TEST_F(ObjectsTest, PlayersArePushedAndSparedByTheSettings) {
    const ToolCapabilities tool{.damage_groups = {{"fleshy", 4}}};
    Player &ann = player("ann", {0, 0.5, 0}), &bob = player("bob", {2, 0.5, 0});
    bob.punch({ann, {}, &tool, {}});
    EXPECT_EQ(bob.hp(), 16);
    EXPECT_GT(bob.velocity.x, 0);
    // The settings change after `objects` was made, and the next blow must already follow them.
    // Without `enable_pvp` a player's blow costs nothing, but a puppet's still does; without
    // `enable_damage` neither does.
    settings.set("enable_pvp", "false");
    bob.punch({ann, {}, &tool, {}});
    EXPECT_EQ(bob.hp(), 16);
    bob.punch({*objects.add("puppet", {1, 1, 0}), {}, &tool, {}});
    EXPECT_EQ(bob.hp(), 12);
    settings.set("enable_damage", "false");
    bob.punch({*objects.add("puppet", {1, 1, 0}), {}, &tool, {}});
    EXPECT_EQ(bob.hp(), 12);
}

TEST_F(ObjectsTest, WhatIsNoNumberNeverEntersTheWorld) {
    Object& object = *objects.drop({0, 0.8, 0}, "stone");
    const double nan = std::nan("");
    object.set_position({nan, 1, 0});
    // One bad component spoils the whole vector: the velocity becomes zero, and the valid 1
    // upwards doesn't lift the item either.
    object.velocity = {0, 1, nan};
    object.acceleration.y = -1 / 0.0;
    wait(0.1);
    expect_at(object.position(), {0, 0.8, 0});
    EXPECT_EQ(object.velocity, Vec());
    ASSERT_EQ(log.lines().size(), 3U);
    EXPECT_EQ(log.lines().front().text, "The new position of __builtin:item #1 is no number");
    // These numbers are finite and so are accepted, but their squares are too large for a double.
    // Moving must cope with that.
    object.velocity = {1e300, 1e300, 1e300};
    wait(0.1);
    EXPECT_LT(object.position().length(), 100);  // the object soon stops at the edge of the land that is in memory
}

TEST_F(ObjectsTest, WhatHangsOnAnotherGoesWithItAndGetsFree) {
    Entity &cart = *objects.add("puppet", {0, 1, 0}), &box = *objects.add("other", {5, 1, 0});
    Player& ann = player("ann", {3, 1, 0});
    box.attach(cart);
    ann.attach(box);
    cart.attach(ann);  // this would make a ring and is refused
    EXPECT_FALSE(cart.attachment());
    cart.set_position({0, 1, 20});
    // Has no effect, since an attached object stays where its parent is. The search below finds
    // all three at one point, with a radius of 0.
    box.set_position({9, 9, 9});
    EXPECT_EQ(numbers(objects.within({0, 1, 20}, 0)), "1 2 3 ");
    // Only the cart is a "puppet"; the box is of type "other". At a distance of exactly 1 it
    // counts, at 2 it doesn't.
    EXPECT_EQ(objects.count_type("puppet", {0, 1, 19}, 1), 1);
    EXPECT_EQ(objects.count_type("puppet", {0, 1, 18}, 1), 0);
    strings.story.clear();
    box.remove();
    // The box first lets go of its own child, the player, and then the cart is told that it has
    // lost the box.
    EXPECT_EQ(strings.story, "free:player free:other ");
    EXPECT_FALSE(ann.attachment());
    EXPECT_TRUE(cart.children().empty());
    ann.attach(cart);
    ann.velocity = {4, 7, 0};
    ann.set_position({9, 9, 9});
    EXPECT_FALSE(ann.attachment()) << "a player is free to go";
    EXPECT_EQ(ann.velocity, Vec()) << "no blast from his ride throws him now";
}

TEST_F(ObjectsTest, EntitiesSleepWithTheirBlock) {
    Entity& e = *objects.add("puppet", {1, 2, 3}, "text");
    e.velocity = {0, 0, 0.5};
    e.rotation = {0, 1, 0};
    e.set_hp(7);
    Block& home = block({0, 0, 0});
    // Nobody has registered this type. Such an entry must survive storing and waking unchanged, so
    // that it isn't lost while its package is absent.
    home.objects.push_back({.type = "gone:package", .position = {1, 1, 1}, .data = "kept"});
    EXPECT_EQ(objects.stored_in(home.pos).size(), 2U);
    EXPECT_EQ(objects.take_unstored(), std::vector{home.pos});

    strings.story.clear();
    objects.put_away(home);
    // The order matters: `leave` may still change the data, so it must come before the data is
    // asked for.
    EXPECT_EQ(strings.story, "leave ask ");
    EXPECT_TRUE(home.changed);
    EXPECT_EQ(objects.all().size(), 0U);
    objects.wake(home, 90);
    EXPECT_EQ(strings.story, "leave ask activate90 ");
    // A woken entity is a new object with a new id; id 1 isn't used again.
    const Entity& back = *objects.entity({2});
    EXPECT_EQ(back.position(), (Vec{1, 2, 3}));
    EXPECT_EQ(back.velocity, (Vec{0, 0, 0.5}));
    EXPECT_EQ(back.yaw(), 1);
    EXPECT_EQ(back.hp(), 7);
    EXPECT_EQ(back.static_data(), "text!");
    // An object whose type isn't registered stays as it was.
    const auto stored = objects.stored_in(home.pos);
    ASSERT_EQ(stored.size(), 2U);
    EXPECT_EQ(stored[0].data, "kept");

    strings.stays = false;
    objects.put_away(home);
    // What is left is the entry of the unknown type; the puppet refused to be stored.
    EXPECT_EQ(home.objects.size(), 1U);
}

TEST_F(ObjectsTest, BlocksAreStoredAgainForWhatHasChanged) {
    Entity& puppet = *objects.add("puppet", {1, 2, 3}, "text");
    const ObjectId item = objects.drop({20, 1, 0}, "stone 2")->id();
    wait(3);
    const BlockPos home{0, 0, 0}, other{1, 0, 0};
    // Does what a save does: takes the blocks that are out of date and stores them, so that the
    // next call reports only later changes.
    const auto touched = [&] {
        const std::vector<BlockPos> blocks = objects.take_unstored();
        for (const BlockPos pos : blocks) objects.stored_in(pos);
        return blocks;
    };
    const std::vector both{home, other};
    EXPECT_EQ(touched(), both);
    wait(1);
    EXPECT_EQ(touched(), std::vector<BlockPos>());
    puppet.velocity = {0, 0, 0.1};
    EXPECT_EQ(touched(), std::vector{home});
    puppet.velocity = {};
    puppet.set_hp(3);
    EXPECT_EQ(touched(), std::vector{home});
    objects.put_away(block(home));  // this changes its text
    objects.wake(block(home), 0);
    EXPECT_EQ(touched(), std::vector{home});
    // The puppet comes back to where it was stored, but its block has been stored without it in the meantime.
    Object& back = *objects.all().at(1);
    // Takes the puppet to the other block, forgets both marks and stores its home without it. On
    // its return the puppet equals what was last stored of it, so comparing the entity alone would
    // miss the change. Entering and leaving must mark the blocks.
    back.set_position({17, 2, 3});
    objects.take_unstored();
    objects.stored_in(home);
    back.set_position({1, 2, 3});
    EXPECT_EQ(touched(), both);
    static_cast<DroppedItem*>(objects.find(item))->set_item("stone 3");
    EXPECT_EQ(touched(), std::vector{other});
    wait(3);
    touched();
    wait(6);
    EXPECT_EQ(touched(), both) << "they have grown older";
    // About 3 + 1 + 3 + 6 = 13 seconds have passed since the drop, and the search matches the
    // first digit.
    EXPECT_NE(objects.stored_in(other).at(0).data.to_text().find("age = 1"), std::string::npos);
    back.remove();
    EXPECT_EQ(touched(), std::vector{home});
}

TEST_F(ObjectsTest, WhoLeavesTheActiveAreaSleepsWhereHeHasGot) {
    // The next block stays in memory but is inactive. In 0.1 seconds `near` goes from x = 15 to
    // 16, the first node of that block, while `far` ends in a block that isn't in memory at all.
    map.set_active(block({1, 0, 0}), false);
    Entity *near = objects.add("puppet", {15, 1, 0}, "near"), *far = objects.add("puppet", {15, 1, 0}, "far");
    near->velocity = {10, 0, 0};
    far->set_position({100, 1, 0});
    objects.take_unstored();
    objects.step(0.1);
    EXPECT_EQ(objects.all().size(), 0U);
    ASSERT_EQ(block({1, 0, 0}).objects.size(), 1U);
    EXPECT_EQ(block({1, 0, 0}).objects[0].position, (Vec{16, 1, 0}));
    ASSERT_NE(map.block({6, 0, 0}), nullptr);  // land that isn't made yet
    EXPECT_EQ(block({6, 0, 0}).objects.at(0).data, "far!");
    EXPECT_TRUE(block({6, 0, 0}).changed);
    // When the land arrives later, it must take over the objects that were stored for its block in
    // the meantime.
    auto land = std::make_unique<Block>();
    land->pos = {6, 0, 0};
    land->made = true;
    EXPECT_EQ(map.add_block(std::move(land)).objects.size(), 1U);
}

// ---- Items and nodes

TEST_F(ObjectsTest, ItemsFallJoinAndArePickedUp) {
    DroppedItem& item = *objects.drop({0, 3, 0}, "stone 60");
    objects.drop({0.4, 3, 0}, "stone 30");
    objects.drop({0.4, 3, 0}, "stone 30");
    objects.drop({0.4, 3, 0}, "stone 1 {key=\"x\"}");
    EXPECT_EQ(objects.drop({}, ""), nullptr);
    wait(2);
    // A stack holds 99. The 60 take in one stack of 30, but 90 + 30 would be too many, so the
    // other stays apart. The stone with its own metadata joins neither, which leaves three
    // objects.
    EXPECT_EQ(item.item(), "stone 90");
    EXPECT_EQ(objects.all().size(), 3U);
    Player& ann = player("ann", {5, 0.5, 0});
    Inventory& items = *ann.inventory();
    items.set_size("main", 1);
    items.set("main", 1, "stone 20");
    wait(1);
    EXPECT_EQ(items.get("main", 1).count, 20);
    ann.set_position({1, 0.5, 0});
    wait(1);
    EXPECT_EQ(items.get("main", 1).count, 99);
    EXPECT_EQ(item.item().count, 41);  // the 11 that had no room, and the other stack of 30
    items.set_size("main", 32);
    // No time passes after the list has grown, so it is the punch that hands over the item, not
    // the regular picking up.
    item.punch({ann, {}, nullptr, {}});
    EXPECT_EQ(items.get("main", 2).count, 41);
    EXPECT_TRUE(item.removed());
}

TEST_F(ObjectsTest, WallsPushItemsOut) {
    DroppedItem& item = *objects.drop({0.2, 1, 0}, "stone");
    wait(1);
    map.set({0, 1, 0}, stone);
    wait(1);
    // The item reaches 0.3 to each side, so it is clear of the node at 0.5 + 0.3 = 0.8. From x =
    // 0.2 that is the shortest way out.
    expect_at(item.position(), {0.8, 0.8, 0});
    // The nearest side isn't free any more, and the way up is longer.
    for (const Pos p : {Pos{1, 1, 0}, {2, 1, 0}, {1, 1, 1}}) map.set(p, stone);
    wait(1);
    // Only the side towards negative z and the way up are free. The side needs 0.8, the way up 1.8
    // - 0.8 = 1.
    expect_at(item.position(), {0.8, 0.8, -0.8});
}

TEST_F(ObjectsTest, ItemsAtRestNoticeWhatConcernsThem) {
    const ObjectId id = objects.drop({0, 1, 0}, "stone 2")->id();
    wait(3);
    expect_at(objects.find(id)->position(), {0, 0.8, 0});
    wait(3);
    // An item at rest gets no steps. Being returned by `within` ends its rest, and so the new
    // velocity takes effect.
    objects.within({0, 1, 0}, 1).at(0)->velocity = {2, 3, 0};
    wait(3);
    const Vec thrown = objects.find(id)->position();
    EXPECT_GT(thrown.x, 0.5);
    EXPECT_NEAR(objects.find(id)->rotation.y, 9 * 1.5, 1e-6);  // the item has turned during its rest too
    wait(3);
    // Nobody looks the item up here; the change of the nodes below must end its rest by itself.
    // The loop covers each x at which it may have landed.
    for (const int x : {0, 1, 2, 3}) map.remove({x, 0, 0});
    wait(1);
    expect_at(objects.find(id)->position(), thrown - Vec{0, 1, 0});
}

TEST_F(ObjectsTest, ItemsLastTheirTimeAndNoLonger) {
    const ObjectId id = objects.drop({0, 1, 0}, "stone 2")->id();
    // The age must survive the storing: the item still exists after 890 + 5 seconds and has gone
    // after 7 more. If waking began the count anew, it would outlast the test.
    wait(890, 1);
    Block& home = block({0, 0, 0});
    objects.put_away(home);
    // The text breaks off inside a table. It must do no harm to the good item, which is stored
    // before it and so gets the next id.
    home.objects.push_back({.type = DroppedItem::TYPE, .position = {9, 1, 0}, .data = "return {itemstring = 5, {"});
    objects.wake(home, 0);
    ASSERT_EQ(objects.entity({id.number + 1})->type(), DroppedItem::TYPE);
    EXPECT_EQ(static_cast<DroppedItem*>(objects.entity({id.number + 1}))->item(), "stone 2");
    wait(5, 1);
    EXPECT_EQ(objects.all().size(), 1U);  // the damaged item was empty and has gone
    wait(7, 1);
    EXPECT_EQ(objects.all().size(), 0U);
}

TEST_F(ObjectsTest, LooseNodesComeToRestWithTheirMetadata) {
    ItemDef grass, torch, half;
    grass.walkable = torch.walkable = false;
    grass.buildable_to = true;
    half.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 0, 0.5}});
    const NodeId chest = node("chest");
    map.set({0, 1, 0}, node("grass", grass));
    map.set({2, 1, 0}, node("torch", torch));
    map.set({4, 1, 0}, node("half", half));
    // Three landing places: grass may be replaced, so the chests end at y = 1 and 2. The torch
    // neither carries them nor gives way, so they become items. The half node carries them, so the
    // lower one ends at y = 2.
    for (const int x : {0, 2, 4}) {
        for (const int y : {6, 7}) {  // two, one above the other
            map.set({x, y, 0}, Node(chest, 3));
            map.meta({x, y, 0}).set("owner", std::to_string(y));
            map.meta({x, y, 0}).inventory().set_list("main", {"stone 5"});
            const NodeMeta& meta = map.meta({x, y, 0});
            map.remove({x, y, 0});
            objects.let_fall({x, y, 0}, Node(chest, 3), meta);
        }
    }
    wait(0.5);
    // Stores and wakes the falling nodes on their way, so node, metadata and inventory must also
    // pass through the stored form.
    for (BlockPos pos : {BlockPos{0, 0, 0}}) objects.put_away(block(pos)), objects.wake(block(pos), 0);
    wait(2);
    EXPECT_EQ(map.get({0, 1, 0}), Node(chest, 3));
    EXPECT_EQ(map.meta({0, 1, 0}).text("owner"), "6");
    EXPECT_EQ(map.meta({0, 2, 0}).inventory().get("main", 1), "stone 5");
    EXPECT_EQ(map.get({4, 2, 0}), Node(chest, 3));
    EXPECT_EQ(map.name({2, 1, 0}), "torch");
    ASSERT_EQ(objects.all().size(), 1U);
    EXPECT_EQ(static_cast<DroppedItem*>(objects.all()[0])->item(), "chest 2");
}

// ---- Rays and paths

TEST_F(ObjectsTest, RaysMeetBoxesNearestFirst) {
    ItemDef flat, door, hidden, liquid;
    flat.node_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 0, 0.5}});
    // Reaches a whole node above its own, from y = 0.5 to 2.5 at its place. The rays below pass
    // through the node above it and must still meet it.
    door.selection_box = NodeBox::of({{-0.5, -0.5, -0.5, 0.5, 1.5, -0.4}});
    hidden.pointable = false;
    liquid.liquidtype = LiquidType::source;
    liquid.pointable = false;  // as most liquids are
    map.set({0, 2, 2}, node("flat", flat));
    map.set({0, 1, 4}, node("door", door));
    map.set({0, 2, 4}, node("hidden", hidden));
    map.set({0, 2, 6}, node("water", liquid));
    map.set({0, 2, 9}, stone);
    objects.add("puppet", {0, 2, 7.5});
    const auto met = [&](Vec from, Vec to, bool with_objects = false, bool liquids = false) {
        std::string text;
        for (const RayHit& hit : objects.ray(from, to, with_objects, liquids))
            text += (hit.what.is_node() ? map.name(hit.what.under) : "object") + measured_text(hit.point) +
                    measured_text(hit.normal) + " ";
        return text;
    };
    EXPECT_EQ(met({0, 1.8, 0}, {0, 1.8, 8}), "flat(0,1.8,1.5)(0,0,-1) door(0,1.8,3.5)(0,0,-1) ");
    // At y = 2.2 the ray passes over the flat node, whose top is at 2. The hidden node is never
    // reported, and the water only because liquids are asked for.
    EXPECT_EQ(met({0, 2.2, 0}, {0, 2.2, 20}, true, true),
              "door(0,2.2,3.5)(0,0,-1) water(0,2.2,5.5)(0,0,-1) object(0,2.2,7)(0,0,-1) stone(0,2.2,8.5)(0,0,-1) ");
    EXPECT_EQ(met({0, 2, 9}, {0, 2.9, 9}), "stone(0,2,9)(0,0,0) ");
    EXPECT_EQ(met({0.3, 3.5, 2}, {0.3, 1.5, 2}), "flat(0.3,2,2)(0,1,0) ");
    const RayHit hit = objects.ray({0, 5, 9}, {0, 2, 9}).at(0);
    // `above` is the node in front of the face that was hit, here the top of the stone at y = 2.
    EXPECT_EQ(hit.what.above, (Pos{0, 3, 9}));
    EXPECT_EQ(met({0, 2, 0}, {1e9, 2, 0}), "");
    // This returns soon, though the region around the ray has billions of blocks.
    EXPECT_EQ(met({0, 9, 0}, {-30000, 30000, 30000}, true), "");
}

TEST_F(ObjectsTest, SightEndsAtTheFirstNodeThatIsNoAir) {
    Pos blocked;
    EXPECT_TRUE(objects.line_of_sight({0.2, 3, 0.1}, {-9.7, 1.2, 12.4}));
    EXPECT_FALSE(objects.line_of_sight({5, 4, 0}, {5, -4, 0}, &blocked));
    EXPECT_EQ(blocked, (Pos{5, 0, 0}));
    map.set({2, 2, 1}, stone);
    // At x = 2 the line is at z = 1.1, which lies in the node with z = 1.
    EXPECT_FALSE(objects.line_of_sight({0, 2, 0}, {4, 2, 2.2}, &blocked));
    EXPECT_EQ(blocked, (Pos{2, 2, 1}));
    EXPECT_FALSE(objects.line_of_sight({0, 2, 0}, {400, 2, 0}, &blocked));
    // Land that isn't in memory blocks the sight too; x = 32 is the first node beyond the block
    // that begins at 16.
    EXPECT_EQ(blocked, (Pos{32, 2, 0}));
}

TEST_F(ObjectsTest, PathsLeadAroundAndOverThings) {
    // A wall 13 nodes wide and 3 high between start and goal.
    for (int x = -6; x <= 6; ++x)
        for (int y = 1; y <= 3; ++y) map.set({x, y, 3}, stone);
    const auto way = [&](const PathOptions& options) { return objects.find_path({0, 1, 0}, {0, 1, 6}, options); };
    const auto around = way({});
    // Past the end of the wall at x = 7 or -7: 7 steps aside, 6 forward and 7 back make 20 steps
    // and 21 nodes. Steps are never diagonal.
    ASSERT_EQ(around.size(), 21U);
    EXPECT_EQ(around.front(), (Pos{0, 1, 0}));
    EXPECT_EQ(around.back(), (Pos{0, 1, 6}));
    for (std::size_t i = 1; i < around.size(); ++i) EXPECT_EQ(distance(around[i - 1], around[i]), 1);
    // The end of the wall is 7 nodes aside, farther than 3. With jumps of 3 the path leads
    // straight over the top, one node for each z from 0 to 6. It then needs a drop of 3 as well,
    // which `max_drop = 2` forbids.
    EXPECT_TRUE(way({.search_distance = 3}).empty());
    EXPECT_EQ(way({.search_distance = 3, .max_jump = 3}).size(), 7U);
    EXPECT_TRUE(way({.search_distance = 3, .max_jump = 3, .max_drop = 2}).empty());
    EXPECT_TRUE(objects.find_path({0, 1, 0}, {0, 1, 600}).empty());
}

}  // namespace hearthvale
