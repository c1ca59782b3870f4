/*
 * Turns the current row of a query into a link that opens its document; the flag tells whether the
 * row has the columns of a movement or of a header.
 */
#include "module/ui/links/link_actions.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/form_helpers.h"

TKorFormLink OpenLinkedDocument(TXQuery& q, bool Hareket)
{
    const auto text = [&](const char* movement, const char* header) {
        return q.FieldByName(Hareket ? movement : header).AsString();
    };
    return TKorFormlinkFactory::GetKorLink(
        DocumentLinkAction(text("STHAR_FTIRSIP", "FTIRSIP"), text("C_YEDEK6", "YEDEK")),
        {text("FISNO", "FATIRS_NO"), text("STHAR_ACIKLAMA", "CARI_KODU")});
}
