/*
 * Finds the lines of customers' orders that are still to be ordered from a supplier, and marks
 * them once his order is made. The list copies what each line held when it was read. Marking
 * compares those values with the line as it is now, within the statement that changes it, so
 * nothing needs to be locked while the user chooses. Both sides use the same expressions for the
 * mark and for the wanted quantity.
 */
#include "module/orders/engine/supply/supplier_requests.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/storage/stored_state.h"
#include "platform/base/errors.h"
#include <map>
#include <ranges>

// A null or short field gives false rather than null, so that Not can stand before it.
static SqlPiece IsOrdered(const char* row) { return {QString("Coalesce(SubStr(%1.EKALAN,17,1),' ') = 'O'").arg(row)}; }

SqlPiece WaitsForSupplier(const char* row)
{
    // Looks at the mark alone: a marked line whose customer has come to want more is found by the
    // list below, not by this.
    return {QString("(Coalesce(%1.EKALAN,' ') Like 'E%' And Not %2)").arg(row, IsOrdered(row).text)};
}

static const SqlPiece kWanted{"(Coalesce(T.STHAR_GCMIK,0)-Coalesce(T.STHAR_MALFISK,0))"};

std::vector<std::unique_ptr<TSipOlusSecim>> SipOlusAdayListesi(const TCandidateFilter& filter)
{
    // A marked line comes back when more is wanted than SATICIMIK says: 12 against 10 is listed, 9
    // is not.
    const SqlPiece supplier{"RTrim(SubStr(T.EKALAN,2,15))"},
        ordered = IsOrdered("T"),
        wantsMore{kWanted.text + " > T.SATICIMIK And Coalesce(T.L_YEDEK9,0) = 0"};  // not of a parcel
    TFilterConditions where;
    where.Within("T.FISNO", filter.orders)
        .Within(supplier.text, filter.suppliers)
        .Within("T.STHAR_TARIH", filter.orderDates)
        .Within("T.STHAR_TESTAR", filter.deliveryDates)
        .Within("T.PROJE_KODU", filter.projects);
    TXQuery q;
    // Sorting by the extra field first makes neighbours of the lines that go into one supplier
    // order.
    q.RecSQL(Sql("Select T.FISNO,T.STHAR_ACIKLAMA,C.CARI_ISIM,T.STOK_KODU,S.STOK_ADI,T.SIRA,T.EKALAN,T.INCKEYNO,"
                 "%1 WANTED,Case When %2 Then T.SATICIMIK Else 0 End ORDERED"
                 " From SIPATRATAMAM T Left Join CASABIT C On C.CARI_KOD = T.STHAR_ACIKLAMA"
                 " Left Join STSABIT S On S.STOK_KODU = T.STOK_KODU"
                 " Where T.STHAR_FTIRSIP = '6' And T.STHAR_HTUR Is Distinct From 'K' And T.EKALAN Like 'E%'"
                 " And (Not %2 Or %3) And %4 In (Select CARI_KOD From CASABIT) And %5 And %6"
                 " Order By T.EKALAN,T.FISNO,T.SIRA",
        kWanted, ordered, wantsMore, supplier, Approved("T"), where.Text()));
    std::vector<std::unique_ptr<TSipOlusSecim>> lines;
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    for (; !q.Eof(); q.Next())
        lines.push_back(std::make_unique<TSipOlusSecim>(TSipOlusSecim{.SiparisNo = text("FISNO"),
            .CariKod = text("STHAR_ACIKLAMA"),
            .CariIsim = text("CARI_ISIM"),
            .StokKod = text("STOK_KODU"),
            .StokIsim = text("STOK_ADI"),
            .Sira = q.FieldByName("SIRA").AsInteger(),
            .EkAlan = text("EKALAN"),
            .IncKeyNo = q.FieldByName("INCKEYNO").AsInteger(),
            .Wanted = q.FieldByName("WANTED").AsFloat(),
            .Ordered = q.FieldByName("ORDERED").AsFloat()}));
    return lines;
}

QList<int> KeysOf(std::span<const TSipOlusSecim> lines)
{
    QList<int> keys;
    for (const TSipOlusSecim& line : lines)
        keys += line.IncKeyNo;
    return keys;
}

// Nobody has changed, ordered or closed it since it was listed.
static SqlPiece IsAsChosen(const TSipOlusSecim& line)
{
    // An unmarked line was listed with Ordered 0 whatever its SATICIMIK is, so the two are
    // compared only on marked lines.
    return {Sql("INCKEYNO = %1 And FISNO = %2 And EKALAN = %3 And %4 = %5 And (Not %6 Or SATICIMIK = %7)"
                " And STHAR_HTUR Is Distinct From 'K'",
        line.IncKeyNo, line.SiparisNo, line.EkAlan, kWanted, line.Wanted, IsOrdered("T"), line.Ordered)};
}

void MarkAsOrdered(std::span<const TSipOlusSecim> lines)
{
    // A line given twice is marked once, as its second update would find it changed. The order by
    // key lets users with the same lines take them in the same sequence.
    std::map<int, const TSipOlusSecim*> byKey;
    for (const TSipOlusSecim& line : lines)
        byKey[line.IncKeyNo] = &line;
    std::vector<std::string> marks;
    // Padding makes sure that place 17, index 16, exists: E320001 gets nine blanks, the O and
    // three more blanks. What a longer field holds behind it stays.
    for (const auto& [key, line] : byKey)
        marks.push_back(Sql("Update TBLSIPATRA T Set EKALAN = %1, SATICIMIK = %2 Where %3",
            line->EkAlan.leftJustified(20).replace(16, 1, 'O'), kWanted, IsAsChosen(*line))
                            .toStdString());
    RaiseVersions("TBLSIPATRA", {"L.INCKEYNO In " + KeyList(std::views::keys(byKey))});
    const auto answers = Database().runMany(marks);
    // The answers stand in the order of the map, from which the updates were made.
    for (size_t i = 0; const auto& [key, line] : byKey)
        if (!answers[i++]->affected())
            RaiseWarning(Msg(32252, "Order %1 was changed by another user").arg(line->SiparisNo));
}
