#include "module/invoice/document/storage/document_key.h"
#include "module/core/session/session.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/data/writing/deleted_records.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/attached_files.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/database/schema.h"

static QString Quoted(const QString& text) { return QuotedSQLStr(text); }

// ---- Lines of other documents that name this one, as conditions

// Of an order, in TBLSTHAR. Goods that came back stand on the other side.
static SqlPiece DeliveriesOf(const TUstBilgiler& order, const char* line)
{
    return {Sql("%1.sthar_sipnum=%2 and (%1.sthar_gckod=%3)<>(coalesce(%1.i_yedek8,0)=255 and %1.sthar_ftirsip in "
                "('1','2','3','4')) and %4",
        SqlPiece{line}, order.FatIrs_No, AltFatGC[order.FtIrSip],
        DeliveredFor(line + QString(".sube_kodu"), QString::number(order.Sube), QuotedKindCode(order.FtIrSip),
            Quoted(order.FatIrs_No)))};
}

SqlPiece PurchasesFor(const TUstBilgiler& order, const QStringList& lines)
{
    const QString ofLines =
        " and inckeyno in (select refinckeyno from tblkalemdetay where tablotipi=2 and i_yedek2 in %1)";
    return {Sql("sthar_ftirsip='7' and sthar_sipnum=%1", order.FatIrs_No) + AndBranchOfLines(order)
        + (lines.isEmpty() ? QString() : Sql(ofLines, lines))};
}

// Offers and orders name the request that they come from, orders their offer as well.
static const char* ColumnOfOffer(TAltFat offer) { return IsRequest(offer) ? "ambar_kabulno" : "irsaliye_no"; }
static SqlPiece MadeOfOffer(const TUstBilgiler& offer, TAltFat made)
{
    return {Sql("%1=%2 and %3>0 and sthar_ftirsip=%4 and sube_kodu=%5", SqlPiece{ColumnOfOffer(offer.FtIrSip)},
        offer.FatIrs_No, SqlPiece{IsRequest(offer.FtIrSip) ? "stra_irskont" : "i_yedek8"}, AltFatKod[made],
        offer.Sube)};
}
static TAltFat OrderOfOffer(TAltFat offer) { return offer >= afSatTalep ? afSSip : afASip; }
static TAltFat OfferOfRequest(TAltFat request) { return request == afSatTalep ? afSatTeklif : afAlTeklif; }

static SqlPiece InvoicedOfWaybill(const TUstBilgiler& waybill)
{
    return {Sql("irsaliye_no=%1 and sthar_ftirsip=%2 and sthar_aciklama=%3 and sube_kodu=%4", waybill.FatIrs_No,
        GoesOut(waybill.FtIrSip) ? '1' : '2', waybill.Cari.Kod, waybill.Sube)};
}

// Lines of other branches' orders that a transfer brings them.
static SqlPiece SentByTransfer(const TUstBilgiler& transfer)
{
    return {Sql("tablotipi=2 and sevkbelgeno=%1 and kalemistisna in (select inckeyno from tblsthar where"
                " sthar_ftirsip=%2 and sube_kodu=%3)",
        transfer.FatIrs_No, AltFatKod[transfer.FtIrSip], transfer.Sube)};
}

void RaiseThoseThatName(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    if (kind == afSSip)
        RaiseVersions("TBLSIPATRA", PurchasesFor(document));
    if (IsOrder(kind))
        RaiseVersions("TBLSTHAR", DeliveriesOf(document, "L"));
    else if (IsWaybill(kind))
        RaiseVersions("TBLSTHAR", InvoicedOfWaybill(document));
    else if (IsInvoice(kind))
        RaiseVersions("TBLSTHAR", LinesReturning(document));
    else if (kind == afDepo)
        RaiseVersions("TBLSIPATRA",
            {Sql("INCKEYNO In (Select refinckeyno From tblkalemdetay Where %1)", SentByTransfer(document))});
    else if (IsRequestOrOffer(kind)) {
        if (IsRequest(kind))
            RaiseVersions("TBLTEKLIFTRA", MadeOfOffer(document, OfferOfRequest(kind)));
        RaiseVersions("TBLSIPATRA", MadeOfOffer(document, OrderOfOffer(kind)));
    }
}

void HoldWaybillsAndLines(const TGnlFat& document, const TUstBilgiler& stored)
{
    const QString branch = AndBranchOfLines(stored);
    if (document.IsFatura()) {
        QStringList linked;
        TXQuery q;
        for (q.RecSQL(
                 Sql("select fatirs_no from tblfatuirs where s_yedek1=%1 and cari_kodu=%2 and ftirsip in ('3','4')",
                     stored.FatIrs_No, stored.Cari.Kod)
                 + branch);
             !q.Eof(); q.Next())
            linked += q.Fields(0).AsString();
        HoldWaybills(document, linked);
    } else if (document.IsSiparis() || document.IsTalepTeklif())
        Database().run((Sql("select 1 from %1 where sthar_ftirsip=%2 and fisno=%3",
                            SqlPiece{KalemTablosu(stored.FtIrSip)}, AltFatKod[stored.FtIrSip], stored.FatIrs_No)
            + branch + " order by inckeyno for update")
                           .toStdString());
}

// ---- Another key

namespace {
// Rows beside the header, found by its whole key.
struct TCompanion {
    const char *table, *kind, *number, *customer;
};
constexpr TCompanion Companions[] = {{"TBLFATUEK", "FKOD", "FATIRSNO", "CKOD"},
    {"TBLFATUVADE", "FKOD", "FATIRSNO", "CKOD"}, {"TBLHALMASRAFEK", "FKOD", "FATIRSNO", "CKOD"},
    {"TBLFATUIRSDOVINFO", "FTIRSIP", "FATIRS_NO", "CARI_KODU"}, {"TBLSSATIRAC", "BGTIP", "FATNO", "CKOD"},
    {"TBLFATUREV", "FTIRSIP", "FATIRS_NO", "CARI_KODU"}, {"TBLGECERSIZBELGE", "FTIRSIP", "FATIRS_NO", "CARI_KODU"},
    {"TBLFATUIRSSAHAEK", "FTIRSIP", "FATIRS_NO", "CARI_KODU"},
    {"TBLSIPAMASSAHAEK", "FTIRSIP", "FATIRS_NO", "CARI_KODU"},
    {"TBLFATURASURDURULEBILIRLIK", "FTIRSIP", "FATIRS_NO", "CARI_KOD"},
    {"TBLNAKLIYEBELGELINK", "BELGETIPI", "BELGENO", "CARI_KOD"}, {"TBLKARGOISLEM", "FTIRSIP", "FATIRS_NO", "CARI_KODU"},
    {"TBLPAZARYERIKARGODURUM", "FTIRSIP", "FATIRS_NO", "CARI_KODU"}};

class KeyMove {
public:
    KeyMove(TGnlFat& document, const TUstBilgiler& oldKey, const TUstBilgiler& newKey)
        : fat(document), from(oldKey), to(newKey)
    {}
    void Run();
private:
    bool Renumbered() const { return from.FatIrs_No != to.FatIrs_No; }
    bool Reassigned() const { return from.Cari.Kod != to.Cari.Kod; }
    // The first "#" is the table, later ones belong to codes; parts of the suite that are not installed have none.
    void Add(const char* table, const QString& text)
    {
        if (db::CatalogueOf(table))
            statements.push_back(QString(text).replace(text.indexOf('#'), 1, table).toStdString());
    }
    void Renumber(const char* table, const char* column, const QString& more = {})
    {
        Add(table,
            QString("update # set %1=%2 where %1=%3 %4")
                .arg(column, Quoted(to.FatIrs_No), Quoted(from.FatIrs_No), more));
    }
    void Header();
    void EDocuments();
    void PriceDifferencesAndPackaging();
    void Files();
    void Lines();
    void Links();
    void Waybills();
    void Weighings();
    void Inspections();
    void Revisions();
    void Orders();
    void Offers();
    void Others();
    TGnlFat& fat;
    const TUstBilgiler &from, &to;
    const TAltFat kind = from.FtIrSip;
    const QString ownBranch = " and sube_kodu=" + QString::number(from.Sube);
    std::vector<std::string> statements;
};
}

void KeyMove::Header()
{
    const auto is = [&](const char* customer, const TUstBilgiler& u) {
        return QString("coalesce(%1,'')=%2").arg(customer, Quoted(u.Cari.Kod));
    };
    const auto orNull = [](const QString& text) { return text.isEmpty() ? QString("null") : Quoted(text); };
    Add(AltFatUstTablo[kind],
        "update # set fatirs_no=" + Quoted(to.FatIrs_No) + ", cari_kodu=" + orNull(to.Cari.Kod)
            + ", cari_kod2=" + orNull(to.Cari_Kod2) + ", gib_fatirs_no=" + orNull(to.Gib_Fatirs_No)
            + ", bag_tutar=" + QString::number(to.BaglantiNo) + " where ftirsip=" + QuotedKindCode(kind)
            + " and fatirs_no=" + Quoted(from.FatIrs_No) + " and " + is("cari_kodu", from) + ownBranch);
    for (const TCompanion& c : Companions) {
        const bool byBranch = db::CatalogueOf(c.table)->column("sube_kodu");
        const auto rows = [&](const TUstBilgiler& u) {
            return QString(" where %1=%2 and %3=%4 and %5")
                       .arg(c.kind, QuotedKindCode(kind), c.number, Quoted(u.FatIrs_No), is(c.customer, u))
                + (!byBranch                                         ? QString()
                        : c.table == std::string_view("TBLSSATIRAC") ? AndBranchOfLines(from)
                                                                     : ownBranch);
        };
        Add(c.table, "delete from #" + rows(to));  // left behind by a document that is gone
        Add(c.table,
            QString("update # set %1=%2, %3=%4").arg(c.number, Quoted(to.FatIrs_No), c.customer, orNull(to.Cari.Kod))
                + rows(from));
    }
    // What joins lines to conditions for groups of them.
    Add("TBLFATKALEMILISKI", "delete from # where " + BelgeIliskileri(to));
    Add("TBLFATKALEMILISKI",
        "update # set anahtar=" + Quoted(to.FatIrs_No + QChar(AltFatKod[kind]) + to.Cari.Kod) + " where "
            + BelgeIliskileri(from));
    // An export document's own dossier bears its number.
    for (const char* table : {"TBLIHRDOSYAMAS", "TBLIHRNAKLIYETRA", "TBLIHRAKREDATIF", "TBLCEKILIST"}) {
        const QString list = table == std::string_view("TBLCEKILIST") ? ", cekilistno=%1, irsaliyeno=%1" : "";
        Add(table,
            ("update # set dosyano=%1, fatirs_no=%1, cari_kod=%2" + list
                + " where dosyano=%3 and fatirs_no=%3 and ftirsip=%4 and %5")
                .arg(Quoted(to.FatIrs_No), orNull(to.Cari.Kod), Quoted(from.FatIrs_No), QuotedKindCode(kind),
                    is("cari_kod", from)));
    }
    const QString sundry = "ftirsip=" + QuotedKindCode(kind) + ownBranch;
    if (Reassigned() && from.Cari.Kod == QString(15, '0'))
        Add("TBLMUHTELIFCASABIT", "delete from # where fatirs_no=" + Quoted(from.FatIrs_No) + " and " + sundry);
    Renumber("TBLMUHTELIFCASABIT", "fatirs_no", "and " + sundry);
    if (!from.Gib_Fatirs_No.isEmpty() && from.Gib_Fatirs_No != to.Gib_Fatirs_No && from.EBelgeKont == 1) {
        Add("TBLEIRSEK", "delete from # where gib_fatirs_no=" + Quoted(to.Gib_Fatirs_No));
        Add("TBLEIRSEK",
            "update # set gib_fatirs_no=" + Quoted(to.Gib_Fatirs_No)
                + " where gib_fatirs_no=" + Quoted(from.Gib_Fatirs_No));
    }
    for (const char* cards : {"TBLTAHSILAT", "TBLODEME", "TBLKARTODEMETRA"})
        Add(cards,
            "update # set entegrefkey=" + Quoted(PostingKey(to)) + " where entegrefkey=" + Quoted(PostingKey(from)));
    if (kind == afSFat)  // refunds of a return
        Add("TBLFATIADEESLEME",
            "update # set fatno=" + Quoted(to.FatIrs_No) + ", cari_kodu=" + Quoted(to.Cari.Kod)
                + " where fattip='1' and fatno=" + Quoted(from.FatIrs_No) + " and cari_kodu=" + Quoted(from.Cari.Kod)
                + ownBranch);
    if (IsInvoice(kind) || fat.IsSiparis())  // the premium that it pays
        Add("TBLHIZMETMALIYETMAS",
            Sql("update # set kaynakfatura=%1, carikodu=%2 where kaynakfatura=%3 and carikodu=%4"
                " and kaynakfaturatipi=%5",
                to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, AltFatKod[kind])
                + ownBranch);
    if (kind == afAFat) {  // returns that give this purchase back
        const SqlPiece matches{Sql("entegrefkey=%1", PostingKey(from)) + ownBranch};
        Renumber("TBLFIRMAKKIADE", "iadebelgeno",
            Sql("and iadeeslemeinckey in (select inckeyno from tblfatiadeesleme where %1)", matches));
        Add("TBLFATIADEESLEME",
            Sql("update # set iadefatno=%1, entegrefkey=%2 where %3", to.FatIrs_No, PostingKey(to), matches));
        Add("TBLMAKBKMMASRAFFAT",  // its lines are expenses of maintenance orders
            Sql("update # set fisno=%1, sthar_aciklama=%2 where fisno=%3 and sthar_aciklama=%4", to.FatIrs_No,
                to.Cari.Kod, from.FatIrs_No, from.Cari.Kod)
                + ownBranch);
    }
}

// The record of its e-document, and the copy of the header of one that was received. What was booked as a voucher may
// have the same number.
void KeyMove::EDocuments()
{
    const bool received = OneOf(kind, {afAFat, afAIrs, afAmbarG});
    const auto own = [&](const char* kinds) {
        return Sql("e.fatirs_no=%1 and e.cari_kodu=%2 and e.sube_kodu=%3 and %4", from.FatIrs_No, from.Cari.Kod,
            int(from.Sube), SqlPiece{kinds ? QString(kinds) : "e.ftirsip=" + QuotedKindCode(kind)});
    };
    const char* const kinds = kind == afAIrs ? "(e.ftirsip='4' or e.ftirsip='2' and e.yedek2='4')"
        : kind == afAmbarG                   ? "e.ftirsip='4'"
                                             : nullptr;
    const auto move = [&](const char* table, const char* copy, const char* key, const QString& rows) {
        if (received)
            Add(copy,
                Sql("update # m set fatirs_no=%1, carikod=%2 from %3 e where m.%4=e.inckeyno and %5", to.FatIrs_No,
                    to.Cari.Kod, SqlPiece{table}, SqlPiece{key}, SqlPiece{rows}));
        Add(table,
            Sql("update # e set fatirs_no=%1, cari_kodu=%2 where %3", to.FatIrs_No, to.Cari.Kod, SqlPiece{rows}));
    };
    const QString invoices = own(kinds) + " and e.yedek10 is null";
    move("TBLEFATURA", OneOf(kind, {afAIrs, afAmbarG}) ? "TBLEIRSMAS" : "TBLEFATMAS", "efatinckeyno", invoices);
    if (fat.IsFatura())
        move("TBLEARSIV", "TBLEARSIVMAS", "earsinckeyno", own(nullptr));
}

// Each end of a price difference has its own customer.
void KeyMove::PriceDifferencesAndPackaging()
{
    const auto move = [&](const char* table, const char* number, const QString& condition, const char* more = "") {
        Add(table,
            Sql("update # set %1=%2, cari_kodu=%3 %7 where %1=%4 and cari_kodu=%5 and %6", SqlPiece{number},
                to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, SqlPiece{condition}, SqlPiece{more}));
    };
    Add("TBLFIYFARKMAS",
        Sql("update # set farkfatno=%1, farkcari_kodu=%2 where farkfatno=%3 and farkftirsip=%4"
            " and coalesce(farkcari_kodu,cari_kodu)=%5",
            to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, AltFatKod[kind], from.Cari.Kod)
            + ownBranch);
    Add("TBLSTHAR",  // its goods name the invoice whose price they change
        Sql("update # l set ekalan1=%1 from tblfiyfarkmas m where m.sube_kodu=%2 and m.ftirsip=%3 and m.fatirs_no in"
            " (%1,%4) and m.cari_kodu in (%5,%6) and l.sube_kodu=%2 and l.sthar_ftirsip=m.farkftirsip"
            " and l.fisno=m.farkfatno and l.ekalan1=%4",
            to.FatIrs_No, int(from.Sube), AltFatKod[kind], from.FatIrs_No, from.Cari.Kod, to.Cari.Kod));
    move("TBLFIYFARKMAS", "fatirs_no", "ftirsip=" + QuotedKindCode(kind) + ownBranch,
        ", farkcari_kodu=coalesce(farkcari_kodu,cari_kodu)");
    if (IsInvoice(kind))
        move("TBLGEKAPBELGELER", "belgeno", kind == afSFat ? "tip=2" : "tip in (0,1)");
}

// Those of a line have "_" and its row behind the code of the document.
void KeyMove::Files()
{
    const QString before = BelgeEvrakKodu(from), after = BelgeEvrakKodu(to), length = QString::number(before.size());
    Add("TBLEVRAK",
        "update # set kod=" + Quoted(after) + " where kod=" + Quoted(before)
            + " and tablotipi=" + QString::number(FileGroup(kind)));
    if (const int files = KalemEvrakTipi(kind))
        Add("TBLEVRAK",
            "update # set kod=" + Quoted(after) + "||substr(kod," + length + "+1) where left(kod," + length
                + "+1)=" + Quoted(before + '_') + " and tablotipi=" + QString::number(files));
}

void KeyMove::Lines()
{
    const char* table = KalemTablosu(kind);
    QString rows;
    BuildKalemSelect(
        {.AltFat = kind,
            .No = from.FatIrs_No,
            .CariKod = from.Cari.Kod,
            .Yedek = fat.IsDepoBelgesi() ? from.Yedek : QChar(),
            .Sube = fat.SubeFiltresiz() ? QString() : QString::number(from.Sube),
            .FizikiTablo = true,
            .SubeFiltresiz = from.SipIrsFatFlag == 'P',
            .Yalin = true,
            .SadeceSart = true},
        rows);
    const QString number = Quoted(to.FatIrs_No), customer = Quoted(to.Cari.Kod), earlier = Quoted(from.Cari.Kod);
    Add("TBLSERITRA",
        "update # set belgeno=" + number + " where belgeno=" + Quoted(from.FatIrs_No)
            + " and stra_inc in (select inckeyno from " + table + rows + ')');
    QString values = "fisno=" + number;
    if (OneOf(kind, {afSIrs, afAIrs}))  // waybill lines name their own waybill
        values += ", irsaliye_no=case when irsaliye_no=" + Quoted(from.FatIrs_No) + " then " + number
            + " else irsaliye_no end";
    if (!fat.IsDepoBelgesi())
        values += ", sthar_aciklama=" + customer;
    const bool ownDelivery = from.Cari_Kod2 != to.Cari_Kod2 || to.Cari_Kod2.isEmpty();
    if (Reassigned() && ownDelivery)
        values += ", sthar_carikod=case when sthar_carikod=" + earlier + " then "
            + Quoted(to.Cari_Kod2.isEmpty() ? QString(to.Cari.Kod) : QString(to.Cari_Kod2)) + " else sthar_carikod end";
    if (Reassigned())
        values += ", baglanti_no=0";  // the contract was one of the earlier customer
    Add(table, "update # set " + values + rows);
}

void KeyMove::Links()
{
    const QString type = QString::number(QString(QChar(AltFatKod[kind])).toInt(nullptr, 36));
    for (const char* end : {"kaynak", "hedef"})
        Add("TBLBELGEBAGLANTI",
            QString("update # set %1_belge_no=%2, %1_carikodu=%3 where %1_belge_no=%4 and %1_carikodu=%5 and "
                    "%1_belge_tipi=%6")
                .arg(end, Quoted(to.FatIrs_No), Quoted(to.Cari.Kod), Quoted(from.FatIrs_No), Quoted(from.Cari.Kod),
                    type));
    if (IsInvoice(kind))
        Add("TBLKALEMDETAY", RenameReturnedInvoice(from, to));
}

// Waybills that were set aside for an invoice know it, and an invoice knows its waybills. A waybill that was invoiced
// in parts stands there twice.
void KeyMove::Waybills()
{
    const bool sale = AltFatGC[kind] == 'C';
    const QString aside = sale ? "('A','E','Z')" : "('B','F')", number = Quoted(to.FatIrs_No),
                  before = Quoted(from.FatIrs_No), customer = Quoted(from.Cari.Kod);
    if (fat.IsFatura()) {
        Add("TBLFATUIRS",
            "update # set surum=coalesce(surum,0)+1, s_yedek1=" + number + " where s_yedek1=" + before
                + " and ftirsip in " + (sale ? "('3','A','E','Z')" : "('4','B','F')") + " and cari_kodu=" + customer
                + ownBranch);
        Add("TBLSTHAR",
            "update # set irsaliye_no=" + number + " where irsaliye_no=" + before + " and sthar_ftirsip in " + aside
                + " and sthar_aciklama=" + customer + ownBranch);
    } else if (OneOf(kind, {afSIrs, afAIrs})) {
        Add("TBLFATUIRS",
            "update # set fatirs_no=" + number + " where fatirs_no=" + before + " and ftirsip in " + aside
                + " and cari_kodu=" + customer + ownBranch);
        Add("TBLSTHAR",
            "update # set fisno=" + number + " where fisno=" + before + " and sthar_ftirsip in " + aside
                + " and sthar_aciklama=" + customer + ownBranch);
        Add("TBLSTHAR", Sql("update # set irsaliye_no=%1 where %2", to.FatIrs_No, InvoicedOfWaybill(from)));
    }
}

// Slips name no customer: what a waybill of that number weighed stays with it.
QString WeighingsOf(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    const bool waybill = kind == afSIrs || kind == afAIrs;
    return "irsaliye_no=" + Quoted(document.FatIrs_No)
        + (OneOf(kind, {afSIrs, afAmbarC}) ? " and son>ilk" : " and son<=ilk")
        + (waybill ? " and cari_kodu=" + Quoted(document.Cari.Kod)
                   : QString(" and not exists (select 1 from tblfatuirs w where w.ftirsip in ('3','4') and "
                             "w.fatirs_no=irsaliye_no and w.cari_kodu=tbltartimblg.cari_kodu)"));
}

void KeyMove::Weighings()
{
    if (OneOf(kind, {afSIrs, afAIrs, afAmbarG, afAmbarC}))
        Add("TBLTARTIMBLG",
            "update # set irsaliye_no=" + Quoted(to.FatIrs_No)
                + (OneOf(kind, {afSIrs, afAIrs}) ? ", cari_kodu=" + Quoted(to.Cari.Kod) : QString()) + " where "
                + WeighingsOf(from));
}

// Each supplier has numbers of his own.
void KeyMove::Inspections()
{
    if (kind == afAIrs)
        Add("TBLKKMAS",
            Sql("update # set irsaliyeno=%1, sthar_aciklama=%2 where irsaliyeno=%3 and sthar_aciklama=%4"
                " and v_yedek10='I'",
                to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod));
}

// They name the document that they have replaced.
void KeyMove::Revisions()
{
    Add(AltFatUstTablo[kind],
        Sql("update # set s_yedek1=%1, surum=coalesce(surum,0)+1 where s_yedek1=%2 and ftirsip=%3", to.FatIrs_No,
            from.FatIrs_No, AltFatKod[kind])
            + ownBranch);
}

// The database counts what was delivered of an order, line by line. Another number changes nothing of that, and another
// branch may have an order with the earlier one.
void KeyMove::Orders()
{
    if (!fat.IsSiparis())
        return;
    const QString number = Quoted(to.FatIrs_No), before = Quoted(from.FatIrs_No);
    statements.push_back("set local korvan.deliveries_stay = 'on'");
    if (kind == afSSip)  // the receiving side of a transfer repeats the issuing one
        Add("TBLSTHAR",
            "update # r set sthar_sipnum=" + number + " where sthar_ftirsip='9' and sthar_sipnum=" + before
                + " and exists (select 1 from tblsthar i where i.fisno=r.fisno and i.sira=r.sira and "
                  "i.sthar_ftirsip='8' and i.sthar_sipnum=r.sthar_sipnum and i.sthar_gckod='C')");
    Add("TBLSTHAR", Sql("update # r set sthar_sipnum=%1 where %2", to.FatIrs_No, DeliveriesOf(from, "r")));
    statements.push_back("set local korvan.deliveries_stay = 'off'");
    Revisions();
    if (kind != afSSip)
        return Add("TBLMRPSIPBELGELOG",
            "update # set belgeno=" + number + " where belgeno=" + before
                + " and sat_sip_sube_kodu=" + QString::number(from.Sube) + " and sipkont is not null");
    Add("TBLSIPATRA", Sql("update # set sthar_sipnum=%1 where %2", to.FatIrs_No, PurchasesFor(from)));
    Renumber("TBLSEVKTRA", "sipno", "and tip=1");
    // totals that were kept for it
    Add("TBLKUMGENEL", "delete from # where strpos(anahtar," + before + ")>0 and functionid=1");
    for (const char* column : {"siparis_no", "tepesipno"})
        Renumber("TBLISEMRI", column);
    for (const auto& [table, column] :
        {std::pair{"MRPPLAN", "sipno"}, {"MRPSIP", "tepesipno"}, {"MRP_DETAIL", "tepesipno"}, {"BCK_MRPPLAN", "sipno"},
            {"BCK_MRPSIP", "tepesipno"}, {"BCK_MRP_DETAIL", "tepesipno"}})
        Renumber(table, column);
}

// What was ordered is counted again.
void KeyMove::Offers()
{
    if (!fat.IsTalepTeklif())
        return;
    Add("TBLTEKLIFTRA",
        "update # set firma_dovtut=0, firma_dovmal=0 where fisno=" + Quoted(to.FatIrs_No)
            + " and sthar_ftirsip=" + QuotedKindCode(kind) + ownBranch);
    const auto follow = [&](const char* table, TAltFat made) {
        Add(table, "select 1 from # where " + MadeOfOffer(from, made).text + " order by inckeyno for update");
        Add(table,
            Sql("update # set %1=%2 where %3", SqlPiece{ColumnOfOffer(kind)}, to.FatIrs_No, MadeOfOffer(from, made)));
    };
    follow("TBLSIPATRA", OrderOfOffer(kind));
    if (IsRequest(kind))
        follow("TBLTEKLIFTRA", OfferOfRequest(kind));
    Revisions();
}

void KeyMove::Others()
{
    if (kind == afDepo)
        Add("TBLKALEMDETAY", Sql("update # set sevkbelgeno=%1 where %2", to.FatIrs_No, SentByTransfer(from)));
    if (OneOf(kind, {afAmbarC, afAlTalep}))
        Renumber("TBLBKMSBISSTOKTRA", "belgeno", "and " + MaterialsOnDocument(from));
    if (fat.IsFatura() || OneOf(kind, {afSIrs, afAIrs, afDepo, afLokalDepo, afAmbarG, afAmbarC}))
        Renumber("TBLDEPHAR", "depoharfisno",
            "and stharinc in (select inckeyno from tblsthar where fisno=" + Quoted(to.FatIrs_No)
                + " and sthar_ftirsip=" + QuotedKindCode(kind) + ownBranch + ')');
}

void KeyMove::Run()
{
    Inspections();
    Weighings();  // while their waybill has its old key
    Lines();      // found by it, too
    Header();
    EDocuments();
    PriceDifferencesAndPackaging();
    Files();
    Links();
    FollowInArchive(from, to);
    if (Renumbered()) {
        Waybills();
        Orders();
        Offers();
        Others();
    }
    fat.FQuery.DataBase().runMany(statements);
}

void MoveDocumentKey(TGnlFat& document, const TUstBilgiler& from, const TUstBilgiler& to)
{
    KeyMove(document, from, to).Run();
}

void FollowInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs)
{
    const TAltFat kind = from.FtIrSip;
    const char* const branch = "tblsilinenkayitlar.sube_kodu";
    SqlPiece rows = IsOrder(kind)
        ? DeliveredFor(branch, QString::number(from.Sube), QuotedKindCode(kind), Quoted(from.FatIrs_No))
        : SqlPiece{Sql("%1=%2", SqlPiece{branch}, int(from.Sube))};
    if (deletedAs)
        rows.text += Sql(" and inckeyno<%1", deletedAs);
    std::vector<std::string> statements;
    const auto follow = [&](const char* member, const QString& before, const QString& after, bool out) {
        if (!before.isEmpty() && before != after)
            statements.push_back(FollowInDeleted(
                {member, before, after, from.Cari.Kod, out ? QStringList{"1", "3"} : QStringList{"2", "4"}, rows}));
    };
    const bool out = GoesOut(kind);
    if (IsOrder(kind))
        follow("STra_SIPNUM", from.FatIrs_No, to.FatIrs_No, out);
    else if (IsWaybill(kind))
        follow("Irsaliyeno", from.FatIrs_No, to.FatIrs_No, out);
    else if (IsInvoice(kind)) {  // goods come back on the other side
        follow("IadeFaturaNo", from.FatIrs_No, to.FatIrs_No, !out);
        follow("IadeFaturaNo", from.Gib_Fatirs_No,
            to.Gib_Fatirs_No.isEmpty() ? QString(to.FatIrs_No) : QString(to.Gib_Fatirs_No), !out);
    }
    if (!statements.empty())
        Database().runMany(statements);
}
