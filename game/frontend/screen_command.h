#pragma once

#include <cstdint>

namespace tavrin {

// Menu commands that `online/` carries out.
enum class PublisherCommand : uint32_t { kRefreshRanks, kRefreshPlayers, kShowGamerCard };

// It sets this at the start.
using PublisherCommandHandler = void(PublisherCommand command);
void SetPublisherCommandHandler(PublisherCommandHandler* handler);

}  // namespace tavrin
