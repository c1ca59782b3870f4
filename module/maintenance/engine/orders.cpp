// What the lists hold, and how it is read and found.
#include "module/maintenance/engine/orders.h"
#include "module/conditions/fields/field_panels.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/switches.h"
#include "module/core/text/text.h"

// The scheduling switch and the number settings are const and read once, so an engine keeps what
// was set when it was made. A setting that changes later is seen only by a new engine.
TBakimEmriKayitEngine::TBakimEmriKayitEngine()
    : CizelgelemeVarMi(IsTezgahCizelgeActive()), NDSVal(GetNDSVal()), FNDSOndalikTipi(GetNDSOndalikTipi())
{}

// ---- Reading

static TBakimEmri OrderOfRow(TXQuery& row)
{
    // Every name asked for below must be a column of the select in PrepareBakimEmriList.
    // BAKIMTRA_ID, BAKIM_ID, PLAN_BASTAR, PLAN_BITTAR and BAKIM_TALEP_NO are aliases given there,
    // so a rename has to be made in both places.
    const auto field = [&](const char* name) -> TField& { return row.FieldByName(name); };
    TBakimEmri order;
    order.FInckeyNo = field("INCKEYNO").AsInteger();
    order.FBakimEmriNo = field("BELGENO").AsString();
    order.FMakTip = MakTipOf(field("MAKTIP").AsInteger());
    order.FKodu = field("CLC_DEMIR_KODU").AsString();
    order.FIsmi = field("CLC_DEMIR_ISMI").AsString();
    order.FMakKayId = field("MAKINCKEYNO").AsInteger();
    order.FBakimKodu = field("CLC_BKMKODU").AsString();
    order.FBakimId = field("BAKIM_ID").AsInteger();
    order.FBakimTraId = field("BAKIMTRA_ID").AsInteger();
    order.FPersonelKodu = field("CLC_SICILNO").AsString();
    order.FPersonelIsmi = field("CLC_ISIM").AsString();
    order.FPersonelId = field("PERINCKEYNO").AsInteger();
    order.FBakimEmriDurumu = BakimEmriDurumuOf(field("DURUMU").AsInteger());
    order.FEmirTalepTarihi = field("TLPBASTAR").AsDateTime();
    order.FBakimBasTar = field("BKMBASTAR").AsDateTime();
    order.FBakimBitTar = field("BITTAR").AsDateTime();
    order.FPlanlananBasTar = field("PLAN_BASTAR").AsDateTime();
    order.FPlanlananBitTar = field("PLAN_BITTAR").AsDateTime();
    // Only "E" counts as yes; another letter or an empty field reads as no.
    order.FDuruslu = field("DURUSLU").AsString() == "E";
    order.FArizaKodu = field("ARIZAKODU").AsString();
    order.FArizaAciklama = field("CLC_UAKARIZAACIK").AsString();
    order.FBakimEmriKategorisi = BakimEmriKategorisiOf(field("KATEGORI").AsInteger());
    order.FDurumKodu = field("CLC_DRMKODU").AsString();
    order.FDurumAciklama = field("CLC_ACIKLAMA").AsString();
    order.FDurumId = field("DRMINCKEYNO").AsInteger();
    order.FEmirAciklama = field("TLPACIKLAMA").AsString();
    order.FBakimAciklama = field("BKMACIKLAMA").AsString();
    order.FBakimEmriRefTip = RefTipOf(field("REFTIP").AsInteger());
    order.FRefId = field("REFINCKEYNO").AsInteger();
    order.FOnayNum = field("ONAYNUM").AsInteger();
    // An empty approval type reads as 'A'. Of a longer text only the first character is kept.
    const QString approval = field("ONAYTIPI").AsString();
    order.FOnayTip = approval.isEmpty() ? QChar('A') : approval[0];
    order.FTalepNo = field("BAKIM_TALEP_NO").AsString();
    return order;
}

// Planned dates come from the plan that an order was made from, the request's number from its failure request. The
// company's own fields join where they are wanted.
void TBakimEmriKayitEngine::PrepareBakimEmriList(const SqlPiece& restriction)
{
    // Pointers and places that the Find methods gave before are void from here on. The lists of
    // operations, stocks and workers are not touched: they still belong to whatever was read
    // before, until they are read again.
    BakimEmriList.clear();
    const QString condition = restriction.text.trimmed();
    TXQuery q;
    // REFINCKEYNO is a key of different tables, and REFTIP tells which, so both stand in the join.
    // An order with REFTIP 7 and REFINCKEYNO 15 gets the code of request 15, but no dates from a
    // plan 15. In Where, the same tests would drop the orders that come from neither; the left
    // joins keep them. %1 and %2 add the company's columns and their table together, %3 the
    // caller's condition.
    q.RecSQL(Sql("Select BE.*, BK.INCKEYNO BAKIMTRA_ID, BK.BKMSBINCKEYNO BAKIM_ID, BK.CLC_BKMKODU,"
                 " BP.BASTAR PLAN_BASTAR, BP.BITTAR PLAN_BITTAR, BT.CODE BAKIM_TALEP_NO%1 From BKMTALEP_EKR BE"
                 " Left Join BKMTRA_EKR BK On BK.TLPINCKEYNO = BE.INCKEYNO"
                 " Left Join BKMPLAN BP On BP.INCKEYNO = BE.REFINCKEYNO And BE.REFTIP = 2"
                 " Left Join FAILUREPREQUISITION BT On BT.INCKEYNO = BE.REFINCKEYNO And BE.REFTIP = 7%2%3"
                 " Order By BE.BELGENO",
        SqlPiece{KullaniciTanimliSaha ? ", EK.*" : ""},
        SqlPiece{KullaniciTanimliSaha ? " Left Join BKMTALEPEK EK On EK.BKMTALEP_ID = BE.INCKEYNO" : ""},
        SqlPiece{condition.isEmpty() ? QString() : " Where " + condition}));
    for (; !q.Eof(); q.Next()) {
        // The reference is good only until the list grows again, so the company's fields are
        // filled in the same round, while the query still stands on this order's row.
        TBakimEmri& order = BakimEmriList.emplace_back(OrderOfRow(q));
        if (KullaniciTanimliSaha)
            order.FKullaniciTanimliSahalar = KullaniciTanimliSaha->GetNewCustCtrlItemsInstance(q);
    }
}

void TBakimEmriKayitEngine::PrepareBakimIslemList(const TBakimEmri& pBakimEmri)
{
    // Only the operations are replaced. Stocks and workers stay those of the operation that was
    // read last, so the caller reads them anew for each operation.
    BakimIslemList.clear();
    TXQuery q;
    // Start, end and state are selected from BKMSBISDETAY, the rest from the operation itself. The
    // join is an inner one: an operation without a row there does not appear in the list.
    q.RecSQL(Sql("Select EI.*, SBISD.BASTARIHSAAT, SBISD.BITTARIHSAAT, SBISD.DURUMU From EMIRISLEM_EKR EI"
                 " Inner Join BKMSBISDETAY SBISD On SBISD.REF_ISLEM_ID = EI.INCKEYNO"
                 " Where EI.EMIR_ID = %1 Order By EI.SIRANO, EI.REFTIP, EI.REFINCKEYNO",
        pBakimEmri.FInckeyNo));
    for (; !q.Eof(); q.Next()) {
        const auto field = [&](const char* name) -> TField& { return q.FieldByName(name); };
        TBakimEmriIslemi& operation = BakimIslemList.emplace_back();
        operation.FInckeyNo = field("INCKEYNO").AsInteger();
        operation.FSiraNo = field("SIRANO").AsString();
        operation.FIslemKodu = field("ISLEM_KODU").AsString();
        operation.FIslemIsmi = field("ISLEM_ADI").AsString();
        // This is not the key that stocks and workers refer to. They are found by FInckeyNo, which
        // their REF_ISLEM_ID repeats.
        operation.FIslemId = field("BKMTIPINCKEYNO").AsInteger();
        operation.FBasTarihi = field("BASTARIHSAAT").AsDateTime();
        operation.FBitTarihi = field("BITTARIHSAAT").AsDateTime();
        operation.FBakimEmriIslemDurumu = IslemDurumuOf(field("DURUMU").AsInteger());
        operation.FAciklama = field("ACIKLAMA").AsString();
        operation.FRefTip = RefTipOf(field("REFTIP").AsInteger());
        operation.FRefId = field("REFINCKEYNO").AsInteger();
    }
}

void TBakimEmriKayitEngine::PrepareBakimIslemStoklariList(const TBakimEmriIslemi& pBakimIslemi)
{
    // The operation given may be an element of BakimIslemList, since only the stocks are replaced
    // here. A loop over the operations can therefore call this for each of them.
    BakimIslemStoklariList.clear();
    TXQuery q;
    q.RecSQL(Sql("Select * From BKMSBISSTOKTRA_EKR Where REF_ISLEM_ID = %1 Order By SIRANO", pBakimIslemi.FInckeyNo));
    for (; !q.Eof(); q.Next()) {
        const auto field = [&](const char* name) -> TField& { return q.FieldByName(name); };
        TBakimEmriIslemStogu& stock = BakimIslemStoklariList.emplace_back();
        stock.FInckeyNo = field("INCKEYNO").AsInteger();
        stock.FSiraNo = field("SIRANO").AsString();
        stock.FStokKodu = field("STOKKODU").AsString();
        stock.FStokAdi = field("CLC_STOK_ADI").AsString();
        stock.FHareketTipi = HareketTipiOf(field("HAREKETTIPI").AsInteger());
        stock.FMiktar = field("MIKTAR").AsFloat();
        stock.FBirimFiyat = field("CLC_BIRIMFIYAT").AsFloat();
        stock.FBakiye = field("CLC_BAKIYE").AsFloat();
        stock.FAsgariStok = field("CLC_ASGARI_STOK").AsFloat();
        stock.FBelgeNo = field("BELGENO").AsString();
        stock.FRefId = field("REF_ISLEM_ID").AsInteger();
    }
}

void TBakimEmriKayitEngine::PrepareBakimIslemPersonelleriList(const TBakimEmriIslemi& pBakimIslemi)
{
    // As with the stocks, the list holds the workers of one operation at a time, and the list of
    // operations stays as it is.
    BakimIslemPersonelleriList.clear();
    TXQuery q;
    q.RecSQL(Sql("Select * From BKMSBISPERTRA_EKR Where REF_ISLEM_ID = %1 Order By SIRANO", pBakimIslemi.FInckeyNo));
    for (; !q.Eof(); q.Next()) {
        const auto field = [&](const char* name) -> TField& { return q.FieldByName(name); };
        TBakimEmriIslemPersoneli& worker = BakimIslemPersonelleriList.emplace_back();
        worker.FInckeyNo = field("INCKEYNO").AsInteger();
        worker.FSiraNo = field("SIRANO").AsString();
        worker.FPersonelKodu = field("CLC_SICILNO").AsString();
        worker.FPersonelAdi = field("CLC_ISIM").AsString();
        worker.FPersonelId = field("PERINCKEYNO").AsInteger();
        worker.FSaatlikBirimUcret = field("BIRIMUCRET").AsFloat();
        worker.FRefId = field("REF_ISLEM_ID").AsInteger();
    }
}

// ---- Finding

template <class T> static int PlaceOf(const std::vector<T>& list, QString T::*number, const QString& wanted)
{
    // The pointer to a member lets one search serve orders, operations, stocks and workers, each
    // by its own number field. The search goes from the front, so the first of several equal
    // numbers is found.
    const auto found = std::ranges::find_if(list, [&](const T& record) { return SameCode(record.*number, wanted); });
    // The distance from the start is the place: a match in the third record gives 2, no match
    // gives -1.
    return found == list.end() ? -1 : int(found - list.begin());
}

template <class T> static const T* At(const std::vector<T>& list, int place)
{
    // Only the -1 of PlaceOf is caught. A larger place has to come from the same list, unchanged
    // since, because the upper end is not checked. The pointer leads into the vector and is void
    // once the list is read again or grows.
    return place < 0 ? nullptr : &list[size_t(place)];
}

int TBakimEmriKayitEngine::FindBakimEmriIndexByBakimEmriNo(const QString& pBakimEmriNo) const
{
    return PlaceOf(BakimEmriList, &TBakimEmri::FBakimEmriNo, pBakimEmriNo);
}

const TBakimEmri* TBakimEmriKayitEngine::FindBakimEmriByBakimEmriNo(const QString& pBakimEmriNo) const
{
    // The search is left to the index version, so both have the same idea of which numbers are
    // equal.
    return At(BakimEmriList, FindBakimEmriIndexByBakimEmriNo(pBakimEmriNo));
}

int TBakimEmriKayitEngine::FindBakimEmriById(int pEmirId) const
{
    // Keys are compared as plain integers, without SameCode. Unlike what the method's name
    // suggests, the result is a place in the list and not a record.
    const auto found = std::ranges::find(BakimEmriList, pEmirId, &TBakimEmri::FInckeyNo);
    return found == BakimEmriList.end() ? -1 : int(found - BakimEmriList.begin());
}

int TBakimEmriKayitEngine::FindBakimIslemiIndexBySiraNo(const QString& pSiraNo) const
{
    // Searches the operations that were read last. PrepareBakimIslemList must have run for the
    // right order, or an operation of another order with the same number is found.
    return PlaceOf(BakimIslemList, &TBakimEmriIslemi::FSiraNo, pSiraNo);
}

const TBakimEmriIslemi* TBakimEmriKayitEngine::FindBakimIslemiBySiraNo(const QString& pSiraNo) const
{
    return At(BakimIslemList, FindBakimIslemiIndexBySiraNo(pSiraNo));
}

int TBakimEmriKayitEngine::FindBakimIslemStoguIndexBySiraNo(const QString& pSiraNo) const
{
    // The same holds one level down: the stocks in the list are those of one operation, and the
    // number is looked for only among them.
    return PlaceOf(BakimIslemStoklariList, &TBakimEmriIslemStogu::FSiraNo, pSiraNo);
}

int TBakimEmriKayitEngine::FindBakimIslemPersoneliIndexBySiraNo(const QString& pSiraNo) const
{
    return PlaceOf(BakimIslemPersonelleriList, &TBakimEmriIslemPersoneli::FSiraNo, pSiraNo);
}

// ---- Numbers as the user reads them

QString TBakimEmriKayitEngine::MyFloatToStr(double pValue) const
{
    // Quantities and prices have their own entries in NDSVal, so the same value may read
    // differently here and in MyFiyatToStr. Both take their separators from the same
    // FNDSOndalikTipi.
    return FormatNDSValue(pValue, NDSVal[ndstMiktar], FNDSOndalikTipi);
}

QString TBakimEmriKayitEngine::MyFiyatToStr(double pValue) const
{
    return FormatNDSValue(pValue, NDSVal[ndstFiyat], FNDSOndalikTipi);
}
