// May the customer owe this much more? Sales invoices, waybills and orders are held against his limit. Two fields of
// the document carry the answer on: FMusteriRisk, his risk without it, and FRiskOnay, that somebody has to approve it.
// The checks before a save set them, and the save asks again with the total that it writes.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/database/errors.h"

static bool IsCash(TFatTip type) { return type == ftKapali || type == ftMuhtelIf; }

// Documents that are loaded without a posting date are posted on their own.
static const QDateTime& PostingDay(const TUstBilgiler& u)
{
    // The result refers into the header that was passed in, so it must not outlive it.
    return IsZeroDate(u.Entegre_Trh) ? u.Tarih : u.Entegre_Trh;
}

// The values are compared with numbers stored in the RISKDAVRAN columns, so their order is part of
// the data: a stored 2 means rbApproval. A number beyond the last one is treated like rbRefuse,
// because Evaluate has no branch for it.
enum TRiskBehaviour { rbRefuse, rbNoRisk, rbApproval, rbLongerTerm, rbNoControl };

// Fields are read by position: BehaviourOf takes 0 to 2, the limit is 3, and ByLimits appends the
// position as 4. A new column may only go behind these, and ByLimits must then follow.
static const QString kLimits = "Select SIPRISKDAVRAN, IRSRISKDAVRAN, FATRISKDAVRAN, RISKLIMITI";
static QString OfCustomer(const TCariKodu& code) { return " From CARISK Where CARIKOD = " + QuotedSQLStr(code); }
static int BehaviourOf(TXQuery& limits, TAltFat kind)
{
    return limits.Fields(kind == afSFat ? 2 : kind == afSIrs ? 1 : 0).AsInteger();
}

// Runs on the query it is given and so replaces the row that was there; callers read what they
// need first. No row counts as 0.
static double Calculated(TXQuery& q, const QString& function, const QStringList& arguments)
{
    return q.RecSQL("Select " + SQLOwnerPrefix() + function + '(' + arguments.join(',') + ')'
               + (IsOracleOrAS400Database() ? " From Dual" : ""))
        ? q.Fields(0).AsFloat()
        : 0;
}

// What the position holds of open documents, by the customer's share for them; no more than this document takes of them
// now: a saved one has taken its former total.
static QString OpenInRisk(const TGnlFat& fat, bool orders, const QStringList& numbers)
{
    const TUstBilgiler& u = fat.Ust;
    // A new document of 500 takes 500. A saved one that grows from 300 to 500 takes 200, and one
    // that shrinks takes 0 instead of a negative amount.
    const double taken = std::max(u.GenelToplam - (fat.Onaylandimi() ? fat.EskiUst.GenelToplam : 0), 0.0);
    // Gives SQL text, not a number. SIPRISKO and IRSRISKO are columns of the row around it, so it
    // works only inside a select from CARISK. With 400 open, 500 taken and a share of 50, it comes
    // to Least(400, 500) * 50 / 100 = 200. An empty share counts as 0.
    return numbers.isEmpty()
        ? QString("0")
        : Sql("Least(Coalesce((Select Sum(GENELTOPLAM * K_OPEN_SHARE(FTIRSIP, SUBE_KODU, FATIRS_NO, CARI_KODU, %1))"
              " From %2 And CARI_KODU = %3 And FATIRS_NO In %4), 0), %5) * Coalesce(%6, 0) / 100",
            SqlPiece{orders ? "KAPATILMIS" : "Null"},
            SqlPiece{
                orders ? "SIPAMAS Where FTIRSIP = '6' And TIPI Is Distinct From 1" : "FATUIRS Where FTIRSIP = '3'"},
            u.Cari.Kod, numbers, taken, SqlPiece{orders ? "SIPRISKO" : "IRSRISKO"});
}

SqlPiece BilledInRisk(const TGnlFat& fat)
{
    QStringList numbers, keys;
    if (fat.FAltFat == afSFat && ConvertsWaybills(fat))
        fat.FGnlKalemler.NumaraListesi(numbers, true, nullptr);
    // The key is the prefix, the waybill's number and the customer's code in this order, cut at 50
    // characters. It must equal ENT_REF_KEY exactly, or the debit is not found.
    for (const QString& number : numbers)
        keys += ("013" + number + fat.Ust.Cari.Kod).left(50);
    // Debits that waybills have already put on the account are taken in full, not by the
    // customer's share, but never for more than the invoice's total.
    const QString onAccount = fat.Prm.IRS_CARI == 'E' && !keys.isEmpty()
        ? Sql(" + Least(Coalesce((Select Sum(BORC) From CAHAR Where ENT_REF_KEY In %1), 0), %2)", keys,
            fat.Ust.GenelToplam)
        : QString();
    return {'(' + OpenInRisk(fat, false, numbers) + onAccount + ')'};
}

// Beside what it bills: the orders that it is made of, and a waybill that was stored before it was finished. A saved
// document that grows takes from what is left of its orders and waybills.
static SqlPiece CountedInRisk(const TGnlFat& fat)
{
    const bool saved = fat.Onaylandimi();
    QStringList orders, waybills;
    // The second argument of NumaraListesi chooses the numbers: false collects those of orders,
    // true those of waybills.
    if (saved || fat.Save.Converts == Origin::Orders || fat.Flagler.contains(fgYukToIrs))
        fat.FGnlKalemler.NumaraListesi(orders, false, nullptr);
    if (saved && fat.FAltFat == afSFat)
        fat.FGnlKalemler.NumaraListesi(waybills, true, nullptr);
    else if (!saved && fat.FAltFat == afSIrs)
        waybills += fat.Ust.FatIrs_No;
    return {BilledInRisk(fat).text + " + " + OpenInRisk(fat, true, orders) + " + " + OpenInRisk(fat, false, waybills)};
}

namespace {
// One check of one document, alive for a single call since it holds references into it. ByLimits
// is the normal road and hands its figures to Evaluate, which writes the answer into fat.Risk.
// ByCard is the substitute when the database fails, and leaves those fields alone. The customer
// asked about may differ from the one in the header.
class RiskCheck {
public:
    RiskCheck(TGnlFat& document, const TCariKodu& customer, bool withTotal, bool preliminary, bool typeSwitched)
        : fat(document), u(document.Ust), customer(customer), customerChanged(document.Ust.Cari.Kod != customer),
          withTotal(withTotal), preliminary(preliminary), switched(typeSwitched)
    {}
    bool ByLimits();
    bool ByCard();
private:
    void Stop(const QString& text) const
    {
        if (fat.FHata)
            fat.FHata->Ekle(preliminary, 0, 0, THataTip::htAcik, text);
    }
    bool AlreadyInProforma();
    bool Evaluate(int behaviour, double limit, double position);
    QString Whose() const;
    QString Explanation(double amount, double position, bool approval) const;
    TGnlFat& fat;
    TUstBilgiler& u;
    const TCariKodu customer;
    const bool customerChanged, withTotal, preliminary, switched;
};
}

bool RiskCheck::ByLimits()
{
    TXQuery& q = fat.FQuery;
    // In its final check an order names itself to the function. Evaluate relies on that: it takes
    // the stored total off the position for invoices and waybills, but not for orders.
    const bool withoutOrder = u.FtIrSip == afSSip && !preliminary;
    const QString order = withoutOrder ? "'S'," + QuotedSQLStr(u.FatIrs_No) : QString("NULL,NULL");
    const QString position = ", " + SQLOwnerPrefix() + "CARISKBUL('E','TOP',CARIKOD," + SQLDateLiteral(PostingDay(u))
        + ',' + order + ')';
    // The document's total takes the place of what its sources held in the position. A waybill
    // that counted with 400 and is invoiced for 400 lowers the position by 400 and adds 400, so
    // the customer's risk stays as it was. Without the total nothing may be subtracted.
    const bool takes = withTotal && !preliminary && u.FtIrSip != afSSip;
    const QString counted = takes ? " - (" + CountedInRisk(fat).text + ')' : QString();
    if (!q.RecSQL(kLimits + position + counted + OfCustomer(customer) + " And " + Approved().text)) {
        Stop((customerChanged && !customer.isEmpty() ? customer : u.Cari.Kod) + ' ' + Msg(3203, "has no risk limits.")
            + "\r\n" + Msg(3202, "Define them in the program of risk"));
        return false;
    }
    // The figures are handed over as plain values because Evaluate runs further statements on the
    // same query.
    return Evaluate(BehaviourOf(q, u.FtIrSip), q.Fields(3).AsFloat(), q.Fields(4).AsFloat());
}

// Looks at the first line only and matches its order number and position with the proforma lines
// of this customer. When a row is found, Evaluate counts the document's total as 0.
bool RiskCheck::AlreadyInProforma()
{
    const TGnlKalem* first = fat.FGnlKalemler.IlkKalem();
    return NeededSession().Module() == 48 && u.FtIrSip == afSIrs && u.Tipi == ftIhracat && first
        && !first->STra_SIPNUM.isEmpty()
        && fat.FQuery.RecSQL("Select 1 From PROFORMATRA Where STHAR_SIPNUM = " + QuotedSQLStr(first->STra_SIPNUM)
            + " And STHAR_FTIRSIP = 'P' And STHAR_ACIKLAMA = " + QuotedSQLStr(customer)
            + " And STRA_SIPKONT = " + QString::number(first->STra_SIPKONT));
}

QString RiskCheck::Whose() const  // a run over many customers stops here, too
{
    const QString code = customerChanged ? customer : u.Cari.Kod;
    return (code + ' ' + (code == u.Cari.Kod ? QString(u.Cari.Isim) : QString())).trimmed() + ": ";
}

QString RiskCheck::Explanation(double amount, double position, bool approval) const
{
    const auto whole = [](double value) { return ' ' + FormatAmount(value, {.decimals = 0}); };
    QString text = Whose() + Msg(969, "The customer's risk limit is exceeded.");
    // A preliminary check has not counted the document's total, so its message names no amounts.
    if (!preliminary)
        text += "\r\n\r\n" + Msg(3195, "Document total:") + whole(amount) + "\r\n" + Msg(3194, "Customer's risk:")
            + whole(position) + "\r\n" + Msg(967, "Total risk:") + whole(amount + position);
    return approval ? text + "\r\n" + Msg(5461, "The document will be sent for risk") : text;
}

bool RiskCheck::Evaluate(int behaviour, double limit, double position)
{
    TXQuery& q = fat.FQuery;
    // FRiskOnay still set from an earlier check means that the user has been told, so the message
    // is not repeated. It is cleared here and set again only at the end, so each early return
    // leaves no approval pending.
    const bool dynamic = fat.Risk.DinamikRiskVarMi(), saved = fat.Onaylandimi() && !customerChanged,
               told = std::exchange(fat.Risk.FRiskOnay, false);
    fat.Risk.FMusteriRisk = 0;
    // While this is true, DinamikRiskKontrol has nothing to ask, except for orders with certain
    // flags.
    fat.Risk.FDinamikBelgeToplam = !dynamic && withTotal;
    int furtherDays = 0;
    if (!preliminary && (u.FtIrSip == afSFat || u.FtIrSip == afSIrs) && !u.KosulKodu.isEmpty()
        && q.RecSQL("Select RISKSIZICINVADE From KOSGENEL Where KOSUL_KOD = " + QuotedSQLStr(u.KosulKodu)))
        furtherDays = q.Fields(0).AsInteger();
    // Days without risk from the payment condition go before the customer's own setting. This has
    // to precede the next test, because it also replaces rbNoRisk and rbNoControl.
    if (furtherDays > 0)
        behaviour = rbLongerTerm;
    if (behaviour == rbNoRisk || behaviour == rbNoControl)
        return true;

    double amount = withTotal && !preliminary && !dynamic && !(saved && switched) ? u.GenelToplam : 0;
    // A saved invoice that goes from 300 to 500 with a position of 1000 is judged as 700 + 500 =
    // 1200. A saved document that has switched its type gets neither step: its position is judged
    // as it stands.
    if (saved && !switched && u.FtIrSip != afSSip)
        position -= fat.EskiUst.GenelToplam;  // its stored total is in the position
    if (AlreadyInProforma())
        amount = 0;
    // Stored after the subtraction, because DinamikRiskKontrol adds the document's own risk to it
    // again.
    fat.Risk.FMusteriRisk = position;
    // Nothing is refused here. A position of -250 with 30 further days records 250 as the amount
    // that may have the longer term; RiskAsanlariVadele reads it later.
    if (behaviour == rbLongerTerm) {
        if (position < 0)
            u.RiskYapisi = {.ArtiVade = furtherDays, .RiskDegeri = -position};
        return true;
    }
    // A saved document that stays equal or shrinks passes even if the customer is over his limit,
    // so that it can still be corrected downwards.
    const bool grew = !saved || switched || u.GenelToplam > fat.EskiUst.GenelToplam;
    if (dynamic)
        fat.Risk.FDinamikBelgeToplam = !grew;  // nothing new to ask about after the save
    const bool within = !grew || amount + position - RiskLimitTutar(u.FtIrSip, u.Cari.kull6n, limit) <= 0;
    if (!within && !told)
        Stop(Explanation(fat.Flagler.contains(fgYukToIrs) ? u.GenelToplam : amount, position, behaviour == rbApproval));
    // For approval the result is false as well. Only this flag tells a caller that the document is
    // to be approved and not refused.
    fat.Risk.FRiskOnay = behaviour == rbApproval && !within;
    return within;
}

// Without the limits the customer's card decides.
bool RiskCheck::ByCard()
{
    const TCariMas& card = u.Cari;
    const bool isNew = !fat.Onaylandimi();
    const double amount = isNew && withTotal && !preliminary ? u.GenelToplam : 0;
    // With musteri_risk_borcalac on 'E' the four risk amounts are left out and the account balance
    // alone counts. A balance of 900 - 400, risks of 100 and a new document of 200 make 800; a
    // TEMINATI of 300 leaves 500 to compare with RISK_SINIRI.
    double position = amount
        + (fat.Prm.musteri_risk_borcalac == 'E' ? 0 : card.CARISK + card.CCRISK + card.SARISK + card.SCRISK);
    position += card.CM_BORCT - card.CM_ALACT;
    if (!isNew && card.CM_BORCT > card.CM_ALACT)
        position += u.GenelToplam - fat.EskiUst.GenelToplam;
    const double over = position - card.TEMINATI;
    if (over <= card.RISK_SINIRI)
        return true;
    const auto line = [](int text, double value) { return InvoiceText(text) + "  " + FormatAmount(value) + "\r\n"; };
    Stop(Whose() + Msg(969, "The customer's risk limit is exceeded.") + "\r\n\r\n" + line(966, card.TEMINATI)
        + line(967, over) + line(968, card.RISK_SINIRI - over));
    // An order is reported but goes on; invoices and waybills are stopped.
    return u.FtIrSip == afSSip;
}

bool TCustomerRisk::MusteriRiskKontrol(
    bool BelgeToplaminiDahilEt, bool OnKontrol, const TCariKodu& CKod, TFatTip FatTipi, bool RiskKontroluYapma)
{
    // Cleared before any return, so that a longer term from a former check cannot reach this
    // document.
    Ust.RiskYapisi = {};
    const TAltFat kind = Ust.FtIrSip;
    // The first test is a range, so it depends on the order in which TAltFat declares the kinds
    // between afAlTalep and afSatTeklif.
    if ((kind >= afAlTalep && kind <= afSatTeklif) || (kind == afSFat && (IsReturn(Ust.Tipi) || IsReturn(FatTipi)))
        || RiskKontroluYapma)
        return true;
    // Cash documents add nothing, unless they are about to become open ones.
    const bool opened = FatTipi != ftBos && FatTipi != Ust.Tipi && Ust.Tipi == ftKapali && !IsCash(FatTipi);
    // Two ways to switch: a cash document is about to become an open one, or it already is open
    // while its stored version was cash. In both the stored total was not part of the open risk.
    const bool switched = opened || (FatTipi == ftBos && Ust.Tipi == ftAcik && EskiUst.Tipi == ftKapali);
    if ((IsCash(Ust.Tipi) && !opened) || (kind != afSFat && kind != afSIrs && kind != afSSip)
        || !IsCariRisk(Prm.MUSTERI_RISK_UYARISI, {}, Ust.Cari.RiskCari)) {
        FRiskOnay = false;  // whoever had the document before
        return true;
    }
    RiskCheck check(document, CKod, BelgeToplaminiDahilEt, OnKontrol, switched);
    // Only database errors lead to the customer's card; any other exception leaves this method.
    try {
        return check.ByLimits();
    } catch (const EKorDataBaseError&) {  // behind a savepoint: an open transaction goes on
        return check.ByCard();
    }
}

static const TSpecialParam riskOfOpenItems{"FATURA", "DINAMIKRISK", 44402,
    "The dynamic risk is checked on sales waybills too, and not only", TSpecialParam::Text};

// Orders are always dynamic and waybills follow the switch, but invoices need the exact value
// "FAT". Evaluate uses this to leave the total out of its amount and let DinamikRiskKontrol judge
// it.
bool TCustomerRisk::DinamikRiskVarMi() const
{
    return Ust.FtIrSip == afSSip || (Ust.FtIrSip == afSIrs && riskOfOpenItems.IsOn())
        || (Ust.FtIrSip == afSFat && riskOfOpenItems.Value() == "FAT");
}

// Needs MusteriRiskKontrol to have run on the same object before: FDinamikBelgeToplam decides
// whether to ask at all, and FMusteriRisk is the part of the risk without this document.
bool TCustomerRisk::DinamikRiskKontrol()
{
    const TAltFat kind = Ust.FtIrSip;
    const bool asked = !FDinamikBelgeToplam
        || (kind == afSSip && Flagler.contains(fgDorbex) && Flagler.contains(fgRiskKontrol));
    if (!asked || (kind != afSFat && kind != afSIrs && kind != afSSip) || Flagler.contains(fgYukToIrs)
        || !IsCariRisk(Prm.MUSTERI_RISK_UYARISI, {}, Ust.Cari.RiskCari))
        return true;
    TXQuery q;
    if (!q.RecSQL(kLimits + OfCustomer(Ust.Cari.Kod)))
        return true;  // the check before the save has refused customers without limits
    // Behaviour and limit are read now because Calculated reuses q and its row is gone afterwards.
    const int behaviour = BehaviourOf(q, kind);
    const double limit = q.Fields(3).AsFloat();
    if (behaviour == rbNoRisk || behaviour == rbNoControl || behaviour == rbLongerTerm)
        return true;
    const double own = Calculated(q, "DINAMIKSIPIRSCARISKBUL",
        {"'E'",
            kind == afSSip       ? "'SIP'"
                : kind == afSIrs ? "'IRS'"
                                 : "'FAT'",
            QuotedSQLStr(Ust.Cari.Kod), SQLDateLiteral(PostingDay(Ust)), "'S'", QuotedSQLStr(Ust.FatIrs_No)});
    // With 500 of its own, 700 of other risk and a limit of 1200 the result is 0, which is still
    // within.
    const bool within = own + FMusteriRisk - RiskLimitTutar(kind, Ust.Cari.kull6n, limit) <= 0;
    FRiskOnay = behaviour == rbApproval && !within;
    return within;
}

// Holds only when the check found an amount free of risk and days to go with it, and the document
// has no payment code of its own.
bool TCustomerRisk::RiskAsanlariVadele() const
{
    return (Ust.FtIrSip == afSFat || Ust.FtIrSip == afSIrs) && Ust.RiskYapisi.ArtiVade > 0
        && Ust.RiskYapisi.RiskDegeri > 0 && Ust.OdeKod.trimmed().isEmpty();
}
