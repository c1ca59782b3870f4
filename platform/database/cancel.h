// Ending a statement that another thread waits for.
#pragma once
#include <thread>

namespace db {
// The statement fails in its thread; nothing happens when none is running.
void CancelStatementOf(std::thread::id thread);
}
