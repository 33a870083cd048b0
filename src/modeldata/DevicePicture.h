// The word by which the component that draws the printer knows what is installed. Its bits belong to that component; which
// of them an option or a source sets depends on the model.
#pragma once
#include <span>
#include "modeldata/ModelTables.h"
#include "modeldata/ModelTests.h"

enum OptionState : WORD { OPTION_STATE_CHECKED = 2, OPTION_STATE_CHECKED_LOCKED = 5 };   // MODEL_OPTION_ENTRY.wState

// Of the last finisher installed, 0 to 3. Models differ in what an inner one can do.
DWORD GetFinisherLevel(std::span<const MODEL_OPTION_ENTRY> options, bool bLargeInnerFinisher);
DWORD GetPictureFinisherLevel(MODEL_ID model, std::span<const MODEL_OPTION_ENTRY> options);

// From the installed options, or from those that are checked. Without any options listed the word is 0.
DWORD GetPictureOptionFlags(MODEL_ID model, std::span<const MODEL_OPTION_ENTRY> options, bool bByState);
// Adds the installed sources and what the model itself brings.
DWORD AddPictureSourceFlags(const MD_BASE* pBase, std::span<const MODEL_FLAG_ENTRY> sources, DWORD dwFlags);
