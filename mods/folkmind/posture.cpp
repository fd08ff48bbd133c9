// Instructions about himself: his time, his body, what he has with him.
#include "mods/folkmind/directions.h"
#include "mods/folkmind/instructions.h"
#include "mods/folkmind/inventory.h"

namespace hearthvale {
namespace {

// He stays there, sitting, lying or on his feet, and faces that way whenever he is found there.
void settle(Mind& self, bool sits, bool lies, const std::optional<Vec>& pos, const Animation& animation) {
    Movement& movement = self.villager.npc_state.movement;
    // This has to come before the flags change, because rests depends on them. Going from sitting
    // to lying keeps the place.
    if (!sits && !lies && movement.rests()) self.body.leave_place();
    movement.is_idle = true;
    movement.is_sitting = sits;
    movement.is_laying = lies;
    movement.walking.is_walking = false;
    // Callers turn him before they call this, so the new direction is the one that is remembered
    // and that wake_up restores.
    movement.yaw = self.body.yaw();
    self.body.set_velocity({});
    if (pos) self.body.set_position(*pos);
    self.body.animate(animation);
}

}  // namespace

bool SetInstructionInterval::run(Mind& self) const {
    // Without a current process the interval is dropped. Negative values become 0.
    if (Process* const process = self.current_process()) process->instr_interval = std::max(0.0, interval);
    return !freeze;
}

void SetProcessInterval::run(Mind& self) const { self.villager.execution.scheduler_interval = std::max(0.0, interval); }

void Wait::run(Mind& self) const {
    // A time of 5 sets the interval to 4, and the queued instruction then sets it to 1, so the two
    // add up to 5. A time below 1 gives 0, and the interval ends at 1 whatever it was before.
    self.execute(SetInstructionInterval{.interval = time - 1});
    self.enqueue(SetInstructionInterval{.interval = 1});
}

bool Freeze::run(Mind& self) const {
    // When nothing is given, the present setting stays.
    if (disable_rightclick) self.villager.enable_rightclick_interaction = !*disable_rightclick;
    return !freeze;
}

void Interrupt::run(Mind& self) const { self.interrupt({new_program, new_args, interrupt_options}); }

void SetInterruptOptions::run(Mind& self) const {
    if (Process* const process = self.current_process()) process->interrupt_options = *this;
}

void SetAnimation::run(Mind& self) const {
    self.body.animate({start_frame, end_frame, frame_speed, frame_blend, frame_loop});
}

void Rotate::run(Mind& self) const {
    std::optional<int> towards = read_direction(dir);
    // The positions count only when no direction is given. If neither yields one, the yaw is used.
    if (dir.is_nothing() && start_pos && end_pos) towards = get_direction(*start_pos, *end_pos);
    self.body.set_yaw(towards ? direction_yaw(*towards) : yaw);
}

std::optional<int> WalkStep::direction(const Mind& self, const std::optional<Vec>& start) const {
    const bool orthogonal = dir == Value("random_orthogonal");
    const bool random = orthogonal || dir == Value("random") || dir == Value("random_all");
    if (!random) return read_direction(dir);
    if (!start) return {};
    // The last argument limits the choice: west keeps to the four sides, south_west admits the
    // diagonals.
    return random_dir(self.random, self.body, *start, speed, orthogonal ? west : south_west);
}

void WalkStep::run(Mind& self) const {
    const std::optional<int> towards = direction(self, start_pos);
    // A direction that was asked for but not found ends the step, so a random step without a way
    // out doesn't fall back to the yaw.
    if (!towards && !dir.is_nothing()) return;
    const Vec way = towards ? direction_step(*towards) : yaw_to_dir(yaw);
    Movement& movement = self.villager.npc_state.movement;
    // As in settle, he leaves his place while the flags still say that he rests.
    if (movement.rests()) self.body.leave_place();
    // Without a target the recorded state of walking stays as it is, and he only gets a turn and a
    // speed.
    if (target_pos) {
        movement.is_idle = movement.is_sitting = movement.is_laying = false;
        movement.walking = {.is_walking = true, .target_pos = target_pos};
    }
    self.execute(towards ? Rotate{.dir = *towards} : Rotate{.yaw = yaw});
    self.body.set_velocity(way * speed);
    self.body.animate(WALKING);
}

void Stand::run(Mind& self) const {
    // The yaw is optional, so 0 counts as given and turns him.
    if (!dir.is_nothing() || yaw) self.execute(Rotate{.dir = dir, .yaw = yaw.value_or(0)});
    settle(self, false, false, pos, STANDING);
}

void Sit::run(Mind& self) const {
    if (!dir.is_nothing()) self.execute(Rotate{.dir = dir});
    settle(self, true, false, pos, SITTING);
}

// He isn't turned, so he lies the way he sat, and stays where he is unless a position is given.
void Lay::run(Mind& self) const { settle(self, false, true, pos, LYING); }

void SetTradeList::run(Mind& self) const {
    // An item that is already listed is replaced as a whole, and items that aren't named here keep
    // their entries.
    for (const Item& item : items)
        self.villager.trader_data.trade_list[item.name] = {
            .max_item_buy_count = item.buy, .max_item_sell_count = item.sell, .amount_to_keep = item.keep};
}

void InventoryPut::run(Mind& self) const { add_item_to_inventory(self.villager, itemstring); }

void InventoryPutMultiple::run(Mind& self) const {
    for (const ItemCount& item : itemlist) add_item_to_inventory(self.villager, item.draw(self.random));
}

void InventoryTake::run(Mind& self) const { take_item_from_inventory(self.villager, itemstring); }

}  // namespace hearthvale
