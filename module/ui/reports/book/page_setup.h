// Margins, header, footer and print options of a classic book.
#pragma once
#include "module/ui/reports/book/report_book.h"

// The texts of header and footer, remembered for a report by the report extension library:
//     bool SayfaDuzeniOku(TBasisClass&, TPageTexts&)      void SayfaDuzeniSakla(TBasisClass&, const TPageTexts&)
struct TPageTexts {
    using TCells = std::array<std::array<TText<40>, 3>, 4>;  // four lines: left, centre, right
    QString ReportUnqId;
    TCells HCells, FCells;
};

void ShowPageSetup(IRaporBook& book, const QString& reportCaption, const QString& reportId);
// "{SayfaNo} / {ToplamSayfa}" gives "&P / &N". The user is asked about a placeholder that means nothing.
QString TranslatePlaceholders(QString text);
