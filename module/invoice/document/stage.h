// How far a document is.
#pragma once
class TGnlFat;

// A document is stored while it is typed, or made of others, and finished when its totals are confirmed. Until then
// nothing is posted and nobody is asked to approve it.
enum class Stage { NotStored, Unfinished, Finished };
Stage StageOf(const TGnlFat& document);

bool SaveLeavesUnfinished(const TGnlFat& document);  // somebody is still to go on in it and to confirm its totals
