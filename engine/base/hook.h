#pragma once

#include <functional>
#include <utility>
#include <vector>

namespace hearthvale {

template <class Signature>
class Hook;

// One operation that packages may replace while the game runs. Callers always go through the hook.
template <class R, class... A>
class Hook<R(A...)> {
public:
    using Function = std::function<R(A...)>;

    Hook() = default;  // until its owner sets it
    Hook(Function f) : f_(std::move(f)) {}

    R operator()(A... arguments) const { return f_(std::forward<A>(arguments)...); }

    // The new function is made from the former one, which it may call:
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

// What packages want to hear about, called in the order in which they asked.
template <class R, class... A>
class Callbacks<R(A...)> {
public:
    using Function = std::function<R(A...)>;

    void add(Function f) { functions_.push_back(std::move(f)); }

    // Calls them all. With a result: whether one of them answered true.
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
    // Asks one after the other, until one answers something: that is the result.
    R oldest_first(A... arguments) const {
        for (const auto& f : functions_)
            if (R answer = f(arguments...)) return answer;
        return {};
    }
    // Asks the newest first, until one answers true.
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
