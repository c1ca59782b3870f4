// What the paper of an e-document says beside the document.
#pragma once
#include "module/core/settings/declared_params.h"
class UblNode;

// The values by which a telephone checks the paper, as the tax authority wants them in the square code.
QString SquareCodeOf(const UblNode& document);

extern const TSpecialParam ArchiveDraftsUnmarked, DraftsUnmarked;
