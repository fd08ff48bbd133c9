#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace hearthvale {

template <class Signature>
class Hook;

// A function that packages may replace while the game runs. It is always called through the hook.
template <class R, class... A>
class Hook<R(A...)> {
public:
    using Function = std::function<R(A...)>;

    Hook() = default;  // must not be called until its owner has set a function
    Hook(Function f) : f_(std::move(f)) {}

    R operator()(A... arguments) const { return f_(std::forward<A>(arguments)...); }

    // Replaces the function. `make` gets the former function, which the new one may call:
    //     is_protected.replace([](auto former) { return [=](Pos p, ...) { return former(p, ...); }; });
    template <class Make>
    void replace(Make make) {
        f_ = make(std::move(f_));
    }

private:
    Function f_;
};

template <class Signature>
class Callbacks;

// Functions that other code adds in order to be told of an event. They are called in the order in which they were
// added, except by `newest_first`.
template <class R, class... A>
class Callbacks<R(A...)> {
public:
    using Function = std::function<R(A...)>;

    void add(Function f) { functions_.push_back(std::move(f)); }

    // Calls all functions. If they return a value, returns the first that converts to true, or else a
    // default-constructed one.
    R operator()(A... arguments) const {
        if constexpr (std::is_void_v<R>) {
            for (const auto& f : functions_) f(arguments...);
        } else {
            R any{};
            for (const auto& f : functions_)
                if (R answer = f(arguments...); answer && !any) any = answer;
            return any;
        }
    }
    // Calls the functions until one returns a value that converts to true, and returns that value.
    R oldest_first(A... arguments) const {
        for (const auto& f : functions_)
            if (R answer = f(arguments...)) return answer;
        return {};
    }
    // Calls the functions, the newest first, until one returns true. Returns whether one did.
    bool newest_first(A... arguments) const {
        for (auto f = functions_.rbegin(); f != functions_.rend(); ++f)
            if ((*f)(arguments...)) return true;
        return false;
    }
    bool empty() const { return functions_.empty(); }

private:
    std::vector<Function> functions_;
};

}  // namespace hearthvale
