#pragma once

#include "engine/objects/entity.h"

namespace hearthvale {

// An item stack that lies in the world. It falls, joins equal items, can be picked up, and disappears after a while.
class DroppedItem : public Entity {
public:
    static constexpr const char* TYPE = "__builtin:item";
    static EntityDef def();

    explicit DroppedItem(Objects& objects);

    const ItemStack& item() const { return item_; }
    // Replaces the stack. Without a new stack, only updates what follows from the present one, such as its look.
    virtual void set_item(std::optional<ItemStack> stack);

    // Whether the item falls and rolls by itself. Otherwise it joins no others and isn't picked up in passing. Carts
    // switch this off for items that they carry.
    bool rolls() const { return properties().physical; }
    void set_rolls(bool rolls);

    void on_activate(const std::string& data, double seconds_away) override;
    void on_step(double dtime, const Contacts& contacts) override;
    double idle() const override;
    void on_rested(double seconds) override;
    bool on_punch(const Punch& punch, int damage) override;
    std::string static_data() const override;
    std::map<std::string, std::string> own() const override;

protected:
    ItemStack item_;

private:
    friend class Objects;

    void leave_wall();
    void join_others();
    // Moves the stack of `other` into that of `older`, if they are alike and have room in one stack.
    static void join(DroppedItem& older, DroppedItem& other);
    void give_to(Inventory& inventory);

    double age_ = 0;
    double since_look_ = 0;  // seconds since the item last looked for a wall around it and for items to join
    std::size_t looks_ = 0;  // how many times it has looked for items to join
    bool full_ = false;      // no other item can join it
    bool alone_ = false;     // the item lies still and has found nothing to join
};

}  // namespace hearthvale
