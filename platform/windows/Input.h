// Which windows a person's deeds reach.
#pragma once
#include <optional>
#include "platform/windows/MessageQueue.h"

namespace platform {

std::optional<MSG> FindReceiver(const MessageQueue& queue, const Input& input);   // nothing: it reaches none
void NoteInput(InputState& state, const Input& input, const MSG& message);        // keys that are down, the pointer's place

}   // namespace platform
