// Special accounts: each debit is closed by the credits that paid it.
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/data/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static bool IsSpecialAccount(const TGnlFat& fat) { return fat.Ust.Cari.hesaptutmasekli.toUpper() == 'K'; }

// Two cases reach the account here: a closed invoice where the parameter asks for it, and an open
// invoice with a collection, whatever the parameter says.
bool TGnlFat::KapaliFaturaCariyeYaz() const { return (Prm.KAPALIFATURACARI == 'E' && IsFatura() && Ust.Tipi == ftKapali) || Ust.AcikFaturaTahsilat; }
bool TGnlFat::AcikFaturaTahsilatOzelHesap() const { return Ust.AcikFaturaTahsilat && ReadSettingBool("FATURA", "ACIKFATURAOZELHESAP"); }

// An open invoice closes against what the customer has paid already: that is chosen in the program of the special accounts.
bool TGnlFat::OzelHesapKapat(TComponent*)
{
    if (KrediKartiVar())
        return false;
    return KapaliFaturaCariyeYaz() && KapaliFaturaOtoOzelHesKapYap();
}

bool TGnlFat::KapaliFaturaOtoOzelHesKapYap()
{
    // Closing needs exactly two movement keys, one for the debit and one for the credit. With any
    // other number nothing is written and the result is false.
    if (!IsSpecialAccount(*this) || FCariIncKeyList.size() != 2)
        return false;
    const bool sale = Ust.FtIrSip == afSFat;
    // Foreign currency is used only if the customer is marked for it and the document has a
    // foreign total above zero.
    const QString amount = FloatToSQLStr(Ust.DovizTut > 0 && Ust.Cari.yedek1 == 'E' ? Ust.DovizTut : Ust.GenelToplam);
    // On a sale the first key is the debit and the second the credit; on other invoices it is the
    // other way round.
    const QString debit = QString::number(FCariIncKeyList[sale ? 0 : 1].toInt()), credit = QString::number(FCariIncKeyList[sale ? 1 : 0].toInt());
    FQuery.Execute("Insert Into OZELHESAP (BORCNO, ALACAKNO, TUTAR, TUTAR_ALACAK) Values (" + QStringList{debit, credit, amount, amount}.join(", ") + ')');
    return true;
}

bool TGnlFat::OzelhesapKapatmaYapilmis(TXQuery& q)
{
    // A new document is ruled out before the query runs. One movement with a closed amount above
    // zero is enough for true.
    return !IsYeni() && IsFatura() && IsSpecialAccount(*this) && Prm.OzelhesapKontrol == 'E'
        && q.RecSQL("Select CARI_KOD From CAHAR Where ENT_REF_KEY = " + QuotedSQLStr(BelgeEntegrefkey()) + " And KAPATILMIS_TUTAR > 0");
}
