#include "module/invoice/document/storage/document_key.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/conversion/request_to_order.h"
#include "module/invoice/document/links/attached_files.h"
#include "module/invoice/document/returns/returned_goods.h"
#include "module/invoice/document/storage/referring_lines.h"
#include "module/invoice/lines/line_marks.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/waybills/waybill_parking.h"
#include "module/invoice/posting/posting_key.h"
#include "platform/database/schema.h"

namespace {
struct TCompanion {  // rows beside the header, which hold its whole key in these columns
    const char *table, *kind = "FTIRSIP", *number = "FATIRS_NO", *customer = "CARI_KODU";
};
constexpr TCompanion kCompanions[] = {{"TBLFATUEK", "FKOD", "FATIRSNO", "CKOD"},
    {"TBLFATUVADE", "FKOD", "FATIRSNO", "CKOD"}, {"TBLHALMASRAFEK", "FKOD", "FATIRSNO", "CKOD"}, {"TBLFATUIRSDOVINFO"},
    {"TBLSSATIRAC", "BGTIP", "FATNO", "CKOD"}, {"TBLFATUREV"}, {"TBLGECERSIZBELGE"}, {"TBLFATUIRSSAHAEK"},
    {"TBLSIPAMASSAHAEK"}, {"TBLFATURASURDURULEBILIRLIK", "FTIRSIP", "FATIRS_NO", "CARI_KOD"},
    {"TBLNAKLIYEBELGELINK", "BELGETIPI", "BELGENO", "CARI_KOD"}, {"TBLKARGOISLEM"}, {"TBLPAZARYERIKARGODURUM"}};

class KeyMove {
public:
    KeyMove(TGnlFat& document, const TUstBilgiler& oldKey, const TUstBilgiler& newKey)
        : fat(document), from(oldKey), to(newKey)
    {}
    void Run();
private:
    bool Renumbered() const { return from.FatIrs_No != to.FatIrs_No; }
    bool Reassigned() const { return from.Cari.Kod != to.Cari.Kod; }

    // A table is missing where that part of the suite is not installed. "change" begins after its name.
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
    // Rows that name the document in these columns. "further" tells them from rows that mean another one.
    void Renumber(const char* table, const char* number, const SqlPiece& further = {"true"})
    {
        Update(table, Sql("set %1=%2 where %1=%3 and %4", SqlPiece{number}, to.FatIrs_No, from.FatIrs_No, further));
    }
    void Rekey(const char* table, const char* number, const char* customer, const SqlPiece& further)
    {
        Update(table,
            Sql("set %1=%2, %3=%4 where %1=%5 and %3=%6 and %7", SqlPiece{number}, to.FatIrs_No, SqlPiece{customer},
                to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, further));
    }

    void Lines();
    void Weighings();
    void Header();
    void CustomerWithoutCard();
    void Companions();
    void ExportFile();
    void Payments();
    void Costs();
    void EDocuments();
    struct TEDocumentTables {
        const char *records, *headers, *key;
    };
    void EDocument(const TEDocumentTables& tables, const QString& rows);
    void PriceDifferences();
    void Files();
    void Links();
    void Waybills();
    void RenumberRaised(const char* headers, const SqlPiece& rows);
    void Revisions();
    void Orders();
    void Deliveries();
    void Plans();
    void Offers();
    void Others();

    TGnlFat& fat;
    const TUstBilgiler &from, &to;
    const TAltFat kind = from.FtIrSip;
    const char code = AltFatKod[kind];
    const SqlPiece ownBranch{Sql("sube_kodu=%1", from.Sube)};
    std::vector<std::string> statements;
};
}

void MoveDocumentKey(TGnlFat& document, const TUstBilgiler& from, const TUstBilgiler& to)
{
    KeyMove(document, from, to).Run();
}

void KeyMove::Run()
{
    statements = ChangesInArchive(from, to);  // while an order's lines have its old key, which tell whose order it is
    if (kind == afAIrs)                       // inspections: each supplier has numbers of his own
        Rekey("TBLKKMAS", "irsaliyeno", "sthar_aciklama", {"v_yedek10='I'"});
    Weighings();  // while their waybill has its old key
    Lines();      // found by it, too
    Header();
    Companions();
    ExportFile();
    Payments();
    Costs();
    EDocuments();
    PriceDifferences();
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

// ---- Its own rows

static SqlPiece IsCustomer(const char* column, const TUstBilgiler& of)  // some documents have none
{
    return {Sql("coalesce(%1,'')=%2", SqlPiece{column}, of.Cari.Kod)};
}

static QString WhoTakesTheGoods(const TUstBilgiler& header)
{
    return header.Cari_Kod2.isEmpty() ? QString(header.Cari.Kod) : QString(header.Cari_Kod2);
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
    if (from.Cari_Kod2 != to.Cari_Kod2 || (Reassigned() && to.Cari_Kod2.isEmpty()))
        values += Sql(", sthar_carikod=case when sthar_carikod=%1 then %2 else sthar_carikod end",
            Reassigned() ? QString(from.Cari.Kod) : WhoTakesTheGoods(from), WhoTakesTheGoods(to));
    if (Reassigned() || to.BaglantiNo != from.BaglantiNo)
        values += ", baglanti_no=0";  // the next save of the document names the contract
    Update(table, "set " + values + rows);
}

void KeyMove::Weighings()
{
    if (IsWaybill(kind))
        Update("TBLTARTIMBLG",
            Sql("set irsaliye_no=%1, cari_kodu=%2 where %3", to.FatIrs_No, to.Cari.Kod, SqlPiece{WeighingsOf(from)}));
    else if (OneOf(kind, {afAmbarG, afAmbarC}))
        Update("TBLTARTIMBLG", Sql("set irsaliye_no=%1 where %2", to.FatIrs_No, SqlPiece{WeighingsOf(from)}));
}

void KeyMove::Header()
{
    Update(AltFatUstTablo[kind],
        Sql("set fatirs_no=%1, cari_kodu=nullif(%2,''), cari_kod2=nullif(%3,''), gib_fatirs_no=nullif(%4,''),"
            " bag_tutar=%5 where ftirsip=%6 and fatirs_no=%7 and %8 and %9",
            to.FatIrs_No, to.Cari.Kod, to.Cari_Kod2, to.Gib_Fatirs_No, to.BaglantiNo, code, from.FatIrs_No,
            IsCustomer("cari_kodu", from), ownBranch));
    CustomerWithoutCard();
    if (!from.Gib_Fatirs_No.isEmpty() && from.Gib_Fatirs_No != to.Gib_Fatirs_No && from.EBelgeKont == 1) {
        Delete("TBLEIRSEK", Sql("gib_fatirs_no=%1", to.Gib_Fatirs_No));
        Update("TBLEIRSEK", Sql("set gib_fatirs_no=%1 where gib_fatirs_no=%2", to.Gib_Fatirs_No, from.Gib_Fatirs_No));
    }
}

// His code is all zeros, and he is written down with his document.
void KeyMove::CustomerWithoutCard()
{
    if (Reassigned() && from.Cari.Kod == QString(15, '0'))
        Delete("TBLMUHTELIFCASABIT", Sql("fatirs_no=%1 and ftirsip=%2 and %3", from.FatIrs_No, code, ownBranch));
    Renumber("TBLMUHTELIFCASABIT", "fatirs_no", {Sql("ftirsip=%1 and %2", code, ownBranch)});
}

void KeyMove::Companions()
{
    if (!Renumbered() && !Reassigned())  // the official number alone: they don't hold it
        return;
    for (const TCompanion& c : kCompanions) {
        const QString branch = !db::CatalogueOf(c.table)->column("sube_kodu") ? QString()
            : c.table == std::string_view("TBLSSATIRAC")
            ? AndBranchOfLines(from)
            : " and " + ownBranch.text;
        const auto rowsOf = [&](const TUstBilgiler& u) {
            return Sql("%1=%2 and %3=%4 and %5", SqlPiece{c.kind}, code, SqlPiece{c.number}, u.FatIrs_No,
                       IsCustomer(c.customer, u))
                + branch;
        };
        Delete(c.table, rowsOf(to));  // left by a document that is gone
        Update(c.table,
            Sql("set %1=%2, %3=nullif(%4,'') where %5", SqlPiece{c.number}, to.FatIrs_No, SqlPiece{c.customer},
                to.Cari.Kod, SqlPiece{rowsOf(from)}));
    }
    // What joins lines to conditions for groups of them.
    Delete("TBLFATKALEMILISKI", BelgeIliskileri(to));
    Update("TBLFATKALEMILISKI",
        Sql("set anahtar=%1 where %2", to.FatIrs_No + QChar(code) + to.Cari.Kod, SqlPiece{BelgeIliskileri(from)}));
}

// An export document's own file bears its number.
void KeyMove::ExportFile()
{
    const auto move = [&](const char* table, const QString& more = {}) {
        Update(table,
            Sql("set dosyano=%1, fatirs_no=%1, cari_kod=nullif(%2,'')%3 where dosyano=%4 and fatirs_no=%4 and"
                " ftirsip=%5 and %6",
                to.FatIrs_No, to.Cari.Kod, SqlPiece{more}, from.FatIrs_No, code, IsCustomer("cari_kod", from)));
    };
    for (const char* table : {"TBLIHRDOSYAMAS", "TBLIHRNAKLIYETRA", "TBLIHRAKREDATIF"})
        move(table);
    move("TBLCEKILIST", Sql(", cekilistno=%1, irsaliyeno=%1", to.FatIrs_No));
}

// Those of a line have "_" and its row after the code of the document.
void KeyMove::Files()
{
    const QString before = BelgeEvrakKodu(from), after = BelgeEvrakKodu(to);
    Update("TBLEVRAK", Sql("set kod=%1 where kod=%2 and tablotipi=%3", after, before, FileGroup(kind)));
    if (const int ofLines = KalemEvrakTipi(kind))
        Update("TBLEVRAK",
            Sql("set kod=%1||substr(kod,%2+1) where left(kod,%2+1)=%3 and tablotipi=%4", after, before.size(),
                before + '_', ofLines));
}

// ---- Rows of others that name it with its customer

void KeyMove::Payments()
{
    for (const char* cards : {"TBLTAHSILAT", "TBLODEME", "TBLKARTODEMETRA"})
        Update(cards, Sql("set entegrefkey=%1 where entegrefkey=%2", PostingKey(to), PostingKey(from)));
    if (kind == afSFat)  // refunds of a return
        Rekey("TBLFATIADEESLEME", "fatno", "cari_kodu", {Sql("fattip='1' and %1", ownBranch)});
    if (kind == afAFat) {  // returns that give this purchase back
        const SqlPiece matches{Sql("entegrefkey=%1 and %2", PostingKey(from), ownBranch)};
        Renumber("TBLFIRMAKKIADE", "iadebelgeno",
            {Sql("iadeeslemeinckey in (select inckeyno from tblfatiadeesleme where %1)", matches)});
        Update("TBLFATIADEESLEME",
            Sql("set iadefatno=%1, entegrefkey=%2 where %3", to.FatIrs_No, PostingKey(to), matches));
    }
}

void KeyMove::Costs()
{
    if (IsInvoice(kind) || IsOrder(kind))  // the premium that it pays
        Rekey("TBLHIZMETMALIYETMAS", "kaynakfatura", "carikodu", {Sql("kaynakfaturatipi=%1 and %2", code, ownBranch)});
    if (kind == afAFat)  // its lines are expenses of maintenance orders
        Rekey("TBLMAKBKMMASRAFFAT", "fisno", "sthar_aciklama", ownBranch);
    if (IsInvoice(kind))  // the packaging that it brings or takes
        Rekey("TBLGEKAPBELGELER", "belgeno", "cari_kodu", {kind == afSFat ? "tip=2" : "tip in (0,1)"});
}

// The record of its e-document, and the copy of the header of one that was received.
void KeyMove::EDocument(const TEDocumentTables& tables, const QString& rows)
{
    const SqlPiece own{Sql("e.fatirs_no=%1 and e.cari_kodu=%2 and e.sube_kodu=%3 and %4", from.FatIrs_No, from.Cari.Kod,
        from.Sube, SqlPiece{rows})};
    if (OneOf(kind, {afAFat, afAIrs, afAmbarG}))
        Update(tables.headers,
            Sql("m set fatirs_no=%1, carikod=%2 from %3 e where m.%4=e.inckeyno and %5", to.FatIrs_No, to.Cari.Kod,
                SqlPiece{tables.records}, SqlPiece{tables.key}, own));
    Update(tables.records, Sql("e set fatirs_no=%1, cari_kodu=%2 where %3", to.FatIrs_No, to.Cari.Kod, own));
}

void KeyMove::EDocuments()
{
    static constexpr TEDocumentTables invoices{"TBLEFATURA", "TBLEFATMAS", "efatinckeyno"},
        waybills{"TBLEFATURA", "TBLEIRSMAS", "efatinckeyno"}, archive{"TBLEARSIV", "TBLEARSIVMAS", "earsinckeyno"};
    static const QString receivedWaybill = "e.ftirsip='4'", enteredAsWaybill = "e.ftirsip='2' and e.yedek2='4'",
                         noVoucher = " and e.yedek10 is null";  // one may have the same number
    const QString ofKind = Sql("e.ftirsip=%1", code);
    if (kind == afAIrs)
        EDocument(waybills, '(' + receivedWaybill + " or " + enteredAsWaybill + ')' + noVoucher);
    else if (kind == afAmbarG)
        EDocument(waybills, receivedWaybill + noVoucher);
    else
        EDocument(invoices, ofKind + noVoucher);
    if (IsInvoice(kind))
        EDocument(archive, ofKind);
}

// Invoice A was too cheap, and invoice B asks for the difference. Both stand in one row, and the lines of B name A:
//                          FATIRS_NO  CARI_KODU   FARKFATNO  FARKCARI_KODU   EKALAN1 of B
//                          A          120001      B          (the same)      A
//   B gets the number C    A          120001      C          120001          A
//   A gets the number D    D          120001      C          120001          D
//   A goes to 120002       D          120002      C          120001          D
void KeyMove::PriceDifferences()
{
    Update("TBLFIYFARKMAS",  // the document may be such a B
        Sql("set farkfatno=%1, farkcari_kodu=%2 where farkfatno=%3 and farkftirsip=%4"
            " and coalesce(farkcari_kodu,cari_kodu)=%5 and %6",
            to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, code, from.Cari.Kod, ownBranch));
    Update("TBLSTHAR",  // or such an A
        Sql("l set ekalan1=%1 from tblfiyfarkmas m where m.sube_kodu=%2 and m.ftirsip=%3 and m.fatirs_no=%4"
            " and m.cari_kodu=%5 and l.sube_kodu=%2 and l.sthar_ftirsip=m.farkftirsip and l.fisno=m.farkfatno"
            " and l.ekalan1=%4",
            to.FatIrs_No, from.Sube, code, from.FatIrs_No, from.Cari.Kod));
    Update("TBLFIYFARKMAS",
        Sql("set fatirs_no=%1, cari_kodu=%2, farkcari_kodu=coalesce(farkcari_kodu,cari_kodu) where fatirs_no=%3"
            " and cari_kodu=%4 and ftirsip=%5 and %6",
            to.FatIrs_No, to.Cari.Kod, from.FatIrs_No, from.Cari.Kod, code, ownBranch));
}

void KeyMove::Links()
{
    const int type = QString(QChar(code)).toInt(nullptr, 36);  // A is 10
    Rekey("TBLBELGEBAGLANTI", "kaynak_belge_no", "kaynak_carikodu", {Sql("kaynak_belge_tipi=%1", type)});
    Rekey("TBLBELGEBAGLANTI", "hedef_belge_no", "hedef_carikodu", {Sql("hedef_belge_tipi=%1", type)});
    if (IsInvoice(kind))
        statements.push_back(RenameReturnedInvoice(from, to).toStdString());
}

// ---- Rows of others that name it by its number alone

// What an invoice holds of a waybill is set aside under a kind of its own, and names the invoice. Of a waybill that it
// holds in part the rest stays under the old kind.
void KeyMove::Waybills()
{
    const bool sale = AltFatGC[kind] == 'C';
    QStringList held = SetAsideKinds(sale);
    if (sale)
        held += QChar(AltFatKod[afSBirIrs]);  // merged into an export waybill
    const auto headers = [&](const QStringList& kinds) {
        return SqlPiece{Sql("ftirsip in %1 and cari_kodu=%2 and %3", kinds, from.Cari.Kod, ownBranch)};
    };
    const SqlPiece lines{Sql("sthar_ftirsip in %1 and sthar_aciklama=%2 and %3", held, from.Cari.Kod, ownBranch)};
    if (IsInvoice(kind)) {
        const QString rest = QChar(AltFatKod[sale ? afSIrs : afAIrs]);
        RenumberRaised("TBLFATUIRS", headers(held + QStringList{rest}));
        Renumber("TBLSTHAR", "irsaliye_no", lines);
    } else if (IsWaybill(kind)) {
        Renumber("TBLFATUIRS", "fatirs_no", headers(held));
        Renumber("TBLSTHAR", "fisno", lines);
        Update("TBLSTHAR", Sql("set irsaliye_no=%1 where %2", to.FatIrs_No, InvoicedOfWaybill(from)));
    }
}

// Headers that name it: whoever has such a document on his screen reads it again before he saves.
void KeyMove::RenumberRaised(const char* headers, const SqlPiece& rows)
{
    Update(headers,
        Sql("set surum=coalesce(surum,0)+1, s_yedek1=%1 where s_yedek1=%2 and %3", to.FatIrs_No, from.FatIrs_No, rows));
}

// They name the document that they have replaced.
void KeyMove::Revisions() { RenumberRaised(AltFatUstTablo[kind], {Sql("ftirsip=%1 and %2", code, ownBranch)}); }

void KeyMove::Orders()
{
    if (!IsOrder(kind))
        return;
    Deliveries();
    Revisions();
    if (kind == afSSip) {
        Update("TBLSIPATRA", Sql("set sthar_sipnum=%1 where %2", to.FatIrs_No, PurchasesFor(from)));
        Renumber("TBLSEVKTRA", "sipno", {"tip=1"});
        Delete("TBLKUMGENEL",  // totals that were kept for it
            Sql("strpos(anahtar,%1)>0 and functionid=1", from.FatIrs_No));
    }
    Plans();
}

// The database counts what was delivered of an order, line by line. Another number changes nothing of that, and
// another branch may have an order with the earlier one.
void KeyMove::Deliveries()
{
    statements.push_back("set local korvan.deliveries_stay = 'on'");
    if (kind == afSSip)  // the receiving side of a transfer repeats the issuing one
        Update("TBLSTHAR",
            Sql("r set sthar_sipnum=%1 where sthar_ftirsip='9' and sthar_sipnum=%2 and exists (select 1 from "
                "tblsthar i"
                " where i.fisno=r.fisno and i.sira=r.sira and i.sthar_ftirsip='8' and i.sthar_sipnum=r.sthar_sipnum"
                " and i.sthar_gckod='C')",
                to.FatIrs_No, from.FatIrs_No));
    Update("TBLSTHAR", Sql("r set sthar_sipnum=%1 where %2", to.FatIrs_No, DeliveriesOf(from, "r")));
    statements.push_back("set local korvan.deliveries_stay = 'off'");
}

// What production has planned for the order of a customer, or to order from a supplier.
void KeyMove::Plans()
{
    if (kind != afSSip)
        return Renumber(
            "TBLMRPSIPBELGELOG", "belgeno", {Sql("sat_sip_sube_kodu=%1 and sipkont is not null", from.Sube)});
    for (const auto& [table, column] : {std::pair{"TBLISEMRI", "siparis_no"}, {"TBLISEMRI", "tepesipno"},
             {"MRPPLAN", "sipno"}, {"MRPSIP", "tepesipno"}, {"MRP_DETAIL", "tepesipno"}, {"BCK_MRPPLAN", "sipno"},
             {"BCK_MRPSIP", "tepesipno"}, {"BCK_MRP_DETAIL", "tepesipno"}})
        Renumber(table, column);
}

// Their lines name it, and the database counts anew what they took of it.
void KeyMove::Offers()
{
    if (!IsRequestOrOffer(kind))
        return;
    Update("TBLTEKLIFTRA",
        Sql("set firma_dovtut=0, firma_dovmal=0 where fisno=%1 and sthar_ftirsip=%2 and %3", to.FatIrs_No, code,
            ownBranch));
    const auto follow = [&](const char* table, const SqlPiece& rows) {
        statements.push_back(
            Sql("select 1 from %1 where %2 order by inckeyno for update", SqlPiece{table}, rows).toStdString());
        Update(table, Sql("set %1=%2 where %3", SqlPiece{ColumnOfOffer(kind)}, to.FatIrs_No, rows));
    };
    follow("TBLSIPATRA", OrdersMadeOf(from));
    if (IsRequest(kind))
        follow("TBLTEKLIFTRA", OffersMadeOf(from));
    Revisions();
}

void KeyMove::Others()
{
    if (kind == afDepo)
        Update("TBLKALEMDETAY", Sql("set sevkbelgeno=%1 where %2", to.FatIrs_No, SentByTransfer(from)));
    if (OneOf(kind, {afAmbarC, afAlTalep}))
        Renumber("TBLBKMSBISSTOKTRA", "belgeno", {MaterialsOnDocument(from)});
    if (IsInvoice(kind) || IsWaybill(kind) || OneOf(kind, {afDepo, afLokalDepo, afAmbarG, afAmbarC}))
        Renumber("TBLDEPHAR", "depoharfisno",
            {Sql("stharinc in (select inckeyno from tblsthar where fisno=%1 and sthar_ftirsip=%2 and %3)", to.FatIrs_No,
                code, ownBranch)});
}
