#include "module/banking/engine/open_items/document_link.h"
#include "module/banking/rules/cheques/papers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "platform/database/schema.h"
#include "platform/system/suite_libraries.h"

namespace {
// Places count from 1, as the layouts of the keys name them.
QString KeyPlaces(const QString& key, qsizetype first, qsizetype last) { return key.mid(first - 1, last - first + 1); }

std::optional<TMovementSource> ChequeOrNote(const QString& number)
{
    if (!db::CatalogueOf("CEKSENDEK"))
        return {};
    const CachedRows paper(Database().run("Select CEKSENTIP From CEKSENDEK Where SC_NO = $1", {number.toStdString()}));
    if (!paper.Found())
        return {};
    const QList kinds{ActNone, ActMcekDevir, ActBcekDevir, ActMsenDevir, ActBsenDevir};
    return TMovementSource{kinds.value(paper.Integer("CEKSENTIP"), ActNone), {number}};
}

// "11", six places, the series, its number in eight, and a cheque's number in fifteen.
TMovementSource VoucherOf(const TGridKayit& row)
{
    const QString returned = "YADESY";  // a paper that came back; its number follows after one sign
    if (const qsizetype at = row.Aciklama.indexOf(returned); at >= 0)
        return ChequeOrNote(row.Aciklama.mid(at + returned.size() + 1, 15).trimmed()).value_or(TMovementSource{});
    if (const auto paper = ChequeOrNote(KeyPlaces(row.EntRefKey, 19, 33).trimmed()))
        return *paper;
    const QString series = KeyPlaces(row.EntRefKey, 9, 10).trimmed();
    const TKorLinkAction action = series == "FT" ? ActGenelGiderCariHesapFatura
        : series == "SM"                         ? ActSMMDekont
                                                 : ActGenelDekont;
    const bool ownNumber = action == ActGenelDekont && !row.BelgeNo.isEmpty();
    return {
        action, {series, (ownNumber ? row.BelgeNo.mid(series.size()) : KeyPlaces(row.EntRefKey, 11, 18)).trimmed()}};
}

// "37", the program in three places, the reference in fifteen.
TMovementSource TransferOf(const TGridKayit& row)
{
    const QString program = KeyPlaces(row.EntRefKey, 3, 5), reference = KeyPlaces(row.EntRefKey, 6, 20);
    if (program != "013" && program != "056")
        return {};
    const CachedRows transfer(Database().run(
        "Select KORHESKODU, BA From BNKLOGTRA Where REFERANSNO = $1", {reference.trimmed().toStdString()}));
    if (!transfer.Found())
        return {};
    return {ActBankaMusHavaleEft, {transfer.Flag("BA") == 'B' ? "0" : "1", transfer.Text("KORHESKODU"), reference}};
}

TMovementSource InvoiceOf(const TGridKayit& row)
{
    const QStringList document{row.BelgeNo, row.CariKod};
    if (row.Aciklama.contains(InvoiceText(3106)))  // a producer's receipt
        return {ActMustahsil, {row.CariKod}};
    if (row.Aciklama.contains(InvoiceText(3105), Qt::CaseInsensitive))  // an order
        return {row.Aciklama.contains(InvoiceText(3094)) ? ActMSip : ActSSip, document};
    static const QHash<QString, TKorLinkAction> kinds{
        {"1", ActSatFat}, {"2", ActAlisFat}, {"3", ActSatIrs}, {"4", ActAlisIrs}, {"8", ActDAT}};
    return {kinds.value(KeyPlaces(row.EntRefKey, 3, 3), ActNone), document};
}

// The movement names a cheque or note, or the whole slip: then its first one. The key tells the slip after "09A".
QString PaperOf(const TGridKayit& row, int module)
{
    const CachedRows paper(Database().run(
        Sql("Select SC_NO From %1 Where SC_ALB_NO = %2 Order By SC_NO = %3 Desc, SC_NO"
            " Limit 1",
            SqlPiece{CekSenetTabloAdi(module)}, KeyPlaces(row.EntRefKey, 4, 18).trimmed(), row.BelgeNo)
            .toStdString()));
    return paper.Found() ? paper.Text("SC_NO") : row.BelgeNo;
}

// Some keys of the cash register have digits before its "K".
TMovementSource CashRecordOf(const TGridKayit& row)
{
    const QString& key = row.EntRefKey;
    if (key.startsWith("0615"))  // payments have such keys, too
        return {Database().run("Select 1 From ODEME Where ENTEGREFKEY = $1", {key.toStdString()})->rows()
                ? ActHizliOdeme
                : ActHizliTahsilat,
            {row.BelgeNo, row.CariKod, QString::number(row.IncKeyNo)}};
    if (key.startsWith("0617"))  // what came back of a payment
        return {ActHizliOdeme, {row.BelgeNo, row.CariKod, "0"}};
    const qsizetype shift = key.size() > 2 && key[2].isDigit() ? key.indexOf('K') - 2 : 0;
    if (shift < 0)
        return {};
    const QString rest = key.mid(shift);
    return {ActKasaKayit, {DateText(row.Tarih), KeyPlaces(rest, 4, 4), KeyPlaces(rest, 3, 3), KeyPlaces(rest, 11, 18)}};
}
}

TMovementSource SourceOfMovement(const TGridKayit& row)
{
    constexpr int invoices = 1, vouchers = 11, banks = 37;
    bool numbered = false;
    const int module = row.EntRefKey.left(2).toInt(&numbered);
    if (row.HareketTuru == 'A' || !numbered)  // a balance that was carried over has no document
        return {};
    if (module == vouchers)
        return VoucherOf(row);
    if (module == banks)
        return TransferOf(row);
    switch (row.HareketTuru.toLatin1()) {
    case 'B':
    case 'C': return InvoiceOf(row);
    case 'D': return module == invoices ? InvoiceOf(row) : CashRecordOf(row);  // one that was paid at once
    case 'E': return {ActMsenDevir, {PaperOf(row, mdMusteriSenet)}};
    case 'F': return {ActBsenDevir, {row.BelgeNo}};
    case 'G': return {ActMcekDevir, {PaperOf(row, mdMusteriCek)}};
    case 'H': return {ActBcekDevir, {row.BelgeNo}};
    case 'I': return {ActMsenDevir, {row.BelgeNo}};  // protested
    case 'J': return {ActMcekDevir, {row.BelgeNo}};
    default: return {};
    }
}

TKorFormLink TMovementSource::Link() const
{
    TKorFormLink link = TKorFormlinkFactory::GetKorLink(Action, Values);
    if (Action == ActMsenDevir || Action == ActMcekDevir)
        link.ProgramNo = 3;                                     // the slips: what was carried over has no program here
    if (Action == ActHizliTahsilat || Action == ActHizliOdeme)  // the usual links name a customer, not his receipt
        link.Controls = {{"BelgeNo", Values[0]}, {"CariKodu", Values[1]}, {"IncKeyNo", Values[2]}};
    return link;
}

// The statement of a customer is a neighbour's, who finds invoices by himself.
static TKorFormLink PaymentOfMovement(int IncKeyNo)
{
    const CachedRows row(Database().run("Select * From CAHAR Where INC_KEY_NUMBER = $1", {std::to_string(IncKeyNo)}));
    const QChar kind = row.Flag("HAREKET_TURU");
    if (!row.Found() || kind == 'B' || kind == 'C')
        return {};
    return SourceOfMovement(
        {.IncKeyNo = IncKeyNo,
            .Tarih = row.Date("TARIH"),
            .CariKod = row.Text("CARI_KOD"),
            .BelgeNo = row.Text("BELGE_NO"),
            .Aciklama = row.Text("ACIKLAMA"),
            .EntRefKey = row.Text("ENT_REF_KEY"),
            .HareketTuru = kind})
        .Link();
}
static const bool paymentsOpen = (RegisterExport("CariHareket", "OdemeBelgesi", PaymentOfMovement), true);
