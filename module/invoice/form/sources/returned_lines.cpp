// Goods that come back: the invoice that they were billed by, and what was paid for them there.
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/session/branches.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/conversion/merging.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_json.h"
#include "module/invoice/document/links/import_costs.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/returns/sent_back.h"
#include "module/invoice/document/totals/given.h"
#include "module/invoice/document/totals/special_tax.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/form/editor/price.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/stock/reservations.h"
#include "module/ui/controls/number_typing.h"
#include "module/ui/controls/table_picker.h"
#include "platform/base/errors.h"
#include <QRegularExpression>

void TLineSources::NameReturnedInvoice(const QString& number, const QDateTime& date, int place)
{
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    detail.IadeFaturaNo = number;
    detail.IadeFaturaTarihi = date;
    detail.IadeSiraNo = place;
    Put(form.IadeFatNo, number);
    Put(form.IadeFatTarih, IsZeroDate(date) ? QString() : DateText(date));
}

// The buyer never paid the VAT that he withheld: so much is withheld again, however few goods come back.
static void WithholdAgain(TGnlFatFrm& form, const TGnlKalemDetay& billed, const TGnlFat& invoice)
{
    if (!IsSatirBaziTevkifat(form.AltFat)) {
        WithholdAsBilled(*form.GnlFat, form.FGnlKalem, invoice, billed);
        if (const QChar code = form.GnlFat->Ust.Kod2; code > ' ')
            Put(form.OzelKod2, QString(code));
        return;
    }
    const bool withheld = billed.STHAR_TEVKIFAT != 0;
    form.Line->SetWithheld(withheld);
    if (!withheld)
        return;
    form.FGnlKalem.KalemDetay.Withheld = billed.Withheld;
    form.GnlFat->Ek.LimitAltiTevkifatHesaplandi = true;
}

// Nobody paid the VAT of goods that were sold for export at home. A return has it or not as a whole.
static void DeferVatAsBilled(TGnlFatFrm& form, bool deferred)
{
    TGnlFat& document = *form.GnlFat;
    if (deferred == IsIhracKayitli(document) || !document.IsFatura())
        return;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line.get() != form.FAktifKalem)
            RaiseWarning(Msg(22792, "The VAT of one of these invoices was deferred."));
    SetHeaderJson(document.Ust, kReturnsDeferredVat, deferred);
}

// Whoever gives nights of an accommodation back has paid its tax, too.
static void TaxStayAsBilled(TGnlFatFrm& form, const TGnlKalemDetay& billed, const TGnlFat& invoice)
{
    if (invoice.Ust.Konaklama != 1 || !form.GnlFat->IsFatura())
        return;
    form.GnlFat->Ust.Konaklama = 1;
    Tick(form.chbKonaklama, true);
    Put(form.KonVerOran, form.FGnlKalem.KalemDetay.AccommodationRate = billed.AccommodationRate);
}

// It costs what the goods in it do here.
void TLineSources::TakePriceOfParcel(TGnlKalem& parcel, TAltFat kind, int key, double importCosts)
{
    const std::vector<TGnlKalem> agreed = AgreedParcel(*GnlFat, kind, key).lines;
    if (agreed.size() < 2)
        return;
    parcel.STra_BF = parcel.Yed_Bf = agreed[0].STra_BF;
    parcel.STra_DOVFIAT = agreed[0].STra_DOVFIAT / importCosts;
    if (parcel.Isk_Flag == itTutar && agreed[0].Isk_Flag == itTutar)
        parcel.STra_SatIsk = agreed[0].STra_SatIsk;
}

// Where nobody can say which of them are free, each is worth its part of what was paid for all.
static void ShareWithFreeGoods(TGnlKalem& billed, int decimals)
{
    const double pieces = billed.KoliStok && billed.STra_GCMIK2 > 0
        ? (billed.STra_GCMIK2 + billed.KKMalF) / billed.STra_GCMIK2
        : PiecesPerPaid(billed);
    if (pieces == 1)
        return;
    for (double* price : {&billed.STra_BF, &billed.Yed_Bf})
        *price = RoundToDecimals(*price / pieces, decimals);
    billed.STra_DOVFIAT /= pieces;
    if (billed.Isk_Flag == itTutar) {
        billed.STra_SatIsk = RoundToDecimals(billed.STra_SatIsk / pieces, 8);
        billed.KalemDetay.Iskonto1DovTut /= pieces;
    }
}

// Nobody paid for a gift. It comes back for nothing, also where it is typed as if it had been bought.
static void KeepGift(TGnlKalem& billed)
{
    if (Goods(billed) + billed.Stra_Exportmik > 0 || FreeGoods(billed) <= 0)
        return;
    billed.Isk_Flag = itOran;
    billed.STra_SatIsk = 100;
}

// Free goods that come back stand in a field of their own.
static bool CountsFreeApart(const TGnlFatFrm& form, const TGnlKalem& line)
{
    return line.KoliStok ? form.KoliMalFazlasi : form.Malfazlasi;
}

// What was paid for the goods, in the terms of this document, with as many free ones as are typed. False: it is gone.
bool TLineSources::ReadReturned(const TReturnableLine& source, TGnlFat& invoice, TGnlKalem& billed)
{
    const BranchScope there(source.branch);
    const TAltFat kind = invoice.FAltFat;
    TXQuery q;
    if (!GnlFat->FGnlKalemler.KalemBilgi(q, false, source.key, billed))
        return false;
    GnlFat->FGnlKalemler.KalemDetayOku(q, billed.KalemDetay, billed);
    if (!invoice.BulVeGetir(kind, billed.STra_FATIRSNO, GnlFat->Ust.Cari.Kod, true, false, false))
        return true;
    const auto namesInvoice = [&](const TGnlKalemPtr& line) {
        return line.get() != form.FAktifKalem && !line->KalemDetay.IadeFaturaNo.isEmpty();
    };
    if (std::ranges::none_of(GnlFat->FGnlKalemler.KlmList(), namesInvoice))  // the first one
        GnlFat->Ust.HesapKurali = invoice.Ust.HesapKurali;
    const double change = PriceChangeSince(*GnlFat, billed), sold = billed.STra_BF, pieces = PiecesPerPaid(billed),
                 off = billed.Isk_Flag == itTutar ? billed.STra_SatIsk * pieces : 0;  // whatever the price
    const auto now = [&](double price) { return sold == 0 ? price : price * (change + off / sold * (1 - change)); };
    if (change != 1)  // else what was paid, to the last digit
        for (double* price : {&billed.STra_BF, &billed.Yed_Bf})
            *price = RoundToDecimals(now(*price), GnlFat->NDSVal[ndstFiyat]);
    billed.STra_DOVFIAT = now(billed.STra_DOVFIAT) / ImportCostFactor(invoice.Ust.ExternalRefId);
    const double shared = PiecesPerPaidNow();
    if (billed.Isk_Flag == itTutar) {
        billed.STra_SatIsk = RoundToDecimals(off / shared, 8);
        billed.KalemDetay.Iskonto1DovTut *= pieces / shared;
    }
    KeepDiscountRates(billed, invoice.Ust);
    KeepBand(invoice, billed);
    const bool apart = CountsFreeApart(form, billed);
    const double free = billed.STra_MALFISK;
    if (apart)
        billed.STra_MALFISK = (shared - 1) * (billed.STra_GCMIK + billed.Stra_Exportmik);
    TakeVatTerms(*GnlFat, billed, invoice.Ust.KDV_Dahilmi);
    billed.STra_MALFISK = free;
    if (billed.KoliStok)
        TakePriceOfParcel(billed, kind, source.key, ImportCostFactor(invoice.Ust.ExternalRefId));
    if (!apart)
        ShareWithFreeGoods(billed, GnlFat->NDSVal[ndstFiyat]);
    KeepGift(billed);
    return true;
}

// Nobody has typed other terms for what comes back. In foreign currency it may have a rate of its own.
bool TLineSources::CostsAsBilled(const TGnlKalem& typed, const TReturnableLine& source)
{
    TGnlKalem billed = typed;
    const TAltFat kind = KindOfReturnedInvoice(AltFat);
    TGnlFat invoice(nullptr, GetFatParam(kind), kind, false, nullptr, source.branch);
    if (!ReadReturned(source, invoice, billed))
        return false;
    const bool foreign = typed.STra_DOVTIP > 0 && typed.STra_DOVFIAT != 0;
    bool same = foreign ? RoundToDecimals(typed.STra_DOVFIAT - billed.STra_DOVFIAT, 8) == 0
                        : RoundToDecimals(typed.STra_BF - billed.STra_BF, GnlFat->NDSVal[ndstFiyat]) == 0;
    for (int slot = 1; slot <= 6; slot++)
        same = same && HasDiscount(typed, billed, slot);
    return same;
}

// Who has only counted what came back has counted the free goods of the invoice, too: eleven are ten and a free one.
bool TLineSources::HasCountedFree(const TGnlKalem& line) const
{
    return ReturnsGoodsOfInvoice(*GnlFat, line) && FreeGoods(line) != 0
        && WhoSaid(line, LineTerm::FreeGoods) == SaidBy::Offer;
}

// He counts them anew where he types a quantity, or other goods. Another invoice may have given none.
void TLineSources::CountReturned(TGnlKalem& typed)
{
    if (!ReturnsGoodsOfInvoice(*GnlFat, typed) || !CountsFreeApart(form, typed))
        return;
    const TGnlKalem* const before = form.FAktifKalem;
    const bool hadCounted = before && HasCountedFree(*before),
               said = FreeGoods(typed) != 0 && (!hadCounted || WhoSaid(typed, LineTerm::FreeGoods) == SaidBy::User),
               retyped = Goods(typed) != 0 && Goods(typed) == form.QuantityTyped,
               asBefore = hadCounted && !retyped && Goods(typed) == Goods(*before)
        && typed.STra_KOD == before->STra_KOD;
    if (said || (asBefore && typed.KalemDetay.IadeFaturaNo == before->KalemDetay.IadeFaturaNo))
        return;
    TGnlKalem counted = typed;
    TakePieces(counted, Goods(typed) + (asBefore ? FreeGoods(*before) : 0), 0);
    const auto source = FindLineWithFree(*GnlFat, counted, before);
    if (source && CostsAsBilled(typed, *source))
        TakePieces(counted, source->left, Goods(counted) - source->left);
    if (Goods(counted) == Goods(typed) && FreeGoods(counted) == FreeGoods(typed))
        return;
    FollowFreeGoods(*GnlFat, counted, PiecesPerPaid(typed));
    NoteWhoSaid(counted, LineTerm::FreeGoods, SaidBy::Offer);
    typed = counted;
}

// A line brings back no more pieces than the one of the invoice whose price it has: the others had another one.
void TLineSources::CheckReturnedPrice(const TGnlKalem& typed, const TGnlKalem* replaced)
{
    const auto source = FindExceededLine(*GnlFat, typed, replaced);
    if (source && CostsAsBilled(typed, *source))
        RaiseWarning(Msg(21990, "At this price invoice %1 has %2 of the stock %3 left.")
                         .arg(typed.KalemDetay.IadeFaturaNo, FormatAmount(source->left), typed.STra_KOD));
}

// Goods come back at what was paid for them: price, discounts and VAT of the invoice, and what they cost when they
// left.
bool TLineSources::TakeReturnedLine(const TReturnableLine& source)
{
    TGnlKalem billed = form.FGnlKalem;
    const TAltFat kind = KindOfReturnedInvoice(AltFat);
    TGnlFat invoice(nullptr, GetFatParam(kind), kind, false, nullptr, source.branch);
    if (!ReadReturned(source, invoice, billed))
        return false;
    piecesPerPaid = PiecesPerPaidNow();
    DeferVatAsBilled(form, IsIhracKayitli(invoice));
    NameReturnedInvoice(billed.STra_FATIRSNO, billed.STra_TAR, billed.Sira);
    const TEditedRow row{*form.KalemQ};
    if (!billed.Yapkod.isEmpty())
        form.Line->SetVariant(billed.Yapkod);
    if (kind == afAFat && IsHizmetKodu(billed.STra_KOD) && !billed.MuhasebeKodu.isEmpty())
        row.Set("MUH_KODU", QString(billed.MuhasebeKodu));  // the expense becomes less
    if (kind == afAFat && source.branch == GnlFat->FSube_Kodu && billed.DEPO_KODU > 0
        && row.Integer("DEPO_KODU") == int(form.FDep1))  // nobody has typed another one: they lie where they came to
        row.Set("DEPO_KODU", int(billed.DEPO_KODU));
    WithholdAgain(form, billed.KalemDetay, invoice);
    TaxStayAsBilled(form, billed.KalemDetay, invoice);
    const bool incomeTax = billed.KalemDetay.StopajTutar != 0;  // nobody gets it back who never paid it
    Put(form.stopajOran, form.FGnlKalem.KalemDetay.StopajOran = incomeTax ? billed.KalemDetay.StopajOran : 0);
    if (invoice.Withholding.IsOTVTevkifatBelge())
        GivenOf(*GnlFat).specialTax = true;
    form.Line->SetDiscounts(billed);
    row.Set("STHAR_KDV", billed.STra_KDV);
    TakePrice(billed, false);
    row.Set("SOYLEYEN", billed.STra_BF == 0 ? QString(SaidBy::User) : QString());  // 0 is what was paid for it
    TakeSpecialTax(billed);
    TakeSizeOfUnit(billed);
    form.FGnlKalem.KalemGenIskOran = billed.KalemGenIskOran;
    const double cost = CostOfSale(*GnlFat, form.FGnlKalem, source);
    if (cost > 0)  // else what was typed stays
        row.Set("STHAR_IAF", form.FGnlKalem.KalemDetay.IadeMaliyeti = cost);
    form.Line->SetLevy({});  // what the invoice had that was named before
    TakeReturnedLevy();
    form.PriceFields->ShowAmount();
    return true;
}

void TLineSources::TakeReturnedLevy()
{
    const TEditedRow row{*form.KalemQ};
    TGnlKalem typed = form.FGnlKalem;
    typed.STra_GCMIK = row.Number("STHAR_GCMIK");
    typed.STra_MALFISK = row.Number("STHAR_MALFISK");
    if (!::TakeReturnedLevy(*GnlFat, typed, form.FAktifKalem))
        return;
    form.Line->SetLevy(typed.KalemDetay);
}

// An invoice of that number is known, but none of the document's customer or supplier.
static bool IsOtherPartysInvoice(TXQuery& q, const TUstBilgiler& header, TAltFat kind, const QString& number)
{
    return q.RecSQL(Sql("Select Max(Case When CARI_KODU = %1 Then 1 Else 0 End) From TBLFATUIRS"
                        " Where FTIRSIP = %2 And FATIRS_NO = %3 Having Count(*) > 0",
               header.Cari.Kod, AltFatKod[kind], PadLeftChar(number, 15, '0')))
        && q.Fields(0).AsInteger() == 0;
}

// Who types its last digits, with its series or without it, means the invoice that brought these goods.
static QString ReturnedByLastDigits(
    TXQuery& q, const TUstBilgiler& header, TAltFat kind, const QString& stock, const QString& typed)
{
    static const QRegularExpression shortened("^([A-Z]{0,3})([0-9]{1,9})$");
    const auto parts = shortened.match(typed.toUpper());
    const bool one = parts.hasMatch()
        && q.RecSQL(Sql("Select Min(FISNO) From TBLSTHARTAMAM Where STHAR_FTIRSIP = %1 And STHAR_ACIKLAMA = %2"
                        " And STOK_KODU = %3 And Right(FISNO, 9) = %4 And Left(FISNO, %5) = %6"
                        " Having Count(Distinct FISNO) = 1",
            AltFatKod[kind], header.Cari.Kod, stock, PadLeftChar(parts.captured(2), 9, '0'),
            int(parts.captured(1).size()), parts.captured(1)));
    return one ? q.Fields(0).AsString() : typed;
}

// Any number is taken: the invoice may be older than these books, and two suppliers may use one number.
void TLineSources::IadeFatNoExit(TComponent*)
{
    TGnlKalemDetay& detail = form.FGnlKalem.KalemDetay;
    const TAltFat kind = KindOfReturnedInvoice(AltFat);
    const bool brought = form.Feed->IsFeeding() && !form.fFromExcel;  // with all that its invoice says
    const QString text = TextOf(form.IadeFatNo);
    QString number = brought ? text : InSeriesAnywhere(kind, text, GnlFat->Ust.Cari.Kod);
    if (!brought && number == text)
        number = ReturnedByLastDigits(*form.Query2, GnlFat->Ust, kind, form.FGnlKalem.STra_KOD, text);
    const bool anew = std::exchange(form.IadeFatNo->Modified, false);  // who types it again wants what it says by now
    const bool typed = !number.isEmpty() && (anew || number != detail.IadeFaturaNo) && !brought;
    if (typed && form.KalemQ->State() >= dsEdit)
        if (const auto billed = FindReturnableLine(*GnlFat, number, form.FGnlKalem, form.FAktifKalem);
            billed && TakeReturnedLine(*billed))
            return;
    if (const QString before = std::exchange(detail.IadeFaturaNo, number); !before.isEmpty() && number != before)
        LeaveDiscountOfSource();
    if (typed && !form.fFromExcel)
        ShowMessageDialog(!IsOtherPartysInvoice(*form.Query2, GnlFat->Ust, kind, number)
                ? Msg(22797, "No invoice %1 with these goods is entered").arg(number)
                : kind == afAFat ? Msg(22709, "Invoice %1 is that of another supplier.").arg(number)
                                 : Msg(22710, "Invoice %1 is that of another customer.").arg(number),
            mkWarning);
    if (detail.IadeSiraNo == -1)
        detail.IadeSiraNo = 1;
}

// Boxes and single goods of one invoice come back for what each of them was billed at.
void TLineSources::FollowReturnedUnit()
{
    if (!line_editor::ReturnsInvoice(form))
        return;
    TGnlKalem typed = form.FGnlKalem;
    const auto find = [&] {
        return FindReturnableLine(*GnlFat, typed.KalemDetay.IadeFaturaNo, typed, form.FAktifKalem);
    };
    if (const auto named = find(); !named || named->unit == typed.Olcubr)
        return;
    typed.KalemDetay.IadeSiraNo = -1;  // any other one
    if (const auto other = find(); other && other->unit == typed.Olcubr)
        TakeReturnedLine(*other);
}

void TLineSources::StayWithInvoice(const QString& number)
{
    if (number.isEmpty() || !IsReturn(GnlFat->Ust.Tipi))
        return;
    if (const auto billed = FindReturnableLine(*GnlFat, number, form.FGnlKalem, form.FAktifKalem))
        TakeReturnedLine(*billed);
}

// They are credited at the price that it asks for, and cost what they did when they were sold.
bool TLineSources::FindSaleAsSent()
{
    TGnlKalem line = form.Line->Record();
    if (!::NameReturnedInvoice(*GnlFat, line, form.FAktifKalem))
        return false;
    const TGnlKalemDetay& detail = line.KalemDetay;
    NameReturnedInvoice(detail.IadeFaturaNo, detail.IadeFaturaTarihi, detail.IadeSiraNo);
    form.FGnlKalem.KalemDetay.IadeMaliyeti = detail.IadeMaliyeti;
    const TEditedRow row{*form.KalemQ};
    row.Set("STHAR_IAF", line.STra_IAF);
    row.Set("STHAR_DOVTIP", line.STra_DOVTIP);
    row.Set("STHAR_DOVFIAT", line.STra_DOVFIAT);
    return true;
}

void TLineSources::IadeFatTarihExit(TComponent*)
{
    const TKorEdit& typed = *form.IadeFatTarih;
    const std::optional<QDateTime> day = typed.IsBlank() ? QDateTime() : CompleteDate(typed.EditText(), Today());
    if (!day)
        return form.RefuseField(form.IadeFatTarih, 22305);
    form.FGnlKalem.KalemDetay.IadeFaturaTarihi = *day;
    if (day->isValid())
        Put(form.IadeFatTarih, DateText(*day));
}

void TLineSources::IadeFatNoRehBtnClick(TComponent*)
{
    const QString customer = GnlFat->Ust.Cari.Kod, stock = form.FGnlKalem.STra_KOD;
    TPickerRequest request{.table = "TBLSTHARTAMAM",  // whichever branch of the company has sold them
        .columns = {{"FISNO", "#1114"}, {"STHAR_TARIH", "#503"}, {"SIRA", "#996"}, {"DEPO_KODU", "#508"},
            {"STHAR_GCMIK", "#501"}, {"STHAR_NF", "#1219", true}},
        .returnColumns = {"INCKEYNO", "SUBE_KODU"},
        .caption = "Kaynak Belge No"};
    request.restriction.And("STHAR_ACIKLAMA = $1 AND STOK_KODU = $2 AND STHAR_FTIRSIP = $3 AND SUBE_KODU IN"
                            " (SELECT SUBE_KODU FROM TBLSUBELER WHERE ISLETME_KODU = $4)",
        {customer, stock, QChar(AltFatKod[KindOfReturnedInvoice(AltFat)]),
            QString::number(NeededSession().Company().IsletmeKodu)});
    request.restriction.And("STHAR_HTUR <> 'E'");  // a price difference holds no goods
    request.restriction.And("STHAR_GCMIK >= 0");   // what came with an exchange is here already
    if (const QStringList empty = LinesWithNothingLeft(*GnlFat, form.FGnlKalem, form.FAktifKalem); !empty.isEmpty())
        request.restriction.And(Sql("INCKEYNO NOT IN %1", empty));
    if (NeededSession().Company().EsnekYap) {  // who has named the size gets no other one back
        request.columns.insert(request.columns.begin() + 3, {"YAPKOD", "#-1878"});
        if (const QString variant = TEditedRow{*form.KalemQ}.Text("YAPKOD"); !variant.isEmpty())
            request.restriction.And("YAPKOD = $1", {variant});
    }
    if (HasBranches())
        request.columns.push_back({"SUBE_KODU", "#669"});
    const auto chosen = ShowTablePicker(request);
    if (chosen && TakeReturnedLine({(*chosen)["INCKEYNO"].toInt(), (*chosen)["SUBE_KODU"].toInt()}))
        FocusAndSelect(form.IadeFatNo, false);
}
