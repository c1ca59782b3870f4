// Questions of a deed that works in one transaction.
#pragma once
#include <functional>

// A question that comes up inside takes the deed back, comes before the user while nobody waits for him, and the deed
// begins again with his answer. So it reads everything anew, and writes nothing outside of its transaction.
void AskingBetween(const std::function<void()>& deed);
