// The header of the invoice, and the lines of its waybills.
#include "module/bulk/engine/invoicing/group_invoice.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/checks/goods_checks.h"
#include "module/invoice/document/conversion/gathered_header.h"
#include "module/invoice/document/conversion/source_parts.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"
#include "platform/ui/questions.h"
#include <QDataStream>

namespace bulk_invoicing {

static const TSpecialParam mergesByForeignPrice{
    "FATURA", "DOVFIYATKUMULE", 43501, "Bulk invoicing merges lines of one foreign price, whatever they"},
    mergesSecondQuantity{
        "FATURA", "MIKTAR2KUMULE", 43504, "Bulk invoicing also adds up the second quantities of lines"};

TGroupInvoice::TGroupInvoice(TInvoicingRun& run, TWaybillGroup group, bool lastWaybill)
    : run(run), group(group), options(run.options), prm(run.prm), errors(run.errors),
      fat(&errors, prm, options.FatTip, false, nullptr),
      completion(fat,
          {.ofWaybills = true,
              .merged = options.IrsBir,
              .lastDueDate = !options.IrsBir || lastWaybill,
              .withholding = options.Tevkifat,
              .keepsWithheld = options.KeepsWithheld}),
      merging{.byForeignPrice = mergesByForeignPrice.IsOn(),
          .byCondition = MergesByCondition.IsOn(),
          .byNotes = MergesNotedLines.IsOn() && prm.LinesHaveNotes(),
          .secondQuantity = NeededSession().Company().KarmaKoli == 'E' || mergesSecondQuantity.IsOn()}
{
    fat.Flagler = {fgTopluFat};
    if (options.DizaynKodSorma)
        fat.Flagler += fgIgnoreEPosta;
}

// ---- Header

void TGroupInvoice::BeginHeader()
{
    TUstBilgiler& u = fat.Ust;
    u.Tipi = group[0].TIPI;
    u.Tarih = u.FiiliTarih = u.DovBazTar = options.FatTar;
    u.Entegre_Trh = u.Siparis_Test = options.EntTar;
    u.FatIrs_No = options.FatNo.rightJustified(15, '0');
    u.Sabitlensin = GetDovDegisenSaha();
    u.BForm = options.BForm ? "E" : "H";
    u.YatirimTesvik = options.FatTip == afSFat && options.YatirimTesvik;
    if (u.Tipi == ftKapali)
        u.KasaKodu = options.KasaKodu;
    if (!options.Subeler.isEmpty())
        u.SipIrsFatFlag = 'X';
}

void TGroupInvoice::TakeHeader(const TGnlFat& waybill)
{
    TakeSourceHeader(fat, waybill);
    TUstBilgiler& u = fat.Ust;
    const TUstBilgiler& w = waybill.Ust;
    u.EHODBS = options.FatTip == afSFat && options.EHODBS && u.Cari.EHODBSCarisi;
    u.Siparis_Numarasi = w.Siparis_Numarasi;
    u.Cari_Kod2 = w.Cari_Kod2;
    u.TesCari = w.TesCari;
    u.Aciklama = options.Aciklama.trimmed().isEmpty() ? QString(w.Aciklama) : options.Aciklama.trimmed();
    u.EBelgeKont = w.EBelgeKont;
    u.Yedek = w.Yedek;  // purchases that went to the ledger with their waybill
    u.AlisIrsKarsiKod = w.AlisIrsKarsiKod;
    if (u.Tipi == ftIhracat) {
        u.Exporttype = w.Exporttype;
        u.Exportrefno = w.Exportrefno.isEmpty() ? QString(w.FatIrs_No) : QString(w.Exportrefno);
        u.ExternalRefId = BulkExportMark;
    }
    if (group.size() == 1)
        u.BrMaliyet = w.BrMaliyet;
    fat.FGnlKalemler.IrsNoTarihler[w.FatIrs_No] = DateText(w.Tarih);
}

// ---- Lines

// Where the company keeps due dates, the days count from the invoice. Foreign prices may take the rate of its day.
void TGroupInvoice::RenewLines(TGnlFat& waybill)
{
    TUstBilgiler& w = waybill.Ust;
    const bool keepsDueDate = RunsKeepDueDate(prm) && w.OdemeGunu > 0;
    if (keepsDueDate)
        w.OdemeGunu = int16_t(fat.Ust.Tarih.daysTo(w.OdemeTarihi));
    if (!rates)
        rates = RatesOn(fat, fat.Ust.Tarih, options.KurTipi);
    const bool silver = options.KurTipi && IsGumusTevkifatDovizliOzelFiyat();
    for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList()) {
        KeepDiscountRates(*line, w);
        if (keepsDueDate)
            KeepDueDay(*line, prm, fat.Ust.Tarih, w.OdemeTarihi);
        line->Vadetar = fat.Ust.Tarih.addDays(line->STra_ODEGUN);
        if (!options.KurTipi || !line->STra_DOVTIP)
            continue;
        RenewRate(fat, *line, rates);
        line->Yed_Bf = line->STra_BF = RoundToDecimals(line->STra_BF, fat.NDSVal[ndstFiyat]);
        if (silver && line->Kul_Mik != 0)
            line->Stra_OTVFiyat = RoundToDecimals(line->Stra_OTVFiyat, fat.NDSVal[ndstFiyat]);
    }
}

// Lines with the same key become one. Empty: this one stays by itself.
QByteArray TGroupInvoice::MergeKey(const TGnlKalem& line) const
{
    const TBasisClass& session = NeededSession();
    const bool serials = session.Company().SeriTakibi == 'E' && line.SeriTakibi == 'E';
    const bool returned = !line.KalemDetay.IadeFaturaNo.isEmpty() || !IsZeroDate(line.KalemDetay.IadeFaturaTarihi);
    const bool followed = serials || line.Koli_Inc || run.depotsWithCells.contains(line.DEPO_KODU);
    if (!options.MallarBir || followed || returned || line.Isk_Flag != itOran || line.STra_GCMIK <= 0)
        return {};
    QByteArray key;
    QDataStream out(&key, QIODeviceBase::WriteOnly);
    out << line.MALADI << line.MuhasebeKodu << line.ReferansKodu;
    out << line.STra_KOD << line.Yapkod << line.CEVRIM << line.DEPO_KODU << line.PROMASYON_KODU << line.STra_KDV;
    out << line.STra_DOVTIP << (merging.byForeignPrice && line.STra_DOVTIP ? line.STra_DOVFIAT : line.STra_BF);
    out << line.STra_SatIsk << line.STra_SatIsk2 << line.STra_SatIsk3;
    out << line.STra_SatIsk4 << line.STra_SatIsk5 << line.STra_SatIsk6;
    for (int i = 1; i <= 6; i++)
        out << line.Sat_IskTipleri[i];
    for (int i = 1; i <= 3; i++)
        out << line.KalemGenIskOran[i];
    const TWithheldShare& withheld = line.KalemDetay.Withheld;
    out << withheld.part << withheld.whole << withheld.belowLimit;
    out << line.STra_SIPNUM << line.Stra_SubeKodu;
    if (!line.STra_SIPNUM.isEmpty())  // each line of an order counts what was delivered of it
        out << line.STra_SIPKONT;
    if (merging.byCondition)
        out << line.Stra_KosulK;
    if (prm.SATIRBAZITESLIMCARI == 'E')
        out << line.STra_CARI_KOD;
    if (session.State().ProjeUygulamasiVar == 'E')
        out << line.ProjeKodu;
    for (int i = 1; merging.byNotes && i <= 10; i++)
        out << line.KalemSatirAc.Aciklamalar[i].trimmed();
    return key;
}

void TGroupInvoice::Report(const TGnlKalem& line, const QString& text)
{
    run.HataList.push_back({options.IrsTip(), line.STra_FATIRSNO, fat.Ust.Cari.Kod, line.Sira, line.STra_KOD,
        line.MALADI, line.STra_GCMIK, line.STra_BF, text});
}

void TGroupInvoice::TakeLine(TGnlKalem& line)
{
    if (LacksPrice(line) && !MayCostNothing(fat, line))
        Report(line, Msg(5740, "The price is 0."));
    if (!FarkliDovizKontrol(fat, fat.Ust, line, false, line.STra_DOVTIP))
        Report(line, Msg(5741, "The currency does not fit the invoice."));
    if (fat.Ust.YatirimTesvik && (line.StokMevzuat < 9 || line.StokMevzuat > 12))  // the kinds of an investment
        Report(line, Msg(5896, "The stock %s cannot stand on an").replace("%s", line.STra_KOD));

    const QByteArray key = MergeKey(line);
    TWaybillPart part = BeginInvoiceLine(line, fat.Ust);
    TGnlKalem* into = mergeable.value(key);
    if (into) {
        JoinLines(*into, line, merging.secondQuantity);
        part.joined = into->Irs_Inckeyno;
    } else {
        fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        into = fat.FGnlKalemler.SonKalem();
        if (!key.isEmpty())
            mergeable.insert(key, into);
    }
    taken.push_back({part, sources.size() - 1});
}

// ---- Waybills

// An e-waybill must have reached the tax office, and a marketplace's order needs a series of its own.
bool TGroupInvoice::MayGoOut(TGnlFat& waybill)
{
    const auto refuse = [&](const QString& why) {
        ShowMessageDialog(waybill.Ust.FatIrs_No + ": " + why, mkNotice);
        return false;
    };
    if (waybill.Ust.EBelgeKont == 1)
        if (const int unsent = UnsentMessage(waybill.Ust.FatIrs_No, prm))
            return refuse(InvoiceText(unsent));
    if (prm.EARSIVUYGULANSIN != 'E' || options.EFatCari || !GetKullaniciSifre())
        return true;
    QStringList orders;
    waybill.FGnlKalemler.NumaraListesi(orders, false, nullptr);
    return fat.GoodsChecks.CheckPayerInternetEArchiveSerial(prm, fat.Ust.FatIrs_No, orders, {})
        || refuse(Msg(5883, "Orders of a marketplace need a series for"));
}

TGroupInvoice::TOutcome TGroupInvoice::Gather()
{
    const TAltFat kind = options.IrsTip();
    for (const TIrsaliyeBilgi& row : group) {
        THataForm trouble;
        TGnlFat waybill(&trouble, prm, kind, false, nullptr, row.Sube_Kodu);
        bool read = false;
        try {
            read = waybill.BulVeGetir(kind, row.FATIRS_NO, row.CARI_KODU, false, false, false)
                && waybill.Ust.FtIrSip == kind && waybill.KalemleriGetir(false) && MayConvert(waybill, options.FatTip);
        } catch (const EAbort&) {  // its customer has no card here
            errors.Ekle(false, 0, 0, THataTip::htIkaz, row.CARI_KODU + ": " + trouble.HataMesajiGetir().trimmed());
            return Stopped;
        }
        const auto leaveOut = [&](const QString& why) {
            run.HataList.push_back(
                {.fIrsTip = kind, .fIrsNo = row.FATIRS_NO, .fCariKod = row.CARI_KODU, .fAciklama = why});
        };
        if (!read) {
            const QString why = trouble.HataMesajiGetir().simplified();
            leaveOut(why.isEmpty() ? Msg(36020, "The waybill is no longer open, or has no lines.") : why);
            continue;
        }
        if (const int why = sources.empty() ? 0 : WhyApart(sources[0].header, waybill.Ust)) {
            leaveOut(InvoiceText(why));
            continue;
        }
        if (kind == afSIrs && !MayGoOut(waybill))
            return Stopped;
        TakeHeader(waybill);
        if (options.VatOfCards)
            TakeVatOfCards(waybill);
        RenewLines(waybill);
        sources.push_back({waybill.Ust, *waybill.FSurum});
        TSourceParts rest(fat, kind);
        rest.Read(waybill.FGnlKalemler.KlmList(), HasCosts(waybill.Ust));
        for (const TGnlKalemPtr& line : waybill.FGnlKalemler.KlmList()) {
            rest.TakeLine(*line, line->IncKeyNo);
            TakeLine(*line);
        }
        rest.LeaveShare(waybill.Ust);
        completion.AddSource(waybill.Ust);
    }
    return sources.empty() ? Skipped : Done;
}

bool TGroupInvoice::IsEArchiveInvoice() const
{
    return options.FatTip == afSFat && prm.EARSIVUYGULANSIN == 'E' && !options.EFatCari
        && CheckEArchiveSeries(fat.Ust.FatIrs_No.left(3));
}

static const TSpecialParam invoiceNumberOfWaybill{
    "FATURA", "TOPLUFATIRSNO", 43505, "Bulk invoicing gives each invoice the number of its waybill."};

TGroupInvoice::TOutcome TGroupInvoice::Complete()
{
    const bool eArchive = IsEArchiveInvoice();
    if ((eArchive || (options.FatTip == afSFat && options.EFatCari))
        && !completion.GiveExemptionCode(options.IstisnaKodu))
        options.TopOnay = true;
    if (run.Gathered)
        run.Gathered(fat, group);
    if (options.TopOnay)
        if (const int answer = ShowMessageDialog(Msg(3153, "Shall the invoice be made?"), mkYesNoCancel);
            answer != mrYes)
            return answer == mrNo ? Skipped : Stopped;
    if (!options.IrsBir && invoiceNumberOfWaybill.IsOn())  // the company numbers an invoice as its waybill
        options.FatNo = sources[0].header.FatIrs_No;
    if (eArchive)
        fat.Totals.SetExemptionCodeForPayerMarketPlace();
    return completion.TakeTerms() ? Done : Stopped;
}
}
