#pragma once

#include "game/engine/numbered_message.h"

namespace tavrin {

// Makers of the messages that players of a match send each other.
RefPtr<NumberedMessage> CreateSessionStateMessage();
RefPtr<NumberedMessage> CreateRoundStartMessage();
RefPtr<NumberedMessage> CreateHandScoredMessage();
RefPtr<NumberedMessage> CreatePlayerUpdate();
RefPtr<NumberedMessage> CreatePlayerTurnMessage();
RefPtr<NumberedMessage> CreatePlayerStatsRecord();

}  // namespace tavrin
