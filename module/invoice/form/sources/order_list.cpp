#include "module/invoice/form/sources/order_list.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/plain_condition.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/params/param_record.h"
#include "module/core/messages/catalogue.h"
#include "platform/base/errors.h"

static const char* const Held = "(Case When L.L_YEDEK9 = -1 Then L.STHAR_GCMIK2 Else L.STHAR_GCMIK End)";
static const char* const HeldFree = "Coalesce(Case When L.L_YEDEK9 = -1 Then L.KKMALF Else L.STHAR_MALFISK End,0)";

// Where the company counts what transfers delivered apart, each side sees only its own.
static std::pair<QString, QString> Delivered(const PARAM& prm, TAltFat target)
{
    if (prm.DAT_TESAYRI != 'E')
        return {"Coalesce(L.FIRMA_DOVTUT,0)", "Coalesce(L.FIRMA_DOVMAL,0)"};
    if (TransferKinds.contains(target))
        return {"Coalesce(L.F_YEDEK3,0)", "Coalesce(L.F_YEDEK4,0)"};
    return {
        "(Coalesce(L.FIRMA_DOVTUT,0)-Coalesce(L.F_YEDEK3,0))", "(Coalesce(L.FIRMA_DOVMAL,0)-Coalesce(L.F_YEDEK4,0))"};
}

// How much more than ordered may be delivered: as agreed for customer and stock, for the customer, for the stock, or
// for all.
static QString Tolerance(const PARAM& prm)
{
    if (!prm.FAZTESORANKONT)
        return "1";
    return "(1+Coalesce((Select T.FAZTESORAN From CARISTOK T Where T.FAZTESORAN <> 0 And (T.CARI_KOD = "
           "L.STHAR_ACIKLAMA Or T.CARI_KOD Is Null)"
           " And (T.STOK_KODU = L.STOK_KODU Or T.STOK_KODU Is Null) Order By T.CARI_KOD Is Null,T.STOK_KODU Is Null "
           "Limit 1),"
        + FloatToSQLStr(prm.FazTesOran) + ")/100)";
}

// The company's own condition on the waybill lines that may be invoiced. It names line, header and stock by their
// views.
static QString WaybillRestriction()
{
    const QString condition = ReadSettingValue("FATURA", "IRSFATKISIT").trimmed();
    if (condition.isEmpty())
        return "1=1";
    QSet<QString> columns;
    TXQuery q;
    for (const char* view : {"STHAR", "FATUIRS", "STSABIT"}) {
        q.RecSQL(QString("Select * From %1 Where 1=2").arg(view));
        for (int i = 0; i < q.FieldCount(); i++)
            columns += q.Fields(i).FieldName().toUpper();
    }
    if (!IsPlainCondition(condition, [&](const QString& name) { return columns.contains(name); }))
        RaiseWarning(Msg(-2270, "The restriction is not valid") + ' ' + condition);
    return "Exists (Select 1 From STHAR,FATUIRS,STSABIT Where STHAR.INCKEYNO = L.INCKEYNO"
           " And FATUIRS.FATIRS_NO = H.FATIRS_NO And FATUIRS.FTIRSIP = H.FTIRSIP And FATUIRS.CARI_KODU = H.CARI_KODU"
           " And FATUIRS.SUBE_KODU = H.SUBE_KODU And STSABIT.STOK_KODU = L.STOK_KODU And ("
        + condition + "))";
}

static QString Statement(const PARAM& prm, const TAcikBelgeSorgu& s)
{
    const bool waybills = WaybillKinds.contains(s.Kaynak);
    const auto [delivered, freeDelivered] = waybills ? std::pair<QString, QString>("0", "0") : Delivered(prm, s.Hedef);
    const bool waits = s.Kaynak == afSSip;
    QString sql = "Select L.*,H.TARIH BELGETARIH,H.TIPI,H.KOD2,H.ACIKLAMA BELGEACIK,H.KOSULKODU "
                  "BELGEKOSUL,H.EBELGE,H.EBELGETIP,H.BAG_TUTAR,H.PLA_KODU,H.DOVIZTIP,S.STOK_ADI,C.CARI_ISIM,T.CARI_"
                  "ISIM TESCARIISIM,";
    sql += QString(Held) + " MIKTARI," + HeldFree + " MALFAZI," + delivered + " TESLIMI," + freeDelivered
        + " MALFAZTESLIMI," + Tolerance(prm) + " FAZLAORAN";
    if (waits)  // what stands on dispatch orders is on its way
        sql += ",KSF_SEVKYUKKALMIKGETIR(L.FISNO,L.STRA_SIPKONT,1) "
               "SEVKKALMIK,KSF_SEVKYUKKALMIKGETIR(L.FISNO,L.STRA_SIPKONT,2) SEVKKALMALFISK";
    sql += QString(" From %1 H Join %2 L On L.FISNO = H.FATIRS_NO And L.STHAR_FTIRSIP = H.FTIRSIP And L.STHAR_ACIKLAMA "
                   "= H.CARI_KODU And L.SUBE_KODU = H.SUBE_KODU"
                   " Join STSABIT S On S.STOK_KODU = L.STOK_KODU Left Join CASABIT C On C.CARI_KOD = H.CARI_KODU Left "
                   "Join CASABIT T On T.CARI_KOD = L.STHAR_CARIKOD")
               .arg(waybills ? "FATUIRS" : "SIPAMAS", waybills ? "STHAR" : "SIPATRA");
    QStringList where{"L.SUBE_KODU = " + QString::number(NeededSession().Branch()),
        "H.FTIRSIP = " + QuotedSQLStr(QChar(AltFatKod[s.Kaynak])),
        "L.STHAR_GCKOD = " + QuotedSQLStr(QChar(AltFatGC[s.Kaynak])), "Coalesce(H.UPDATE_KODU,'') <> 'Y'",
        "Coalesce(L.L_YEDEK9,0) <= 0"};  // not while it is being typed; parcels bring what they hold
    const auto equal = [&](const char* column, const QString& value) {
        if (!value.isEmpty())
            where += QString(column) + " = " + QuotedSQLStr(value);
    };
    equal("H.FATIRS_NO", s.BelgeNo);
    equal("H.CARI_KODU", s.CariKod);
    equal("L.STHAR_CARIKOD", s.TeslimCari);
    if (waybills)
        where << "Coalesce(H.FATURALASMAYACAK,'H') <> 'E'" << WaybillRestriction();
    else {
        where += "L.STHAR_HTUR = " + QuotedSQLStr(QChar(AltFatHTur[s.Kaynak]));
        // closed, miscellaneous; exports are invoiced by their waybills
        where += InvoiceKinds.contains(s.Hedef) ? "H.TIPI Not In (1,3,6)" : "H.TIPI Not In (1,3)";
        where += "(" + QString(Held) + "*" + Tolerance(prm) + " > " + delivered + " Or " + HeldFree + " > "
            + freeDelivered + ")";
    }
    if (waybills || !ReadSettingBool("FATURA", "PLANLISIPARISGETIR"))
        where += "Coalesce(L.C_YEDEK6,'') <> 'P'";
    if (NeededSession().State().DeskhubVarmi)
        where += "Coalesce(L.ONAYTIPI,'A') = 'A'";
    return sql + " Where " + where.join(" And ") + " Order By H.FATIRS_NO,H.CARI_KODU,L.SIRA,L.INCKEYNO";
}

TSiparisListesi AcikBelgeleriGetir(TXQuery& q, const PARAM& prm, const TAcikBelgeSorgu& sorgu)
{
    TSiparisListesi list;
    const bool waits = sorgu.Kaynak == afSSip;
    q.RecSQL(Statement(prm, sorgu));
    const auto number = [&](const char* column) { return q.FieldByName(column).AsFloat(); };
    const auto integer = [&](const char* column) { return q.FieldByName(column).AsInteger(); };
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    for (; !q.Eof(); q.Next()) {
        const double held = number("MIKTARI"), free = number("MALFAZI"),
                     freeDelivered = number("MALFAZTESLIMI") + (waits ? number("SEVKKALMALFISK") : 0);
        const double goods = held - free,
                     delivered = number("TESLIMI") - number("MALFAZTESLIMI") + (waits ? number("SEVKKALMIK") : 0);
        if (goods * number("FAZLAORAN") <= delivered && free <= freeDelivered)
            continue;
        if (!sorgu.Kalemler && !list.empty() && list.back()->BelgeNo == text("FISNO")
            && list.back()->CariKodu == text("STHAR_ACIKLAMA"))
            continue;
        list.push_back(std::make_unique<TSiparisListesiData>());
        TSiparisListesiData& row = *list.back();
        row.Tarih = q.FieldByName("BELGETARIH").AsDateTime();
        row.BelgeNo = text("FISNO");
        row.CariKodu = text("STHAR_ACIKLAMA");
        row.CariIsmi = text("CARI_ISIM");
        row.TeslimTarih = q.FieldByName("STHAR_TESTAR").AsDateTime();
        row.TesCariKod = text("STHAR_CARIKOD");
        row.TesCariIsim = text("TESCARIISIM");
        row.KosulKod = text("BELGEKOSUL");
        row.Plasiyer = text("PLA_KODU");
        row.Aciklama = text("BELGEACIK");
        row.Kod2 = text("KOD2");
        row.BaglantiNo = integer("BAG_TUTAR");
        row.DovTip = integer("DOVIZTIP");
        row.EBelge = integer("EBELGE");
        row.EBelgeTip = integer("EBELGETIP");
        row.Tip = integer("TIPI");
        if (!sorgu.Kalemler)
            continue;
        row.KN = integer(WaybillKinds.contains(sorgu.Kaynak) ? "STRA_IRSKONT" : "STRA_SIPKONT");
        row.StokKodu = text("STOK_KODU");
        row.StokIsmi =
            text("EKALAN_NEDEN") == "1" && ReadSettingBool("FATURA", "EKALANISIM") ? text("EKALAN") : text("STOK_ADI");
        row.YapKod = text("YAPKOD");
        row.Miktar = goods;
        row.TeslimMiktar = delivered;
        row.KalanMiktar = std::max(goods - delivered, 0.0);
        row.MalFazMiktar = free;
        row.MalFazKalanMiktar = std::max(free - freeDelivered, 0.0);
        row.DepoKodu = integer("DEPO_KODU");
        row.BrutFiyat = number("STHAR_BF");
        row.DovTip = integer("STHAR_DOVTIP");
        row.ProjeKodu = text("PROJE_KODU");
        row.Sira = integer("INCKEYNO");
    }
    return list;
}

int NedenBirlesmez(const TSiparisListesi& list, const TSiparisListesiData& row, const PARAM& prm, TAltFat target)
{
    const bool trade = InvoiceKinds.contains(target) || WaybillKinds.contains(target),
               sameCondition = trade && ReadSettingBool("FATURA", "SIPFATFARKLIKOSULSECMESIN"),
               sameCustomer = ReadSettingBool("FATURA", "SIPARISCARIKISIT"),
               oneCurrency = !IsFarkliDovKontYapma(target);
    // Goods for one place go into one document, whoever ordered them; without a place it is the customer's.
    const auto receiver = [&](const TSiparisListesiData& each) {
        return sameCustomer || each.TesCariKod.isEmpty() ? each.CariKodu : each.TesCariKod;
    };
    const auto noVat = [&](const TSiparisListesiData& each) {
        return prm.GECICI_KDV_SIFIRLAMA == 'E' && prm.KOD2_SKOD > ' ' && SameCode(each.Kod2, QString(prm.KOD2_SKOD));
    };
    for (const auto& chosen : list) {
        if (!chosen->Selected || chosen.get() == &row)
            continue;
        if (receiver(*chosen) != receiver(row))
            return 9841;
        if (sameCondition && chosen->KosulKod.trimmed() != row.KosulKod.trimmed())
            return 9842;
        if (noVat(*chosen) != noVat(row))
            return 9843;
        if (oneCurrency && chosen->DovTip != row.DovTip)
            return 9844;
        if (chosen->BaglantiNo != row.BaglantiNo)
            return 2004;
        if (chosen->EBelgeTip != row.EBelgeTip)
            return 5907;
    }
    return 0;
}
