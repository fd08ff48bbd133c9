#pragma once

#include <concepts>
#include <memory>
#include <string>
#include <utility>

namespace hearthvale {

// A text that never changes. Copies share one string, even on different threads.
class SharedText {
public:
    SharedText() = default;
    SharedText(std::convertible_to<std::string> auto&& text)
        : text_(std::make_shared<const std::string>(std::forward<decltype(text)>(text))) {}

    const std::string& to_text() const {
        static const std::string none;
        return text_ ? *text_ : none;
    }
    bool operator==(const SharedText& other) const { return text_ == other.text_ || to_text() == other.to_text(); }

private:
    std::shared_ptr<const std::string> text_;
};

}  // namespace hearthvale
