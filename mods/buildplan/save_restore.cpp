#include "mods/buildplan/save_restore.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/base/errors.h"
#include "engine/base/text.h"
#include "tools/package_files.h"

namespace hearthvale {
namespace {

constexpr std::string_view ENDINGS[] = {".vxp", ".schematic", ".vc", ".meta", ".vcm"};

bool is_plan_file(const std::string& path) {
    return std::any_of(std::begin(ENDINGS), std::end(ENDINGS), [&](std::string_view e) { return path.ends_with(e); });
}

bool of_world(const std::string& path) { return path.starts_with("schems/"); }

// In the packages' folder; nothing for a path that leads out of it.
std::optional<std::filesystem::path> package_file(const std::string& path) {
    const std::filesystem::path relative(path);
    if (relative.is_absolute() || path.find('\0') != std::string::npos ||
        std::find(relative.begin(), relative.end(), "..") != relative.end())
        return {};
    return package_files() / relative;
}

}  // namespace

void SaveRestore::save_data(const std::string& name, const Value& data) { files_.write(name, data.serialize()); }

Value SaveRestore::restore_data(const std::string& name) {
    auto data = files_.read_table(name);
    if (!data) log_.info("[save_restore] Error: Savefile '" + escape_log(name) + "' not found.");
    return data ? std::move(*data) : Value::table();
}

std::optional<std::string> SaveRestore::read_file(const std::string& path) const {
    if (!is_plan_file(path)) return {};
    if (of_world(path)) return files_.read(path);
    const auto file = package_file(path);
    if (!file || !std::filesystem::is_regular_file(*file)) return {};
    std::ifstream in(*file, std::ios::binary);
    return std::string(std::istreambuf_iterator<char>(in), {});
}

bool SaveRestore::write_plan(const std::string& path, const Schematic& plan) {
    const std::string name = path + ".vxp";
    try {
        if (of_world(name)) {
            files_.write(name, plan.to_bytes());
            return files_.read(name).has_value();
        }
        const auto file = package_file(name);
        if (file) plan.write(*file);
        return file.has_value();
    } catch (const WorldError& error) {
        log_.error(error.what());
        return false;
    }
}

}  // namespace hearthvale
