// Special accounts: each debit is closed by the credits that paid it. After a save OzelHesapKapat is the one to call:
// an open invoice is closed by the user's choice, one paid by card by the rows of its card, and a cash invoice, whose
// payment stands behind each movement, by itself.
#include "module/banking/rules/cards/card_object.h"
#include "module/banking/rules/open_items/closing_entry.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_lists.h"
#include "platform/base/errors.h"
#include "platform/database/joined_transaction.h"

static bool IsSpecialAccount(const TGnlFat& fat) { return fat.Ust.Cari.hesaptutmasekli.toUpper() == 'K'; }

bool TGnlFat::KapaliFaturaCariyeYaz() const
{
    return (Prm.KAPALIFATURACARI == 'E' && IsFatura() && Ust.Tipi == ftKapali) || Ust.AcikFaturaTahsilat;
}
bool TGnlFat::AcikFaturaTahsilatOzelHesap() const
{
    return Ust.AcikFaturaTahsilat && ReadSettingBool("FATURA", "ACIKFATURAOZELHESAP");
}

// What closes an open invoice is chosen in the program of the special accounts. A payment that came with the document
// closes it by itself.
bool TGnlFat::OzelHesapKapat(TComponent* owner)
{
    if (IsFatura() && IsSpecialAccount(*this) && !FCariIncKeyList.isEmpty() && Ust.Tipi != ftKapali
        && !AcikFaturaTahsilatOzelHesap())
        return ::OzelHesapKapat(Ust.Cari.Kod, AltFatGC[Ust.FtIrSip] == 'C', -1, FCariIncKeyList, owner);
    if (KrediKartiVar()) {
        FKKObject->FInputRec.CariIncKeyNoList = FCariIncKeyList;
        FKKObject->OzelHesapKapatmaIslemleri();
        return true;
    }
    return KapaliFaturaCariyeYaz() && KapaliFaturaOtoOzelHesKapYap();
}

// Each movement of a cash invoice is closed by its payment, which was written behind it. Two of which somebody has
// closed a part since the save are left alone.
bool TGnlFat::KapaliFaturaOtoOzelHesKapYap()
{
    if (!IsSpecialAccount(*this) || FCariIncKeyList.isEmpty() || FCariIncKeyList.size() % 2)
        return false;
    const bool inForeign = Ust.DovizTut > 0 && Ust.Cari.yedek1 == 'E';
    db::JoinedTransaction transaction(Database());
    HoldMovements("INC_KEY_NUMBER In (" + FCariIncKeyList.join(',') + ')');
    const QString amount = inForeign ? "DOVIZ_TUTAR" : "BORC+ALACAK";
    for (int i = 0; i < FCariIncKeyList.size(); i += 2) {
        const QString movement = FCariIncKeyList[i], payment = FCariIncKeyList[i + 1];
        const bool sale = Ust.FtIrSip == afSFat;
        FQuery.Execute("Insert Into OZELHESAP (BORCNO, ALACAKNO, TUTAR, TUTAR_ALACAK) Select "
            + QStringList{sale ? movement : payment, sale ? payment : movement, amount, amount}.join(", ")
            + " From CAHAR Where INC_KEY_NUMBER = " + movement
            + " And (Select Count(*) From TBLCAHAR Where INC_KEY_NUMBER In (" + movement + ", " + payment
            + ") And Coalesce(KAPATILMIS_TUTAR, 0) = 0) = 2");
    }
    transaction.commit();
    return true;
}

bool TGnlFat::OzelhesapKapatmaYapilmis(TXQuery& q)
{
    return IsStored(*this) && IsFatura() && IsSpecialAccount(*this) && Prm.OzelhesapKontrol == 'E'
        && q.RecSQL("Select CARI_KOD From CAHAR Where ENT_REF_KEY = " + QuotedSQLStr(BelgeEntegrefkey())
            + " And KAPATILMIS_TUTAR > 0");
}
