// Special accounts: each debit is closed by the credits that paid it. After a save OzelHesapKapat is the one to call:
// an open invoice is closed by the user's choice, one paid at once by the rows of its payment, and a cash invoice,
// whose payment stands behind each movement, by itself.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/banking/rules/open_items/closing_pairs.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "platform/base/errors.h"

static bool IsSpecialAccount(const TGnlFat& fat) { return fat.Ust.Cari.hesaptutmasekli.toUpper() == 'K'; }

static const TSpecialParam collectionClosesItems{
    "FATURA", "ACIKFATURAOZELHESAP", 43418, "A payment that comes with an open invoice asks which items it"};

bool TDocumentAccounts::KapaliFaturaCariyeYaz() const
{
    return (Prm.KAPALIFATURACARI == 'E' && document.IsFatura() && Ust.Tipi == ftKapali) || Ust.AcikFaturaTahsilat;
}
bool TDocumentAccounts::AcikFaturaTahsilatOzelHesap() const
{
    return Ust.AcikFaturaTahsilat && collectionClosesItems.IsOn();
}

// What its payment closes by itself. A correction may have left the invoice's movements as they were.
static QStringList ClosedMovements(const TGnlFat& fat)
{
    QStringList keys = fat.Accounts.FCariIncKeyList;
    if (!keys.isEmpty() || !IsSpecialAccount(fat)
        || (fat.Ust.Tipi != ftKapali && !fat.Accounts.AcikFaturaTahsilatOzelHesap()))
        return keys;
    TXQuery q;
    for (q.RecSQL(Sql("Select INC_KEY_NUMBER From CAHAR Where ENT_REF_KEY = %1 And HAREKET_TURU <> 'D'",
             fat.BelgeEntegrefkey()));
         !q.Eof(); q.Next())
        keys += q.Fields(0).AsString();
    return keys;
}

// What closes an open invoice is chosen in the program of the special accounts. A payment that came with the document
// closes it by itself.
bool TDocumentAccounts::OzelHesapKapat(TComponent* owner)
{
    if (document.IsFatura() && IsSpecialAccount(document) && !FCariIncKeyList.isEmpty() && Ust.Tipi != ftKapali
        && !AcikFaturaTahsilatOzelHesap())
        return ::OzelHesapKapat(Ust.Cari.Kod, AltFatGC[Ust.FtIrSip] == 'C', -1, FCariIncKeyList, owner);
    if (const bool collected = document.Cards.KrediKartiVar(); collected || document.Cards.FirmaKrediKartiVar()) {
        TKKObject& payment = collected ? document.Cards.FKKObject : document.Cards.FirmaKKObject;
        payment.FInputRec.CariIncKeyNoList = ClosedMovements(document);
        payment.OzelHesapKapatmaIslemleri();
        return true;
    }
    return KapaliFaturaCariyeYaz() && KapaliFaturaOtoOzelHesKapYap();
}

// Each movement of a cash invoice is closed by its payment, which was written after it.
bool TDocumentAccounts::KapaliFaturaOtoOzelHesKapYap()
{
    if (!IsSpecialAccount(document) || FCariIncKeyList.isEmpty() || FCariIncKeyList.size() % 2)
        return false;
    std::vector<TPaidMovement> rows;
    for (int i = 0; i < FCariIncKeyList.size(); i += 2)
        rows.push_back({FCariIncKeyList[i].toInt(), {FCariIncKeyList[i + 1].toInt()}});
    CloseByPayments(rows);
    return true;
}

bool TDocumentAccounts::OzelhesapKapatmaYapilmis(TXQuery& q)
{
    return IsStored(document) && document.IsFatura() && IsSpecialAccount(document) && Prm.OzelhesapKontrol == 'E'
        && q.RecSQL("Select CARI_KOD From CAHAR Where ENT_REF_KEY = " + QuotedSQLStr(document.BelgeEntegrefkey())
            + " And KAPATILMIS_TUTAR > 0");
}
