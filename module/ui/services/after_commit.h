// What leaves the house waits for the commit: a deed that is rolled back has told nobody.
#pragma once
#include <functional>

// Outside a transaction the work is done at once and may raise. Otherwise it follows the commit, which its failure
// cannot undo: the user reads the reason.
void AfterCommit(std::function<void()> work);
// For a caller who has committed himself: a failure is told in the same way, and stops nothing that follows.
void AfterSaved(const std::function<void()>& work);
