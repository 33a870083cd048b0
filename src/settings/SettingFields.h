// How the members of the settings' records become fields.
#pragma once
#include <algorithm>
#include <cmath>
#include "settings/Settings.h"

inline bool HasDevMode(const Settings& settings) { return settings.pDevMode; }
inline bool HasMain(const Settings& settings) { return settings.pMain; }
inline bool HasMainAndModel(const Settings& settings) { return settings.pMain && settings.pModel; }
inline bool HasSetup(const Settings& settings) { return settings.pSetup; }

template<class Member>
Member ToMember(double value) {
    if constexpr (std::is_floating_point_v<Member>) return static_cast<Member>(value);
    constexpr double LIMIT = 9e18;   // cut to a whole number; a member takes its low bits
    return std::isnan(value) ? Member{} : static_cast<Member>(static_cast<LONGLONG>(std::clamp(value, -LIMIT, LIMIT)));
}

// The members are parts of packed records, bit fields among them: only their names reach them.
#define FIELD_OF(exists, pBlock, member) FIELD_IN(exists, pBlock, pBlock, member)
#define FIELD_IN(exists, pBlock, pBlockToChange, member)                                                                                 \
    SettingField {                                                                                                                       \
        exists, [](const Settings& settings) -> double { return settings.pBlock->member; }, [](const Settings& settings, double value) { \
            settings.pBlockToChange->member = ToMember<std::remove_cvref_t<decltype(settings.pBlock->member)>>(value);                   \
        }                                                                                                                                \
    }
// For members that mean "yes" by any value but 0.
#define FLAG_OF(exists, pBlock, member)                                                          \
    SettingField {                                                                               \
        exists, [](const Settings& settings) -> double { return settings.pBlock->member != 0; }, \
            [](const Settings& settings, double value) { settings.pBlock->member = value != 0; } \
    }
#define DEVMODE_FIELD(member) FIELD_OF(HasDevMode, pDevMode, member)
#define MAIN_FIELD(member) FIELD_OF(HasMain, pMain, member)
#define SETUP_FIELD(member) FIELD_IN(HasSetup, pSetup, pSetupToChange, member)
