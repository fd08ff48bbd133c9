#pragma once

#include <stdlib.h>

#include <filesystem>
#include <string>

namespace hearthvale {

// A new, empty folder that is removed together with this object. Each gets its own name, so that tests and benchmarks
// can run at the same time.
class TemporaryFolder {
public:
    TemporaryFolder() : path(make()) {}
    ~TemporaryFolder() { std::filesystem::remove_all(path); }
    TemporaryFolder(const TemporaryFolder&) = delete;
    TemporaryFolder& operator=(const TemporaryFolder&) = delete;

    const std::filesystem::path path;

private:
    static std::filesystem::path make() {
        std::string name = std::filesystem::temp_directory_path() / "hearthvale_XXXXXX";
        if (mkdtemp(name.data()) == nullptr) throw std::runtime_error("can't make the folder " + name);
        return name;
    }
};

}  // namespace hearthvale
