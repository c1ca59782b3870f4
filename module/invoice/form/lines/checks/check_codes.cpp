// Whether the codes of a line exist, and where it needs one.
#include "module/conditions/order_references.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_store.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/ledger/accounts.h"
using namespace line_editor;

void LineStore::CheckCodes() const
{
    if (f.DovTip && line.STra_DOVTIP > 0)
        Require(Known("currency", QString::number(line.STra_DOVTIP),
                    [&] { return GetDovizIsim(*f.Query, line.STra_DOVTIP); }),
            1712, f.DovTip);
    const bool mayLackAccount = line.MuhasebeKodu.isEmpty() && (IsOrder(kind) || IsRequestOrOffer(kind));
    if (f.MuhasebeKodu && prm.ServicesHaveAccounts() && IsHizmetKodu(line.STra_KOD) && !mayLackAccount)
        CheckAccount();
    if (OneOf(header.FtIrSip, {afSFat, afSIrs, afSSip, afSatTalep, afSatTeklif}) && prm.FIAT_KONTROLU == 'E')
        f.PriceFields->CheckAgainstLastPurchase(f.Query, line.STra_KOD, line.Yapkod);
    if (document.Hediye)
        CheckPoints();
    if (f.EkAlan2 && IsReturn(document.Ust.Tipi) && document.UkraynaFaturasiMi() && !line.Ekalan1.isEmpty())
        Require(
            OrderExistsForDirection({line.Ekalan1, header.Cari.Kod, QChar(AltFatGC[header.FtIrSip])}), 3252, f.EkAlan2);
    if (f.AmbarEkAcik)
        CheckSlipAccount();
    if (f.Proje)
        Require(
            Known("project", line.ProjeKodu, [&] { return ProjectExists(*f.Query, line.ProjeKodu); }), 1724, f.Proje);
    if (f.stra_PlasKod)
        Require(
            Known("salesperson", line.Plasiyer_Kodu, [&] { return SalespersonExists(*f.Query, line.Plasiyer_Kodu); }),
            5258, f.stra_PlasKod);
}

void LineStore::CheckAccount() const
{
    QString code = line.MuhasebeKodu, name;
    if (!CheckAccountCode(code, name, f.Query, false))
        Refuse((line.MuhasebeKodu.isEmpty() ? QString() : line.MuhasebeKodu + ": ") + Message(1714), f.MuhasebeKodu);
    line.MuhasebeKodu = code;
}

// Gifts are paid with points that the customer has been given.
void LineStore::CheckPoints() const
{
    const bool any = f.Query->RecSQL(
        "Select Sum(F_Yedek1) From Cahar Where Cari_Kod = " + QuotedSQLStr(header.Cari.Kod));
    const double given = any ? std::abs(f.Query->Fields(0).AsFloat()) : 0,
                 needed = document.Accounts.PuanToplami(true) + line.STra_GCMIK * line.PuanDeger;
    if (given < needed)
        Refuse(Msg(2074, "There are not enough points for the") + "\r\n" + Msg(2072, "Points needed") + ':'
            + FormatAmount(needed) + "\r\n" + Msg(2075, "Points available") + ':' + FormatAmount(given));
}

// Where the goods of a slip go.
void LineStore::CheckSlipAccount() const
{
    const bool asked = AsksCostCentre(f), expense = header.CikisYeri == 'M';
    QString name;
    if ((asked || (!expense && header.CikisYeri != 'A'))
        && !GetMasrafAciklama(*f.Query, header.CikisYeri, line.Ekalan, false, name))
        Refuse(Msg(1721, "There is no code %s.").replace("%s", line.Ekalan), f.AmbarEkAcik);
    if (asked && !name.isEmpty())
        line.MuhasebeKodu = name;
    if (expense && f.MuhasebeKodu && NeededSession().Company().MhHesEnt == 'E')
        CheckAccount();
    if (expense && f.MuhRefKod)
        Require(LedgerReferenceExists(*f.Query, line.ReferansKodu), 1716, f.MuhRefKod);
}

// The codes of a line that another branch delivers must exist there.
void LineStore::CheckOtherBranch() const
{
    TXQuery& q = *f.Query;
    const int branch = line.Stra_SubeKodu;
    Require(q.RecSQL("Select Isletme_Kodu,MerkezMi From TblSubeler Where Sube_Kodu = " + QString::number(branch)
                + " And Aktif = 'E'"),
        2247);
    const int unit = q.Fields(0).AsInteger();
    const bool headOffice = q.Fields(1).AsString().startsWith('E');
    const TBasisClass& session = NeededSession();
    QString there;
    if (branch != session.Branch() || session.Company().IsletmeKodu)
        there += " And Isletme_Kodu In (-1," + QString::number(unit) + ')';
    if (!headOffice)
        there += " And Sube_Kodu In (-1," + QString::number(branch) + ')';
    const auto exists = [&](const QString& table, const QString& column, const QString& code, int message,
                            const QString& where) {
        Require(
            q.RecSQL("Select " + column + " From " + table + " Where " + column + " = " + QuotedSQLStr(code) + where),
            message);
    };
    exists("TblCaSabit", "Cari_Kod", header.Cari.Kod, 2251, there);
    exists("TblStSabit", "Stok_Kodu", line.STra_KOD, 2249, there);
    const QString ofUnit = Sql(" And Coalesce(Isletme_Kodu,%1) = %1", unit);  // a row without one serves all
    if (f.Proje)
        exists("Proje", "Proje_Kodu", line.ProjeKodu, 1724,
            session.Company().IsletmeKodu || unit != 32767 ? ofUnit : QString());
    if (f.stra_PlasKod)
        exists("CariPlasiyer", "Plasiyer_Kodu", line.Plasiyer_Kodu, 5258, there);
    if (f.Stra_Kosul && !line.Stra_KosulK.isEmpty())
        exists("KosulMas", "Kosul_Kod", line.Stra_KosulK, 2253, ofUnit);
    if (f.MuhRefKod)
        exists("TblMuhaRef", "Grup_Kod", line.ReferansKodu, 2255,
            headOffice ? QString() : Sql(" And Sube_Kodu In (-1,%1)", branch));
    if (f.SubeKodu && !isNew && f.FEskiKalem.Stra_SubeKodu != branch)
        Require(f.FEskiKalem.TesMik <= 0 && f.FEskiKalem.TesMFMik <= 0, 2258);
}

static const TSpecialParam referenceMustExist{
    "FATURA", "MUHREFKODKONTROL", 43722, "Where documents ask for a reference code, that of each line"};

void LineStore::CheckServiceReference() const
{
    const bool invoice = document.IsFatura();
    if (prm.RefSor != 'E' && !(prm.ServicesHaveAccounts() && invoice))
        return;
    const bool service = IsHizmetKodu(line.STra_KOD);
    const auto known = [&] {
        return !line.ReferansKodu.isEmpty() && Known("reference", line.ReferansKodu, [&] {
            return LedgerReferenceExists(*f.Query, line.ReferansKodu);
        });
    };
    const bool serviceWithoutAccount = prm.ServicesHaveAccounts() && service && line.MuhasebeKodu.isEmpty()
        && !IsOrder(header.FtIrSip);
    const bool strict = prm.ServicesHaveAccounts() && prm.RefSor == 'E' && !IsOrder(header.FtIrSip)
        && referenceMustExist.IsOn();
    if (serviceWithoutAccount || (strict && !known())
        || (prm.RefSor == 'E' && !service && line.MuhasebeKodu.isEmpty() && !known()))
        Refuse(Msg(1716, "There is no such reference code."), f.MuhRefKod);
}
