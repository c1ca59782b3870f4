/*
 * Loads one invoice from the API tables into a TGnlEFatura. BulveGetir reads the header row first
 * and gives up without it; then it runs one query for each table below the header and appends a
 * list element for each row. The element type of the list selects the ReadApiRow overload that
 * copies the columns. E-invoices and e-archive invoices share this code, as their tables differ in
 * the prefix, the name of the linking column and a few extras.
 */
#include "module/edoc/engine/records/api_invoice.h"
#include "module/edoc/engine/records/rows.h"

// Copies the header columns that both families have. The two that are read for e-archive invoices
// alone are left to BulveGetir.
static void ReadApiRow(TEFaturaUst& to, const CachedRows& from, int row)
{
    to.IncKeyNo = from.Integer("inckeyno", row);
    to.Durum = from.Integer("durum", row);
    to.FatirsNo = from.Text("fatirs_no", row);
    to.CariKod = from.Text("carikod", row);
    to.CariIsim = from.Text("cari_isim", row);
    to.Tarih = from.Date("tarih", row);
    to.ProfileId = from.Integer("profileid", row);
    to.DovTip = from.Integer("doviztip", row);
    to.F_Yedek2 = from.Float("f_yedek2", row);
    to.GenelToplam = from.Float("geneltoplam", row);
    to.DovTutar = from.Float("doviztutar", row);
    to.BrutTutar = from.Float("bruttutar", row);
    to.DovizBrutTutar = from.Float("dovizbruttutar", row);
    to.KDV = from.Float("kdv", row);
    to.DovizKDV = from.Float("dovizkdv", row);
    to.OTV = from.Float("otv", row);
    to.DovizOTV = from.Float("dovizotv", row);
    to.OTVtip = from.Text("otvtip", row);
    to.CariVergi_Numarasi = from.Text("cari_verginumarasi", row);
    to.CariTCKimlikNo = from.Text("cari_tckimlikno", row);
    to.CariVergi_Dairesi = from.Text("cari_vergidairesi", row);
    to.CariAdres = from.Text("cari_adres", row);
    to.CariUlkeAdi = from.Text("cari_ulkekodu", row);
    to.CariIl = from.Text("cari_il", row);
    to.CariIlce = from.Text("cari_ilce", row);
    to.UUID = from.Text("uuid", row);
    to.SenderName = from.Text("sendername", row);
    to.SenderVNo = from.Text("sendervno", row);
    to.ResponseCode = from.Integer("responsecode", row);
    to.SiparisNum = from.Text("siparisno", row);
    to.SiparisTarih = from.Date("siparis_tarih", row);
    to.XsltPath = from.Text("xsltpath", row);
    to.TaxExemptionReason = from.Text("taxexemptionreason", row);
    to.TaxExemptionReasonCode = from.Text("taxexemptionreasoncode", row);
    to.PaymentMeansCode = from.Text("paymentmeanscode", row);
    to.DlvTermsId = from.Text("dlvtermsid", row);
    // The column holds the number of a TEFatTip value, which is taken over as it stands.
    to.EFatTip = TEFatTip(from.Integer("tipi", row));
    // The seven VAT pairs lie in numbered columns, kdv1o and kdv1t up to kdv7o and kdv7t, the rate
    // before the amount. The array counts from 0, so pair 3 goes to KdvDetay[2], where
    // GetKdvDetOran(3) looks for it.
    for (int i = 1; i <= 7; ++i)
        to.KdvDetay[i - 1] = {from.Float(QString("kdv%1o").arg(i), row), from.Float(QString("kdv%1t").arg(i), row)};
}

// Copies an invoice line. The row's position matters as well as its columns, because it can stand
// in for a missing line number.
static void ReadApiRow(TEFaturaKalem& to, const CachedRows& from, int row)
{
    to.Sira = from.IsNull("sira", row) ? row + 1 : from.Integer("sira", row);
    to.StokKodu = from.Text("stok_kodu", row);
    to.StokAdi = from.Text("stok_adi", row);
    to.Stra_GCMik = from.Float("stra_gcmik", row);
    to.OlcuBr = from.Text("olcubr", row);
    to.Stra_BF = from.Float("stra_bf", row);
    to.Stra_DovTip = from.Integer("stra_dovtip", row);
    to.Stra_DovFiat = from.Float("stra_dovfiat", row);
    // In the table of lines kdv is the rate, while the header's column of the same name is an
    // amount.
    to.Stra_Kdv = from.Float("kdv", row);
    to.IskTut = from.Float("isktut", row);
    to.IskAcik = from.Text("iskacik", row);
    to.OIVTutar = from.Float("oivtutar", row);
    to.OIVOran = from.Float("oivoran", row);
    to.Aciklama = from.Text("aciklama", row);
    to.Uretici_Kodu = from.Text("uretici_kodu", row);
    to.Alici_Stok_Kodu = from.Text("alici_stok_kodu", row);
    to.IrsaliyeNo = from.Text("irsaliyeno", row);
    to.IrsaliyeTarih = from.Date("irsaliye_tarih", row);
    to.IrsKont = from.Integer("irskont", row);
    to.SiparisNo = from.Text("siparisno", row);
    to.SiparisTarih = from.Date("siparis_tarih", row);
    to.SipKont = from.Integer("sipkont", row);
    to.DlvAddStreet = from.Text("dlvaddstreet", row);
    to.DlvAddBuildName = from.Text("dlvaddbuildname", row);
    to.DlvAddBuildNumber = from.Text("dlvaddbuildnumber", row);
    to.DlvAddCityName = from.Text("dlvaddcityname", row);
    to.DlvAddCountry = from.Text("dlvaddcountry", row);
    to.DlvAddPostalZone = from.Text("dlvaddpostalzone", row);
    to.DlvShpGoodCustomId = from.Text("dlvshpgoodcustomid", row);
    to.DlvShpTraModeCode = from.Text("dlvshptramodecode", row);
    to.TaxExemptionReason = from.Text("taxexemptionreason", row);
    to.TaxExemptionReasonCode = from.Text("taxexemptionreasoncode", row);
}

// Serves the taxes of the header directly, and those of the lines through the overload below.
static void ReadApiRow(TEfaturaUstTax& to, const CachedRows& from, int row)
{
    to.Name = from.Text("name", row);
    to.TaxTypeCode = from.Text("taxtypecode", row);
    to.TaxableAmount = from.Float("taxableamount", row);
    to.TaxAmount = from.Float("taxamount", row);
    to.TaxPercent = from.Float("taxpercent", row);
    to.TaxExemptionReason = from.Text("taxexemptionreason", row);
    to.TaxExemptionReasonCode = from.Text("taxexemptionreasoncode", row);
}

static void ReadApiRow(TEfaturaKalemTax& to, const CachedRows& from, int row)
{
    // The cast picks the overload for the base type. Without it this function would call itself
    // without end.
    ReadApiRow(static_cast<TEfaturaUstTax&>(to), from, row);
    // The taxes of all lines end up in one flat list, and this number is what ties a tax to its
    // line. Line notes and deliveries work the same way.
    to.InvoiceLineId = from.Integer("invoicelineid", row);
    to.CalculationSequenceNumeric = from.Integer("calculationsequencenumeric", row);
}

static void ReadApiRow(TEfaturaKalemNote& to, const CachedRows& from, int row)
{
    to.InvoiceLineId = from.Integer("invoicelineid", row);
    to.Note = from.Text("note", row);
}

static void ReadApiRow(TEfaturaNote& to, const CachedRows& from, int row)
{
    to.Tag = from.Text("tag", row);
    to.Caption = from.Text("caption", row);
    to.Description = from.Text("description", row);
    to.Note = from.Text("note", row);
}

static void ReadApiRow(TEfaturaDocRef& to, const CachedRows& from, int row)
{
    to.DocRefID = from.Text("docrefid", row);
    to.DocRefType = from.Text("docreftype", row);
    to.DocRefTypeCode = from.Text("docreftypecode", row);
    to.DocRefDate = from.Date("docrefdate", row);
    to.DocRefDesc = from.Text("docrefdesc", row);
}

static void ReadApiRow(TEfaturaDelivery& to, const CachedRows& from, int row)
{
    to.InvoiceLineId = from.Integer("invoicelineid", row);
    to.DlvShpTraHndActId = from.Text("dlvshptrahndactid", row);
    to.DlvShpTraHndActQuantity = from.Float("dlvshptrahndactquantity", row);
    // The column's name is spelt with typcode, one letter shorter than the field's.
    to.DlvShpTraHndActPckTypeCode = from.Text("dlvshptrahndactpcktypcode", row);
}

// Everything but the family and the kind is reset first, so an object can be used again without
// the new rows joining the old ones. When it returns false, the object is therefore empty, not
// left with its former invoice.
bool TGnlEFatura::BulveGetir(int IncKeyNo)
{
    *this = TGnlEFatura(IsEArsiv, Altfat);
    // The prefix for all the tables: with it the header is read from tblefatmas or tblearsivmas.
    const QString family = IsEArsiv ? "tblearsiv" : "tblefat";
    // The key alone is not enough: a header with this key but of another kind counts as not found.
    // The kind is stored as a character, so its code is turned into text for the comparison.
    const CachedRows header = edoc::Read("select * from " + family + "mas where inckeyno = $1 and ftirsip = $2",
        {IncKeyNo, QString(QChar(AltFatKod[Altfat]))});
    if (!header.Found())
        return false;
    ReadApiRow(UstBilgiler, header, 0);
    if (IsEArsiv) {
        UstBilgiler.CariEposta = header.Text("cari_eposta");
        EarsivInternetBelge = header.IsOn("internetsatis");
    }

    // Works for every list because emplace_back returns the new element, whose type decides the
    // overload. The rows keep the order of the query.
    const auto load = [&](auto& list, const char* table, const char* order = "inckeyno") {
        // For the lines of an e-invoice this becomes "select * from tblefatkalem where efatmasinc
        // = $1 order by sira, inckeyno".
        const CachedRows rows = edoc::Read(QString("select * from %1%2 where %3 = $1 order by %4")
                                               .arg(family, table, IsEArsiv ? "earsmasinc" : "efatmasinc", order),
            {IncKeyNo});
        for (int row = 0; row < rows.RowCount(); ++row)
            ReadApiRow(list.emplace_back(), rows, row);
    };
    // Lines are sorted by their own number, and the key settles ties and lines without one. The
    // other lists follow the key alone.
    load(Kalemler, "kalem", "sira, inckeyno");
    load(UstTaxlar, "mastax");
    load(KalemTaxlar, "kalemtax");
    load(Notlar, "notes");
    load(KalemNotlari, "kalemnotes");
    load(AddDocRefler, "docref");
    // Packages are read for e-invoices only, so Deliveries stays empty for an e-archive invoice.
    if (!IsEArsiv)
        load(Deliveries, "kalemdelivery");
    // The header alone decides the result: an invoice whose other tables have no rows is still
    // found, with empty lists.
    return true;
}
