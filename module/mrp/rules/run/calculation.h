// The calculation of material planning: which stocks are lacking on which days, and what to order or to produce.
#pragma once
#include "module/mrp/rules/run/records.h"
#include <functional>

namespace mrp {

// Each stock is netted once: products before their parts, and earlier days first. "ids" tell the codes of suppliers to
// the calendars, and of stocks to the user. "Devam" is asked before each stock: it throws to cancel the run.
TSonuc Hesapla(
    const TGirdi& Girdi, const TPlanTakvimleri& Takvimler, const TTextIds& ids,
    const std::function<void()>& Devam = [] {});

}  // namespace mrp
