// The header of a purchase names one project. Where the goods of its waybills came for that and for others, too, each
// line without a project of its own is of that of its goods.
#pragma once
#include "module/invoice/document/document.h"

// Before the first save; returned are lines to be added.
bool AreOfSeveralProjects(const TGnlFat& invoice);
std::vector<TGnlKalem> ShareByProjects(TGnlFat& invoice);
