#include "game/frontend/performance_test.h"

bool PerformanceTest::can_run(Tree&) { return false; }
bool PerformanceTest::start(Tree&) { return false; }
