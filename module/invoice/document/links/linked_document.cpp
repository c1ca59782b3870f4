#include "module/invoice/document/links/linked_document.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/form_helpers.h"

TKorLinkAction DocumentLinkAction(const QString& kind, const QString& mark)
{
    const bool slip = mark.startsWith('X');  // depot transfers share their letters with warehouse slips
    switch (FirstCharOrDefault(kind, ' ').unicode()) {
    case '1': return ActSatFat;
    case '2': return ActAlisFat;
    case '3': return ActSatIrs;
    case '4': return ActAlisIrs;
    case '6': return ActMSip;
    case '7': return ActSSip;
    case '8': return slip ? ActAmbarCikis : ActDAT;
    case '9': return slip ? ActAmbarGiris : ActDAT;
    default: return ActNone;
    }
}

TKorFormLink OpenLinkedDocument(TXQuery& q, bool Hareket)
{
    const auto text = [&](const char* movement, const char* header) {
        return q.FieldByName(Hareket ? movement : header).AsString();
    };
    return TKorFormlinkFactory::GetKorLink(
        DocumentLinkAction(text("STHAR_FTIRSIP", "FTIRSIP"), text("C_YEDEK6", "YEDEK")),
        {text("FISNO", "FATIRS_NO"), text("STHAR_ACIKLAMA", "CARI_KODU")});
}
