// Gives out handles for things that the platform keeps open.
#pragma once
#include <cstdint>
#include <mutex>
#include <new>
#include <optional>
#include <shared_mutex>
#include <vector>

namespace platform {

// A handle carries its place and how often the place had served before, so a closed one stays unknown for good.
// Tables with different marks don't take each other's handles.
template<class Thing>
class HandleTable {
public:
    explicit HandleTable(unsigned tableMark) : mark(tableMark) {}

    void* Add(Thing thing) {
        const std::unique_lock guard(lock);
        if (unused.empty()) {
            if (places.size() >> INDEX_BITS) throw std::bad_alloc();
            places.emplace_back();
            unused.push_back(places.size() - 1);
        }
        const std::size_t index = unused.back();
        unused.pop_back();
        places[index].thing = std::move(thing);
        return HandleOf(index);
    }

    std::optional<Thing> Find(const void* handle) const {
        const std::shared_lock guard(lock);
        const std::size_t index = IndexOf(handle);
        return index < places.size() ? places[index].thing : std::nullopt;
    }

    std::optional<Thing> Remove(const void* handle) {
        const std::unique_lock guard(lock);
        const std::size_t index = IndexOf(handle);
        return index < places.size() ? Empty(index) : std::nullopt;
    }

    std::vector<Thing> RemoveAll() {
        const std::unique_lock guard(lock);
        std::vector<Thing> things;
        for (std::size_t index = 0; index < places.size(); index++) {
            if (places[index].thing) things.push_back(*Empty(index));
        }
        return things;
    }

private:
    struct Place {
        std::uint64_t round = 0;
        std::optional<Thing> thing;
    };
    static constexpr unsigned MARK_BITS = 4, INDEX_BITS = 20;

    void* HandleOf(std::size_t index) const {
        return reinterpret_cast<void*>((places[index].round << INDEX_BITS | index) << MARK_BITS | mark);
    }
    std::size_t IndexOf(const void* handle) const {
        const std::size_t index = reinterpret_cast<std::uintptr_t>(handle) >> MARK_BITS & ((std::size_t{1} << INDEX_BITS) - 1);
        return index < places.size() && HandleOf(index) == handle ? index : places.size();
    }
    std::optional<Thing> Empty(std::size_t index) {
        std::optional<Thing> thing = std::move(places[index].thing);
        places[index].thing.reset();
        places[index].round++;
        unused.push_back(index);
        return thing;
    }

    const std::uintptr_t mark;
    mutable std::shared_mutex lock;
    std::vector<Place> places;
    std::vector<std::size_t> unused;
};

}   // namespace platform
