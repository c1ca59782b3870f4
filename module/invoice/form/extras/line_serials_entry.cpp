// The serials of the line in the editor. They wait in its record until it is stored.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_serials.h"
#include "module/stock/dialogs/serial_form.h"

// The open row of the waybill line that an invoice line takes a part of; 0: none.
static int WaybillLineKey(TGnlFatFrm& form, const TGnlKalem& line)
{
    if (!form.GnlFat->IsFatura() || line.Irsaliyeno.isEmpty())
        return 0;
    TXQuery& q = *form.Query2;
    const bool open = q.RecSQL(Sql("Select INCKEYNO From STHAR Where FISNO = %1 And STHAR_FTIRSIP = %2"
                                   " And STHAR_ACIKLAMA = %3 And STOK_KODU = %4 And STRA_IRSKONT = %5",
        QString(line.Irsaliyeno), AltFatKod[form.IrsAltFat], QString(form.GnlFat->Ust.Cari.Kod), QString(line.STra_KOD),
        line.Stra_IrsKont));
    return open ? q.Fields(0).AsInteger() : 0;
}

// place: that of the line in the document; -1: it is not there yet
static TSeriKalemi SerialLineOf(TGnlFat& document, const TGnlKalem& line, int place)
{
    // What came or left by a waybill did so on its day.
    const bool delivered = document.IsFatura() && !line.Irsaliyeno.isEmpty() && !IsZeroDate(line.Irsaliyetar);
    TSeriKalemi of{.StokKodu = line.STra_KOD,
        .YapKod = line.Yapkod,
        .Miktar = SerialQuantityOf(line),
        .Gc = QChar(AltFatGC[document.FAltFat]),
        .Tarih = delivered ? std::min(document.Ust.Tarih, line.Irsaliyetar) : document.Ust.Tarih,
        .Inckeyno = line.IncKeyNo,
        .Depo = line.DEPO_KODU,
        .Bekleyenler = document.FGnlKalemler.SilinenSatirlar.values()};
    for (const TGnlKalemPtr& other : document.FGnlKalemler.KlmList()) {
        if (!other->Seriler || other->Sira == place)
            continue;
        if (other->IncKeyNo > 0)
            of.Bekleyenler += other->IncKeyNo;
        if (of.Gc == 'C' && other->STra_KOD == line.STra_KOD && other->DEPO_KODU == line.DEPO_KODU)
            for (const TSeri_Rec& serial : *other->Seriler)
                (other->Yapkod == line.Yapkod ? of.Verilenler : of.DigerYapilar)[serial.SeriNo] += serial.Miktar;
    }
    return of;
}

// The same with the waybill line that it bills, whose serials are proposed.
static TSeriKalemi SerialLineWithWaybill(TGnlFatFrm& form, const TGnlKalem& line, int place)
{
    TSeriKalemi of = SerialLineOf(*form.GnlFat, line, place);
    of.BagIncKeyNo = WaybillLineKey(form, line);
    return of;
}

// What the invoice that a line names has sold, without what came back of it already.
static TSeriListesi SerialsThatReturn(TGnlFat& document, const TGnlKalem& line, const TGnlKalem* replaced)
{
    const QString invoice = line.KalemDetay.IadeFaturaNo;
    if (!IsReturn(document.Ust.Tipi) || invoice.isEmpty())
        return {};
    const auto sold = FindReturnableLine(document, invoice, line, replaced);
    if (!sold)
        return {};
    QHash<int, TSeriListesi> moved = LoadLineSerials(sold->soldBy + sold->returnedBy);
    TSeriMiktar back;
    const auto comeBack = [&](const TSeriListesi& serials) {
        for (const TSeri_Rec& serial : serials)
            back[serial.SeriNo] += serial.Miktar;
    };
    for (const TGnlKalemPtr& other : document.FGnlKalemler.KlmList())
        if (other->Seriler && other.get() != replaced && other->STra_KOD == line.STra_KOD
            && other->KalemDetay.IadeFaturaNo == invoice) {  // they wait to be stored
            moved.remove(other->IncKeyNo);
            comeBack(*other->Seriler);
        }
    for (const int key : sold->returnedBy)
        comeBack(moved.value(key));
    TSeriListesi left;
    for (const int key : sold->soldBy)
        for (TSeri_Rec serial : moved.value(key)) {
            const double gone = std::min(serial.Miktar, back.value(serial.SeriNo));
            back[serial.SeriNo] -= gone;
            serial.Miktar -= gone;
            left.push_back(std::move(serial));
        }
    return left;
}

// What a line begins with: the first serials of the waybill line that it bills. Goods that come back get new numbers
// only where their invoice has none left.
static TSeriListesi FirstSerialsOf(
    TGnlFat& document, const TGnlKalem& line, const TSeriKalemi& of, const TGnlKalem* replaced)
{
    TSeriListesi first = LoadLineSerials(of.BagIncKeyNo);
    const bool automatic = first.empty() && of.Gc == 'G' && TSerialLines(document).SerialEntryNotRequired(line);
    if (automatic)
        first = SerialsThatReturn(document, line, replaced);
    first = TakeSerials(first, of.Miktar);
    if (!automatic || first.empty())
        return first;
    TSeriGirisi entry(of, std::move(first));
    entry.Generate(true);
    return entry.Filled();
}

// Named later, an invoice brings its serials as well. Those of a waybill stay.
static bool NamesAnotherInvoice(const TGnlKalem& line, const TGnlKalem& before)
{
    const TGnlKalemDetay &now = line.KalemDetay, &then = before.KalemDetay;
    return !now.IadeFaturaNo.isEmpty() && line.Irsaliyeno.isEmpty()
        && (now.IadeFaturaNo != then.IadeFaturaNo || now.IadeSiraNo != then.IadeSiraNo);
}

// Each size leaves out of its own lots. What comes in keeps the numbers that stand on it.
void TLineExtras::SizeEntered()
{
    TGnlKalem& line = form.FGnlKalem;
    if (line.SeriTakibi != 'E' || !GoesOut(AltFat) || !SerialParameter("YAPKODSERI"))
        return;
    const TGnlKalem& old = form.FEskiKalem;
    if (TEditedRow{*form.KalemQ}.IsNew())
        line.Seriler.reset();
    else if (line.STra_KOD == old.STra_KOD && line.Yapkod == old.Yapkod)
        line.Seriler = old.Seriler;
    else
        line.Seriler = std::make_shared<TSeriListesi>();
}

void TLineExtras::AskSerials()
{
    if (form.FGnlKalem.SeriTakibi != 'E' || !GnlFat->FSeriListe)
        return;
    if (form.dbyapkod && form.dbyapkod->KombKalemler.size() > 1)  // each becomes a line, which is asked for its own
        return;
    const TEditedRow row{*form.KalemQ};
    TGnlKalem line = form.FGnlKalem;
    GnlFat->FGnlKalemler.KalemDoldur(*form.KalemQ, line, false);
    line.STra_GCMIK = row.Number("STHAR_GCMIK");
    line.IncKeyNo = row.IsNew() ? 0 : form.FEskiKalem.IncKeyNo;  // a line without a row of its own borrows one
    line.IncKeyNo2 = row.IsNew() ? 0 : form.FEskiKalem.IncKeyNo2;
    const TSerialLines lines(*GnlFat);
    const bool noQuantity = SerialQuantityOf(line) == 0;
    if (!lines.Asked(line) || SerialQuantityOf(line) < 0 || (noQuantity && !IsMiktarsizSeri()))
        return;

    const TSeriKalemi of = SerialLineWithWaybill(form, line, row.IsNew() ? -1 : form.FEskiKalem.Sira);
    const TSeriListesi before = lines.Of(line);
    TSeriListesi serials;
    if (before.empty() || (!row.IsNew() && NamesAnotherInvoice(line, form.FEskiKalem)))
        serials = FirstSerialsOf(*GnlFat, line, of, form.FAktifKalem);
    if (serials.empty())
        serials = before;
    const double quantity = OpenSerialEntry(of, serials, {.BarkodSeriNo = form.retSeriNo, .Show = !form.fFromExcel});
    if (row.IsNew() || serials != before)
        form.FGnlKalem.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    if (noQuantity)
        form.Line->SetGoods(quantity);
}

void TLineExtras::AskSerialsOf(TGnlFat& made)
{
    const TSerialLines lines(made);
    for (const TGnlKalemPtr& line : made.FGnlKalemler.KlmList()) {
        if (!lines.Asked(*line) || SerialQuantityOf(*line) <= 0)
            continue;
        TSeriListesi serials;
        OpenSerialEntry(SerialLineOf(made, *line, line->Sira), serials, {.Show = !lines.SerialEntryNotRequired(*line)});
        if (serials.empty())  // he gives up: the checks name the line
            return;
        line->Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    }
}

void TLineExtras::AskMissingSerials(bool ofParcels)
{
    const TSerialLines lines(*GnlFat);
    const auto keyOf = [](const TGnlKalem& line) { return line.IncKeyNo > 0 ? line.IncKeyNo : line.Irs_Inckeyno; };
    std::vector<TGnlKalem*> moved;
    QList<int> keys;
    for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
        if ((line->IsInParcel() || !ofParcels) && lines.Asked(*line) && SerialQuantityOf(*line) > 0) {
            moved.push_back(line.get());
            keys += keyOf(*line);
        }
    if (moved.empty())
        return;
    const QHash<int, TSeriListesi> stored = LoadLineSerials(keys);
    for (TGnlKalem* line : moved) {
        if (line->Seriler ? !line->Seriler->empty() : !stored.value(keyOf(*line)).empty())
            continue;
        const TSeriKalemi of = SerialLineWithWaybill(form, *line, line->Sira);
        TSeriListesi serials = FirstSerialsOf(*GnlFat, *line, of, line);
        OpenSerialEntry(of, serials, {.Show = !form.fFromExcel && !lines.SerialEntryNotRequired(*line)});
        if (serials.empty())  // he gives up: the checks name the line
            return;
        line->Seriler = std::make_shared<TSeriListesi>(std::move(serials));
        for (const TGnlKalemPtr& copy : GnlFat->FGnlKalemler.YedKlmList())  // the totals are there: these are saved
            if (copy->GercekKalem == line)
                copy->Seriler = line->Seriler;
        if (!form.LinesAreStored())
            continue;
        db::Transaction transaction(Database());
        SaveLineSerials(*line);
        transaction.commit();
    }
}

// The serials that a line gets without a question. Returns why it cannot have them, or nothing.
static QString GiveSerials(TGnlFatFrm& form, const TSerialLines& lines, TGnlKalem& line, bool isNew)
{
    if (line.Seriler)
        return {};
    TSeriListesi serials;
    if (isNew) {
        if (!line.Irsaliyeno.isEmpty() || (form.retSeriNo.isEmpty() && !lines.SerialEntryNotRequired(line)))
            return {};
        TSeriKalemi of = SerialLineWithWaybill(form, line, -1);
        of.Inckeyno = 0;
        serials = FirstSerialsOf(*form.GnlFat, line, of, nullptr);
        try {
            OpenSerialEntry(of, serials, {.BarkodSeriNo = form.retSeriNo, .Show = false});
        } catch (const EKorvanWarning& refusal) {
            return QString::fromUtf8(refusal.what());
        }
    } else {
        if (NamesAnotherInvoice(line, form.FEskiKalem))
            serials = FirstSerialsOf(
                *form.GnlFat, line, SerialLineWithWaybill(form, line, line.Sira), form.FAktifKalem);
        if (serials.empty())  // it keeps those that are stored
            return {};
    }
    line.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    return {};
}

static QString FaultOfSerials(const TSerialLines& lines, const TGnlKalem& line, const TGnlKalem* before)
{
    const TSeriListesi serials = !before && !line.Seriler ? TSeriListesi() : lines.Of(line);
    if (!serials.empty())
        return lines.Mismatch(line, serials.Toplam());
    // A line that had none may wait for them until the totals: its waybill may have them.
    return !before || SerialQuantityOf(line) == 0 || lines.Of(*before).empty()
        ? QString()
        : Msg(2107, "Line without serial numbers") + ':' + line.STra_KOD;
}

// A line that has none yet is first given those that need no question.
QString TLineExtras::CheckSerials(TGnlKalem& line, bool isNew)
{
    const TSerialLines lines(*GnlFat);
    if (!isNew && lines.Tracked(form.FEskiKalem) && line.STra_KOD != form.FEskiKalem.STra_KOD && !lines.Tracked(line))
        return Msg(2114, "A stock with serials cannot be replaced");
    if (!lines.Asked(line) || line.IsInParcel())  // those of a parcel's contents are asked for after it
        return {};
    const QString refusal = GiveSerials(form, lines, line, isNew);
    return refusal.isEmpty() ? FaultOfSerials(lines, line, isNew ? nullptr : &form.FEskiKalem) : refusal;
}

void TLineExtras::SaveLineSerials(TGnlKalem& line)
{
    const TSerialLines lines(*GnlFat);
    if (!lines.Tracked(line) || !lines.KeptIn(line.DEPO_KODU))  // those of a receiving warehouse wait for the save
        return;
    try {
        lines.Write({&line});
    } catch (const EKorvanWarning& refusal) {
        RaiseWarning(Msg(1745, "The serials were not written.") + "\r\n" + QString::fromUtf8(refusal.what()));
    }
    line.Seriler.reset();
}

void TLineExtras::EditStoredSerials(const TGnlKalem& saved)
{
    const TSerialLines lines(*GnlFat);
    if (!lines.Asked(saved))
        return;
    TGnlKalem line = saved;
    TSeriListesi serials = lines.Of(line);
    OpenSerialEntry(SerialLineWithWaybill(form, line, line.Sira), serials, {.BarkodSeriNo = form.retSeriNo});
    line.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    db::Transaction transaction(Database());
    lines.Write({&line});
    if (OneOf(AltFat, {afDepo, afLokalDepo}))
        lines.WriteOtherSide({&line});
    transaction.commit();
}

void TLineExtras::ShowSerials(const TGnlKalem& line)
{
    TSeriListesi serials = TSerialLines(*GnlFat).Moved(line);
    if (serials.empty())
        ShowMessageDialog(Msg(2107, "Line without serial numbers") + ':' + line.STra_KOD, mkNotice);
    else
        OpenSerialEntry(SerialLineWithWaybill(form, line, line.Sira), serials, {.ViewOnly = true});
}
