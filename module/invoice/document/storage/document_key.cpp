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

// ---- Lines of other documents that name this one, as conditions

// Of an order, in TBLSTHAR. Goods that came back stand on the other side.
static SqlPiece DeliveriesOf(const TUstBilgiler& order, const char* line)
{
    return {Sql("%1.sthar_sipnum=%2 and (%1.sthar_gckod=%3)<>(coalesce(%1.i_yedek8,0)=255 and %1.sthar_ftirsip in "
                "('1','2','3','4')) and %4",
        SqlPiece{line}, order.FatIrs_No, AltFatGC[order.FtIrSip],
        DeliveredFor(line + QString(".sube_kodu"), QString::number(order.Sube), QuotedKindCode(order.FtIrSip),
            QuotedSQLStr(order.FatIrs_No)))};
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
    const TAltFat kind = stored.FtIrSip;
    const QString branch = AndBranchOfLines(stored);
    if (IsInvoice(kind)) {
        QStringList linked;
        TXQuery q;
        for (q.RecSQL(
                 Sql("select fatirs_no from tblfatuirs where s_yedek1=%1 and cari_kodu=%2 and ftirsip in ('3','4')",
                     stored.FatIrs_No, stored.Cari.Kod)
                 + branch);
             !q.Eof(); q.Next())
            linked += q.Fields(0).AsString();
        HoldWaybills(document, linked);
    } else if (IsOrder(kind) || IsRequestOrOffer(kind))
        Database().run((Sql("select 1 from %1 where sthar_ftirsip=%2 and fisno=%3", SqlPiece{KalemTablosu(kind)},
                            AltFatKod[kind], stored.FatIrs_No)
            + branch + " order by inckeyno for update")
                           .toStdString());
}

// ---- Deleted documents that name this one

static std::vector<std::string> FollowedInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs = 0)
{
    const TAltFat kind = from.FtIrSip;
    const char* const branch = "tblsilinenkayitlar.sube_kodu";
    SqlPiece rows = IsOrder(kind)
        ? DeliveredFor(branch, QString::number(from.Sube), QuotedKindCode(kind), QuotedSQLStr(from.FatIrs_No))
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
    return statements;
}

void FollowInArchive(const TUstBilgiler& from, const TUstBilgiler& to, int deletedAs)
{
    if (const std::vector statements = FollowedInArchive(from, to, deletedAs); !statements.empty())
        Database().runMany(statements);
}

// ---- Another key

namespace {
// Rows beside the header, found by its whole key.
struct TCompanion {
    const char *table, *kind, *number, *customer;
};
constexpr TCompanion kCompanions[] = {{"TBLFATUEK", "FKOD", "FATIRSNO", "CKOD"},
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

    // Parts of the suite that are not installed have no tables. "change" begins behind the table's name.
    void Update(const char* table, const QString& change)
    {
        if (db::CatalogueOf(table))
            statements.push_back("update " + std::string(table) + ' ' + change.toStdString());
    }
    void Delete(const char* table, const QString& rows)
    {
        if (db::CatalogueOf(table))
            statements.push_back("delete from " + std::string(table) + " where " + rows.toStdString());
    }
    void Renumber(const char* table, const char* column, const QString& further = {})
    {
        Update(table,
            Sql("set %1=%2 where %1=%3", SqlPiece{column}, to.FatIrs_No, from.FatIrs_No)
                + (further.isEmpty() ? further : " and " + further));
    }

    void Archive();
    void Header();
    void Companions();
    void ExportFile();
    void Payments();
    void Costs();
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
    void Plans();
    void Offers();
    void Others();

    TGnlFat& fat;
    const TUstBilgiler &from, &to;
    const TAltFat kind = from.FtIrSip;
    const QString ownBranch = Sql(" and sube_kodu=%1", from.Sube);
    std::vector<std::string> statements;
};

SqlPiece IsCustomer(const char* column, const TUstBilgiler& of)  // some documents have none
{
    return {Sql("coalesce(%1,'')=%2", SqlPiece{column}, of.Cari.Kod)};
}
}

void KeyMove::Archive()
{
    for (const std::string& statement : FollowedInArchive(from, to))
        statements.push_back(statement);
}

void KeyMove::Header()
{
    Update(AltFatUstTablo[kind],
        Sql("set fatirs_no=%1, cari_kodu=nullif(%2,''), cari_kod2=nullif(%3,''), gib_fatirs_no=nullif(%4,''),"
            " bag_tutar=%5 where ftirsip=%6 and fatirs_no=%7 and %8",
            to.FatIrs_No, to.Cari.Kod, to.Cari_Kod2, to.Gib_Fatirs_No, to.BaglantiNo, AltFatKod[kind], from.FatIrs_No,
            IsCustomer("cari_kodu", from))
            + ownBranch);
    if (Reassigned() && from.Cari.Kod == QString(15, '0'))  // its customer had no card, and was written down with it
        Delete("TBLMUHTELIFCASABIT", Sql("fatirs_no=%1 and ftirsip=%2", from.FatIrs_No, AltFatKod[kind]) + ownBranch);
    Renumber("TBLMUHTELIFCASABIT", "fatirs_no", Sql("ftirsip=%1", AltFatKod[kind]) + ownBranch);
    if (!from.Gib_Fatirs_No.isEmpty() && from.Gib_Fatirs_No != to.Gib_Fatirs_No && from.EBelgeKont == 1) {
        Delete("TBLEIRSEK", Sql("gib_fatirs_no=%1", to.Gib_Fatirs_No));
        Update("TBLEIRSEK", Sql("set gib_fatirs_no=%1 where gib_fatirs_no=%2", to.Gib_Fatirs_No, from.Gib_Fatirs_No));
    }
}

void KeyMove::Companions()
{
    for (const TCompanion& c : kCompanions) {
        const QString branch = !db::CatalogueOf(c.table)->column("sube_kodu") ? QString()
            : c.table == std::string_view("TBLSSATIRAC")
            ? AndBranchOfLines(from)
            : ownBranch;
        const auto rowsOf = [&](const TUstBilgiler& u) {
            return Sql("%1=%2 and %3=%4 and %5", SqlPiece{c.kind}, AltFatKod[kind], SqlPiece{c.number}, u.FatIrs_No,
                       IsCustomer(c.customer, u))
                + branch;
        };
        Delete(c.table, rowsOf(to));  // left behind by a document that is gone
        Update(c.table,
            Sql("set %1=%2, %3=nullif(%4,'') where %5", SqlPiece{c.number}, to.FatIrs_No, SqlPiece{c.customer},
                to.Cari.Kod, SqlPiece{rowsOf(from)}));
    }
    // What joins lines to conditions for groups of them.
    Delete("TBLFATKALEMILISKI", BelgeIliskileri(to));
    Update("TBLFATKALEMILISKI",
        Sql("set anahtar=%1 where %2", to.FatIrs_No + QChar(AltFatKod[kind]) + to.Cari.Kod,
            SqlPiece{BelgeIliskileri(from)}));
}

// An export document's own file bears its number.
void KeyMove::ExportFile()
{
    for (const char* table : {"TBLIHRDOSYAMAS", "TBLIHRNAKLIYETRA", "TBLIHRAKREDATIF", "TBLCEKILIST"})
        Update(table,
            Sql("set dosyano=%1, fatirs_no=%1, cari_kod=nullif(%2,'')%3 where dosyano=%4 and fatirs_no=%4 and"
                " ftirsip=%5 and %6",
                to.FatIrs_No, to.Cari.Kod,
                SqlPiece{table == std::string_view("TBLCEKILIST") ? Sql(", cekilistno=%1, irsaliyeno=%1", to.FatIrs_No)
                                                                  : QString()},
                from.FatIrs_No, AltFatKod[kind], IsCustomer("cari_kod", from)));
}

void KeyMove::Payments()
{
    for (const char* cards : {"TBLTAHSILAT", "TBLODEME", "TBLKARTODEMETRA"})
        Update(cards, Sql("set entegrefkey=%1 where entegrefkey=%2", PostingKey(to), PostingKey(from)));
    if (kind == afSFat)  // refunds of a return
        Update("TBLFATIADEESLEME",
            Sql("set fatno=%1, cari_kodu=%2 where fattip='1' and fatno=%3 and cari_kodu=%4", to.FatIrs_No, to.Cari.Kod,
                from.FatIrs_No, from.Cari.Kod)
                + ownBranch);
    if (kind == afAFat) {  // returns that give this purchase back
        const SqlPiece matches{Sql("entegrefkey=%1", PostingKey(from)) + ownBranch};
        Renumber("TBLFIRMAKKIADE", "iadebelgeno",
            Sql("iadeeslemeinckey in (select inckeyno from tblfatiadeesleme where %1)", matches));
        Update("TBLFATIADEESLEME",
            Sql("set iadefatno=%1, entegrefkey=%2 where %3", to.FatIrs_No, PostingKey(to), matches));
    }
}

void KeyMove::Costs()
{
    if (IsInvoice(kind) || IsOrder(kind))  // the premium that it pays
        Update("TBLHIZMETMALIYETMAS",
            Sql("set kaynakfatura=%1, carikodu=%2 where kaynakfatura=%3 and carikodu=%4 and kaynakfaturatipi=%5",
                to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, AltFatKod[kind])
                + ownBranch);
    if (kind == afAFat)  // its lines are expenses of maintenance orders
        Update("TBLMAKBKMMASRAFFAT",
            Sql("set fisno=%1, sthar_aciklama=%2 where fisno=%3 and sthar_aciklama=%4", to.FatIrs_No, to.Cari.Kod,
                from.FatIrs_No, from.Cari.Kod)
                + ownBranch);
}

// The record of its e-document, and the copy of the header of one that was received.
void KeyMove::EDocuments()
{
    static const QString enteredAsWaybill = "e.ftirsip='2' and e.yedek2='4'",
                         bookedAsVoucher = "e.yedek10 is not null";  // it may have the same number
    const bool received = OneOf(kind, {afAFat, afAIrs, afAmbarG});
    const SqlPiece ofKind{Sql("e.ftirsip=%1", AltFatKod[kind])};
    const auto move = [&](const char* table, const char* copy, const char* key, const SqlPiece& further) {
        const SqlPiece rows{Sql("e.fatirs_no=%1 and e.cari_kodu=%2 and e.sube_kodu=%3 and %4", from.FatIrs_No,
            from.Cari.Kod, from.Sube, further)};
        if (received)
            Update(copy,
                Sql("m set fatirs_no=%1, carikod=%2 from %3 e where m.%4=e.inckeyno and %5", to.FatIrs_No, to.Cari.Kod,
                    SqlPiece{table}, SqlPiece{key}, rows));
        Update(table, Sql("e set fatirs_no=%1, cari_kodu=%2 where %3", to.FatIrs_No, to.Cari.Kod, rows));
    };
    const QString invoices = kind == afAIrs ? "(e.ftirsip='4' or " + enteredAsWaybill + ")"
        : kind == afAmbarG                  ? "e.ftirsip='4'"
                                            : ofKind.text;
    move("TBLEFATURA", OneOf(kind, {afAIrs, afAmbarG}) ? "TBLEIRSMAS" : "TBLEFATMAS", "efatinckeyno",
        {invoices + " and not (" + bookedAsVoucher + ")"});
    if (IsInvoice(kind))
        move("TBLEARSIV", "TBLEARSIVMAS", "earsinckeyno", ofKind);
}

// An invoice over a price difference (farkfatno) and the one whose price it changes (fatirs_no) share a row, each end
// with its own customer; the lines of the first name the second, in ekalan1. The document that moves may be either.
void KeyMove::PriceDifferencesAndPackaging()
{
    Update("TBLFIYFARKMAS",
        Sql("set farkfatno=%1, farkcari_kodu=%2 where farkfatno=%3 and farkftirsip=%4"
            " and coalesce(farkcari_kodu,cari_kodu)=%5",
            to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, AltFatKod[kind], from.Cari.Kod)
            + ownBranch);
    Update("TBLSTHAR",  // its goods name the invoice whose price they change
        Sql("l set ekalan1=%1 from tblfiyfarkmas m where m.sube_kodu=%2 and m.ftirsip=%3 and m.fatirs_no in (%1,%4)"
            " and m.cari_kodu in (%5,%6) and l.sube_kodu=%2 and l.sthar_ftirsip=m.farkftirsip and l.fisno=m.farkfatno"
            " and l.ekalan1=%4",
            to.FatIrs_No, from.Sube, AltFatKod[kind], from.FatIrs_No, from.Cari.Kod, to.Cari.Kod));
    Update("TBLFIYFARKMAS",
        Sql("set fatirs_no=%1, cari_kodu=%2, farkcari_kodu=coalesce(farkcari_kodu,cari_kodu) where fatirs_no=%3"
            " and cari_kodu=%4 and ftirsip=%5",
            to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, AltFatKod[kind])
            + ownBranch);
    if (IsInvoice(kind))
        Update("TBLGEKAPBELGELER",
            Sql("set belgeno=%1, cari_kodu=%2 where belgeno=%3 and cari_kodu=%4 and tip in %5", to.FatIrs_No,
                to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, SqlPiece{kind == afSFat ? "(2)" : "(0,1)"}));
}

// Those of a line have "_" and its row behind the code of the document.
void KeyMove::Files()
{
    const QString before = BelgeEvrakKodu(from), after = BelgeEvrakKodu(to);
    Update("TBLEVRAK", Sql("set kod=%1 where kod=%2 and tablotipi=%3", after, before, FileGroup(kind)));
    if (const int ofLines = KalemEvrakTipi(kind))
        Update("TBLEVRAK",
            Sql("set kod=%1||substr(kod,%2+1) where left(kod,%2+1)=%3 and tablotipi=%4", after, before.size(),
                before + '_', ofLines));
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
    Update("TBLSERITRA",
        Sql("set belgeno=%1 where belgeno=%2 and stra_inc in (select inckeyno from %3%4)", to.FatIrs_No, from.FatIrs_No,
            SqlPiece{table}, SqlPiece{rows}));
    QString values = Sql("fisno=%1", to.FatIrs_No);
    if (IsWaybill(kind))  // waybill lines name their own waybill
        values += Sql(
            ", irsaliye_no=case when irsaliye_no=%1 then %2 else irsaliye_no end", from.FatIrs_No, to.FatIrs_No);
    if (!fat.IsDepoBelgesi())
        values += Sql(", sthar_aciklama=%1", to.Cari.Kod);
    if (Reassigned() && (from.Cari_Kod2 != to.Cari_Kod2 || to.Cari_Kod2.isEmpty()))  // who takes the goods
        values += Sql(", sthar_carikod=case when sthar_carikod=%1 then %2 else sthar_carikod end", from.Cari.Kod,
            to.Cari_Kod2.isEmpty() ? QString(to.Cari.Kod) : QString(to.Cari_Kod2));
    if (Reassigned())
        values += ", baglanti_no=0";  // the contract was one of the earlier customer
    Update(table, "set " + values + rows);
}

void KeyMove::Links()
{
    const int type = QString(QChar(AltFatKod[kind])).toInt(nullptr, 36);
    for (const char* end : {"kaynak", "hedef"})
        Update("TBLBELGEBAGLANTI",
            Sql("set %1_belge_no=%2, %1_carikodu=%3 where %1_belge_no=%4 and %1_carikodu=%5 and %1_belge_tipi=%6",
                SqlPiece{end}, to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, type));
    if (IsInvoice(kind))
        statements.push_back(RenameReturnedInvoice(from, to).toStdString());
}

// Waybills that were set aside for an invoice know it, and an invoice knows its waybills. A waybill that was invoiced
// in parts stands there twice.
void KeyMove::Waybills()
{
    const bool sale = AltFatGC[kind] == 'C';
    QStringList aside = SetAsideKinds(sale);
    if (sale)
        aside += QChar(AltFatKod[afSBirIrs]);  // merged into an export waybill
    if (IsInvoice(kind)) {
        Update("TBLFATUIRS",
            Sql("set surum=coalesce(surum,0)+1, s_yedek1=%1 where s_yedek1=%2 and ftirsip in %3 and cari_kodu=%4",
                to.FatIrs_No, from.FatIrs_No, aside + QStringList{QChar(AltFatKod[sale ? afSIrs : afAIrs])},
                from.Cari.Kod)
                + ownBranch);
        Update("TBLSTHAR",
            Sql("set irsaliye_no=%1 where irsaliye_no=%2 and sthar_ftirsip in %3 and sthar_aciklama=%4", to.FatIrs_No,
                from.FatIrs_No, aside, from.Cari.Kod)
                + ownBranch);
    } else if (IsWaybill(kind)) {
        Update("TBLFATUIRS",
            Sql("set fatirs_no=%1 where fatirs_no=%2 and ftirsip in %3 and cari_kodu=%4", to.FatIrs_No, from.FatIrs_No,
                aside, from.Cari.Kod)
                + ownBranch);
        Update("TBLSTHAR",
            Sql("set fisno=%1 where fisno=%2 and sthar_ftirsip in %3 and sthar_aciklama=%4", to.FatIrs_No,
                from.FatIrs_No, aside, from.Cari.Kod)
                + ownBranch);
        Update("TBLSTHAR", Sql("set irsaliye_no=%1 where %2", to.FatIrs_No, InvoicedOfWaybill(from)));
    }
}

// Slips name no customer: what a waybill of that number weighed stays with it.
QString WeighingsOf(const TUstBilgiler& document)
{
    const TAltFat kind = document.FtIrSip;
    const bool waybill = IsWaybill(kind), out = kind == afSIrs || kind == afAmbarC;
    return Sql("irsaliye_no=%1 and %2 and ", document.FatIrs_No, SqlPiece{out ? "son>ilk" : "son<=ilk"})
        + (waybill ? Sql("cari_kodu=%1", document.Cari.Kod)
                   : QString("not exists (select 1 from tblfatuirs w where w.ftirsip in ('3','4') and"
                             " w.fatirs_no=irsaliye_no and w.cari_kodu=tbltartimblg.cari_kodu)"));
}

void KeyMove::Weighings()
{
    if (IsWaybill(kind))
        Update("TBLTARTIMBLG",
            Sql("set irsaliye_no=%1, cari_kodu=%2 where %3", to.FatIrs_No, to.Cari.Kod, SqlPiece{WeighingsOf(from)}));
    else if (OneOf(kind, {afAmbarG, afAmbarC}))
        Update("TBLTARTIMBLG", Sql("set irsaliye_no=%1 where %2", to.FatIrs_No, SqlPiece{WeighingsOf(from)}));
}

// Each supplier has numbers of his own.
void KeyMove::Inspections()
{
    if (kind == afAIrs)
        Update("TBLKKMAS",
            Sql("set irsaliyeno=%1, sthar_aciklama=%2 where irsaliyeno=%3 and sthar_aciklama=%4 and v_yedek10='I'",
                to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod));
}

// They name the document that they have replaced.
void KeyMove::Revisions()
{
    Update(AltFatUstTablo[kind],
        Sql("set s_yedek1=%1, surum=coalesce(surum,0)+1 where s_yedek1=%2 and ftirsip=%3", to.FatIrs_No, from.FatIrs_No,
            AltFatKod[kind])
            + ownBranch);
}

// The database counts what was delivered of an order, line by line. Another number changes nothing of that, and another
// branch may have an order with the earlier one.
void KeyMove::Orders()
{
    if (!IsOrder(kind))
        return;
    statements.push_back("set local korvan.deliveries_stay = 'on'");
    if (kind == afSSip)  // the receiving side of a transfer repeats the issuing one
        Update("TBLSTHAR",
            Sql("r set sthar_sipnum=%1 where sthar_ftirsip='9' and sthar_sipnum=%2 and exists (select 1 from tblsthar i"
                " where i.fisno=r.fisno and i.sira=r.sira and i.sthar_ftirsip='8' and i.sthar_sipnum=r.sthar_sipnum"
                " and i.sthar_gckod='C')",
                to.FatIrs_No, from.FatIrs_No));
    Update("TBLSTHAR", Sql("r set sthar_sipnum=%1 where %2", to.FatIrs_No, DeliveriesOf(from, "r")));
    statements.push_back("set local korvan.deliveries_stay = 'off'");
    Revisions();
    if (kind == afSSip) {
        Update("TBLSIPATRA", Sql("set sthar_sipnum=%1 where %2", to.FatIrs_No, PurchasesFor(from)));
        Renumber("TBLSEVKTRA", "sipno", "tip=1");
        Delete("TBLKUMGENEL",  // totals that were kept for it
            Sql("strpos(anahtar,%1)>0 and functionid=1", from.FatIrs_No));
    }
    Plans();
}

// What production has planned for the order of a customer, or to order from a supplier.
void KeyMove::Plans()
{
    if (kind != afSSip)
        return Renumber("TBLMRPSIPBELGELOG", "belgeno", Sql("sat_sip_sube_kodu=%1 and sipkont is not null", from.Sube));
    for (const auto& [table, column] : {std::pair{"TBLISEMRI", "siparis_no"}, {"TBLISEMRI", "tepesipno"},
             {"MRPPLAN", "sipno"}, {"MRPSIP", "tepesipno"}, {"MRP_DETAIL", "tepesipno"}, {"BCK_MRPPLAN", "sipno"},
             {"BCK_MRPSIP", "tepesipno"}, {"BCK_MRP_DETAIL", "tepesipno"}})
        Renumber(table, column);
}

// What was ordered is counted again.
void KeyMove::Offers()
{
    if (!IsRequestOrOffer(kind))
        return;
    Update("TBLTEKLIFTRA",
        Sql("set firma_dovtut=0, firma_dovmal=0 where fisno=%1 and sthar_ftirsip=%2", to.FatIrs_No, AltFatKod[kind])
            + ownBranch);
    const auto follow = [&](const char* table, TAltFat made) {
        const SqlPiece rows = MadeOfOffer(from, made);
        statements.push_back(
            Sql("select 1 from %1 where %2 order by inckeyno for update", SqlPiece{table}, rows).toStdString());
        Update(table, Sql("set %1=%2 where %3", SqlPiece{ColumnOfOffer(kind)}, to.FatIrs_No, rows));
    };
    follow("TBLSIPATRA", OrderOfOffer(kind));
    if (IsRequest(kind))
        follow("TBLTEKLIFTRA", OfferOfRequest(kind));
    Revisions();
}

void KeyMove::Others()
{
    if (kind == afDepo)
        Update("TBLKALEMDETAY", Sql("set sevkbelgeno=%1 where %2", to.FatIrs_No, SentByTransfer(from)));
    if (OneOf(kind, {afAmbarC, afAlTalep}))
        Renumber("TBLBKMSBISSTOKTRA", "belgeno", MaterialsOnDocument(from));
    if (IsInvoice(kind) || IsWaybill(kind) || OneOf(kind, {afDepo, afLokalDepo, afAmbarG, afAmbarC}))
        Renumber("TBLDEPHAR", "depoharfisno",
            Sql("stharinc in (select inckeyno from tblsthar where fisno=%1 and sthar_ftirsip=%2%3)", to.FatIrs_No,
                AltFatKod[kind], SqlPiece{ownBranch}));
}

void KeyMove::Run()
{
    Archive();  // while an order's lines have its old key, which tell whose order it is
    Inspections();
    Weighings();  // while their waybill has its old key
    Lines();      // found by it, too
    Header();
    Companions();
    ExportFile();
    Payments();
    Costs();
    EDocuments();
    PriceDifferencesAndPackaging();
    Files();
    Links();
    if (Renumbered()) {  // these write the number alone: another customer changes nothing in them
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
