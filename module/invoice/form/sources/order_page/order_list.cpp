/*
 * Lists the orders or waybills that are still open and tells which of them may go into one
 * document. Small functions each build a piece of SQL, and Statement joins them under fixed
 * aliases: H for the header, L for the line, S for the stock, C and T for the customer and the
 * delivery customer. OpenDocuments runs the statement, turns each record into a row and tests once
 * more whether it is open, as goods on dispatch orders are known only there. The WhyNot functions
 * work on finished rows and return a message number, or 0 when nothing stands against it.
 */
#include "module/invoice/form/sources/order_page/order_list.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/plain_condition.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/lines/edited_row.h"
#include "module/invoice/lines/deliveries.h"
#include "module/invoice/lines/vat_rate.h"
#include "module/invoice/params/param_record.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"

// L_YEDEK9 = -1 marks a line that is counted in its second quantity, and its free goods then stand
// in KKMALF. Held includes the free goods, so whoever wants the paid ones must subtract HeldFree.
// Both texts need the line table under the alias L.
static const char* const Held = "(Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 Else L.STHAR_GCMIK End)";
static const char* const HeldFree = "Coalesce(Case When L.L_YEDEK9 = -1 Then L.KKMALF Else L.STHAR_MALFISK End,0)";

// How much more than ordered may be delivered: as agreed for customer and stock, for the customer, for the stock, or
// for all.
static QString Tolerance(const PARAM& prm)
{
    if (!prm.FAZTESORANKONT)
        return "1";
    // "Is Null" sorts false before true, so a row for this customer and stock comes first, then
    // one for the customer, then one for the stock, and last one for neither. A row with 0 is
    // passed over, and the next less exact one applies; FazTesOran counts only when no row is
    // left.
    return "(1+Coalesce((Select T.FAZTESORAN From CARISTOK T Where T.FAZTESORAN <> 0 And (T.CARI_KOD = "
           "L.STHAR_ACIKLAMA Or T.CARI_KOD Is Null)"
           " And (T.STOK_KODU = L.STOK_KODU Or T.STOK_KODU Is Null) Order By T.CARI_KOD Is Null,T.STOK_KODU Is Null "
           "Limit 1),"
        + FloatToSQLStr(prm.FazTesOran) + ")/100)";
}

static const TSpecialParam waybillRestriction{"FATURA", "IRSFATKISIT", 43523,
    "SQL condition for the list of waybills that can be invoiced.", TSpecialParam::Text};

// The company's own condition on the waybill lines that may be invoiced. It names line, header and stock by their
// views.
static QString WaybillRestriction()
{
    const QString condition = waybillRestriction.Value().trimmed();
    if (condition.isEmpty())
        return "1=1";
    QSet<QString> columns;
    TXQuery q;
    for (const char* view : {"STHAR", "FATUIRS", "STSABIT"}) {
        // The condition 1=2 fetches no rows; only the names of the columns are wanted.
        q.RecSQL(QString("Select * From %1 Where 1=2").arg(view));
        for (int i = 0; i < q.FieldCount(); i++)
            columns += q.Fields(i).FieldName().toUpper();
    }
    // The text is joined into the statement below as it stands, so its names are first held
    // against the columns of the three views.
    if (!IsPlainCondition(condition, [&](const QString& name) { return columns.contains(name); }))
        RaiseWarning(Msg(-2270, "The restriction is not valid") + ' ' + condition);
    // Exists keeps a line from appearing twice, which a join to the views could cause. The
    // brackets around the condition matter: without them an Or in it would loosen the keys that
    // tie the views to this line and header.
    return "Exists (Select 1 From STHAR,FATUIRS,STSABIT Where STHAR.INCKEYNO = L.INCKEYNO"
           " And FATUIRS.FATIRS_NO = H.FATIRS_NO And FATUIRS.FTIRSIP = H.FTIRSIP And FATUIRS.CARI_KODU = H.CARI_KODU"
           " And FATUIRS.SUBE_KODU = H.SUBE_KODU And STSABIT.STOK_KODU = L.STOK_KODU And ("
        + condition + "))";
}

static QString Columns(const PARAM& prm, const TOpenDocumentQuery& s)
{
    const bool waybills = WaybillKinds.contains(s.source);
    // A waybill line counts as wholly undelivered here, so its full quantity shows as what is
    // left.
    const auto [delivered, freeDelivered] =
        waybills ? TDeliveredColumns{"0", "0"} : DeliveredColumns(DeliveriesSeenBy(s.target, s.source, prm));
    // Only sales orders ask for this. Mode 1 is read as the whole quantity and mode 2 as the free
    // part, in the same way as Held and HeldFree.
    const auto dispatched = [&](int mode) {  // what stands on dispatch orders is on its way
        return s.source == afSSip ? QString("KSF_SEVKYUKKALMIKGETIR(L.FISNO,L.STRA_SIPKONT,%1)").arg(mode)
                                  : QString("0");
    };
    // L.* already brings a KOSULKODU of the line, so the header's goes by the name BELGEKOSUL.
    // DocumentOf, ReadQuantities and ReadLine read by these names, so an alias changed here must
    // be changed there.
    return QStringList{
        "L.*,H.TARIH BELGETARIH,H.TIPI BELGETIPI,H.SIPARIS_TEST,H.KOD2,H.ACIKLAMA BELGEACIK,H.KOSULKODU BELGEKOSUL",
        SharedTermColumns("H", "UST_"),
        "H.EBELGE,H.EBELGETIP,H.BAG_TUTAR,H.PLA_KODU,H.DOVIZTIP,S.STOK_ADI,S.URETICI_KODU,C.CARI_ISIM",
        "T.CARI_ISIM TESCARIISIM,(Select V.YAPACIK From ESNYAPMAS V Where V.YAPKOD = L.YAPKOD) YAPACIK",
        QString(Held) + " MIKTARI", QString(HeldFree) + " MALFAZI", delivered + " TESLIMI",
        freeDelivered + " MALFAZTESLIMI", Tolerance(prm) + " FAZLAORAN", dispatched(1) + " SEVKKALMIK",
        dispatched(2) + " SEVKKALMALFISK"}
        .join(',');
}

// Goods are left that were paid, as far as the order may be exceeded, or free ones.
//    ordered  of them free  delivered  of them free    tolerance 5%
//         11             1         11             1    10 * 1.05 > 10: half a piece may follow
//         11             1         11             0    10 * 1.05 < 11, but 1 > 0: the free one is missing
static QString IsOpen(const PARAM& prm, const TOpenDocumentQuery& s)
{
    const auto paid = [](const QString& all, const QString& free) { return '(' + all + '-' + free + ')'; };
    const auto [gone, freeGone] = DeliveredColumns(DeliveriesSeenBy(s.target, s.source, prm));
    // With alsoExceeded the statement lets through lines that differ either way; OpenDocuments
    // then drops those that are neither open nor exceeded in paid goods.
    const QString differs = s.alsoExceeded ? " <> " : " > ";
    return '(' + paid(Held, HeldFree) + '*' + Tolerance(prm) + differs + paid(gone, freeGone) + " Or " + HeldFree
        + differs + freeGone + ')';
}

static QStringList Conditions(const PARAM& prm, const TOpenDocumentQuery& s)
{
    const bool waybills = WaybillKinds.contains(s.source);
    QStringList where{Sql("L.SUBE_KODU = %1 And H.FTIRSIP = %2 And L.STHAR_GCKOD = %3", NeededSession().Branch(),
                          AltFatKod[s.source], AltFatGC[s.source]),
        "Coalesce(H.UPDATE_KODU,'') <> 'Y'",  // not while it is being typed
        "Coalesce(L.L_YEDEK9,0) <= 0"};       // parcels bring what they hold
    // An empty value adds no condition at all, which is how an empty field of the query comes to
    // mean any.
    const auto equal = [&](const char* column, const QString& value) {
        if (!value.isEmpty())
            where += Sql("%1 = %2", SqlPiece{column}, value);
    };
    equal("H.FATIRS_NO", s.number);
    equal("H.CARI_KODU", s.customer);
    if (s.source == afSIrs)
        where += "Coalesce(H.S_YEDEK1,'') = ''";  // a linked one is billed
    if (waybills)
        where << "Coalesce(H.FATURALASMAYACAK,'H') <> 'E'" << WaybillRestriction();
    else {
        // A line with no delivery customer (Null) is taken as delivered to the customer of the
        // order.
        equal("Coalesce(L.STHAR_CARIKOD,H.CARI_KODU)", s.delivery);
        equal("L.STHAR_HTUR", QChar(AltFatHTur[s.source]));
        // closed, miscellaneous; exports are invoiced by their waybills
        where += InvoiceKinds.contains(s.target) ? "H.TIPI Not In (1,3,6)" : "H.TIPI Not In (1,3)";
        where += IsOpen(prm, s);
    }
    // Lines marked 'P' are left out of waybills whatever the setting says; for orders
    // PlannedOrdersToo decides.
    if (waybills || !PlannedOrdersToo.IsOn())
        where += "Coalesce(L.C_YEDEK6,'') <> 'P'";
    where += Approved("L").text;
    if (!s.stocks.isEmpty())
        where += "L.STOK_KODU In (" + s.stocks + ')';
    return where;
}

// A whole document has many stocks: where lines are sorted by theirs, it goes by its delivery date.
static QString SortColumn(const TOpenDocumentQuery& s)
{
    const char* const deliveryDate = s.lines ? "L.STHAR_TESTAR" : "H.SIPARIS_TEST";
    switch (s.sorting) {
    case TOrderSorting::Number: return "H.FATIRS_NO";
    case TOrderSorting::DeliveryDate: return deliveryDate;
    case TOrderSorting::Condition: return s.lines ? "L.KOSULKODU" : "H.KOSULKODU";
    case TOrderSorting::DocumentDate: return "H.TARIH";
    case TOrderSorting::StockCode: return s.lines ? "L.STOK_KODU" : deliveryDate;
    default: return s.lines ? "S.STOK_ADI" : deliveryDate;
    }
}

static QString Statement(const PARAM& prm, const TOpenDocumentQuery& s)
{
    const bool waybills = WaybillKinds.contains(s.source);
    // The stock is joined strictly, so a line whose stock has no card is not listed, while a
    // missing customer card only leaves the name empty. The last sort keys give rows with the same
    // sort value a fixed order.
    return "Select " + Columns(prm, s) + (waybills ? " From FATUIRS H Join STHAR L" : " From SIPAMAS H Join SIPATRA L")
        + " On " + LinesOfHeader("L", "H").text
        + " Join STSABIT S On S.STOK_KODU = L.STOK_KODU"
          " Left Join CASABIT C On C.CARI_KOD = H.CARI_KODU Left Join TBLCASABIT T On T.CARI_KOD = L.STHAR_CARIKOD "
          "Where "
        + Conditions(prm, s).join(" And ") + " Order By " + SortColumn(s)
        + ",H.FATIRS_NO,H.CARI_KODU,L.SIRA,L.INCKEYNO";
}

// Fills what a row has from its document. ReadLine must come after it, as it replaces TeslimTarih
// and DovTip with the values of the line. The customer is read from the line's STHAR_ACIKLAMA, the
// column that Tolerance also compares with a customer code.
static TSiparisListesiData DocumentOf(const TEditedRow& found)
{
    TSiparisListesiData row;
    row.Tarih = found.Date("BELGETARIH");
    row.BelgeNo = found.Text("FISNO");
    row.CariKodu = found.Text("STHAR_ACIKLAMA");
    row.CariIsmi = found.Text("CARI_ISIM");
    row.TeslimTarih = found.Date("SIPARIS_TEST");
    row.TesCariKod = found.Text("STHAR_CARIKOD");
    row.TesCariIsim = found.Text("TESCARIISIM");
    row.KosulKod = found.Text("BELGEKOSUL");
    row.Plasiyer = found.Text("PLA_KODU");
    row.Aciklama = found.Text("BELGEACIK");
    row.Kod2 = found.Text("KOD2");
    row.BaglantiNo = found.Integer("BAG_TUTAR");
    row.DovTip = found.Integer("DOVIZTIP");
    row.EBelge = found.Integer("EBELGE");
    row.EBelgeTip = found.Integer("EBELGETIP");
    row.Terms = ReadSharedTerms(found.q, "UST_");
    return row;
}

// The free goods come first because the paid ones are found by subtracting them. With 11 held, 1
// of them free, 6 delivered, none free, and 3 on dispatch orders, 1 of them free: free delivered
// is 0 + 1 = 1 and none is left; paid is 11 - 1 = 10, delivered 6 + 3 - 1 = 8, left 2. What is
// left never falls below 0, even if too much was delivered.
static void ReadQuantities(const TEditedRow& found, TSiparisListesiData& row)
{
    row.MalFazMiktar = found.Number("MALFAZI");
    row.MalFazTeslimMiktar = found.Number("MALFAZTESLIMI") + found.Number("SEVKKALMALFISK");
    row.MalFazKalanMiktar = std::max(row.MalFazMiktar - row.MalFazTeslimMiktar, 0.0);
    row.Miktar = found.Number("MIKTARI") - row.MalFazMiktar;
    row.TeslimMiktar = found.Number("TESLIMI") + found.Number("SEVKKALMIK") - row.MalFazTeslimMiktar;
    row.KalanMiktar = std::max(row.Miktar - row.TeslimMiktar, 0.0);
}

static const TSpecialParam extraTextAsName{
    "FATURA", "EKALANISIM", 43211, "Lists of open orders show the extra text of a line as its name."};

static void ReadLine(const TEditedRow& found, bool ofWaybill, TSiparisListesiData& row)
{
    const bool renamed = found.Text("EKALAN_NEDEN") == "1" && extraTextAsName.IsOn();
    row.LineKey = found.Integer("INCKEYNO");
    row.KN = found.Integer(ofWaybill ? "STRA_IRSKONT" : "STRA_SIPKONT");
    row.TeslimTarih = found.Date("STHAR_TESTAR");
    row.UreticiKodu = found.Text("URETICI_KODU");
    row.StokKodu = found.Text("STOK_KODU");
    row.StokIsmi = found.Text(renamed ? "EKALAN" : "STOK_ADI");
    row.YapKod = found.Text("YAPKOD");
    row.YapAcik = found.Text("YAPACIK");
    row.Miktar2 = found.Number("STHAR_GCMIK2");
    row.DepoKodu = found.Integer("DEPO_KODU");
    row.VadeGunu = found.Integer("STHAR_ODEGUN");
    row.BrutFiyat = found.Number("STHAR_BF");
    row.DovTip = found.Integer("STHAR_DOVTIP");
    row.DovTutar = found.Number("STHAR_DOVFIAT");
    row.SB = found.Text("STHAR_SIP_TURU");
    row.EkAlan1 = found.Text("EKALAN");
    row.EkAlan2 = found.Text("EKALAN1");
    row.RefKod = found.Text("S_YEDEK1");
    row.ProjeKodu = found.Text("PROJE_KODU");
    // Tip is filled for orders of type 2 or 6 and stays empty for other orders and for waybills.
    if (ofWaybill)
        row.StharSipNum = found.Text("STHAR_SIPNUM");
    else if (const int type = found.Integer("BELGETIPI"); type == 2 || type == 6)
        row.Tip = type == 2 ? Msg(544, "Domestic") : Msg(545, "Foreign");
}

TOpenDocuments OpenDocuments(TXQuery& q, const PARAM& prm, const TOpenDocumentQuery& wanted)
{
    TOpenDocuments list;
    QSet<QStringList> documents;  // one stands once for each place that it delivers to
    const TEditedRow found{q};
    for (q.RecSQL(Statement(prm, wanted)); !q.Eof(); q.Next()) {
        TSiparisListesiData row = DocumentOf(found);
        ReadQuantities(found, row);
        // Asked again: here what stands on dispatch orders counts as delivered, which the statement has not taken off.
        const double most = row.Miktar * found.Number("FAZLAORAN");
        // With 10 paid pieces and a tolerance of 1.05, most is 10.5: 10 delivered is still open
        // although KalanMiktar is 0, 10.5 is neither open nor exceeded, and 11 is exceeded.
        const bool isOpen = most > row.TeslimMiktar || row.MalFazKalanMiktar > 0, isExceeded = most < row.TeslimMiktar;
        if (!isOpen && !(wanted.alsoExceeded && isExceeded))
            continue;
        // Without lines, the first open line stands for the document and place, so the row's
        // quantities are that line's, not a total, and LineKey stays 0. The key is noted only
        // after the test above, so a finished first line does not hide a document with open ones.
        if (wanted.lines)
            ReadLine(found, WaybillKinds.contains(wanted.source), row);
        else if (const QStringList key{row.BelgeNo, row.CariKodu, row.TesCariKod}; documents.contains(key))
            continue;
        else
            documents += key;
        // Each row has its own allocation and keeps its address when the vector grows;
        // WhyNotWithChosen knows a row by its address.
        list.push_back(std::make_unique<TSiparisListesiData>(std::move(row)));
    }
    return list;
}

static const TSpecialParam oneConditionPerDocument{
    "FATURA", "SIPFATFARKLIKOSULSECMESIN", 43525, "A document takes order lines of one condition only."};

// Compares two rows only, and gives the same answer whichever comes first. Different conditions
// matter for targets before afDepo and only with the setting on; a difference in freedom from VAT
// matters for all targets.
int WhyNotInOneList(const TSiparisListesiData& one, const TSiparisListesiData& other, const PARAM& prm, TAltFat target)
{
    if (target < afDepo && one.KosulKod.trimmed() != other.KosulKod.trimmed() && oneConditionPerDocument.IsOn())
        return 9842;
    return FreesOfVat(one.Kod2, prm) != FreesOfVat(other.Kod2, prm) ? 9843 : 0;
}

static const TSpecialParam oneCustomerOnly{"FATURA", "SIPARISCARIKISIT", 43526,
    "A document takes order lines of one customer only, wherever they are delivered."};

int WhyNotWithChosen(const TOpenDocuments& list, const TSiparisListesiData& row, const PARAM& prm, TAltFat target)
{
    const bool sameCustomer = oneCustomerOnly.IsOn(), oneCurrency = !IsFarkliDovKontYapma(target);
    // Goods for one place go into one document, whoever ordered them; without a place it is the customer's.
    const auto receiver = [&](const TSiparisListesiData& each) {
        // Orders of customers A and B, both delivered to C, have the receiver C and go together.
        // With oneCustomerOnly on, the receivers are A and B, and the answer is 9841.
        return sameCustomer || each.TesCariKod.isEmpty() ? each.CariKodu : each.TesCariKod;
    };
    for (const auto& chosen : list) {
        // The row may be ticked already, and it is not compared with itself. The first chosen row
        // that does not fit decides the message.
        if (!chosen->Selected || chosen.get() == &row)
            continue;
        if (receiver(*chosen) != receiver(row))
            return 9841;
        if (const int why = WhyNotInOneList(*chosen, row, prm, target))
            return why;
        if (oneCurrency && chosen->DovTip != row.DovTip)
            return 9844;
        if (const int why = WhyApart(chosen->Terms, row.Terms, target < afDepo))
            return why;
        if (chosen->EBelgeTip != row.EBelgeTip)
            return 5907;
    }
    return 0;
}
