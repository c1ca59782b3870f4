// The calculation of material planning: which stocks are lacking on which days, and what to order or to produce.
#pragma once
#include "module/mrp/rules/run/records.h"

namespace mrp {

// Each stock is netted once: products before their parts, and earlier days first. "ids" tell the codes of suppliers to
// the calendars, and of stocks to the user.
TSonuc Hesapla(const TGirdi& Girdi, const TPlanTakvimleri& Takvimler, const TTextIds& ids);

}  // namespace mrp
