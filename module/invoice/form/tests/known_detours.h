// Detours that once led to other books: a row each. "settings" are what the company has beside those of the others.
#pragma once
#include "module/invoice/form/tests/detour_clerk.h"

struct TKnownDetour {
    const char* kind;
    std::vector<TStep> steps;
    const char* settings = "";
};

namespace known_detours {
inline QString Day(int ago) { return Today().addDays(-ago).toString("dd.MM.yyyy"); }
inline TStep Type(int part, const char* field, const QString& text, TKey key = TKey::Enter)
{
    return {.part = part, .field = field, .text = text, .key = key};
}
inline TStep First(const QString& wrong, TStep step)  // and the right text later, by "Then"
{
    step.detour = 1;
    step.wrong = wrong.isEmpty() ? " " : wrong;
    return step;
}
inline TStep Then(TStep step)
{
    step.detour = 1;
    return step;
}
inline TStep Then(TDeed deed, int part = kHeader) { return {.deed = deed, .part = part, .detour = 1}; }
}

inline std::vector<TKnownDetour> KnownDetours()
{
    using namespace known_detours;
    const auto begin = [](const char* customer) {
        return std::vector{Type(kHeader, "Numara", "71"), Type(kHeader, "CariKod", customer)};
    };
    const auto with = [](std::vector<TStep> steps, std::initializer_list<TStep> more) {
        steps.insert(steps.end(), more);
        return steps;
    };
    const char* const salespersons =
        "update tblparam set plasiyer_var = 'E'; insert into tblcariplasiyer (plasiyer_kodu, plasiyer_aciklama) values"
        " ('P1', 'Selin'), ('P2', 'Murat'); update tblcasabit set plasiyer_kodu = case cari_kod when '120004' then 'P2'"
        " else 'P1' end";
    const char* const agreedVat =
        "update tblcasabitek set musteribazikdv = 'E' where cari_kod = '120003'; insert into tblcaristok (cari_kod,"
        " stok_kodu, bastar, satiskdvorani) values ('120003', 'STK-001', current_date - 500, 1)";
    const char* const freeingCode =
        "update tblsfatuprm set ozel_kod2 = 'E', gecici_kdv_sifirlama = 'E', kod2_skod = 'X'";
    const char* const vatIsCost = "update tblsfatuprm set kdveklensin = 'E'; update tblafatuprm set kdveklensin = 'E'";
    const TStep lamp = Type(1, "Kod", "STK-001"), ten = Type(1, "Miktar", "10");
    return {
        // the actual date goes to the lines that took it
        {"sale",
            with(begin("120001"),
                {First(Day(5), Type(kHeader, "fiilitarihi", Day(2))), lamp, ten,
                    Then(Type(kHeader, "fiilitarihi", Day(2), TKey::F5))})},
        {"customer's order",
            with(begin("120001"),
                {First(Day(-9), Type(kHeader, "TeslimTarihi", Day(-3))), lamp, ten, Then(TDeed::Save),
                    Then(Type(kHeader, "TeslimTarihi", Day(-3)))}),
            "update tblsfatuprm set siphertes = 'E'"},
        {"sale",
            with(begin("120001"),
                {First("P1", Type(kHeader, "PlasKod", "P2")), lamp, ten, Then(Type(kHeader, "PlasKod", "P2")),
                    Then(TDeed::SetAside)}),
            salespersons},
        // other goods on a stored line have the customer's discount, too
        {"sale",
            with(begin("120004"),
                {First("STK-003", lamp), Type(1, "Miktar", "10", TKey::NextPage), Then(lamp), Then(ten)}),
            "update tblsfatuprm set sabiskmalbaz = 'E'"},
        // whoever leaves the customer backwards gets his terms all the same
        {"sale",
            {Type(kHeader, "Numara", "71"), First("120001", Type(kHeader, "CariKod", "120004")), lamp, ten,
                Then(Type(kHeader, "CariKod", "120004", TKey::Back))},
            salespersons},
        // a typed price stays when the date of a saved order is corrected
        {"customer's order",
            with(begin("120001"),
                {First(Day(10), Type(kHeader, "Tarih", Day(1))), Type(1, "Kod", "STK-002"), ten,
                    Type(1, "DovFiyat", "5"), Then(TDeed::Save), Then(Type(kHeader, "Tarih", Day(1)))})},
        // a click leads where it points, though goods that come back lead to their invoice
        {"return to a supplier",
            {Type(kHeader, "Numara", "71"), Type(kHeader, "CariKod", "320001"), Type(kHeader, "Tipi", "İade"),
                Type(1, "Kod", "STK-001", TKey::Click), ten, Type(1, "Fiyat", "100", TKey::Click),
                Type(1, "Iskonto1", "10")}},
        // another customer brings his discount, though the totals were seen with the one before
        {"sale",
            {Type(kHeader, "Numara", "71"), First("120001", Type(kHeader, "CariKod", "120004")), lamp, ten,
                Then(TDeed::Look, kTotals), Then(TDeed::SetAside), Then(Type(kHeader, "CariKod", "120004", TKey::F5))}},
        {"sale",
            {Type(kHeader, "Numara", "71"), First("120004", Type(kHeader, "CariKod", "120001")), lamp, ten,
                Then(TDeed::Look, kTotals), Then(TDeed::SetAside), Then(Type(kHeader, "CariKod", "120001", TKey::F5))}},
        // a mistyped number, and the account of a slip, are corrected with their lines
        {"sale",
            {First("72", Type(kHeader, "Numara", "71")), Type(kHeader, "CariKod", "120001"), lamp, ten,
                Then(Type(kHeader, "Numara", "71"))}},
        {"purchase",
            {First("72", Type(kHeader, "Numara", "71")), Type(kHeader, "CariKod", "320001"), lamp, ten,
                Then(Type(kHeader, "Numara", "71", TKey::F5))}},
        {"issue slip",
            {Type(kHeader, "Numara", "71"), First("OFIS", Type(kHeader, "CariKod", "TANITIM")), lamp, ten,
                Then(Type(kHeader, "CariKod", "TANITIM", TKey::F5))}},
        // the VAT of the customer who gets the goods, and of those who give them back
        {"sale",
            {Type(kHeader, "Numara", "71"), First("120003", Type(kHeader, "CariKod", "120001")), lamp, ten,
                Then(Type(kHeader, "CariKod", "120001"))},
            agreedVat},
        {"sale",
            {Type(kHeader, "Numara", "71"), First("120001", Type(kHeader, "CariKod", "120003")), lamp, ten,
                Then(TDeed::SetAside), Then(Type(kHeader, "CariKod", "120003"))},
            agreedVat},
        {"return of a customer",
            {Type(kHeader, "Numara", "71"), First("120001", Type(kHeader, "CariKod", "120003")),
                Type(kHeader, "Tipi", "İade"), lamp, ten, Type(1, "IadeMlyt", "40"),
                Then(Type(kHeader, "CariKod", "120003", TKey::F5))},
            agreedVat},
        // a code that frees of VAT, chosen by mistake, before and after the save
        {"sale",
            with(begin("120001"),
                {First("X", Type(kHeader, "OzelKod2", "")), lamp, ten, Type(1, "SatKDV", "10"),
                    Then(Type(kHeader, "OzelKod2", ""))}),
            freeingCode},
        {"sale",
            with(begin("120001"),
                {First("X", Type(kHeader, "OzelKod2", "")), lamp, ten, Then(TDeed::Save),
                    Then(Type(kHeader, "OzelKod2", "", TKey::F5))}),
            freeingCode},
        // a term that was typed as a day stays, as one of days does
        {"sale",
            with(begin("120001"),
                {lamp, ten, Type(kTotals, "VadeTarih", Day(-33)), Then(TDeed::Look), Then(TDeed::Look, kTotals)})},
        // and a typed discount, where the company has conditions
        {"sale",
            with(begin("120001"),
                {lamp, ten, Type(kTotals, "GenIsk1__2", "3"), Then(TDeed::Look), Then(TDeed::Look, kTotals)}),
            "update tblsfatuprm set c_yedek16 = 'E'; insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values"
            " ('INDIRIM', 'H'); update tblcasabit set kosulkodu = 'INDIRIM'"},
        // the condition of a customer who was typed by mistake goes before there are lines
        {"sale",
            with({Type(kHeader, "Numara", "71")},
                {First("120002", Type(kHeader, "CariKod", "120001")), Then(Type(2, "Kod", "STK-001")),
                    Then(TDeed::Delete, 2), Then(Type(kHeader, "CariKod", "120001")), lamp, ten}),
            "update tblsfatuprm set c_yedek16 = 'E'; insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values"
            " ('INDIRIM', 'H'), ('NORMAL', 'H'); insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu,"
            " listefiati, orantutar, degeri) values ('INDIRIM', '2020-01-01', 'STK-001', 1, 'O', 5); update tblcasabit"
            " set kosulkodu = case cari_kod when '120002' then 'INDIRIM' else 'NORMAL' end"},
        // what was paid last is said with VAT when the prices are
        {"purchase",
            {Type(kHeader, "Numara", "71"), Type(kHeader, "CariKod", "320001"),
                First("", Type(kHeader, "KDVDahil", "x")), lamp, ten, Then(Type(kHeader, "KDVDahil", "x"))},
            "update tblstokparam set c_yedek4 = 'H'; delete from tblstokfiat where a_s = 'A';"
            " update tblstsabit set alis_fiat1 = 0; delete from tblstokph where stok_kodu = 'STK-001';"
            " insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, son_gir_br_fiat) values ('STK-001', 0, 0, 90)"},
        // freight that was typed before the prices held VAT
        {"sale",
            with(begin("120001"),
                {First("", Type(kHeader, "KDVDahil", "x")), lamp, ten, Type(1, "Fiyat", "100"),
                    Type(kTotals, "altm1", "60"), Then(Type(kHeader, "KDVDahil", "x"))}),
            "update tblsfatuprm set nakliye_kdv_orani = 20"},
        // where VAT is a part of the price, a price that is corrected after the save bears it as well
        {"purchase",
            with(begin("320001"),
                {lamp, ten, First("70", Type(1, "Fiyat", "77,7")), Then(TDeed::Save), Then(Type(1, "Fiyat", "77,7"))}),
            vatIsCost},
        {"sale",
            with(begin("120001"),
                {First("", Type(kHeader, "KDVDahil", "x")), lamp, ten, Type(1, "Fiyat", "77,7"), Then(TDeed::Save),
                    Then(Type(kHeader, "KDVDahil", "x"))}),
            vatIsCost},
        {"sale",
            {First("79", Type(kHeader, "Numara", "71")), Type(kHeader, "CariKod", "120004"), lamp, ten,
                Then({.deed = TDeed::Renumber, .text = "71"})},
            vatIsCost},
        // other goods in dollars earn what their amount in lira does, whoever leaves them by a page
        {"sale",
            with(begin("120001"),
                {First("STK-005", Type(1, "Kod", "STK-002")), ten, Then(Type(1, "Kod", "STK-002")),
                    Then(Type(1, "Miktar", "10", TKey::NextPage))}),
            "update tblsfatuprm set c_yedek16 = 'E'; insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values"
            " ('TUTAR', 'H'); insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, orantutar, rangeisk,"
            " miktut, hangiisk, deger1, isk1) values ('TUTAR', '2020-01-01', 'STK-002', 'O', 'E', 'T', 1, 1000, 6);"
            " update tblcasabit set kosulkodu = 'TUTAR'"},
        // goods that turn out to bear none have none in their price
        {"sale",
            with(begin("120001"),
                {lamp, ten, Type(1, "Fiyat", "77,7"), First("20", Type(1, "SatKDV", "0")), Then(Type(1, "SatKDV", "0")),
                    Then(TDeed::Save), Then(TDeed::Look)}),
            vatIsCost},
    };
}

// The same as detours_test tells them, and reads them from a file.
inline const char* const kToldDetours[] = {
    // free goods that were typed stay, too, when the date of a saved document is put right under conditions
    R"(with conditions: sales waybill
  header Numara '71' Enter
  header CariKod '120004' Enter
  header Tarih 'bugün' Enter, first 'on gün önce'
  line 1 Kod 'STK-005' Enter
  line 1 Miktar '10' Enter
  line 1 Malfazlasi '1' Enter
  save
  header Tarih 'bugün' Enter)",
    // goods that are typed beside those of a waybill leave nothing behind when they go
    R"(purchase waybill, purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: made as 72 of the one before
  2: line 3 Kod 'STK-001' Enter
  2: line 3 Miktar '1' Enter
  2: totals GenIsk1__2 '3' Alt+T
  2: delete line 3
  2: save)",
    // nor do they change the day on which a later invoice is due
    R"(sales waybill, sale
  header Numara '72' Enter
  header CariKod '120004' Enter
  header Tarih 'on gün önce' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: made as 71 of the one before
  2: line 3 Kod 'STK-001' Enter
  2: line 3 Miktar '3' Enter
  2: save
  2: delete line 3)",
    // the discount that was typed last is what the lines had brought on average
    R"(with conditions: sales waybill, sale
  header Numara '71' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  totals GenIsk1__2 '3' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: header Tipi 'Kapalı' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '71' Enter
  2: line 4 Miktar '2' Enter
  2: totals GenIsk1__2 '3' Enter, first '10'
  2: totals GenIsk1__2 '3' Enter
  2: save)",
    // a waybill that had to be paid before its day, because its order had, is billed as due at once
    R"(customer's order, sales waybill, sale
  header Numara '72' Enter
  header CariKod '120003' Enter
  header Tarih 'on gün önce' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '10' Enter
  save
  2: made as 72 of the one before
  2: delete and restore
  2: save
  3: made as 75 of the one before)",
    // whoever goes back from the number of a waybill types his quantity after it
    R"(sales waybill, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IrsaliyeNo '75' Shift+Tab
  2: line 2 Miktar '3' Enter)",
    // two lines of an invoice take from one waybill line, the second its rest: each gives back its own
    R"(sales waybill, sale
  header Numara '75' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-002' Enter
  2: line 2 IrsaliyeNo '75' Enter
  2: line 2 Miktar '3' Enter
  2: line 4 Kod 'STK-002' Enter
  2: line 4 IrsaliyeNo '75' Ctrl+Tab
  2: delete line 4
  2: save)",
    // what a waybill's customer gets off stays with its line while the invoice waits
    R"(sales waybill, sale
  header Numara '71' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120002' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '71' Enter
  2: line 3 Miktar '2' Ctrl+Tab
  2: set aside
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '71' Enter
  2: line 4 Miktar '3' Ctrl+Tab)",
    // a discount that was typed over it stays when he looks at the other pages
    R"(sales waybill, sale
  header Numara '71' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 4 Kod 'STK-001' Enter
  2: line 4 IrsaliyeNo '71' Enter
  2: line 4 Miktar '2' Enter
  2: totals GenIsk1__2 '3' Enter
  2: look at header)",
    // a saved document goes to another customer, who gets his own discount
    R"(offer
  header Numara '75' Enter
  header CariKod '120002' Enter, first '120001'
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '3' Enter
  save
  header CariKod '120002' Enter)",
    // closing the window asks about what stands in the open field
    R"(return of a customer
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  save
  totals altm1 '12,34' click
  set aside)",
    // the date of a return is corrected before its totals say what it gives back
    R"(purchase, return to a supplier
  header Numara '75' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Iskonto1 '7,5' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320001' Enter
  2: header Tarih 'bugün' Enter, first 'dün'
  2: header Tipi 'İade' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IadeFatNo '75' Enter
  2: line 2 Miktar '2' Enter
  2: header Tarih 'bugün' Enter)",
    // the VAT of the paper is typed into a saved invoice
    R"(purchase
  header Numara '75' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  totals toplamkdv '133,35' Enter)",
    // a document that waits is closed for the second time, with a line under way
    R"(return to a supplier
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  set aside
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  line 2 Fiyat '100' click
  set aside)",
    // prices that came from a waybill are said with VAT when the invoice's are, and typed ones stay
    R"(sales waybill, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120001' Enter
  2: header KDVDahil 'x' Enter, first ''
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '75' Enter
  2: line 4 Miktar '2' Enter
  2: line 4 Fiyat '80,5' Enter
  2: header KDVDahil 'x' F5)",
    // the same of an order in dollars, when the invoice was saved
    R"(customer's order, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  header KDVDahil 'x' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120001' Enter
  2: header KDVDahil '' Enter, first 'x'
  2: line 3 Kod 'STK-002' Enter
  2: line 3 SiparisNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: save
  2: header KDVDahil '' Enter)",
    // and of goods that come back
    R"(purchase, return to a supplier
  header Numara '75' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320001' Enter
  2: header Tipi 'İade' Enter
  2: header KDVDahil 'x' Enter, first ''
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IadeFatNo '75' Enter
  2: line 2 Miktar '2' Enter
  2: header KDVDahil 'x' Enter)",
    // who types the price that the order has as well means it as the invoice says its prices
    R"(customer's order, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Fiyat '80,5' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: header KDVDahil 'x' Enter, first ''
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '75' Enter
  2: line 2 Miktar '3' Enter
  2: line 2 Fiyat '80,5' Enter
  2: save
  2: header KDVDahil 'x' Enter)",
    // VAT that came out of the prices of a saved invoice is worked out anew when it is put on top
    R"(customer's order, sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  header KDVDahil 'x' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Fiyat '12,33' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '120001' Enter
  2: header KDVDahil '' Enter, first 'x'
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '72' Enter
  2: line 2 Miktar '3' Enter
  2: save
  2: header KDVDahil '' Enter)",
    // an actual date that was typed as it stood is a typed one
    R"(sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  header Tarih 'dün' Enter, first 'bugün'
  header fiilitarihi 'bugün' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  header Tarih 'dün' Enter)",
    // a typed term gives way to a new line, and comes back when that goes
    R"(sale
  header Numara '75' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  totals Vadegun '10' Enter
  line 2 Kod 'STK-001' Enter
  line 2 Miktar '2' Enter
  look at totals
  delete line 2)",
    // an order's number that is offered for the next line counts, though he goes back from it
    R"(customer's order, sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: header KDVDahil 'x' Enter
  2: line 3 Kod 'STK-002' Enter
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '3' Enter
  2: line 4 Kod 'STK-005' Enter
  2: line 4 SiparisNo '72' Shift+Tab
  2: line 4 Miktar '3' Enter)",
    // a typed discount outlives a line that came from an order, and went again
    R"(customer's order, sales waybill
  header Numara '72' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 Miktar '2' Enter
  2: totals GenIsk1__2 '3' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '2' Ctrl+Tab
  2: delete line 3)",
    // what a customer is offered comes back with the last line that had a rate of its own
    R"(customer's order, sales waybill
  header Numara '72' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  totals GenIsk1__2 '3' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120004' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 Miktar '2' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '2' Ctrl+Tab
  2: look at totals
  2: delete line 3)",
    // the discount that was typed over an order's stays when the other pages are seen
    R"(customer's order, sales waybill, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  totals GenIsk1__2 '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: line 2 Kod 'STK-002' Enter
  2: line 2 SiparisNo '75' Enter
  2: line 2 Miktar '3' Enter
  2: save
  3: header Numara '75' Enter
  3: header CariKod '120001' Enter
  3: line 3 Kod 'STK-002' Enter
  3: line 3 IrsaliyeNo '71' Enter
  3: line 3 Miktar '1' Enter
  3: totals GenIsk1__2 '3' Enter
  3: look at header)",
    // an invoice of dollars that were agreed in a waybill goes to another day
    R"(sales waybill, sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: header Tarih 'bugün' Enter, first 'dün'
  2: line 3 Kod 'STK-002' Enter
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: header Tarih 'bugün' Enter)",
    // a purchase whose totals were seen is closed after another look at the header, and keeps its VAT
    R"(purchase
  header Numara '75' Enter
  header CariKod '320002' Enter
  header Tipi 'Açık' Enter, first 'Kapalı'
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '3' Enter
  line 1 DovFiyat '7,25' Ctrl+Tab
  header Tipi 'Açık' Enter
  set aside)",
    // a price without its VAT has the places that are stored
    R"(purchase, return to a supplier
  header Numara '75' Enter
  header CariKod '320002' Enter
  header KDVDahil 'x' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  line 1 DovFiyat '5' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320002' Enter
  2: header Tipi 'İade' Enter
  2: line 3 Kod 'STK-002' Enter
  2: line 3 IadeFatNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: delete and restore)",
    // goods of an order were promised for its day, whatever day the invoice has
    R"(order to a supplier, purchase
  header Numara '71' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320002' Enter
  2: header Tarih 'dün' Enter, first 'bugün'
  2: line 4 Kod 'STK-001' Enter
  2: line 4 SiparisNo '71' Enter
  2: line 4 Miktar '2' Enter
  2: save
  2: header Tarih 'dün' Enter)",
    // a link has the days of both papers, whichever is put right
    R"(purchase waybill, purchase
  header Numara '75' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-005' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: header Tarih 'bugün' Enter, first 'dün'
  2: line 2 Kod 'STK-005' Enter
  2: line 2 Miktar '10' Enter
  2: save
  2: header Tarih 'bugün' Enter)",
    // and follows its source, too
    R"(customer's order, sales waybill
  header Numara '75' Enter
  header CariKod '120001' Enter
  header Tarih 'on gün önce' Enter, first 'dün'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '75' Enter
  2: line 2 Miktar '2' Enter
  2: save
  header Tarih 'on gün önce' Enter)",
    // another customer's discount waits while the document is left twice
    R"(customer's order
  header Numara '71' Enter
  header CariKod '120004' Enter, first '120001'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Ctrl+Tab
  set aside
  header CariKod '120004' Enter
  set aside)",
    // the freight of a waybill is corrected while an invoice holds some of its goods, and they come back
    R"(sales waybill, sale
  header Numara '72' Enter
  header CariKod '120003' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  totals altm1 '50' Enter, first '12,34'
  save
  2: header Numara '72' Enter
  2: header CariKod '120003' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '72' Enter
  2: line 4 Miktar '2' Enter
  totals altm1 '50' Enter
  2: delete the document
  2: header Numara '72' Enter
  2: header CariKod '120003' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '72' Enter
  2: line 4 Miktar '2' Enter)",
    // a typed discount is that of all lines, whatever the order of one that is typed later had
    R"(order to a supplier, purchase waybill
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '12' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320002' Enter
  2: line 3 Kod 'STK-002' Enter, first 'STK-005'
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '3' Enter
  2: totals GenIsk1__2 '3' Enter
  2: line 3 Kod 'STK-002' Enter
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '3' Enter)",
    // a condition that names no discount leaves it to the card of the customer: of the right one, before the save
    R"(with conditions: return to a supplier
  header Numara '71' Enter
  header CariKod '320001' Enter, first '320002'
  line 1 Kod 'STK-005' Enter
  line 1 Miktar '1' Enter
  header CariKod '320001' Enter)",
    // and after it
    R"(with conditions: sale
  header Numara '71' Enter
  header CariKod '120004' Enter, first '120001'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  save
  header CariKod '120004' Enter)",
    // a typed rate stays when a saved purchase under conditions goes to another day
    R"(with conditions: purchase
  header Numara '75' Enter
  header CariKod '320001' Enter
  header Tarih 'bugün' Enter, first 'dün'
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '1' Enter
  line 2 DovKur '41' Enter
  save
  header Tarih 'bugün' Enter)",
    // a typed rate stays when a saved purchase goes to another day
    R"(purchase
  header Numara '75' Enter
  header CariKod '320002' Enter
  header Tarih 'dün' Enter, first 'bugün'
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '12' Enter
  line 2 DovKur '39,5' Enter
  save
  header Tarih 'dün' Enter)",
    // another customer pays by his own list, but what was typed stays
    R"(sale
  header Numara '75' Enter
  header CariKod '120004' Enter, first '120001'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '2' Enter
  line 3 Kod 'STK-003' Enter
  line 3 Miktar '2' Enter
  line 3 Fiyat '51' Enter
  header CariKod '120004' Enter)",
    // and his condition comes with him, whatever the one before had: before the save
    R"(with conditions: supplier's offer
  header Numara '72' Enter
  header CariKod '320002' Enter, first '320001'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '1' Enter
  line 2 Iskonto1 '7,5' Enter
  header CariKod '320002' Enter)",
    // and after it, also to one who has none
    R"(with conditions: sale
  header Numara '72' Enter
  header CariKod '120003' Enter, first '120002'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '1' Enter
  line 2 Iskonto1 '7,5' Enter
  save
  header CariKod '120003' Enter)",
    R"(with conditions: customer's order
  header Numara '72' Enter
  header CariKod '120002' Enter, first '120003'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  header CariKod '120002' Enter)",
    // a saved document goes to a customer who pays by another list
    R"(purchase
  header Numara '75' Enter
  header CariKod '120001' Enter, first '120004'
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  header CariKod '120001' Enter)",
    // a discount that was typed over that of the condition stays on another day
    R"(with conditions: sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  header Tarih 'bugün' Enter, first 'dün'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '1' Enter
  line 1 Iskonto1 '7,5' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '1' Enter
  save
  header Tarih 'bugün' Enter)",
    // and a typed term when the conditions are passed again
    R"(with conditions: purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  header Aciklama 'yarın' Enter, first 'acele'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  totals Vadegun '50' Ctrl+Tab
  header Aciklama 'yarın' F5)",
    // the totals had shown the discount that the condition of the wrong customer gives
    R"(with conditions: sale
  header Numara '75' Enter
  header CariKod '120003' Enter, first '120002'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Ctrl+Tab
  header CariKod '120003' Enter)",
    // the invoice of a part had charged a freight that the rest of its waybill could bear; this one it can't
    R"(purchase waybill, purchase, return to a supplier
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  totals altm1 '50' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '71' Enter
  2: line 4 Miktar '2' Enter
  2: totals altm1 '70' Enter, first '9,5'
  2: save
  2: totals altm1 '70' Enter)",
    // a gift that went with a wrong quantity comes back from its order
    R"(with gifts: customer's order, sale
  header Numara '71' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '24' Enter
  save
  2: made as 75 of the one before
  2: line 1 Miktar '24' Enter, first '3'
  2: save
  2: line 1 Miktar '24' Enter)",
    // goods that a line brings after the save, or more of them, came with a waybill as well
    R"(purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320002' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 Miktar '2' Enter
  2: save
  2: line 4 Kod 'STK-003' Enter
  2: line 4 Miktar '2' Enter)",
    R"(purchase, purchase waybill
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320002' Enter
  2: line 3 Kod 'STK-003' Enter
  2: line 3 Miktar '10' Enter, first '9'
  2: save
  2: line 3 Miktar '10' Enter)",
    // so they did for who was named later
    R"(purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320002' Enter, first '320001'
  2: line 3 Kod 'STK-003' Enter
  2: line 3 Miktar '10' Enter
  2: save
  2: header CariKod '320002' Enter)",
    R"(purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter, first '320001'
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320002' Enter
  2: line 3 Kod 'STK-003' Enter
  2: line 3 Miktar '10' Enter
  2: save
  header CariKod '320002' Enter)",
    // the plan shares out the whole waybill, however it came to its total
    R"(with payment plans: purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Iskonto1 '10' Enter, first '7,5'
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 Miktar '3' Enter
  line 1 Iskonto1 '10' Enter
  2: delete the document
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 Miktar '3' Enter)",
    // goods that join a saved purchase are not of the order that its waybill has brought
    R"(order to a supplier, purchase waybill, purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '71' Enter
  2: line 3 Miktar '2' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 SiparisNo '71' Enter
  2: line 4 Miktar '2' Enter
  2: save
  3: header Numara '72' Enter
  3: header CariKod '320001' Enter
  3: line 5 Kod 'STK-001' Enter
  3: line 5 Miktar '12' Enter
  3: save
  3: line 6 Kod 'STK-003' Enter
  3: line 6 Miktar '10' Enter
  3: save)",
    // what was withheld on the invoice shares out no freight of its waybill anew
    R"(with conditions: purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  line 2 Fiyat '12,34' Enter
  totals altm1 '12,34' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320002' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '72' Enter
  2: line 3 Miktar '2' Enter, first '3'
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '72' Enter
  2: line 4 Miktar '2' Enter
  2: totals altm2 '-1' Enter
  2: save
  2: line 3 Miktar '2' Enter)",
    // and of freight what its own goods bring, though others stood on the saved invoice
    R"(sales waybill, sale
  header Numara '72' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  totals altm1 '50' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120004' Enter
  2: line 3 Kod 'STK-001' Enter, first 'STK-003'
  2: line 3 IrsaliyeNo '72' Enter
  2: line 3 Miktar '2' Enter
  2: save
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '72' Enter
  2: line 3 Miktar '2' Enter)",
    // nor does a line that goes again take the freight of others along
    R"(customer's order, sales waybill
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  totals altm1 '50' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120001' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: save
  2: line 4 Kod 'STK-003' Enter
  2: line 4 Miktar '3' Enter
  2: line 5 Kod 'STK-003' Enter
  2: line 5 Miktar '2' Enter
  2: totals GenIsk1__2 '10' Enter
  2: delete line 5)",
    // the price of goods whose waybill was of an order is asked of the lists, not of that order
    R"(order to a supplier, purchase waybill, purchase
  header Numara '75' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: made as 72 of the one before
  2: save
  3: header Numara '72' Enter
  3: header CariKod '320002' Enter
  3: header KDVDahil '' Enter, first 'x'
  3: line 3 Kod 'STK-001' Enter
  3: line 3 Miktar '10' Enter
  3: save
  3: header KDVDahil '' Enter)",
    // what a parcel holds is no new line that would end a typed term
    R"(with parcels: order to a supplier
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 2 Kod 'KOLI' Enter, first 'STK-003'
  line 2 Miktar '1' Enter
  totals Vadegun '50' Enter
  line 2 Kod 'KOLI' Enter
  line 2 Miktar '1' Enter)",
    // freight that is typed later is shared by all goods of a purchase, whatever its waybill has brought of an order
    R"(order to a supplier, purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  save
  2: made as 72 of the one before
  2: save
  3: header Numara '71' Enter
  3: header CariKod '320001' Enter
  3: line 3 Kod 'STK-001' Enter
  3: line 3 Miktar '12' Enter
  3: save
  3: line 4 Kod 'STK-003' Enter
  3: line 4 Miktar '12' Enter
  3: totals altm1 '70' Enter)",
    // who goes on in a return that was brought back finds its discount there, too
    R"(purchase, return to a supplier
  header Numara '75' Enter
  header CariKod '320002' Enter
  line 3 Kod 'STK-001' Enter
  line 3 Miktar '10' Enter
  line 3 Fiyat '80,5' Enter
  line 4 Kod 'STK-003' Enter
  line 4 Miktar '10' Enter
  totals GenIsk1__2 '3' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320002' Enter
  2: header Tipi 'İade' Enter
  2: line 5 Kod 'STK-001' Enter
  2: line 5 IadeFatNo '75' Enter
  2: line 5 Miktar '1' Enter
  2: delete and restore
  2: line 6 Kod 'STK-003' Enter
  2: line 6 IadeFatNo '75' F5
  2: line 6 Miktar '1' Enter
  2: set aside)",
    // closing the window takes the size that stands in its field
    R"(with sizes: sale
  header Numara '72' Enter
  header CariKod '120002' Enter
  line 1 Kod 'AYK-001' Enter
  line 1 dbyapkod.dbeYapKod 'AYK-LCV-41' Enter, first 'AYK-BYZ-41'
  line 1 Miktar '12' Ctrl+Tab
  line 1 dbyapkod.dbeYapKod 'AYK-LCV-41' click
  set aside)",
    // and goes with its goods, when they are put right before the document is saved again
    R"(with gifts: sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  line 2 Kod 'STK-003' Enter, first 'STK-001'
  line 2 Miktar '12' Ctrl+Tab
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter)",
    // a new line that becomes a parcel takes nothing away from another one
    R"(with parcels: customer's order
  header Numara '71' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-003' Enter
  line 1 Miktar '1' Enter
  save
  line 2 Kod 'KOLI' Enter, first 'STK-003'
  line 2 Miktar '1' Enter
  line 3 Kod 'KOLI' Enter
  line 3 Miktar '10' Enter
  line 2 Kod 'KOLI' Enter
  line 2 Miktar '1' Enter)",
    // the price of a slip that was typed later stays one that somebody has typed
    R"(receipt slip
  header Numara '72' Enter
  header CariKod 'OFIS' Enter
  line 1 Kod 'STK-003' Enter
  line 1 Miktar '10' Ctrl+Tab
  line 1 Fiyat '12,34' Enter
  set aside)",
    // goods of an order that are ticked in a list cost what was agreed, at its rate
    R"(customer's order, sales waybill
  header Numara '75' Enter
  header CariKod '120002' Enter
  header Tarih 'on gün önce' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-005' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120002' Enter
  2: line 3 Kod 'STK-002' Enter
  2: line 3 SiparisNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: line 4 Kod 'STK-005' list
  2: line 4 Miktar '2' Enter)",
    // goods that are typed after a command are a new line, though the program had gone on to one that is there
    R"(sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  line 1 Fiyat '101' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '3' Enter
  line 1 Fiyat '101' Enter
  by menu: moved
  line 3 Kod 'STK-003' Enter
  line 3 Miktar '12' Enter)",
    // parcels that are billed were delivered as such, whatever stands before them on the waybill
    R"(with campaigns of parcels: purchase waybill, purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  by menu: copied
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 3 Kod 'KOLI' Enter
  2: line 3 Miktar '2' Enter)",
    // ordered goods at the price of the day cost as much when it turns out later that prices hold VAT
    R"(with terms of the day: customer's order, sales waybill
  header Numara '72' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120002' Enter
  2: header KDVDahil 'x' Enter, first ''
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '72' Enter
  2: line 2 Miktar '3' Enter
  2: header KDVDahil 'x' Enter)",
    // who opens a request has changed nothing yet
    R"(with conditions: request to a supplier
  header Numara '71' Enter, first '79'
  header CariKod '320002' Enter
  line 1 Kod 'STK-003' Enter
  line 1 Miktar '10' Enter
  renumber to 71)",
    // a copied slip goes to the account that was named for it
    R"(issue slip
  header Numara '71' Enter, first '79'
  header CariKod 'TANITIM' Enter, first 'OFIS'
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  copy to 71 for TANITIM and delete the first)",
    // a copy knows that its gift is one: it goes with the goods that earned it
    R"(with gifts: sale
  header Numara '71' Enter, first '79'
  header CariKod '120004' Enter
  line 3 Kod 'STK-001' Enter
  line 3 Miktar '10' Enter, first '30'
  copy to 71 and delete the first
  line 3 Miktar '10' Enter)",
    // and so does a document that was deleted
    R"(with gifts: sale
  header Numara '71' Enter
  header CariKod '120004' Enter
  line 3 Kod 'STK-001' Enter
  line 3 Miktar '10' Enter, first '30'
  delete and restore
  line 3 Miktar '10' Enter)",
    // goods whose waybill is named later bring their part of its freight
    R"(sales waybill, sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  totals altm1 '50' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: line 3 Kod 'STK-001' Enter, first 'STK-003'
  2: line 3 IrsaliyeNo '72' Enter
  2: line 3 Miktar '3' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '72' Enter
  2: line 4 Miktar '3' Enter
  2: line 3 Kod 'STK-001' Enter
  2: look at totals
  2: line 3 IrsaliyeNo '72' Enter
  2: line 3 Miktar '3' Enter)",
    // a part of an order has the discount that its whole quantity earned
    R"(with steps: customer's order, sale
  header Numara '71' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '71' F5
  2: line 2 Miktar '2' Enter)",
    // a discount that was typed over that of the quantity stays when he goes back
    R"(with steps: return to a supplier
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Iskonto1 '7,5' Shift+Tab)",
    // free goods follow the quantity of an order's line, whether it is new or stored
    R"(with free goods: order to a supplier, purchase
  header Numara '72' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320001' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '72' Ctrl+Tab
  2: line 2 Miktar '1' Enter)",
    // what a parcel holds stays with its own lines of the offer
    R"(with parcels: supplier's offer, order to a supplier
  header Numara '71' Enter
  header CariKod '320002' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '10' Enter
  save
  2: made as 72 of the one before
  2: line 1 Iskonto1 '7,5' Tab)",
    // a saved return has the price list of its contract, though its customer was typed again to open it
    R"(with contracts: return of a customer
  header Numara '71' Enter
  header CariKod '120004' Enter
  header Tipi 'İade' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter)",
    // nobody has changed an offer that is opened again: it becomes an order
    R"(with conditions: offer, customer's order
  header Numara '72' Enter
  header CariKod '120004' Enter, first '120003'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 1 Fiyat '80,5' Ctrl+Tab
  totals Vadegun '10' Enter
  header CariKod '120004' Enter
  totals Vadegun '10' Enter
  save
  2: made as 72 of the one before)",
    // parcels in the place of other goods earn their free ones
    R"(with campaigns of parcels: order to a supplier
  header Numara '71' Enter
  header CariKod '320002' Enter
  line 1 Kod 'KOLI' Enter, first 'STK-003'
  line 1 Miktar '12' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '12' Enter)",
    // what free parcels hold still leaves when the document goes to another day
    R"(with campaigns of parcels: sale
  header Numara '72' Enter
  header CariKod '120004' Enter
  header Tarih 'on gün önce' Enter, first 'dün'
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '10' Enter
  save
  header Tarih 'on gün önce' Enter)",
    // a gift that was delivered with its waybill is not given again
    R"(with gifts: sales waybill, sale
  header Numara '75' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '75' Ctrl+Tab
  2: line 3 Miktar '3' Enter)",
    // other goods are typed after their quantity, which earns them a discount
    R"(with steps: purchase waybill
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 3 Kod 'STK-001' Enter, first 'STK-003'
  line 3 Miktar '24' Enter
  line 3 Kod 'STK-001' Enter
  line 3 Miktar '24' Shift+Tab)",
    // a copy for another customer is due as his condition says
    R"(with conditions: sale
  header Numara '75' Enter, first '79'
  header CariKod '120002' Enter, first '120004'
  line 1 Kod 'STK-003' Enter
  line 1 Miktar '12' Enter
  copy to 75 for 120002 and delete the first)",
    // and asks what his contract says
    R"(with contracts: customer's order
  header Numara '75' Enter, first '79'
  header CariKod '120002' Enter, first '120004'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  copy to 75 for 120002 and delete the first)",
    // a desk has no size, though a shoe was typed before it
    R"(with sizes: sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-003' Enter, first 'AYK-001'
  line 1 dbyapkod.dbeYapKod 'AYK-BYZ-40' Enter
  line 1 Miktar '3' Enter
  line 1 Kod 'STK-003' Enter)",
    // a stored line becomes a parcel, which is no stock of its own
    R"(with parcels: sale
  header Numara '71' Enter
  header CariKod '120002' Enter
  line 1 Kod 'KOLI' Enter, first 'STK-003'
  line 1 Miktar '10' Enter
  save
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '10' Enter)",
    // what comes back costs as much with VAT in its price, also when its order's price had it
    R"(customer's order, sale, return of a customer
  header Numara '72' Enter
  header CariKod '120002' Enter
  header KDVDahil 'x' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '72' Enter
  2: line 2 Miktar '1' Enter
  2: save
  3: header Numara '72' Enter
  3: header CariKod '120002' Enter
  3: header Tipi 'İade' Enter
  3: header KDVDahil 'x' Enter, first ''
  3: line 3 Kod 'STK-001' Enter
  3: line 3 IadeFatNo '75' Enter
  3: line 3 Miktar '1' Enter
  3: header KDVDahil 'x' Enter)",
    // a part of an order costs what was agreed for its size
    R"(with sizes: customer's order, sale
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'AYK-001' Enter
  line 1 dbyapkod.dbeYapKod 'AYK-BYZ-40' Enter
  line 1 Miktar '10' Enter
  line 1 Fiyat '250' Enter
  line 2 Kod 'AYK-001' Enter
  line 2 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter
  line 2 Miktar '10' Enter
  line 2 Fiyat '260' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: line 3 Kod 'AYK-001' Enter
  2: line 3 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter, first 'AYK-BYZ-40'
  2: line 3 SiparisNo '72' Enter
  2: line 3 Miktar '3' Enter
  2: save
  2: line 3 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter)",
    // and what comes back is worth what was paid for its size, whether its line is stored or not
    R"(with sizes: sale, return of a customer
  header Numara '72' Enter
  header CariKod '120001' Enter
  line 1 Kod 'AYK-001' Enter
  line 1 dbyapkod.dbeYapKod 'AYK-BYZ-40' Enter
  line 1 Miktar '10' Enter
  line 1 Fiyat '250' Enter
  line 2 Kod 'AYK-001' Enter
  line 2 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter
  line 2 Miktar '10' Enter
  line 2 Fiyat '260' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120001' Enter
  2: header Tipi 'İade' Enter
  2: line 3 Kod 'AYK-001' Enter
  2: line 3 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter, first 'AYK-BYZ-40'
  2: line 3 IadeFatNo '72' Enter
  2: line 3 Miktar '3' Enter
  2: line 3 dbyapkod.dbeYapKod 'AYK-BYZ-41' Enter)",
    // a discount that was typed goes to the right customer, though the wrong one was offered as much
    R"(offer
  header Numara '71' Enter
  header CariKod '120001' Enter, first '120004'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  totals GenIsk1__2 '10' Enter
  save
  header CariKod '120001' Enter)",
    R"(sale
  header Numara '71' Enter
  header CariKod '120001' Enter, first '120004'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  totals GenIsk1__2 '10' Enter
  save
  header CariKod '120001' Enter)",
    // a line that was deleted says nothing of what its goods had cost
    R"(return of a customer
  header Numara '71' Enter
  header CariKod '120001' Enter
  header Tipi 'İade' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  line 1 IadeMlyt '40' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '3' Enter
  line 2 IadeMlyt '50' Enter
  save
  delete line 2
  line 3 Kod 'STK-003' Enter
  line 3 Miktar '1' Enter)",
    // nor does one that held other goods, though the parcel in its place holds them as well
    R"(with parcels: return of a customer
  header Numara '72' Enter
  header CariKod '120002' Enter
  header Tipi 'İade' Enter
  line 1 Kod 'KOLI' Enter, first 'STK-003'
  line 1 Miktar '3' Enter
  line 1 IadeMlyt '50' Enter
  save
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '3' Enter
  line 1 IadeMlyt '50' Enter)",
    // a parcel is taxed at a rate that one of its stocks has by chance, and then at the right one
    R"(with parcels: sales waybill
  header Numara '71' Enter
  header CariKod '120001' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '12' Enter
  line 1 SatKDV '20' Enter, first '10'
  line 1 SatKDV '20' Enter)",
    // parcels whose VAT is now in the price cost what was ordered, though all of them were on the line first
    R"(with parcels: order to a supplier, purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '12' Enter
  line 1 Fiyat '80,5' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320001' Enter
  2: header KDVDahil 'x' Enter
  2: line 3 Kod 'KOLI' Enter
  2: line 3 SiparisNo '71' Ctrl+Tab
  2: line 3 Miktar '3' Enter)",
    // one lamp is free for three, as somebody has typed, and so it would be by the condition of the wrong supplier
    R"(with free goods: order to a supplier
  header Numara '75' Enter
  header CariKod '320001' Enter, first '320002'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '3' Enter
  line 1 Malfazlasi '1' Enter
  header CariKod '320001' Enter)",
    // twelve lamps earn free ones on a waybill that somebody comes back to
    R"(with free goods: purchase waybill
  header Numara '75' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter, first '1'
  totals Vadegun '50' Enter
  set aside
  line 1 Miktar '12' Enter)",
    // goods of a waybill, typed for others of it that are counted in boxes: they count as the waybill has them
    R"(with boxes: sales waybill, sale
  header Numara '75' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 FarkliBirim 'KL' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120004' Enter
  2: line 3 Kod 'STK-001' Enter, first 'STK-003'
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Ctrl+Tab
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: totals altm1 '9,5' Enter
  2: totals altm2 '-1' Enter)",
    // the same on a new line, and by an order on a line that stood there already
    R"(with boxes: sales waybill, sale
  header Numara '75' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 FarkliBirim 'KL' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 FarkliBirim 'KL' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120004' Enter
  2: line 3 Kod 'STK-001' Enter, first 'STK-003'
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 IrsaliyeNo '75' Enter
  2: line 3 Miktar '3' Enter)",
    R"(with boxes: customer's order, sale
  header Numara '75' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-001' Enter
  line 1 FarkliBirim 'KL' Enter
  line 1 Miktar '12' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '10' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '120004' Enter
  2: line 3 Kod 'STK-001' Enter, first 'STK-003'
  2: line 3 SiparisNo '75' Enter
  2: line 3 Miktar '3' Ctrl+Tab
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '75' Enter
  2: line 3 Miktar '3' Enter)",
    // freight that was typed on a waybill stays there when its invoice goes, though withheld VAT follows the order
    R"(order to a supplier, purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 Iskonto1 '7,5' Enter
  totals altm2 '-1' Enter
  save
  2: header Numara '72' Enter
  2: header CariKod '320002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 SiparisNo '72' Enter
  2: line 2 Miktar '2' Enter
  2: totals altm1 '9,5' Enter
  2: save
  3: header Numara '71' Enter
  3: header CariKod '320002' Enter
  3: line 3 Kod 'STK-001' Enter
  3: line 3 IrsaliyeNo '72' Enter
  3: line 3 Miktar '1' Enter
  3: save
  3: delete the document
  3: header Numara '71' Enter
  3: header CariKod '320002' Enter
  3: line 3 Kod 'STK-001' Enter
  3: line 3 IrsaliyeNo '72' Enter
  3: line 3 Miktar '1' Enter
  3: save)",
    // ten boxes are typed over ten pieces
    R"(with boxes: return of a customer
  header Numara '71' Enter
  header CariKod '120004' Enter
  line 1 Kod 'STK-002' Enter
  line 1 FarkliBirim 'KL' Enter, first 'AD'
  line 1 Miktar '10' F5
  line 1 FarkliBirim 'KL' Ctrl+Tab
  line 1 Miktar '10' click
  set aside)",
    // parcels of an order, typed into a purchase, have its general discount, also when others of it leave the purchase
    R"(with campaigns of parcels: supplier's offer, order to a supplier, purchase
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 1 Kod 'KOLI' Enter
  line 1 Miktar '12' Enter
  totals GenIsk1__2 '10' Enter
  save
  2: made as 71 of the one before
  2: save
  3: header Numara '72' Enter
  3: header CariKod '320002' Enter
  3: line 2 Kod 'KOLI' Enter
  3: line 2 SiparisNo '71' Enter
  3: line 2 Miktar '1' Enter
  3: line 4 Kod 'KOLI' Enter
  3: line 4 Miktar '1' Enter
  3: save
  3: delete line 4)",
    // goods that take the place of others earn what their own quantity does
    R"(with campaigns in boxes: order to a supplier
  header Numara '72' Enter
  header CariKod '320002' Enter
  line 2 Kod 'STK-003' Enter, first 'STK-001'
  line 2 FarkliBirim 'KL' Enter
  line 2 Miktar '1' Enter
  line 2 Kod 'STK-003' Enter
  line 2 FarkliBirim 'KL' F5
  line 2 Miktar '1' Enter)",
    // a discount that was typed for these goods, as it had been for the wrong ones before
    R"(with terms of the day: purchase waybill, purchase
  header Numara '71' Enter
  header CariKod '320002' Enter
  line 1 Kod 'STK-002' Enter, first 'STK-005'
  line 1 Miktar '10' Enter
  line 1 Iskonto1 '7,5' Enter
  line 1 Kod 'STK-002' Enter
  line 1 Miktar '10' Enter
  line 1 Iskonto1 '7,5' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320002' Enter
  2: line 2 Kod 'STK-002' Enter
  2: line 2 IrsaliyeNo '71' Enter
  2: line 2 Miktar '2' Enter
  2: save)",
    // a typed discount of a whole waybill that its condition would have given for other goods
    R"(with terms of the day: purchase waybill, purchase
  header Numara '72' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  line 2 Fiyat '101' Enter
  totals GenIsk1__2 '10' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '320001' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 IrsaliyeNo '72' Enter
  2: line 4 Miktar '2' Enter
  2: totals altm2 '-1' Enter
  2: save
  2: line 5 Kod 'STK-003' Enter
  2: line 5 IrsaliyeNo '72' Ctrl+Tab
  2: line 5 Miktar '3' Enter
  2: delete line 5)",
    // an order keeps the day on which its offer agreed the prices, when somebody only passes its date
    R"(offer, customer's order
  header Numara '75' Enter
  header CariKod '120004' Enter
  header Tarih '23.11.2026' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: made as 75 of the one before, first '79'
  2: renumber to 75)",
    // a return without instalments, in a company that divides what customers owe
    R"(with payment plans: sale, return of a customer
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '72' Enter, first '79'
  2: header CariKod '120001' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 Miktar '2' Enter
  2: renumber to 72)",
    // what is left of a waybill keeps the steps and free goods that all of it has earned, also on another day
    R"(with steps: sales waybill, sale
  header Numara '72' Enter
  header CariKod '120002' Enter
  header Tarih 'on gün önce' Enter, first 'dün'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IrsaliyeNo '72' Enter
  2: line 2 Miktar '5' Enter
  2: save
  header Tarih 'on gün önce' Enter
  2: delete the document
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IrsaliyeNo '72' Enter
  2: line 2 Miktar '5' Enter
  2: save)",
    R"(with free goods: sales waybill, sale
  header Numara '72' Enter
  header CariKod '120002' Enter
  header Tarih 'on gün önce' Enter, first 'dün'
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IrsaliyeNo '72' Enter
  2: line 2 Miktar '5' Enter
  2: save
  header Tarih 'on gün önce' Enter
  2: delete the document
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 2 Kod 'STK-001' Enter
  2: line 2 IrsaliyeNo '72' Enter
  2: line 2 Miktar '5' Enter
  2: save)",
    // twelve pieces that become twelve boxes earn what the boxes do
    R"(with campaigns in boxes: purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 3 Kod 'STK-001' Enter
  line 3 Miktar '12' Enter, before the next
  line 3 FarkliBirim 'KL' Enter)",
    // a purchase stays linked to the waybill whose goods it bills, and not to the order behind that
    R"(order to a supplier, purchase waybill, purchase
  header Numara '75' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '10' Enter
  save
  2: made as 72 of the one before
  2: save
  3: header Numara '72' Enter
  3: header CariKod '320001' Enter
  3: line 3 Kod 'STK-001' Enter
  3: line 3 Miktar '1' Enter
  3: totals GenIsk1__2 '3' Alt+T
  3: totals altm2 '-1' Enter
  3: save)",
    // what is tied to its order in the end is taxed, withheld, sold and due as it was ordered
    R"(with codes: customer's order, sale
  header Numara '75' Enter
  header CariKod '120002' Enter
  line 1 Kod 'STK-001' Enter
  line 1 stra_PlasKod 'P2' Enter
  line 1 Miktar '10' Enter
  line 1 SatKDV '10' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  totals altm1 '12,34' Enter
  totals altm2 '-1' Enter
  totals Vadegun '50' Enter
  save
  2: header Numara '71' Enter
  2: header CariKod '120002' Enter
  2: line 3 Kod 'STK-001' Enter
  2: line 3 SiparisNo '75' Enter, first ''
  2: line 3 Miktar '3' Enter
  2: line 4 Kod 'STK-003' Enter
  2: line 4 SiparisNo '75' Enter, first ''
  2: line 4 Miktar '12' Enter
  2: by menu: tied)",
    // the VAT of which a part is withheld is that of the lines, also when they got another rate before a pause
    R"(sale
  header Numara '75' Enter
  header CariKod '120001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  line 1 SatKDV '20' Enter
  line 2 Kod 'STK-003' Enter
  line 2 Miktar '12' Enter
  line 2 SatKDV '20' Enter
  totals altm2 '-1' Enter
  by menu: SatKDV=1
  look at totals
  set aside
  line 1 SatKDV '20' Enter
  line 2 SatKDV '20' Enter)",
    // who makes a purchase of what he has saved as a return is asked for the waybill that brought its goods
    R"(purchase waybill, purchase
  header Numara '71' Enter
  header CariKod '320001' Enter
  line 1 Kod 'STK-001' Enter
  line 1 Miktar '12' Enter
  save
  2: header Numara '75' Enter
  2: header CariKod '320001' Enter
  2: header Tipi 'Açık' Enter, first 'İade'
  2: line 2 Kod 'STK-001' Enter
  2: line 2 Miktar '10' Enter
  2: save
  2: header Tipi 'Açık' Enter)"};
