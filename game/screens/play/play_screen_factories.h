#pragma once

namespace tavrin {

// Registers the screens that aren't made from files: games of each kind, their options, and the
// ways into a match.
void RegisterPlayScreenFactories();

}  // namespace tavrin
