#pragma once

// After loading a map: the system gets what was needed for that alone. Takes a tenth of a second or more.
void give_back_memory();
