#pragma once
struct Slipway;

// The open decks from the wheelhouse to the ship's sides. The slipway's batches stand in the room's frame.
void wings(Slipway&);
