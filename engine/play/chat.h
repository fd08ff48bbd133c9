#pragma once

#include <functional>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/base/feed.h"
#include "engine/base/hook.h"
#include "engine/objects/players.h"

namespace hearthvale {

struct PrivilegeDef {
    std::string description;
    bool give_to_singleplayer = true;
    bool give_to_admin = true;
    // These run before the change takes effect.
    std::function<void(const std::string& player)> on_grant;
    std::function<void(const std::string& player)> on_revoke;

    static void fields(auto& r, auto&& field) {
        field("description", r.description);
        field("give_to_singleplayer", r.give_to_singleplayer);
        field("give_to_admin", r.give_to_admin);
        field("on_grant", r.on_grant);
        field("on_revoke", r.on_revoke);
    }
};

// Registers privileges, and grants them to players.
class Privileges {
public:
    explicit Privileges(Players& players);

    void add(const std::string& name, PrivilegeDef def);
    bool known(const std::string& name) const { return defs_.contains(name); }
    const std::vector<std::string>& names() const { return order_; }
    const PrivilegeDef& def(const std::string& name) const { return defs_.at(name); }

    bool has(const std::string& player, const std::string& privilege) const;
    // Change the privileges of a player who is in the world. They return false when there is no such player or
    // privilege.
    bool grant(const std::string& player, const std::string& privilege);
    bool revoke(const std::string& player, const std::string& privilege);

private:
    Players& players_;
    std::map<std::string, PrivilegeDef> defs_;
    std::vector<std::string> order_;
};

struct ChatCommand {
    std::string name;
    std::string params;
    std::string description;
    std::set<std::string> privs;
    // Returns what the player is told, or "" for nothing.
    std::function<std::string(const std::string& player, const std::string& parameters)> func;

    static void fields(auto& r, auto&& field) {
        field("name", r.name);
        field("params", r.params);
        field("description", r.description);
        field("privs", r.privs);
        field("func", r.func);
    }
};

class Chat {
public:
    Chat(Players& players, Privileges& privileges, Feed& feed);

    void add(ChatCommand command);  // replaces a command of the same name
    const std::vector<ChatCommand>& commands() const { return commands_; }

    // Sends a text to one player. Does nothing when he isn't here.
    void send(const std::string& player, const std::string& text);
    void send_all(const std::string& text);

    // Handles a line that a player types: "/command parameters", or a message to everybody.
    void typed(Player& player, const std::string& line);

private:
    // Shows the player a line for each command that he may use and whose line contains `text`. Returns false when there
    // is none.
    bool help(const std::string& player, const std::string& text);

    Players& players_;
    Privileges& privileges_;
    Feed& feed_;
    std::vector<ChatCommand> commands_;
};

}  // namespace hearthvale
