// What the parts of document_fields.cpp have in common: the document, and its numbers as they are printed.
#pragma once
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/ui/designs/design_data.h"

struct TFieldGroup {
    explicit TFieldGroup(const TGnlFat& d) : document(d), u(d.Ust), lines(d.FGnlKalemler) {}
    TAltFat Kind() const { return u.FtIrSip; }
    TDesignNumber Number(double value, TNDSType kind) const { return {value, document.NDSVal[kind]}; }
    TDesignNumber Money(long double value) const { return Number(document.TutarYuvarla(double(value)), ndstTutar); }

    const TGnlFat& document;
    const TUstBilgiler& u;
    const TGnlKalemler& lines;
};

QString PrintedCurrencyName(int currency);  // 0: none
