// Answers of features that are not in use yet. A real body in any other file takes the place of one: delete its line here.
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "platform/base/errors.h"
#pragma GCC diagnostic ignored "-Wunused-parameter"

UNTIL_BUILT double GetStokPhBakiye(const TMaliyetSorgusu& Sorgu) { return 0; }
