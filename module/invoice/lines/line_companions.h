// What hangs on the keys of lines goes with them: KalemEkleriniSil (line_rules.h) for whoever knows the keys. The texts
// stay the same from document to document, so the server keeps them.
#pragma once
#include "module/invoice/document/header_record.h"
#include "platform/database/connection.h"

std::vector<db::Bound> CompanionsGone(TAltFat kind, const std::vector<int>& lines);
