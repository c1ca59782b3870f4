/*
 * Finds and changes the lines of a saved invoice where they are stored. DivideStoredLine splits
 * one in a single statement: the line and the rows that belong to it are copied under new keys,
 * the copy gets a rounded share of the amounts, and the original keeps the rest. That leaves the
 * object in memory as it was, so FollowInMemory comes afterwards, to raise the versions and carry
 * the change over to the lines held there.
 */
#include "module/invoice/document/links/billed/stored_lines.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_list.h"
#include "platform/database/schema.h"

SqlPiece LinesOfInvoice(const TGnlFat& invoice)
{
    // The account is part of the key, so that the same number from two suppliers stays two
    // invoices.
    return {Sql("sube_kodu=%1 and sthar_ftirsip=%2 and fisno=%3 and sthar_aciklama=%4", int(invoice.FSube_Kodu),
        AltFatKod[invoice.FAltFat], invoice.Ust.FatIrs_No, invoice.Ust.Cari.Kod)};
}

SqlPiece MayBeDivided()
{
    QString beside;
    // Looked up first, as a statement that names a table the database doesn't have fails as a
    // whole.
    if (db::CatalogueOf("tbldephar"))
        beside = " and not exists (select from tbldephar where stharinc=i.inckeyno)";
    for (const char* table : {"tblidisdetay", "tblyattesvikdetay", "tblefatilacdetay"})
        beside +=
            QString(" and not exists (select from %1 d where d.refinckeyno=i.inckeyno and d.tablotipi=1)").arg(table);
    // l_yedek9 is 0 for rows that are neither a parcel nor inside one.
    return {"coalesce(i.l_yedek9,0)=0 and coalesce(i.sthar_malfisk,0)=0 and coalesce(i.exportmik,0)=0 and "
            "k_cost_voucher(array[i.inckeyno]) is null"
        + beside};
}

namespace {
struct TAmount {  // of the whole line
    QString column;
    int decimals;
};
using TAmounts = std::vector<TAmount>;
}

static TAmounts AmountsOfLine(const char* quantity, const TNDSVal& decimals)
{
    // The caller names the column of the quantity that the share is reckoned by; it is divided
    // like the amounts, at 8 decimals.
    TAmounts amounts{{quantity, 8}, {"sthar_gcmik2", decimals[ndstMiktar]}};
    for (int cost = 1; cost <= 3; cost++)
        amounts.push_back({QString("masrafpayi%1").arg(cost), decimals[ndstTutar]});
    return amounts;
}

// Withheld taxes are rounded for all lines together.
static TAmounts AmountsOfDetail(const TNDSVal& decimals)
{
    const int lira = decimals[ndstTutar], foreign = decimals[ndstDovTutar];
    TAmounts amounts{{"gelenmiktar", 8}, {"sthar_tevkifat", 8}, {"stopajtutar", 8}, {"gekaptutar", lira},
        {"gekapambalajtutar", lira}, {"otvtevtutar", lira}, {"kdvtutar", lira}};
    for (int discount = 1; discount <= 6; discount++) {
        amounts.push_back({QString("satisk%1").arg(discount), lira});
        amounts.push_back({QString("satdovisk%1").arg(discount), foreign});
    }
    for (int discount = 1; discount <= 3; discount++) {
        amounts.push_back({QString("genisk%1").arg(discount), lira});
        amounts.push_back({QString("gendovisk%1").arg(discount), foreign});
    }
    return amounts;
}

int DivideStoredLine(const TGnlFat& invoice, int line, double pieces, const TDivision& how)
{
    // Makes two lists of the same rounded shares: pairs for the new row, and assignments that take
    // them off the old one. Because the rest is subtracted and not rounded by itself, both add up
    // to the former amount: 100.00 at 1 of 3 pieces gives 33.33 and leaves 66.67.
    const auto shares = [](const char* row, const TAmounts& amounts) {
        QStringList taken, left;
        for (const auto& [column, decimals] : amounts) {
            const QString share = QString("trim_scale(round(%1.%2*share,%3))").arg(row, column).arg(decimals);
            taken += QString("'%1',%2").arg(column, share);
            left += QString("%1=%1-%2").arg(column, share);
        }
        return std::pair(SqlPiece{taken.join(',')}, SqlPiece{left.join(',')});
    };
    const auto [ofLine, leftOfLine] = shares("l", AmountsOfLine(how.quantity, invoice.NDSVal));
    const auto [ofDetail, leftOfDetail] = shares("d", AmountsOfDetail(invoice.NDSVal));
    const auto next = [](const char* table) { return QString::fromStdString(db::CatalogueOf(table)->sequence); };
    const SqlPiece whole{"coalesce(nullif(d.bolunensatir, 0), line)"};
    // PostgreSQL runs the parts of a statement on one snapshot, so the copies are made of the
    // amounts from before the updates. "part" is materialized: the new key is drawn once, and
    // line, details and extra row share it. 4 of 10 pieces make a share of 0.4, so the quantity
    // must not be 0. The changes stand between other arguments and need at least one pair; as
    // jsonb keeps the last of equal names, they can't replace the shares that follow them.
    const QString statement = Sql(R"(
        with part as materialized (
            select inckeyno line, nextval(%1)::int made, %2::numeric / %3 share,
                (select max(sira) + 1 from tblsthar where %4) place
            from tblsthar where inckeyno = %5),
        lines as (
            insert into tblsthar select copy.* from part join tblsthar l on l.inckeyno = line,
                jsonb_populate_record(l, jsonb_build_object('inckeyno', made, 'sira', place, %6, %7)) copy),
        details as (
            insert into tblkalemdetay select copy.* from part
                join tblkalemdetay d on d.refinckeyno = line and d.tablotipi = 1,
                jsonb_populate_record(d, jsonb_build_object(
                    'inckeyno', nextval(%8), 'refinckeyno', made, 'bolunensatir', %9, %10)) copy),
        own as (
            insert into tblstharsahaek select copy.* from part join tblstharsahaek o on o.refinckeyno = line,
                jsonb_populate_record(o, jsonb_build_object('refinckeyno', made)) copy),
        kept as (
            update tblkalemdetay d set bolunensatir = %9, %11 from part
            where d.refinckeyno = line and d.tablotipi = 1)
        update tblsthar l set %12 from part where l.inckeyno = line returning made)",
        next("tblsthar"), pieces, SqlPiece{how.quantity}, how.document, line, SqlPiece{how.changes}, ofLine,
        next("tblkalemdetay"), whole, ofDetail, leftOfDetail, leftOfLine);
    return CachedRows(Database().run(statement.toStdString())).Integer("made");
}

void FollowInMemory(TGnlFat& invoice, const std::function<void(TGnlKalem&)>& change)
{
    RaiseVersions("TBLSTHAR", LinesOfInvoice(invoice));
    // The version is dereferenced, so a document without one is passed over.
    if (invoice.FSurum)
        NoteHeaderWritten(invoice, invoice.Ust, *invoice.FSurum + 1, false);
    // Both lists are gone through, so that neither keeps old values. The change is called for each
    // line and has to pick those that it means.
    for (const TKalemListesi* list : {&invoice.FGnlKalemler.KlmList(), &invoice.FGnlKalemler.YedKlmList()})
        for (const TGnlKalemPtr& line : *list)
            change(*line);
}
