#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/form_helpers.h"
#include "module/ui/links/link_actions.h"

TKorFormLink OpenLinkedDocument(TXQuery& q, bool Hareket)
{
    const auto text = [&](const char* movement, const char* header) {
        return q.FieldByName(Hareket ? movement : header).AsString();
    };
    const QChar kind = FirstCharOrDefault(text("STHAR_FTIRSIP", "FTIRSIP"), ' ');
    // depot transfers share their letters with warehouse slips
    const bool slip = text("C_YEDEK6", "YEDEK").startsWith('X');
    const TKorLinkAction action = kind == '1' ? ActSatFat
        : kind == '2'                         ? ActAlisFat
        : kind == '3'                         ? ActSatIrs
        : kind == '4'                         ? ActAlisIrs
        : kind == '6'                         ? ActMSip
        : kind == '7'                         ? ActSSip
        : kind == '8'                         ? slip ? ActAmbarCikis : ActDAT
        : kind == '9'                         ? slip ? ActAmbarGiris : ActDAT
                                              : ActNone;
    return TKorFormlinkFactory::GetKorLink(action, {text("FISNO", "FATIRS_NO"), text("STHAR_ACIKLAMA", "CARI_KODU")});
}
