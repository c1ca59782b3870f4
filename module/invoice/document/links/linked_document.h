// The program that opens a stored document.
#pragma once
#include "module/ui/links/link_actions.h"

TKorLinkAction DocumentLinkAction(const QString& kind, const QString& mark);  // FTIRSIP and YEDEK of its header
