// What another key and a copy of a document have in common. Private to key_change.cpp and document_copy.cpp.
#pragma once
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"

// False, for a check that ends with it.
inline bool Tell(const TGnlFat& fat, THataTip type, const QString& text)
{
    if (fat.FHata)
        fat.FHata->Ekle(false, 0, 0, type, text);
    return false;
}
inline bool Refuse(const TGnlFat& fat, const QString& text) { return Tell(fat, THataTip::htIkaz, text); }

QString OfficialNumber(const TGnlFat& document, const TUstBilgiler& header);  // that the tax office knows; else empty
// An e-invoice says why gifts bear no VAT. The new customer may get some, or none in the place of the other one's.
void RenewExemption(TGnlFat& made, bool hadExemptGoods);
