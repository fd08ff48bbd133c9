/*
 * Sets up the world that the play tests share: the fixture owns the parts of the game as members,
 * wires them together, and adds a floor and one player. Actions leave their events in `feed`, and
 * `heard()` turns them into one string to compare. Members are built in the order they are
 * declared, so one that another's constructor takes must stand before it.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/base/temporary_folder.h"
#include "engine/objects/dropped_item.h"
#include "engine/play/chat.h"
#include "engine/play/player_actions.h"
#include "engine/world/block_test.h"

namespace hearthvale {

// A world of one map block: a floor of stone at y 0 with air above it, and alice in the middle. `heard()` returns the
// sounds, protection violations, chat texts and forms since its last call.
class PlayTest : public testing::Test {
protected:
    void SetUp() override {
        ItemDef stone;
        stone.groups = {{"cracky", 3}};
        node("test:stone", stone);
        // The item with the empty name is the hand, which `punch` falls back on for a wielded item
        // without capabilities of its own.
        content.override_item("", [](ItemDef& hand) {
            hand.tool_capabilities.emplace();
            hand.tool_capabilities->groupcaps["crumbly"] = {.times = {{3, 0.7}}, .uses = 0, .maxlevel = 0};
        });
        map.set_active(map.add_block(made_block({0, 0, 0})), true);
        Box{{0, 0, 0}, {15, 0, 15}}.for_each([&](Pos p) { set(p, "test:stone"); });
        alice = join("alice");
    }

    Player* join(const std::string& name) {
        Player* player = players.join(name);
        // Whoever joins is put on the same spot, so bob starts where alice was put.
        player->set_position({8, 0.5, 8});
        return player;
    }
    void node(const std::string& name, ItemDef def = {}) { content.register_node(name, std::move(def)); }
    void set(Pos pos, const std::string& name) { map.set(pos, content.id(name)); }
    void protect(std::function<bool(Pos, const std::string&)> test) {
        // The new test takes the place of the old one, which is passed in and dropped.
        rules.is_protected.replace([&](auto) { return test; });
    }
    static Pointed top_of(Pos pos) { return Pointed::node(pos, pos.above()); }

    std::string heard() {
        std::string told;
        // Taking the events empties the feed. Kinds without a line below are left out of the text.
        for (const Event& event : feed.take()) {
            if (const auto* e = std::get_if<SoundEvent>(&event)) told += "sound " + e->sound.name + "; ";
            if (const auto* e = std::get_if<ViolationEvent>(&event))
                told += "violation " + position_text(e->pos) + "; ";
            if (const auto* e = std::get_if<ChatEvent>(&event)) told += e->player + ": " + e->text + "; ";
            if (const auto* e = std::get_if<FormEvent>(&event)) told += "form " + e->form + "; ";
            if (const auto* e = std::get_if<CloseEvent>(&event)) told += "close " + e->form + "; ";
        }
        return told;
    }
    std::string lying() const {  // the dropped items in the world
        std::string items;
        for (Object* object : objects.all())
            if (auto* item = dynamic_cast<DroppedItem*>(object)) items += item->item().to_text() + "; ";
        return items;
    }

    // Declared first, so it is destroyed last, after the storage that was given its path.
    const TemporaryFolder folder;
    Log log;
    Settings settings{log};
    Clock clock;
    Random random;
    Feed feed;
    Registry content{log};
    Recipes recipes{content};
    Map map{content, clock};
    Falling falling{map, content};
    Storage storage{folder.path, log};
    Objects objects{map, content, feed, log, random, settings};
    Players players{objects, storage, true};
    Rules rules{objects, settings};
    Building building{map, content, rules, falling, feed, random, log};
    Forms forms{players, map, content, feed};
    Privileges privileges{players};
    Chat chat{players, privileges, feed};
    PlayerActions actions{map, content, recipes, objects, building, forms};
    Player* alice = nullptr;
};

}  // namespace hearthvale
