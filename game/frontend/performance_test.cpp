#include "game/frontend/performance_test.h"

bool PerformanceTest::start(Tree&) { return false; }
