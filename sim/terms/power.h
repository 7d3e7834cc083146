#pragma once

// What feeds a ship's lamps and her bridge: batteries alone, the emergency generator, the mains.
enum class Power { none, emergency, main };
