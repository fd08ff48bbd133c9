/*
 * Keeps the definitions of privileges and changes which of them a player holds. Both changes need
 * a player that can be found and a known privilege, and run the definition's callback before the
 * player's set is altered.
 */
#include "engine/play/chat.h"

namespace hearthvale {

Privileges::Privileges(Players& players) : players_(players) {}

void Privileges::add(const std::string& name, PrivilegeDef def) {
    // Adding a known name again replaces its definition but keeps its place in the order.
    if (!known(name)) order_.push_back(name);
    defs_[name] = std::move(def);
}

bool Privileges::has(const std::string& player, const std::string& privilege) const {
    const Player* p = players_.find(player);
    return p && p->privileges.contains(privilege);
}

bool Privileges::grant(const std::string& player, const std::string& privilege) {
    Player* p = players_.find(player);
    if (!p || !known(privilege)) return false;
    // Granting what he already has succeeds without another callback.
    if (p->privileges.contains(privilege)) return true;
    if (const auto& on_grant = def(privilege).on_grant) on_grant(player);
    p->privileges.insert(privilege);
    return true;
}

bool Privileges::revoke(const std::string& player, const std::string& privilege) {
    Player* p = players_.find(player);
    if (!p || !known(privilege)) return false;
    if (!p->privileges.contains(privilege)) return true;
    // The callback still finds the privilege in place.
    if (const auto& on_revoke = def(privilege).on_revoke) on_revoke(player);
    p->privileges.erase(privilege);
    return true;
}

}  // namespace hearthvale
