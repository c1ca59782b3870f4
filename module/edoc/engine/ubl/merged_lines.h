// Like lines of a document are one in its e-document.
#pragma once
#include <vector>
class TGnlFat;

// Once the totals are calculated, which stay as they are: the first of them takes quantities and amounts of the others.
// Answers the places that the remaining lines had.
std::vector<int> MergeLikeLines(TGnlFat& document);
