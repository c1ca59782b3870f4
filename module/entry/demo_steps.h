// Work that is done once in the life of a company, in steps: where the program is ended, its next start goes on. What
// is done stands in korvan.schema_files, as "edocuments sent", for the company in force.
#pragma once
#include <functional>

bool IsDemoStepDone(const char* step);
bool NoteDemoStep(const char* step);  // false: it was noted before

// All of it is done, or nothing.
void DoWhole(const char* step, const std::function<void()>& work);
// Its pieces are committed one by one, and each looks first whether it is there.
void DoInPieces(const char* step, const std::function<void()>& work);
