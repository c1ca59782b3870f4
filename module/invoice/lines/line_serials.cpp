#include "module/invoice/lines/line_serials.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/serials/serial_rules.h"
#include "module/stock/serials/serial_writer.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"

bool TSerialLines::Tracked(const TGnlKalem& line) const
{
    return fat.FSeriListe && line.SeriTakibi == 'E' && !line.KoliStok;
}

bool TSerialLines::KeptIn(int warehouse) const
{
    if (!warehouses.contains(warehouse))
        warehouses.insert(warehouse, GetDepoCYedek1(fat.FQuery2, warehouse, fat.Prm.SeriDDepoda == 'H'));
    return warehouses.value(warehouse);
}

bool TSerialLines::Asked(const TGnlKalem& line) const
{
    const bool transfer = OneOf(fat.FAltFat, {afDepo, afLokalDepo});
    return Tracked(line) && GetKKParam(fat.FQuery2, fat.Ust.FtIrSip, fat.Ust.Tipi)
        && (KeptIn(line.DEPO_KODU) || (transfer && KeptIn(line.Gir_Depo_Kodu)));
}

bool TSerialLines::SerialEntryNotRequired(const TGnlKalem& line) const
{
    return line.SeriTakibi != 'E' || ReadSerialCard(line.STra_KOD).Automatic(QChar(AltFatGC[fat.FAltFat]));
}

TSeriListesi TSerialLines::Of(const TGnlKalem& line) const
{
    if (line.Seriler)
        return *line.Seriler;
    const TSeriListesi stored = LoadLineSerials(line.IncKeyNo);
    return stored.empty() ? LoadLineSerials(line.IncKeyNo2) : stored;
}

TSeriListesi TSerialLines::Moved(const TGnlKalem& line) const
{
    TSeriListesi serials = Of(line);
    for (TSeri_Rec& serial : serials)
        if (serial.Miktar == 0)
            serial.Miktar = serial.Aktarilan;
    return serials;
}

QString TSerialLines::Mismatch(const TGnlKalem& line, double serialTotal) const
{
    const int decimals = fat.NDSVal[ndstMiktar];
    const double quantity = SerialQuantityOf(line);
    if (IsMiktarsizSeri() || RoundToDecimals(quantity, decimals) == RoundToDecimals(serialTotal, decimals))
        return {};
    return "Miktar Uyumsuzluğu --> KalemMiktarı:" + FormatAmount(quantity)
        + " - Seri Miktarı:" + FormatAmount(serialTotal);
}

// Of a whole waybill line the invoice may keep less. What it gives up is in stock again, and yet stands beside the line
// that was set aside: without the invoice that has its own quantity, out of its own lots.
static TSeriListesi GivenUp(const TSeriListesi& passedOn, TSeriMiktar kept, double missing, int row)
{
    TSeriListesi givenUp;
    for (TSeri_Rec serial : passedOn) {
        const double taken = std::min(kept[serial.SeriNo], serial.Aktarilan);
        kept[serial.SeriNo] -= taken;
        serial.Aktarilan = RoundQuantity(std::min(serial.Aktarilan - taken, missing));
        serial.Miktar = 0;
        serial.Yedek4 = row;
        missing -= serial.Aktarilan;
        if (serial.Aktarilan > 0)
            givenUp.push_back(std::move(serial));
    }
    return givenUp;
}

// The line and what is still open of its waybill line share their serials: what the one does not take, the other has.
void TSerialLines::KopyaBelgeKontrol(const TGnlKalem& line, QHash<int, TSeriListesi>& serials) const
{
    for (TSeri_Rec& serial : serials[line.IncKeyNo])
        serial.Yedek4 = line.Irs_Inckeyno;
    serials[line.Irs_Inckeyno];  // the row that was set aside keeps none
    TSeriMiktar wanted;
    for (const TSeri_Rec& serial : serials[line.IncKeyNo])
        wanted[serial.SeriNo] += serial.Miktar;
    const CachedRows parked(Database().run(
        "select p.f_yedek3 taken, o.inckeyno open from tblsthar p left join tblsthar o on (o.fisno,o.sthar_aciklama,"
        "o.sube_kodu,o.sira,o.stok_kodu,o.sthar_gckod)=(p.fisno,p.sthar_aciklama,p.sube_kodu,p.sira,p.stok_kodu,"
        "p.sthar_gckod) and o.inckeyno<>$1 and o.sthar_ftirsip in ('3','4') where p.inckeyno=$1",
        {std::to_string(line.Irs_Inckeyno)}));
    const int open = parked.Integer("OPEN");
    if (!open) {
        if (const double missing = parked.Float("TAKEN") - SerialQuantityOf(line); missing > 0)
            serials[line.Irs_Inckeyno] = GivenUp(
                LoadLineSerials(line.Irs_Inckeyno), wanted, missing, line.Irs_Inckeyno);
        return;
    }
    const auto stored = LoadLineSerials({open, line.Irs_Inckeyno, line.IncKeyNo});
    const int decimals = fat.NDSVal[ndstMiktar];
    TSeriListesi rest;
    for (const TSeriListesi& list :
        {stored.value(line.IncKeyNo), stored.value(line.Irs_Inckeyno), serials.value(open, stored.value(open))})
        for (TSeri_Rec serial : list) {
            double& needed = wanted[serial.SeriNo];
            const double taken = std::min(needed, serial.Miktar);
            needed = RoundToDecimals((long double)needed - taken, decimals);
            serial.Miktar = RoundToDecimals((long double)serial.Miktar - taken, decimals);
            serial.Yedek4 = 0;
            if (serial.Miktar > 0)
                rest.push_back(std::move(serial));
        }
    for (auto serial = wanted.cbegin(); serial != wanted.cend(); ++serial)
        if (serial.value() > 0)
            RaiseWarning(Msg(24010, "%1 is none of the open serials").arg(serial.key()));
    serials[open] = std::move(rest);
}

void TSerialLines::CheckQuantities(const std::vector<const TGnlKalem*>& lines) const
{
    QHash<int, const TGnlKalem*> byKey;
    for (const TGnlKalem* line : lines)
        byKey.insert(line->IncKeyNo, line);
    const CachedRows sums(Database().run(
        Sql("select stra_inc, sum(miktar) miktar from tblseritra where kayit_tipi='A' and stra_inc in %1 group by 1",
            SqlPiece{KeyList(byKey.keys())})
            .toStdString()));
    for (int row = 0; row < sums.RowCount(); row++) {
        const TGnlKalem& line = *byKey.value(sums.Integer("STRA_INC", row));
        if (const QString mismatch = Mismatch(line, sums.Float("MIKTAR", row)); !mismatch.isEmpty())
            RaiseWarning(line.STra_KOD + ": " + mismatch);
    }
}

static TSeriListesi WithoutWaybillLink(TSeriListesi serials)
{
    for (TSeri_Rec& serial : serials)
        serial.Yedek4 = 0;
    return serials;
}

// Of the waybill lines that these name, those that are set aside for them already, with the serials that wait there.
static QHash<int, TSeriListesi> SetAsideFor(const std::vector<const TGnlKalem*>& lines)
{
    QList<int> keys;
    for (const TGnlKalem* line : lines)
        if (line->Irs_Inckeyno > 0)
            keys += line->Irs_Inckeyno;
    if (keys.isEmpty())
        return {};
    const CachedRows rows(Database().run(
        ("select inckeyno from tblsthar where sthar_htur='N' and inckeyno in " + KeyList(keys)).toStdString()));
    keys.clear();
    for (int row = 0; row < rows.RowCount(); row++)
        keys += rows.Integer("INCKEYNO", row);
    QHash<int, TSeriListesi> waiting = LoadLineSerials(keys);
    for (const int key : keys)
        std::erase_if(
            waiting[key], [](const TSeri_Rec& serial) { return !serial.Yedek4 || !serial.Miktar; });  // gone on already
    return waiting;
}

void TSerialLines::Write(std::vector<const TGnlKalem*> lines) const
{
    std::erase_if(lines, [this](const TGnlKalem* line) { return !Tracked(*line) || !KeptIn(line->DEPO_KODU); });
    if (lines.empty())
        return;
    const auto setAside = fat.IsFatura() ? SetAsideFor(lines) : QHash<int, TSeriListesi>();
    QHash<int, TSeriListesi> given;
    QList<int> kept;
    for (const TGnlKalem* line : lines) {
        const TSeriListesi waiting = setAside.value(line->Irs_Inckeyno);
        if (!line->Seriler && waiting.empty()) {
            kept += line->IncKeyNo;
            continue;
        }
        given[line->IncKeyNo] = WithoutWaybillLink(line->Seriler ? *line->Seriler : waiting);
        if (setAside.contains(line->Irs_Inckeyno))
            KopyaBelgeKontrol(*line, given);
    }
    ReplaceLineSerials(given);
    QStringList waybillLines;
    for (auto line = setAside.keyBegin(); line != setAside.keyEnd(); ++line)
        waybillLines += QString::number(*line);
    if (!waybillLines.isEmpty())
        for (const QString& statement : TraceSerials(" in " + MultiValueToSqlList(waybillLines)))
            Database().run(statement.toStdString());
    RefreshLineSerials(kept);
    CheckQuantities(lines);
}

void TSerialLines::WriteOtherSide(const std::vector<const TGnlKalem*>& lines) const
{
    const bool transit = fat.FAltFat == afAIrs;
    std::vector<const TGnlKalem*> tracked;
    QList<int> keys;
    for (const TGnlKalem* line : lines)
        if (Tracked(*line) && line->IncKeyNo2 > 0 && KeptIn(transit ? line->DEPO_KODU : line->Gir_Depo_Kodu)) {
            tracked.push_back(line);
            keys << line->IncKeyNo << line->IncKeyNo2;
        }
    const auto stored = LoadLineSerials(keys);
    const auto content = [](const TSeri_Rec& serial) {
        return std::tie(serial.SeriNo, serial.SeriAcik, serial.Miktar);
    };
    QHash<int, TSeriListesi> changed;
    QList<int> kept;
    for (const TGnlKalem* line : tracked) {
        const TSeriListesi sent = stored.value(line->IncKeyNo);
        if (line->Seriler)
            changed[line->IncKeyNo2] = WithoutWaybillLink(*line->Seriler);
        else if (!sent.empty() && !std::ranges::equal(sent, stored.value(line->IncKeyNo2), {}, content, content))
            changed[line->IncKeyNo2] = WithoutWaybillLink(sent);
        else
            kept += line->IncKeyNo2;
    }
    ReplaceLineSerials(changed);
    RefreshLineSerials(kept);
}

QString TracesGone(const QString& links)
{
    return "delete from tblseritra t using tblseritra s where t.inckeyno=s.parent_id and cast(t.stra_inc as text)="
           "s.yedek4 and s.stra_inc<>t.stra_inc and s.yedek4"
        + links;
}

QStringList TraceSerials(const QString& links)
{
    const db::Table& table = *db::CatalogueOf("tblseritra");
    QStringList same;
    for (const db::Column& column : table.columns)
        if (const QString name = QString::fromStdString(column.name); !QStringList{"inckeyno", "stra_inc", "belgeno",
                "belgetip", "yedek4", "miktar", "init_miktar", "aktarilan_miktar", "parent_id"}
                                                                           .contains(name))
            same += name;
    return {TracesGone(links),
        Sql("with gone as materialized (select s.*, w.inckeyno line, w.fisno waybill, nextval(%1) trace from tblseritra"
            " s join tblsthar w on cast(w.inckeyno as text)=s.yedek4 where s.stra_inc<>w.inckeyno and s.yedek4%2),"
            " traces as (insert into tblseritra (inckeyno,stra_inc,belgeno,belgetip,miktar,init_miktar,aktarilan_miktar"
            ",%3) select trace,line,waybill,'N',0,miktar,miktar,%3 from gone)"
            " update tblseritra s set parent_id=gone.trace from gone where gone.inckeyno=s.inckeyno",
            QString::fromStdString(table.sequence), SqlPiece{links}, SqlPiece{same.join(',')})};
}
