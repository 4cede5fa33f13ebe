#pragma once

#include <cstdint>

namespace tavrin {

// Commands of menus that the online room carries out.
enum class PublisherCommand : uint32_t { kRefreshRanks, kRefreshPlayers, kShowGamerCard };

// That room sets this at its start.
using PublisherCommandHandler = void(PublisherCommand command);
void SetPublisherCommandHandler(PublisherCommandHandler* handler);

}  // namespace tavrin
