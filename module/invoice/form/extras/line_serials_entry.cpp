// The serials of the line in the editor. They wait in its record until it is stored.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/invoice/form/extras/line_extras.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/form/lines/line_editor.h"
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

static TSeriKalemi SerialLineOf(TGnlFatFrm& form, const TGnlKalem& line)
{
    return {.StokKodu = line.STra_KOD,
        .YapKod = line.Yapkod,
        .Miktar = SerialQuantityOf(line),
        .Gc = QChar(AltFatGC[form.AltFat]),
        .Tarih = form.GnlFat->Ust.Tarih,
        .Inckeyno = line.IncKeyNo,
        .Depo = line.DEPO_KODU,
        .BagIncKeyNo = WaybillLineKey(form, line)};
}

static TSeriListesi FirstSerialsOf(int waybillLine, double quantity, int decimals)
{
    std::vector<TSeriBakiye> open;
    for (const TSeri_Rec& serial : LoadLineSerials(waybillLine))
        open.push_back({serial});
    return PickSerials(open, quantity, TPickOrder::Fifo, decimals);
}

void TLineExtras::AskSerials()
{
    if (form.FGnlKalem.SeriTakibi != 'E' || !GnlFat->FSeriListe)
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

    const TSeriKalemi of = SerialLineOf(form, line);
    TSeriListesi serials = lines.Of(line);
    if (serials.empty())
        serials = FirstSerialsOf(of.BagIncKeyNo, of.Miktar, GnlFat->NDSVal[ndstMiktar]);
    const double quantity = OpenSerialEntry(of, serials, {.BarkodSeriNo = form.retSeriNo, .Show = !form.fFromExcel});
    form.FGnlKalem.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    if (noQuantity)
        row.Set(form.ExportQuantityField() ? "EXPORTMIK" : "STHAR_GCMIK", quantity);
}

void TLineExtras::MalfazlasiExit(TComponent*)
{
    if (form.FGnlKalem.SeriTakibi == 'E' && form.ControlOrderCheck(form.Malfazlasi))
        AskSerials();
}

QString TLineExtras::CheckSerials(TGnlKalem& line, bool isNew)
{
    const TSerialLines lines(*GnlFat);
    if (!isNew && lines.Tracked(form.FEskiKalem) && line.STra_KOD != form.FEskiKalem.STra_KOD && !lines.Tracked(line))
        return Msg(2114, "A stock with serials cannot be replaced");
    if (!lines.Asked(line))
        return {};
    if (isNew && !line.Seriler && line.Irsaliyeno.isEmpty()) {  // nobody was asked: a scanned serial, automatic ones
        TSeriKalemi of = SerialLineOf(form, line);
        of.Inckeyno = 0;
        TSeriListesi serials;
        OpenSerialEntry(of, serials, {.BarkodSeriNo = form.retSeriNo, .Show = false});
        line.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    }
    const TSeriListesi serials = isNew && !line.Seriler ? TSeriListesi() : lines.Of(line);
    if (!serials.empty())
        return lines.Mismatch(line, serials.Toplam());
    // A new line may wait for them until the totals.
    return isNew || SerialQuantityOf(line) == 0
        ? QString()
        : Msg(2107, "Line without serial numbers") + ':' + line.STra_KOD;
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
    OpenSerialEntry(SerialLineOf(form, line), serials, {.BarkodSeriNo = form.retSeriNo});
    line.Seriler = std::make_shared<TSeriListesi>(std::move(serials));
    db::Transaction transaction(Database());
    lines.Write({&line});
    if (OneOf(AltFat, {afDepo, afLokalDepo}))
        lines.WriteOtherSide({&line});
    transaction.commit();
}

void TLineExtras::ShowSerials(const TGnlKalem& line)
{
    TSeriListesi serials = TSerialLines(*GnlFat).Of(line);
    if (serials.empty())
        ShowMessageDialog(Msg(2107, "Line without serial numbers") + ':' + line.STra_KOD, mkNotice);
    else
        OpenSerialEntry(SerialLineOf(form, line), serials, {.ViewOnly = true});
}
