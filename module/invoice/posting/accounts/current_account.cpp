// The movements of a document on the customer's account: one, or one an instalment, a due date or a project.
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/writing/procedure_call.h"
#include "module/invoice/document/checks/customer_risk.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/accounts/customer_movement.h"
#include "module/invoice/posting/accounts/document_accounts.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/ledger/own_texts.h"

namespace {
// Posts one header to the account. The calls go NothingToPost, Prepare, Write: Prepare fills
// `move` with what the movements share, then Write picks one of four shapes, which set amount,
// date or project in that same `move` before CaharSatiriYaz sends it. What one part sets therefore
// stays for the next, unless it is set again. An object serves for a single posting, as `written`
// is not reset.
class CurrentAccountPosting {
public:
    CurrentAccountPosting(TGnlFat& document, const TUstBilgiler& header, bool dueRows, bool net, bool vat)
        : fat(document), u(header), withDueRows(dueRows), netAmounts(net), vatRow(vat)
    {}
    bool NothingToPost() const;
    void Prepare(const QString& key, const TGnlFatNo& waybill, const TCariKodu& customer);
    void Write();
private:
    bool Has(TFlag flag) const { return fat.Flagler.contains(flag); }
    bool Incoming() const { return AltFatGC[fat.FAltFat] == 'G'; }
    bool Returned() const { return IsReturn(u.Tipi); }
    bool ByProject() const { return NeededSession().State().ProjeUygulamasiVar == 'E'; }
    // Lets a total of 0 reach the account, where WriteProjects would otherwise skip its empty
    // parts.
    bool EmptyAllowed() const { return u.GenelToplam == 0 && ZeroReachesAccount.IsOn(); }
    QString Description(const TGnlFatNo& waybill);
    void Currency();
    long double Owed(const TGnlKalem& line) const
    {
        // The VAT row goes before the net amounts: with both flags set, only the VAT of the line
        // counts.
        return KalemCariTutari(fat, line, vatRow ? TCariPay::Kdv : netAmounts ? TCariPay::Net : TCariPay::Toplam);
    }
    void Put(double amount);
    void Part(double amount);
    void WriteInstalments();
    void WriteDueDates();
    void WriteProjects();
    void CaharSatiriYaz();
    void DueRow(int number, int days, double share, double amount, const QString& report, const QString& project);

    TGnlFat& fat;
    // The header that the caller of CariyeIsle chose. It need not be the document's own, so totals
    // and dates are read from here, while lines and settings come from `fat`.
    const TUstBilgiler& u;
    const bool withDueRows, netAmounts, vatRow;
    TCariHareketRecord move;
    TKendiMetinleri ownTexts{fat};
    bool isVat = false, isOtv = false;  // a movement of the tax alone
    TCariKodu vatAccount;
    double inForeign = 0;     // the total
    long double written = 0;  // of the total, by parts
};
}

bool CurrentAccountPosting::NothingToPost() const
{
    // A free document passes only with the setting on and fgDekIhrIth set; CaharSatiriYaz then
    // writes it with amounts of 0.
    const bool free = Has(fgBedelsizFat) && !(ZeroReachesAccount.IsOn() && Has(fgDekIhrIth));
    return u.Numune || fat.FTemporary || Has(fgCariyeYazma) || free || fat.IsTalepTeklif();
}

// The first currency among the lines is that of the document. Transfers go at cost, in lira, also to a branch whose
// account is kept in a currency.
void CurrentAccountPosting::Currency()
{
    // DovizTutarSifirla belongs to the document's accounts, not to this object. Once
    // CaharSatiriYaz has set it for a free invoice, later postings of the same document stop here
    // too.
    if (fat.Prm.DOVIZ_TAKIP != 'E' || fat.Accounts.DovizTutarSifirla)
        return;
    const TKalemListesi& lines = fat.FGnlKalemler.KlmList();
    const auto foreign = std::ranges::find_if(lines, [](const TGnlKalemPtr& line) { return line->STra_DOVTIP != 0; });
    move.DOVIZ_TURU = Has(fgKurFarkiFat) ? u.DovizTip : foreign == lines.end() ? 0 : (*foreign)->STra_DOVTIP;
    inForeign = u.DovizTut;
    // Asked only when no currency was found so far. It needs move.CARI_KOD, which Prepare has to
    // set first. At a rate of 32, a transfer of 3,200 is 100 in the account's currency.
    if (TXQuery account; !move.DOVIZ_TURU && fat.FAltFat == afDepo
        && account.RecSQL(
            Sql("Select DOVIZ_TIPI From TBLCASABIT Where CARI_KOD = %1 And DOVIZLIMI = 'E'", QString(move.CARI_KOD)))) {
        move.DOVIZ_TURU = account.Fields(0).AsInteger();
        const TRateRequest rate{.currency = move.DOVIZ_TURU, .day = u.Tarih, .customer = move.CARI_KOD};
        if (move.DOVIZ_TURU)
            inForeign = RoundToDecimals(u.GenelToplam / NeedRate(rate, move.CARI_KOD), fat.NDSVal[ndstDovTutar]);
    }
    if (move.DOVIZ_TURU)
        move.DOVIZ_TUTAR = std::abs(inForeign);
}

static const TSpecialParam closedInvoiceText{
    "FATURA", "KAPALIFATACIK", 43725, "Text of closed invoices on the customer's account.", TSpecialParam::Text},
    shortAccountText{"FATURA", "CAHARACIKLAMA", 43726, "Movements on the customer's account do not name the waybill."};

// Later choices replace earlier ones, so the order of the steps is their rank: a waybill number
// beats the text of closed invoices, the header's own text beats both, and a depot transfer drops
// even the code in brackets. It also sets isVat and isOtv, on which Prepare and Write rely
// afterwards.
QString CurrentAccountPosting::Description(const TGnlFatNo& waybill)
{
    const QString returned = Returned() ? Msg(3093, "Return") + ' ' : QString();
    const bool order = fat.IsSiparis();
    QString text = returned + InvoiceText(Incoming() ? order ? 3096 : 3097 : order ? 3094 : 3095);
    if (const QString closed = closedInvoiceText.Value(); u.Tipi == ftKapali && !closed.isEmpty())
        text = closed;
    if (!waybill.isEmpty())
        text = shortAccountText.IsOn() ? InvoiceText(Incoming() ? 3097 : 3095)
                                       : returned + InvoiceText(Incoming() ? 3099 : 3098) + ' ' + waybill;
    if (fat.FAltFat == afAIrs)
        text = Msg(3100, "Purchase waybill");
    else if (fat.FAltFat == afSIrs || fat.FAltFat == afSBirIrs)
        text = Msg(3101, "Sales waybill");
    if (!u.Aciklama.isEmpty() && fat.Prm.FACIK_KUL == 'E')
        text = u.Aciklama;
    // A header whose whole total is its VAT, such as 180 of 180, is a posting of the tax alone.
    // The special tax is tested in the same way, but only if this one does not apply.
    isVat = !fat.Hediye && !EmptyAllowed() && u.KDV != 0 && u.KDV == u.GenelToplam;
    isOtv = !isVat && !fat.Hediye && !EmptyAllowed() && u.OTV != 0 && u.OTV == u.GenelToplam;
    if (isVat || isOtv)
        text = InvoiceText(isVat ? 507 : 3102);

    QString code;
    for (const QChar c : {u.Kod1, u.Kod2})
        if (c > ' ')
            code += c;
    if (!u.KosulKodu.trimmed().isEmpty())
        code = u.KosulKodu;
    if (fat.Prm.CARIYE_ISK_YAZILSIN == 'E')
        code = (code + FormatAmount(u.Gen_Isk[1].Tutar, {.decimals = fat.NDSVal[ndstTutar]})).left(10);
    if (!code.trimmed().isEmpty())
        text += " (" + code + ')';
    if (fat.IsDepoBelgesi())
        text = Msg(3103, "Depot transfer");
    if (Has(fgKurFarkiFat) && !Returned())  // the queries of open items know them by it
        text = GetModuleMessageText(6974, 255);
    return text;
}

static const TSpecialParam vatDueDay{
    "FATURA", "KDVVADEGUN", 43417, "Day of the next month on which VAT that stands apart is due", TSpecialParam::Whole};

// VAT that stands apart may be due in the month after, on the 25th or the day that the company chose.
static QDateTime VatDueDate(const QDateTime& date)
{
    // An empty setting, or one that is no number, reads as 0 and gives the 25th. A day that the
    // month lacks becomes its last one: with 31 chosen, 15 January leads to 28 February, or to the
    // 29th in a leap year.
    const int wanted = vatDueDay.Value().toInt();
    const QDateTime next = date.addMonths(1);
    return DateOf(YearOfDate(next), MonthOfDate(next), std::min(wanted > 0 ? wanted : 25, DaysInMonthOfDate(next)));
}

static const TSpecialParam transferIsCredit{
    "FATURA", "DEPOCARIALACAK", 43727, "Transfers that reach a customer's account are credited"};

// On the side of the document; what is below 0 on the other one.
void CurrentAccountPosting::Put(double amount)
{
    // The comparison turns the side round for a negative amount: a sale of -50 is a credit of 50,
    // a purchase of -50 a debit of 50.
    const bool credit = (Incoming() || (fat.FAltFat == afDepo && !u.GirisCikisKod.Giris && transferIsCredit.IsOn()))
        != (amount < 0);
    // Both fields are set each time, since `move` still holds the amounts of the part before.
    move.BORC = credit ? 0 : std::abs(amount);
    move.ALACAK = credit ? std::abs(amount) : 0;
}

// One of several movements. The parts in the document's currency add up to its total, too.
void CurrentAccountPosting::Part(double amount)
{
    const auto foreign = [&] {
        return u.GenelToplam
            ? RoundToDecimals(written / std::abs(u.GenelToplam) * std::abs(inForeign), fat.NDSVal[ndstDovTutar])
            : 0;
    };
    // The part is the difference of two rounded running totals, so rounding cannot pile up. With a
    // total of 100 that is 10.00 in the currency, parts of 33.33, 33.33 and 33.34 get 3.33, 3.34
    // and 3.33. `before` must be taken before `written` grows.
    const double before = foreign();
    written += amount;
    if (move.DOVIZ_TURU)
        move.DOVIZ_TUTAR = std::abs(foreign() - before);
    // Parts are cut from the absolute total; the sign of the document comes back here.
    Put(u.GenelToplam < 0 ? -amount : amount);
}

static const TSpecialParam reportCodeOfLine{
    "FATURA", "RAPORKODU2", 43728, "The second report code on an account is that of the first line"};

// Goods may go straight to the customer of another branch: that one owes the transfer, and he its invoice.
static TCariKodu OwingBranch(const TUstBilgiler& transfer)
{
    TXQuery q;
    return transfer.Cari_Kod2 != transfer.Cari.Kod
            && q.RecSQL(Sql("Select 1 From TBLSIPSEVKCARIESLE Where HEDEFSUBE_KODU = %1 And CARI_KOD = %2",
                int(transfer.GirisCikisKod.Giris), transfer.Cari_Kod2))
        ? TCariKodu(transfer.Cari_Kod2)
        : transfer.Cari.Kod;
}

void CurrentAccountPosting::Prepare(const QString& key, const TGnlFatNo& waybill, const TCariKodu& customer)
{
    const bool freight = IsSalesWaybillOption(fat.Prm, fat.FAltFat);
    vatAccount = customer;
    // The first that applies wins: the carrier of a freight waybill, the customer given by the
    // caller, the branch that owes a transfer, the customer of the header.
    move.CARI_KOD = freight && !u.TesCari.Kod.isEmpty() ? u.TesCari.Kod
        : !customer.isEmpty()                           ? customer
        : fat.FAltFat == afDepo                         ? OwingBranch(u)
                                                        : u.Cari.Kod;
    move.TARIH = u.Tarih;
    move.BELGE_NO = u.FatIrs_No;
    move.PLASIYER_KODU = u.Pla_Kodu;
    move.ENT_REF_KEY = key;
    move.SUBE_KODU = fat.FSube_Kodu;
    move.RAPOR_KODU2 = u.KosulKodu;
    if (const TGnlKalem* first = fat.FGnlKalemler.IlkKalem(); first && reportCodeOfLine.IsOn())
        move.RAPOR_KODU2 = first->S_Yedek1;
    if (NeededSession().Company().Crapkod == 'E')
        move.RAPOR_KODU = u.Kod2;
    move.HAREKET_TURU = Returned() ? 'C' : 'B';
    move.ONAYTIPI = u.OnayTipi;
    move.ONAYNUM = u.OnayNum;
    move.BAGLANTI_NO = u.BaglantiNo;
    // Comes after CARI_KOD and before any amount is split, as Part shares out the inForeign that
    // is found here.
    Currency();
    // Has to stand before the due date, which depends on the isVat that Description sets.
    move.ACIKLAMA = Description(waybill);
    move.VADE_TARIHI =
        isVat && fat.Prm.kdv_vade_tar == 'E' && fat.Prm.KDV_AYRILSIN == 'E' ? VatDueDate(u.Tarih) : u.OdemeTarihi;
    Put(u.GenelToplam);
    // Replaces what Put has just set: 1,000 with VAT of 20 percent is a credit of 1,200, whatever
    // the total of the goods.
    if (freight) {  // the carrier's amount, with its VAT
        move.BORC = 0;
        move.ALACAK = RoundToDecimals(u.OzelNakTutar * (1 + fat.Prm.NAKLIYE_KDV_ORANI / 100.0L), fat.NDSVal[ndstTutar]);
        move.ACIKLAMA = u.Cari.Isim;
    }
}

void CurrentAccountPosting::Write()
{
    const PARAM& prm = fat.Prm;
    const bool freight = IsSalesWaybillOption(prm, fat.FAltFat);  // the carrier has one amount
    if (freight && move.ALACAK == 0)                              // or none
        return;
    // These postings are not spread over instalments or due dates: their amount or their date is
    // not that of the goods.
    const bool apart = freight || fat.Hediye || isOtv || (isVat && prm.kdv_vade_tar == 'E' && prm.KDV_AYRILSIN == 'E');
    if (fat.DueDates.CarideBolunsun && fat.DueDates.BolorToplam() != 0 && !apart)
        return WriteInstalments();
    // The comparison of FAltFat relies on the order of the enum's values, so a new kind of
    // document placed before afAIrs would be split as well.
    if (fat.DueDates.CarideBolunsun && fat.DueDates.VadeTop.Count()
        && (fat.Risk.RiskAsanlariVadele() || prm.vade_gun == 'E' || prm.vade_tar == 'E') && fat.FAltFat <= afAIrs
        && !apart)
        return WriteDueDates();
    // Tests less than `apart` does: VAT with a due date of its own is still divided among the
    // projects.
    if (ByProject() && u.Cari.ProjeDetay && !freight && !fat.Hediye && !isOtv)
        return WriteProjects();
    if (ByProject())
        move.PROJE_KODU = u.Proje_Kodu;
    CaharSatiriYaz();
}

void CurrentAccountPosting::DueRow(
    int number, int days, double share, double amount, const QString& report, const QString& project)
{
    // Takes the currency amount from `move`, so it belongs after Part and CaharSatiriYaz of the
    // same part, and before the next one.
    TFatuVade row{.SiraNo = number,
        .OdemeGun = int16_t(days),
        .Oran = share,
        .Tutar = amount,
        .RaporKod = report,
        .PrjKod = project,
        .DovTutar = move.DOVIZ_TUTAR};
    if (withDueRows && !fat.DueDates.FatuVadeInsert(fat.FQuery, row, false))
        throw std::runtime_error(Msg(1490, "The notes of the lines could not be").toStdString());
}

void CurrentAccountPosting::WriteInstalments()
{
    const long double sum = fat.DueDates.BolorToplam();
    for (const auto& [i, amount] : VadeTutarlari(u, std::abs(u.GenelToplam), fat.NDSVal[ndstTutar])) {
        Part(amount);
        move.VADE_TARIHI = u.Tarih.addDays(u.Gunler[i]);
        move.PROJE_KODU = ByProject() ? QString(u.VProjeKodu[i]) : QString();
        move.RAPOR_KODU = u.RaporKodu[i].isEmpty() ? QChar() : u.RaporKodu[i][0];
        // An instalment of 0 makes no movement unless the whole total is 0, yet its due row is
        // written below. Write has made sure that `sum` is not 0; weights of 1 and 3 give shares
        // of 0.25 and 0.75.
        if (amount != 0 || u.GenelToplam == 0)
            CaharSatiriYaz();
        DueRow(i, u.Gunler[i], double(u.Bolor[i] / sum), amount, u.RaporKodu[i], u.VProjeKodu[i]);
    }
}

// The list is that of the whole document. Where taxes stand apart, each date has them, or the rest, of the lines that
// are due then.
void CurrentAccountPosting::WriteDueDates()
{
    std::map<QString, long double> ofLines;
    if (netAmounts)
        for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList())
            ofLines[fat.DueDates.VadeProjeKey(line->STra_ODEGUN, line->ProjeKodu)] += Owed(*line);
    // The lines' amounts serve as weights only if each of their keys is in VadeTop. Otherwise the
    // amount under an unknown key would be lost, and the list's own amounts are taken. An empty
    // map is ruled out first, because all_of is true for it.
    const bool byLine = !ofLines.empty() && std::ranges::all_of(ofLines, [&](const auto& part) {
        return fat.DueDates.VadeTop.Find(part.first) != nullptr;
    });
    const auto weight = [&](const QString& key, const TVadeProje& due) {
        return !fat.DueDates.IsOnTotalsSide(due) ? 0 : byLine ? ofLines[key] : due.Tutar;
    };
    long double planned = 0, up = 0;
    for (const auto& [key, due] : fat.DueDates.VadeTop)
        planned += weight(key, due);
    const long double total = std::abs(u.GenelToplam);
    // Rounds the running share, not each part, so that the parts add up to the total: three equal
    // weights of 100 reach 33.33, 66.67 and 100, which makes 33.33, 33.34 and 33.33.
    const auto share = [&] { return planned != 0 ? RoundToDecimals(up / planned * total, fat.NDSVal[ndstTutar]) : 0; };
    int number = 0;
    fat.DueDates.VadeTop.InKeyOrder([&](const QString& key, const TVadeProje& due) {
        // Counts dates without an amount too, so the number is the place in the list and may leave
        // gaps among the rows.
        number++;
        const double before = share();
        up += weight(key, due);
        const double amount = RoundToDecimals(share() - before, fat.NDSVal[ndstTutar]);
        if (amount == 0)
            return;
        Part(amount);
        move.VADE_TARIHI = u.Tarih.addDays(due.VadeGunu);
        move.PROJE_KODU = ByProject() ? QString(due.ProjeKodu) : QString();
        move.RAPOR_KODU = due.RaporKodu.isEmpty() ? QChar() : due.RaporKodu[0];
        CaharSatiriYaz();
        DueRow(number, due.VadeGunu, double(amount / total), amount, due.RaporKodu, due.ProjeKodu);
    });
}

// Each project bears its lines and its part of all that the lines do not show; the first one takes what rounding leaves
// over.
void CurrentAccountPosting::WriteProjects()
{
    struct Group {
        QString project;
        long double amount = 0;
        double rounded = 0;
    };
    std::vector<Group> groups;
    long double sum = 0;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList()) {
        const long double amount = Owed(*line);
        if (amount == 0)
            continue;
        // Groups keep the order in which their projects first appear, which decides who takes the
        // rounding rest.
        auto group = std::ranges::find(groups, QString(line->ProjeKodu), &Group::project);
        if (group == groups.end())
            group = groups.insert(groups.end(), {line->ProjeKodu});
        group->amount += amount;
        sum += amount;
    }
    const int decimals = fat.NDSVal[ndstTutar];
    const long double total = std::abs(u.GenelToplam);
    // Without amounts to divide by, the header's project takes the whole total: 1 of 1. This also
    // keeps `groups` from being empty at front() below.
    if (std::abs(sum) < 1e-9L || total == 0) {
        groups = {{.project = u.Proje_Kodu, .amount = 1}};
        sum = 1;
    }
    long double left = total;
    // Stores each rounded part and subtracts it in one step. With 100 on three equal projects,
    // 33.33 each leaves 0.01, and the first gets 33.34.
    for (Group& group : groups)
        left -= group.rounded = RoundToDecimals(group.amount / sum * total, decimals);
    groups.front().rounded = RoundToDecimals(groups.front().rounded + left, decimals);
    for (const Group& group : groups)
        if (group.rounded != 0 || EmptyAllowed()) {
            Part(group.rounded);
            move.PROJE_KODU = group.project;
            CaharSatiriYaz();
        }
}

void CurrentAccountPosting::CaharSatiriYaz()
{
    if (Has(fgBedelsizFat)) {  // a free invoice shows only that it was made
        move.BORC = move.ALACAK = 0;
        fat.Accounts.DovizTutarSifirla = true;
    }
    if (fat.Accounts.DovizTutarSifirla)
        move.DOVIZ_TUTAR = 0;
    move.BORC = RoundToDecimals(move.BORC, fat.NDSVal[ndstTutar]);
    move.ALACAK = RoundToDecimals(move.ALACAK, fat.NDSVal[ndstTutar]);
    move.DOVIZ_TUTAR = RoundToDecimals(move.DOVIZ_TUTAR, fat.NDSVal[ndstDovTutar]);
    // The keys are left out of FCariIncKeyList only if AcikFaturaTahsilat is set, AlisIadeTahsilat
    // answers yes and AcikFaturaTahsilatOzelHesap no.
    const bool closedLater = !u.AcikFaturaTahsilat || !fat.Cards.AlisIadeTahsilat()
        || fat.Accounts.AcikFaturaTahsilatOzelHesap();
    // Takes a copy, so the texts put in here do not reach `move`, from which the payment and the
    // next parts are made.
    const auto write = [&](TCariHareketRecord row) {
        row.ACIKLAMA = ownTexts.Al(Returned() ? 10 : 9, row.ACIKLAMA);
        if (fat.Totals.IsExportInvoice() && Has(fgDekIhrIth) && !u.CaMuhAcik[1].isEmpty())
            row.ACIKLAMA = u.CaMuhAcik[1];
        CariHareketParametreleri(fat.FKSPCall, row);
        const int key = CaharDbOpCalistir(fat.FKSPCall);
        if (closedLater)
            fat.Accounts.FCariIncKeyList += QString::number(key);
    };
    write(move);
    if (Has(fgKasayaIsleme) || !fat.Accounts.KapaliFaturaCariyeYaz() || fat.Cards.KrediKartiVar()
        || fat.Cards.FirmaKrediKartiVar())
        return;
    // The same amount on the opposite side, so a debit of 118 is met by a credit of 118 and the
    // balance stays as it was. With several parts, each gets its own payment.
    TCariHareketRecord payment = move;  // of a cash invoice
    std::swap(payment.BORC, payment.ALACAK);
    payment.BAGLANTI_NO = 0;
    payment.HAREKET_TURU = 'D';
    write(payment);
}

bool TDocumentAccounts::CariyeIsle(const QString& EntegreKey, const TGnlFatNo& BelgeNo, const TUstBilgiler& Ust,
    const TCariKodu& CariKod, bool VadeSatirlari, bool NetTutarlar, bool KdvSatiri)
{
    CurrentAccountPosting posting(document, Ust, VadeSatirlari, NetTutarlar, KdvSatiri);
    if (posting.NothingToPost())
        return true;
    try {
        posting.Prepare(EntegreKey, BelgeNo, CariKod);
        posting.Write();
        return true;
    } catch (const std::exception& error) {
        // Movements sent before the failure are not undone here; the caller learns of it by the
        // answer false, and the user by the error list, if there is one.
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
