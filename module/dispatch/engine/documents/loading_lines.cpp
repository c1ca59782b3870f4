// The lines of a document of loading lines: quantities from the truck, terms from the order or from its condition.
#include "module/conditions/line_terms.h"
#include "module/core/settings/shared_params.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/key_list.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/exchange_rates.h"
#include "module/dispatch/engine/documents/loading_document.h"
#include "module/dispatch/rules/quantities.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/checks/admission.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/lines/at_cost.h"
#include "module/invoice/lines/customer_prices.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/posting/journal/document_ledger.h"
#include "module/stock/balance.h"
#include "module/stock/cost_prices.h"

// An empty line for each stock. A locked one ends the run.
QHash<QString, TGnlKalem> TLoadingDocument::ReadCards()
{
    QStringList stocks;
    for (rows.First(); !rows.Eof(); rows.Next())
        stocks += row.Text("STOK_KODU");
    std::optional<TEmptyLines> lines = EmptyLinesOf(Fat, stocks, 1, true);
    if (!lines)
        Refuse();
    return std::move(*lines);
}

// Collects in one go what FillLines later looks up by the key of an order line: the amounts in
// `parts` and the records in `details`. It walks the same `rows` as ReadCards and FillLines, so
// each of these loops has to start over with First.
void TLoadingDocument::ReadSources()
{
    std::vector<int> orderLines;
    bool shares = false;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        orderLines.push_back(row.Integer("INCKEYNO"));
        // A single amount other than zero in one row is enough to have `parts` read for all order
        // lines of the document. When there is none, that read is saved.
        for (const char* column : {"UST_FAT_ALTM1", "UST_FAT_ALTM2", "UST_FAT_ALTM3", "DETAY_GEKAPTUTAR",
                 "DETAY_GEKAPAMBALAJTUTAR", "STHAR_GCMIK2"})
            shares |= row.Number(column) != 0;
    }
    if (shares)
        parts.Read(orderLines);
    TXQuery q;
    for (q.RecSQL(Sql("Select * From TBLKALEMDETAY Where TABLOTIPI = %1 And REFINCKEYNO In %2",
             BelgeTipiGrubu(QChar(AltFatKod[afSSip])), SqlPiece{KeyList(orderLines)}));
         !q.Eof(); q.Next()) {
        TGnlKalemDetay& detail = details[q.FieldByName("REFINCKEYNO").AsInteger()];
        Fat.FGnlKalemler.KalemDetayDoldur(q, detail, true, true);
        // The record is copied into a line of a new document. With its old keys it would still
        // name the record and the line of the order.
        detail.INCKEYNO = detail.REFINCKEYNO = 0;
    }
}

void TLoadingDocument::TakeQuantities(TGnlKalem& line, const TGnlKalem& ordered) const
{
    const double free = row.Number("YUK_MALFISK");
    // YUK_MIKTAR includes the free goods: 12 loaded with 2 of them free leave 10 paid. Rounding
    // takes away the residue of binary fractions, so that 0.3 less 0.1 gives 0.2 and not
    // 0.19999999999999998.
    const double paid = RoundToDecimals((long double)row.Number("YUK_MIKTAR") - free, 8);
    line.Koli_Inc = ordered.Koli_Inc;
    line.KoliStok = ordered.KoliStok;
    if (line.KoliStok) {                   // a parcel counts in its second quantity
        line.IncKeyNo = ordered.IncKeyNo;  // by which its contents name it, until the save gives it a new one
        line.STra_GCMIK2 = paid;
        line.KKMalF = free;
    } else {
        line.STra_GCMIK = paid;
        line.STra_MALFISK = free;
        line.STra_GCMIK2 = row.Number("YUK_F_YEDEK1");
    }
    // Has to follow the block above, since it moves what was written there: a paid 10 goes to
    // Stra_Exportmik, and STra_GCMIK becomes 0.
    if (WaitsForCustoms(u, run.kind, prm)) {
        line.Stra_Exportmik = std::exchange(line.STra_GCMIK, 0);
        line.C_Yedek6 = 'I';
    }
    const bool measured = IsDegiskenOlcu();
    line.Olcubr = measured ? uint8_t(row.Integer("YUK_I_YEDEK2")) : ordered.Olcubr;
    line.CEVRIM = measured ? row.Number("YUK_F_YEDEK2") : ordered.CEVRIM;
    // Units 2 to 5 belong to the entries 1 to 4: unit 3 with a factor of 12 sets BrCevrim[2] to
    // 12. Unit 1, or a factor that is not above zero, leaves the factors of the card as they are.
    if (line.Olcubr >= 2 && line.Olcubr <= 5 && line.CEVRIM > 0)
        line.BrCevrim[line.Olcubr - 1] = line.CEVRIM;
}

static const TSpecialParam extraTextOfOrder{
    "SEVKYUKLEME", "EKALANSIPARISTEN", 44322, "Lines of a loading take the extra text of their order."};

void TLoadingDocument::TakeTexts(TGnlKalem& line, const TGnlKalem& ordered)
{
    const bool named = ordered.Ekalanneden == '1';  // the extra text is the line's name
    line.Ekalan = named || extraTextOfOrder.IsOn() ? QString(ordered.Ekalan) : row.Text("YUK_ACIK2");
    if (named)
        line.Ekalanneden = '1';
    line.Ekalan1 = ordered.Ekalan1;
    if (!prm.LinesHaveNotes())
        return;
    for (int note = 1; note <= 10; note++)
        line.KalemSatirAc.Aciklamalar[note] = row.Text(QString("NOT_ACIKLAMA%1").arg(note));
    // Replaces the tenth note that the loop has just read, so it must come after it.
    if (LoadingsComeBack.IsOn())
        line.KalemSatirAc.Aciklamalar[10] = row.Text("YUK_SIRA");
}

// Where the line comes from, and where it is booked.
void TLoadingDocument::TakePlaces(TGnlKalem& line, const TGnlKalem& ordered)
{
    const TBasisClass& session = NeededSession();
    line.STra_SIPNUM = row.Text("FISNO");
    line.STra_SIPKONT = ordered.STra_SIPKONT;
    // CheckBalances reads this mark again: an 'S' makes the line one whose goods are kept for it.
    line.STra_SIP_TURU = IsStoktanAyirma() ? QChar('S') : ordered.STra_SIP_TURU;
    line.Ambarkabulno = row.Text("YUK_INCKEYNO");
    line.Yapkod = ordered.Yapkod;
    line.PROMASYON_KODU = ordered.PROMASYON_KODU;
    line.Ecza_fat_tip = ordered.Ecza_fat_tip;
    line.Redneden = ordered.Redneden;
    line.S_Yedek2 = ordered.S_Yedek2;
    if (!ordered.MuhasebeKodu.isEmpty())
        line.MuhasebeKodu = ordered.MuhasebeKodu;
    line.STra_testar = u.Siparis_Test;
    line.Stra_FiiliTar = IsZeroDate(ordered.Stra_FiiliTar) ? u.FiiliTarih : ordered.Stra_FiiliTar;
    if (session.Company().LocalDepo == 'E')
        line.DEPO_KODU = int16_t(row.Integer("YUK_DEPO"));
    if (IsTransfer(run.kind))
        line.Gir_Depo_Kodu = int16_t(run.toWarehouse);
    if (const QString wanted = reference.isEmpty() ? QString(ordered.ReferansKodu) : reference; !wanted.isEmpty())
        line.ReferansKodu = wanted;
    if (session.Company().PlasiyerVar == 'E')
        line.Plasiyer_Kodu = ordered.Plasiyer_Kodu;
    if (session.State().ProjeUygulamasiVar == 'E')
        line.ProjeKodu = ordered.ProjeKodu;
    if (run.kind != afSFat || prm.c_yedek1 != 'E' || !IsHizmetKodu(line.STra_KOD))
        return;
    // The account is looked up once for each STMUHDKOD and remembered in serviceAccounts for later
    // lines. Without HizmetMuhDetay nothing is looked up here, and a code that the map does not
    // know gets the account of the order line.
    if (prm.HizmetMuhDetay == 'E' && !serviceAccounts.contains(line.STMUHDKOD))
        serviceAccounts[line.STMUHDKOD] = Fat.Ledger.GetMuhDetayMuhasebeKodu(line.STMUHDKOD, "SATIS_HESABI");
    line.MuhasebeKodu = serviceAccounts.value(line.STMUHDKOD, ordered.MuhasebeKodu);
}

double TLoadingDocument::Rate(int currency)
{
    const double rate = rates(currency);
    // Zero means that no rate was found. It ends the document here, so that GiveRates never works
    // with a rate of zero.
    if (rate == 0)
        Refuse(Msg(32501, "There is no exchange rate").arg(currency).arg(DateText(u.Tarih)));
    return rate;
}

void TLoadingDocument::TakeOrderTerms(TGnlKalem& line, const TGnlKalem& ordered)
{
    const bool abroad = run.kind == afSIrs && u.Tipi == ftIhracat && u.Exporttype != ftIhrKayit
        && u.Exporttype != ftIhrKurFarki;
    line.STra_KDV = abroad ? 0 : ordered.STra_KDV;
    RenewVat(vat, line);
    line.TakePrice(ordered);
    line.Yed_Bf = line.STra_BF;
    line.Stra_FiyatBirimi = ordered.Stra_FiyatBirimi;
    line.Stra_OTVFiyat = ordered.Stra_OTVFiyat;
    line.STra_SatIsk = ordered.STra_SatIsk;
    line.STra_SatIsk2 = ordered.STra_SatIsk2;
    line.STra_SatIsk3 = ordered.STra_SatIsk3;
    line.STra_SatIsk4 = ordered.STra_SatIsk4;
    line.STra_SatIsk5 = ordered.STra_SatIsk5;
    line.STra_SatIsk6 = ordered.STra_SatIsk6;
    line.Isk_Flag = ordered.Isk_Flag;
    line.KalemDetay.IskontoDovTip = row.Integer("DETAY_ISKDOVTIP");
    line.KalemDetay.Iskonto1DovTut = row.Number("DETAY_ISK1DOVTUT");
    ShareAmount(line, PiecesPerPaid(ordered));
    // Only a line with a price in a foreign currency asks for a rate. The others cannot be refused
    // because one is missing.
    if (prm.SipKurGuncelle == 'E' && line.STra_DOVTIP > 0 && line.STra_DOVFIAT != 0)
        GiveRates(Fat, line, line.STra_DOVTIP, [this](int currency) { return Rate(currency); });
    Numbered<TGenIsk, 3> general;
    // The slot moves on for a discount that is switched off, too, so numbers and columns stay
    // together: with only ISKONTO4 in use, general[2] is read from UST_GEN_ISK2O, and slots 1 and
    // 3 stay empty. The rates of the detail are copied for all three.
    for (int slot = 1; const QChar inUse : {prm.ISKONTO3, prm.ISKONTO4, prm.ISKONTO5}) {
        if (inUse == 'E')
            general[slot].Oran = row.Number(QString("UST_GEN_ISK%1O").arg(slot));
        line.KalemDetay.GenIskOran[slot] = row.Number(QString("DETAY_GENISKORAN%1").arg(slot));
        slot++;
    }
    KeepDiscountRates(line, general);
    line.Sat_IskTipleri = ordered.Sat_IskTipleri;
    line.Soyleyen = ordered.Soyleyen;
    line.Listeno = ordered.Listeno;
    if (prm.satirbazikosul == 'E')
        line.Stra_KosulK = ordered.Stra_KosulK;
    // The due day stays, or the days run anew from this document.
    const bool keepsDay = RunsKeepDueDate(prm) && !IsZeroDate(ordered.Vadetar);
    // An order due on the 30th and a document of the 10th give 20 days, and Vadetar is the 30th
    // again. A due day that has passed gives negative days and still the same date. Otherwise the
    // 30 days of an order count from the 10th.
    line.STra_ODEGUN = keepsDay ? int16_t(u.Tarih.daysTo(ordered.Vadetar)) : ordered.STra_ODEGUN;
    line.Vadetar = u.Tarih.addDays(line.STra_ODEGUN);
}

// Puts the terms of a condition in place of those that TakeOrderTerms copied. The order counts:
// Prepare sets the dates before a line is asked for, and TakeDiscounts comes once after all lines
// have their condition and their dates. `together` lives to the end of the method and so covers
// both steps.
void TLoadingDocument::RenewTerms(const std::vector<TGnlKalem*>& lines)
{
    renewal->Prepare(u.Tarih, u.Tarih);
    const TKosul::TReadTogether together(renewal->Engine(), {lines.begin(), lines.end()});
    for (TGnlKalem* line : lines) {
        if (prm.satirbazikosul != 'E' || line->Stra_KosulK.isEmpty())
            line->Stra_KosulK = u.KosulKodu;
        line->Stra_KosTar = u.KosulTarihi;
        line->Stra_FiyatTar = u.FiyatTarihi;
        TakeLineTerm(u, renewal->Line(*line), renewal->RenewsPrices(), *line);
    }
    renewal->TakeDiscounts();
}

static const TSpecialParam loadingDocumentsWatchStock{
    "SEVKYUKLEME", "EKSI_BAKIYE_KONTROL", 44324, "Documents that are made of loadings are checked for negative"};

// Refuses the document at the first line that asks for more than its warehouse has. Quantities are
// added up by stock, variant and warehouse pool, because lines can draw on the same goods: with a
// balance of 10, two lines of 6 would each pass alone, but the second brings the sum to 12 and is
// refused with -2.
void TLoadingDocument::CheckBalances()
{
    const bool watches = loadingDocumentsWatchStock.IsOn() && prm.EKSI_BAKIYE_GOSTERIM == 'E'
        && prm.EKSIDE_CIKMA == 'E';
    Fat.Prm.SIPTE_STOK_KONT = watches && !LoadLimitIsFirm.IsOn() ? 'E' : 'H';  // the save looks again
    if (!watches)
        return;
    const TKalemListesi& lines = Fat.FGnlKalemler.KlmList();
    std::vector<TBakiyeSorgusu> questions;
    for (const TGnlKalemPtr& line : lines)
        questions.push_back({.StokKod = line->STra_KOD,
            .YapKod = line->Yapkod,
            .SubeKod = u.Sube,
            .DepoKod = line->DEPO_KODU,
            .StokAyirma = line->STra_SIP_TURU == 'S',
            .Tarih = prm.TarihselBakiye == 'E' ? u.Tarih : QDateTime()});
    TXQuery q;
    // The answers stand in the order of the questions, and the questions in that of the lines. The
    // counter below must therefore move exactly once for each line, also when the line is not
    // refused.
    const std::vector<double> balances = StokBakiyeleriGetir(q, questions);
    struct TLeaving {
        long double all = 0, unkept = 0;  // the second: without goods that are kept for their line
    };
    const TWarehousePools pools(u.Sube);
    std::map<std::tuple<QString, QString, int>, TLeaving> leaving;
    for (size_t i = 0; const TGnlKalemPtr& line : lines) {
        TLeaving& place = leaving[{line->STra_KOD, line->Yapkod, pools.FirstOf(line->DEPO_KODU)}];
        // With a firm load limit the goods count as 0, so the sums stay at 0 and only a balance
        // that is already negative can refuse the line.
        const double goods = LoadLimitIsFirm.IsOn() ? 0 : Fat.FGnlKalemler.GCMFMik(*line), balance = balances[i];
        const bool kept = questions[i++].StokAyirma;
        place.all += goods;
        place.unkept += kept ? 0 : goods;
        // A kept line is measured with all goods so far, another one only with those that are not
        // kept: after a kept 4, an unkept 5 makes `all` 9, but it is compared as 5.
        const long double quantity = kept ? place.all : place.unkept;
        if (Exceeds(quantity, balance) && MovesStock(Fat, *line) && GetDepoEksiBakiye(line->DEPO_KODU, q, u.Sube))
            Refuse(Msg(1469, "The stock does not suffice.") + "\r\nStok Kodu :" + line->STra_KOD + "\r\n"
                + FormatAmount(double(balance - quantity), {.decimals = Fat.NDSVal[ndstMiktar]}) + " Eksi bakiye");
    }
}

// What was loaded without its parcel, or came into another document, stands for itself.
void TLoadingDocument::ReleaseFromParcels()
{
    const TKalemListesi& lines = Fat.FGnlKalemler.KlmList();
    // Needs two passes, because a parcel may stand after its contents. It is known by the order
    // line's key that TakeQuantities gave it: contents with Koli_Inc 7 keep it only if a parcel
    // with the key 7 is in this document.
    QSet<int> parcels;
    for (const TGnlKalemPtr& line : lines)
        if (line->KoliStok)
            parcels += line->IncKeyNo;
    for (const TGnlKalemPtr& line : lines)
        if (line->IsInParcel() && !parcels.contains(line->Koli_Inc))
            line->Koli_Inc = 0;
}

// A loading order knows no serial numbers: the document stays unfinished until somebody has entered them.
void TLoadingDocument::WaitForSerials()
{
    if (NeededSession().Company().SeriTakibi != 'E')
        return;
    QSet<int> warehouses;
    for (const TGnlKalemPtr& line : Fat.FGnlKalemler.KlmList())
        if (line->SeriTakibi == 'E')
            warehouses += line->DEPO_KODU;
    TXQuery q;
    // Also true when no line needs serial numbers, since the set of warehouses is then empty.
    if (std::ranges::none_of(warehouses, [&](int depot) { return GetDepoCYedek1(q, depot, prm.SeriDDepoda == 'H'); }))
        return;
    Fat.Flagler += fgSeriBakma;
    if (run.kind != afSIrs || prm.IRS_CARI != 'E')
        Fat.Save.StaysUnfinished = true;
}

static const TSpecialParam parcelsWithoutCondition{
    "SEVKYUKLEME", "KOLIKOSUL", 44328, "Lines with parcels in a loading keep the price and discounts"};

// Turns each row into a line: a copy of the stock's card takes its quantities, texts, places and
// terms from the row and from `ordered`, the order line in that same row. What looks at several
// lines together, such as parcels, renewed conditions and balances, has to wait until the loop has
// filled the list.
void TLoadingDocument::FillLines()
{
    const QHash<QString, TGnlKalem> cards = ReadCards();
    const bool atCost = LeavesPricesOfOrders(Fat);
    TStocksRead costs;
    ReadSources();
    TGnlKalemler& lines = Fat.FGnlKalemler;
    std::vector<TGnlKalem*> renewed;
    for (rows.First(); !rows.Eof(); rows.Next()) {
        const auto card = cards.find(row.Text("STOK_KODU"));
        // A row without a card is passed over. It does not get into `taken`, and the run counts it
        // among the lines left out.
        if (card == cards.end())
            continue;
        TGnlKalem ordered, line = *card;
        lines.KalemDoldur(rows, ordered, false);
        line.Sira = lines.KalemAdedi() + 1;
        // An order line without a record gets an empty detail. This must come before
        // TakeOrderTerms, which writes discounts into the detail that would otherwise be lost.
        line.KalemDetay = details.value(ordered.IncKeyNo);
        TakeQuantities(line, ordered);
        TakeTexts(line, ordered);
        TakePlaces(line, ordered);
        TakeOrderTerms(line, ordered);
        // Remembered across TakeLine, which may set another second quantity. A 0 means that none
        // was counted, and then the result of TakeLine stands.
        const double loaded = line.STra_GCMIK2;
        parts.TakeLine(line, ordered.IncKeyNo);
        if (loaded != 0)  // as it was counted on the truck
            line.STra_GCMIK2 = loaded;
        if (atCost)
            ValueAtCost(Fat, line, &costs);
        Fat.Flagler += fgKalemDetay;
        if (!lines.KalemEkleDuzelt(line, nullptr, true))
            continue;
        taken.push_back(row.Integer("YUK_INCKEYNO"));
        // Each accepted row writes these three anew, so the last one decides for the document.
        orderDue = row.Date("UST_ODEMETARIHI");
        orderDays = row.Integer("UST_ODEMEGUNU");
        typedTerm = IsTypedTerm(row.Text("UST_EXTERNALREFID"), orderDays);
        const bool parcel = parcelsWithoutCondition.IsOn() && row.Integer("YUK_I_YEDEK1") != 0;
        // The list holds its lines by pointer, so these addresses stay good while it grows. Lines
        // at cost are left out, and so are those for which neither the document nor the order
        // names a condition.
        if (renewal && !atCost && !parcel && !(u.KosulKodu.isEmpty() && ordered.Stra_KosulK.isEmpty()))
            renewed.push_back(lines.SonKalem());
    }
    if (atCost)
        u.Gen_Isk = {};
    ReleaseFromParcels();
    parts.GiveCosts(u);
    if (!renewed.empty())
        RenewTerms(renewed);
    CheckBalances();
    WaitForSerials();
}
