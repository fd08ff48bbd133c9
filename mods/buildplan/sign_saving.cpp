// Saves a project, or what stands between two signs, as a plan.
#include "engine/play/chat.h"
#include "engine/play/forms.h"
#include "engine/world/map.h"
#include "mods/buildplan/construction_sign.h"

namespace hearthvale {
namespace {

constexpr std::size_t LARGEST = 1'000'000;  // nodes
constexpr int DEEPEST = 20;                 // the most buried layers that `analyze_file` accepts

// The rotation in degrees that the name of the plan states, by the facing of the sign in front of the building.
constexpr const char* TURNED[] = {"90", "0", "270", "180"};

// A slash doesn't pass, so the name that `save_as` puts behind "schems/" stays a single file name
// in that folder.
bool is_plan_name(const std::string& name) {
    return std::all_of(name.begin(), name.end(), [](char c) {
        return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' || c == '_' ||
               c == '.';
    });
}

// Text that isn't a whole number counts as `otherwise`, so a mistyped height falls back on the
// usual one.
int number(const Fields& fields, const char* name, int otherwise) {
    return parse_int(field_text(fields, name)).value_or(otherwise);
}

}  // namespace

// Returns the box between the two signs without the signs themselves. Both corners move one node
// towards each other along the facing, while the other two axes keep their full extent. Signs at
// 0, 0, 0 and 6, 4, 9 that face along z give x 0 to 6, y 0 to 4 and z 1 to 8. `mark.start` must be
// set.
Box ConstructionSign::marked_area(const Mark& mark) {
    Pos near = *mark.start, far = mark.end;
    int Pos::*const along = mark.facing % 2 == 0 ? &Pos::z : &Pos::x;
    const int step = near.*along < far.*along ? 1 : -1;
    near.*along += step;
    far.*along -= step;
    return Box::spanning(near, far);
}

std::string ConstructionSign::set_end_pos(const Input& input) {
    // Replaces an earlier mark of the player together with its start, so an old start is never
    // paired with a new end.
    end_pos_list_[input.player] = {input.sign, facing(input.sign), {}};
    return {};
}

// Completes the mark that `set_end_pos` began with another sign. An empty result means success,
// otherwise it is the page with the reason.
std::string ConstructionSign::set_start_pos(const Input& input) {
    const auto refused = [](const std::string& reason) {
        return "label[0.5,3;Error while trying to set the start position:]text_area[0.8,3.6;10,2;error_msg;;" +
               escape_form(reason) + "]button[5,6;2,0.5;back;Back]";
    };
    const auto it = end_pos_list_.find(input.player);
    if (it == end_pos_list_.end()) return refused("Please mark the end position of your building first!");
    Mark& mark = it->second;
    const int looks = facing(input.sign);
    // The signs must face opposite ways: a start sign with facing 1 needs an end sign with facing
    // 3.
    if ((looks + 2) % 4 != mark.facing)
        return refused(
            "One construction sign needs to point to the front of your building, and the other one to the backside. "
            "This does not seem to be the case.");
    // Each facing allows one quadrant for the end sign: 0 wants x and z rising, 1 x rising and z
    // falling, 2 both falling, 3 x falling and z rising. These are the sides to which
    // `translate_param2_to_rotation` extends a building, so a plan is saved from where a sign with
    // this facing would place it.
    const Pos way = mark.end - input.sign;
    const bool right_of_it = looks == 0 || looks == 1 ? way.x >= 0 : way.x <= 0;
    const bool beyond_it = looks == 0 || looks == 3 ? way.z >= 0 : way.z <= 0;
    // At a distance of 1 the corners in `marked_area` would pass each other, and the box would
    // take in both signs.
    const bool between = std::abs(looks % 2 == 0 ? way.z : way.x) != 1;  // the signs aren't next to each other
    if (!right_of_it || !beyond_it || !between)
        return refused("The end position does not fit to the orientation of this construction sign.");
    // A difference of 0 passes the comparisons above, so it is refused here with a message of its
    // own.
    if (way.x == 0) return refused("Start- and end position share the same x value.");
    if (way.z == 0) return refused("Start- and end position share the same z value.");
    // Written only after the last check, so a refused attempt leaves the mark as it was.
    mark.start = input.sign;
    return {};
}

std::string ConstructionSign::abort_set_start_pos(const Input& input) {
    // The end position stays, so the player can go on with another start sign. Without a mark
    // nothing happens.
    if (const auto mark = end_pos_list_.find(input.player); mark != end_pos_list_.end()) mark->second.start.reset();
    return {};
}

// ---- Pages

std::string ConstructionSign::update_formspec_save_building(Pos sign, const std::string& player) const {
    // A player has at most one mark, and its state selects the page. The order of the tests
    // matters: the end sign gets its notice whether or not a start is set, and only the start sign
    // itself reaches the form at the end.
    const auto it = end_pos_list_.find(player);
    const Mark* mark = it == end_pos_list_.end() ? nullptr : &it->second;
    if (mark != nullptr && mark->end == sign)
        return "label[0.5,3;This construction sign marks the end position of your building. Please put]"
               "label[0.5,3.4;another construction sign in front of your building and save it with that sign.]"
               "button[5,5;2,0.5;back;Back]";
    if (mark != nullptr && mark->start && mark->start != sign)
        return "label[0.5,3;You have selected another construction sign as start position.]"
               "button[3,5;2,0.5;back;Back]button[6,5;4,0.5;abort_set_start_pos;Reset start position]";
    if (mark == nullptr || !mark->start)
        return "label[0.5,2.2;First\\, let us assume that you are facing the front of this construction sign.]"
               "label[0.5,3;Are you looking at the BACKSIDE of your building\\, and does said backside stretch]"
               "label[0.5,3.4;to the right and in front of you? Then click on the button below:]"
               "button[3.5,4;5,0.5;set_end_pos;Set this position as new end position]"
               "label[0.5,5;Have you set the end position with another construction sign using the method]"
               "label[0.5,5.4;above in the meantime? And are you now looking at the FRONT of your building\\,]"
               "label[0.5,5.8;which streches in front of you and to the right? Then click on Proceed:]"
               "button[3.5,6.4;5,0.5;set_start_pos;Proceed with saving]"
               "label[0.5,7.4;If this confuses you\\, you can also abort the process.]button[3.5,8;5,0.5;back;Abort]";

    const Box area = marked_area(*mark);
    // The height offered comes from the two signs, both included: signs at y 3 and y 7 give 5.
    const Pos size = area.size();
    // Depth runs along the facing and width across it. For signs that face along z, an area of 7 x
    // 5 x 8 is shown as 7 wide, 8 deep and 5 high.
    const bool along_z = mark->facing % 2 == 0;
    return fmt::format(
        "label[0.5,2.2;How high is your building? This does *not* include the height offset below. The]"
        "label[0.5,2.6;default value is calculated from the height difference between start and end position.]"
        "label[0.5,3.1;Total height of your building:]field[6,3.3;2,0.5;save_as_height;;{}]"
        "label[0.5,3.8;The hight offset sets how deep your building will be burried in the ground. Examples:]"
        "label[0.5,4.2;A value of -4 will include a cellar which extends 4 nodes below this construction sign.]"
        "label[0.5,4.6;A value of -1 will include the floor below the sign\\, but no cellar.]"
        "label[0.5,5;A positive value will make your building float in the air.]"
        "label[0.5,5.5;Add height offset:]field[6,5.7;2,0.5;save_as_yoff;;0]"
        "label[0.5,6.2;Without the changes entered in the input form above\\, your building will extend from]"
        "label[0.5,6.6;{} to {} and span a volume of {} (width) x {} (depth) x {} (height)]"
        "label[0.5,7.2;Please enter a descriptive filename. Allowed charcters: a-z\\, A-Z\\, 0-9\\, -\\, _\\, .]"
        "label[0.5,7.7;Save schematic as:]field[6,7.9;4,0.5;save_as_filename;;]"
        "button[2.5,8.6;2,0.5;abort_set_start_pos;Abort]button[6,8.6;4,0.5;save_as;Save building now]",
        size.y, escape_form(position_text(area.min)), escape_form(position_text(area.max)), along_z ? size.x : size.z,
        along_z ? size.z : size.x, size.y);
}

std::string ConstructionSign::name_saved_project(const Input& input) {
    // The form uses the same field and button names as the page for marked areas, so `save_as`
    // serves both. It has no height fields, as a project's box is fixed.
    const std::string& key = engine_.map.meta(input.sign).text("building_name");
    return "label[3,3;Save the current building as..]label[3,4;New filename:]field[5.5,4.2;5,0.5;save_as_filename;;" +
           escape_form(plan_name(key)) + "]button[3,5;2,0.5;no_abort;Abort]button[6,5;2,0.5;save_as;Save]";
}

// ---- Saving

std::string ConstructionSign::save_as(const Input& input) {
    // Returns an empty text, so a message can be sent and the method left in one statement.
    const auto tell = [&](const std::string& text) {
        engine_.chat.send(input.player, text);
        return std::string();
    };
    const auto& [sign, sender, player, fields] = input;
    const std::string& given = field_text(fields, "save_as_filename");
    // Without the field, or with a character that isn't allowed, nothing is saved and no message
    // is sent.
    if (!fields.contains("save_as_filename") || !is_plan_name(given)) return {};

    // The box comes from the project or from the two signs. The fields of the form only change its height and depth.
    Box area;
    const bool project = has_project(sign);
    if (project) {
        const auto box = project_box(sign);
        if (!box) return {};
        area = *box;
    } else {
        const auto mark = end_pos_list_.find(player);
        // A mark without a start also differs from the sign, so `marked_area` below can rely on a
        // start.
        if (mark == end_pos_list_.end() || mark->second.start != sign) return {};
        area = marked_area(mark->second);
        const int usual = area.size().y, height = number(fields, "save_as_height", usual),
                  offset = number(fields, "save_as_yoff", 0);
        // The offset must stay below the height, or no layer would be left: with a height of 5, an
        // offset of 4 keeps one layer and 5 none. The limits also keep the sums below from
        // overflowing.
        if (height < 1 || height > 2 * WORLD_LIMIT || offset < -WORLD_LIMIT || offset >= height)
            return tell(translate("That is no height of a building."));
        // With signs at y 10 and y 6 the usual height is 5 and the box spans 6 to 10. Entering 8
        // makes it 10 to 17, while entering 5 leaves it alone.
        if (height != usual) {  // a height that the player has changed counts from the sign upwards
            area.min.y = sign.y;
            area.max.y = sign.y + height - 1;
        }
        // Moves only the floor; the top stays. A sign at y 10 with a new height of 5 and an offset
        // of -4 gives 6 to 14, so 9 layers in all.
        area.min.y += offset;
    }
    // In that example the depth is 4. It is negative for a building that floats above the sign.
    const int depth = sign.y - area.min.y;
    // Both limits are inclusive: 100 x 100 x 100 nodes, or 20 layers below the sign, still pass.
    if (!in_world(area.min) || !in_world(area.max) || area.volume() > LARGEST || depth > DEEPEST)
        return tell(translate("A building has at most @1 nodes, and at most @2 layers below the ground.",
                              {std::to_string(LARGEST), std::to_string(DEEPEST)}));

    // "house" with a depth of 4, saved from a sign with facing 0, becomes "house_4_90".
    const std::string name = fmt::format("{}_{}_{}", given, depth, TURNED[facing(sign)]);
    const std::string key = "schems/" + name;
    if (!buildplan_.create_schematic_with_meta(area, name)) return tell(translate("The building can't be saved."));
    // The mark goes only after the plan has been written, so after a failure the player can try
    // again without marking anew.
    end_pos_list_.erase(player);
    const std::vector<std::string> path{"main", "worlds", buildplan_.save_restore.world_name(), "schems", name};
    buildplan_.build_chest.building.erase(key);  // an older building of that name
    buildplan_.build_chest.add_plan(path, key);
    // A project's sign keeps its selection, because `proceed` still reads the plan from its
    // "building_name".
    if (!project) {  // selects the new plan in the sign's menu
        set_current_path(sign, path);
        for (const char* text : {"building_name", "replace_row", "page_nr"}) engine_.map.meta(sign).set(text, "");
    }
    return tell("Created schematic '" + name + "'. Saved area from " + position_text(area.min) + " to " +
                position_text(area.max));
}

}  // namespace hearthvale
