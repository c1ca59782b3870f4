/*
 * Writes an invoice into tblefatmas, tblefatnotes and tblefatkalem as a row set to try the
 * conversion on. Two kinds of input meet in one writer. A saved document is first translated into
 * the API structure under a number drawn from its series, while an API invoice is copied and
 * marked as a draft. The header always goes in first, because its new key ties the notes and lines
 * to it, and that key is what the caller gets back.
 */
#include "module/edoc/engine/api/test_documents.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/edoc/engine/records/api_invoice.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/ubl/charges.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/lines/line_list.h"
#include "platform/base/errors.h"

// The kind becomes ftirsip, and efatinckeyno starts at 0 because no e-document belongs to the row
// yet. Conversion finds its figures here, so a header field that is left out is lost to the copy.
static edoc::Fields TestHeaderFields(const TEFaturaUst& h, QChar kind)
{
    // clang-format off
    edoc::Fields fields = {
        {"efatinckeyno", 0}, {"sube_kodu", NeededSession().Branch()}, {"ftirsip", QString(kind)}, {"durum", h.Durum},
        {"fatirs_no", h.FatirsNo}, {"tarih", h.Tarih}, {"doviztip", h.DovTip},
        {"geneltoplam", h.GenelToplam}, {"doviztutar", h.DovTutar}, {"bruttutar", h.BrutTutar}, {"dovizbruttutar", h.DovizBrutTutar},
        {"f_yedek2", h.F_Yedek2}, {"kdv", h.KDV}, {"dovizkdv", h.DovizKDV}, {"otv", h.OTV}, {"dovizotv", h.DovizOTV}, {"otvtip", h.OTVtip},
        {"carikod", h.CariKod}, {"cari_isim", h.CariIsim}, {"cari_verginumarasi", h.CariVergi_Numarasi},
        {"cari_tckimlikno", h.CariTCKimlikNo}, {"cari_vergidairesi", h.CariVergi_Dairesi}, {"cari_adres", h.CariAdres},
        {"cari_ulkekodu", h.CariUlkeAdi}, {"cari_il", h.CariIl}, {"cari_ilce", h.CariIlce},
        {"profileid", h.ProfileId}, {"tipi", int(h.EFatTip)}, {"uuid", h.UUID}, {"responsecode", h.ResponseCode},
        {"sendername", h.SenderName}, {"sendervno", h.SenderVNo}, {"siparisno", h.SiparisNum}, {"siparis_tarih", h.SiparisTarih}};
    // clang-format on
    for (int n = 1; n <= 7; n++) {
        // The seven rates lie in numbered column pairs: n = 1 gives kdv1o for the rate and kdv1t
        // for the amount.
        const std::string column = "kdv" + std::to_string(n);
        fields.insert(fields.end(), {{column + 'o', h.GetKdvDetOran(n)}, {column + 't', h.GetKdvDetTutar(n)}});
    }
    return fields;
}

static int WriteTestDocumentHeader(const TGnlEFatura& invoice)
{
    // The kind comes from Altfat by way of AltFatKod, so whoever builds the invoice must have set
    // Altfat before this point.
    const int key = edoc::Insert("tblefatmas", TestHeaderFields(invoice.UstBilgiler, QChar(AltFatKod[invoice.Altfat])));
    edoc::Block notes("tblefatnotes");
    for (const TEfaturaNote& note : invoice.Notlar)
        notes.Add({{"efatmasinc", key}, {"tag", note.Tag}, {"caption", note.Caption}, {"description", note.Description},
            {"note", note.Note}});
    notes.Insert();
    return key;
}

// Lines are renumbered from 1 in list order and their own Sira is not used: lines with Sira 10 and
// 20 are stored as 1 and 2.
static void WriteTestDocumentLines(const TGnlEFatura& invoice, int masterKey)
{
    edoc::Block lines("tblefatkalem");
    // clang-format off
    for (int position = 0; const TEFaturaKalem& k : invoice.Kalemler)
        lines.Add({{"efatmasinc", masterKey}, {"sira", ++position}, {"stok_kodu", k.StokKodu}, {"stok_adi", k.StokAdi},
            {"stra_gcmik", k.Stra_GCMik}, {"olcubr", k.OlcuBr}, {"stra_bf", k.Stra_BF}, {"kdv", k.Stra_Kdv},
            {"stra_dovtip", k.Stra_DovTip}, {"stra_dovfiat", k.Stra_DovFiat}, {"isktut", k.IskTut}, {"iskacik", k.IskAcik},
            {"irsaliyeno", k.IrsaliyeNo}, {"irsaliye_tarih", k.IrsaliyeTarih}, {"aciklama", k.Aciklama}});
    // clang-format on
    lines.Insert();
}

static int WriteTestRows(const TGnlEFatura& invoice)
{
    int key = 0;
    // The key is captured by reference, since the lines need it inside the block and the caller
    // after it. For a saved document this block runs inside another one that also covers the
    // number.
    edoc::Atomically([&] {
        key = WriteTestDocumentHeader(invoice);
        WriteTestDocumentLines(invoice, key);
    });
    return key;
}

// Durum, the profile and the invoice type are not set here and keep the defaults of the structure.
// The discount travels only as the header's F_Yedek2; the lines get no IskTut.
static TGnlEFatura ApiInvoiceOf(const TGnlFat& document, const QString& number)
{
    const TUstBilgiler& u = document.Ust;
    TGnlEFatura invoice(false, u.FtIrSip);
    invoice.UstBilgiler = {.FatirsNo = number,
        .CariKod = u.Cari.Kod,
        .CariIsim = u.Cari.Isim,
        .Tarih = u.Tarih,
        .DovTip = u.DovizTip,
        .F_Yedek2 = double(DiscountTotal(u)),
        .GenelToplam = u.GenelToplam,
        .DovTutar = u.DovizTut,
        .BrutTutar = u.BrutTutar,
        .DovizBrutTutar = u.DovizBrutToplam,
        .KDV = u.KDV,
        .DovizKDV = u.DovizKdvTut,
        .OTV = u.OTV,
        .DovizOTV = u.DovizOtvTut,
        .CariVergi_Numarasi = u.Cari.Vergi_Numarasi,
        .CariTCKimlikNo = u.Cari.TCKimlikNo,
        .CariVergi_Dairesi = u.Cari.Vergi_Dairesi,
        .CariAdres = u.Cari.Adres,
        .CariIl = u.Cari.Il,
        .CariIlce = u.Cari.Ilce,
        .CariUlkeAdi = u.Cari.ULKE_KODU};
    // The two lists may differ in length, so only the shorter one's count is copied and further
    // slots keep their defaults.
    for (size_t i = 0; i < std::min(u.KDVDetay.items.size(), invoice.UstBilgiler.KdvDetay.size()); i++)
        invoice.UstBilgiler.KdvDetay[i] = {u.KDVDetay.items[i].Oran, u.KDVDetay.items[i].Tutar};
    // Each line is given the unit AD, whatever unit the document has.
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        invoice.Kalemler.push_back({.StokKodu = line->STra_KOD,
            .StokAdi = line->MALADI,
            .OlcuBr = "AD",
            .Stra_GCMik = line->STra_GCMIK,
            .Stra_BF = line->STra_BF,
            .Stra_DovFiat = line->STra_DOVFIAT,
            .Stra_Kdv = line->STra_KDV,
            .Stra_DovTip = line->STra_DOVTIP});
    return invoice;
}

// Starts from the greater of the stored counter and the document's own number. With
// DMF000000000001 and a counter that lags behind, the first call arrives at 2; the next finds 2
// stored and arrives at 3.
static QString TakeNextOfficialNumber(const TUstBilgiler& header)
{
    const QString series = header.FatIrs_No.left(3);
    // The lock must come before the read, or two writers of one series could start from the same
    // last number.
    edoc::LockName("test numbers of " + series);
    TXQuery q;
    TGnlFatNo number;
    GetLastEfatNo(q, series, header.FtIrSip, number, false);
    // A document that was not saved as an e-document has not moved the counter.
    number = IncBelgeNo15(std::max<QString>(number, header.FatIrs_No));
    if (!UpdateEfatNo(q, series, header.FtIrSip, number))
        RaiseWarning(Msg(31602, "The last number of the series %1 could not be stored.").arg(series));
    QString official;
    // Turns the counter's form into the official one with the year of the document's date: DMF and
    // twelve digits become DMF, four digits of the year and nine digits.
    GibFatIrsNoKontrol(number, series, true, official, false, header.Tarih);
    return official;
}

int WriteTestDocument(const TGnlFat& document)
{
    int key = 0;
    // The number is drawn inside the block, so that taking it and writing the rows belong to one
    // unit of work.
    edoc::Atomically([&] { key = WriteTestRows(ApiInvoiceOf(document, TakeNextOfficialNumber(document.Ust))); });
    return key;
}

int WriteTestDocument(const TGnlEFatura& invoice)
{
    // The caller's invoice is const and stays as it was; kind and state are changed on the copy
    // alone. Whatever kind the invoice had, it is stored as afSFat.
    TGnlEFatura draft = invoice;
    draft.Altfat = afSFat;
    draft.UstBilgiler.Durum = 1;
    return WriteTestRows(draft);
}
