/*
 * Fills the lists of envelopes and documents: which columns they have, which statement reads them
 * and how a row becomes an item. The kind given to TZarfManager decides all three, and
 * IsByDocument splits the kinds into document lists with TFatuItem and envelope lists with
 * TZarfItem. FillList runs the statement of GetSQLtext and replaces the items.
 * GetFaturaBazliSQLtext instead builds a statement from choices made in words. GetValue then
 * serves the cells by column number.
 */
#include "module/edoc/engine/boxes/list_manager.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/profiles.h"
#include "module/edoc/engine/records/rows.h"
#include "module/edoc/engine/records/texts.h"

static bool IsByDocument(TZarfType kind) { return kind == TFatGiden || kind == TFatGelen; }

// ---- Columns and values

static std::vector<TZarfColumn> EnvelopeColumns(bool withCustomer)
{
    // The numbers are those that TZarfItem::GetValue answers to, so a column added here needs a
    // case there. System responses are the one kind without the customer columns.
    return {{0, "ZarfId", InvoiceText(3440)}, {1, "Tarih", InvoiceText(1115)}, {2, "ZarfTip", InvoiceText(3553)},
        {3, "CariKodu", InvoiceText(1121), withCustomer}, {4, "CariIsim", InvoiceText(1122), withCustomer},
        {5, "Durum", InvoiceText(3049)}, {6, "Aciklama", InvoiceText(1119)}, {7, "SubeKodu", Msg(-783, "Branch")}};
}

static std::vector<TZarfColumn> DocumentColumns(bool received)
{
    // The numbers must match the cases of TFatuItem::GetValue. The columns for printing, user and
    // control depend on whether the list is of received documents.
    return {{0, "GIB_FATIRS_NO", InvoiceText(3739)}, {1, "FATIRS_NO", InvoiceText(3745)},
        {2, "TARIH", InvoiceText(503)}, {3, "KAYITTARIHI", Msg(-1551, "Date of record")},
        {4, "CARI_KOD", InvoiceText(943)}, {5, "SENDERNAME", Msg(-1532, "Sender")}, {6, "SENDERVNO", InvoiceText(2940)},
        {7, "PROFILEID", InvoiceText(3720)}, {8, "BASIM", InvoiceText(3743), received}, {9, "DURUM", InvoiceText(3744)},
        {10, "KULLANICI_ISIM", InvoiceText(3746), received}, {11, "KONTROLDURUM", InvoiceText(3747), received},
        {12, "KONTROLACIKLAMA", InvoiceText(731), received}, {13, "CARI_ILCE", InvoiceText(3741)},
        {14, "CARI_IL", Msg(31113, "City")}, {15, "DOVTIPISIM", InvoiceText(513)},
        {16, "DOVIZTUTAR", Msg(31114, "Amount in currency"), true, taRightJustify},
        {17, "GENELTOPLAM", InvoiceText(961), true, taRightJustify},
        {18, "KDV", InvoiceText(507), true, taRightJustify}, {19, "OTV", InvoiceText(2108), true, taRightJustify}};
}

TZarfManager::TZarfManager(TZarfType kind)
    : Kind(kind),
      ZarfColumn(IsByDocument(kind) ? DocumentColumns(kind == TFatGelen) : EnvelopeColumns(kind != TSistemYanit))
{}

QVariant TZarfItem::GetValue(int column) const
{
    switch (column) {
    case 0: return ZarfId;
    case 1: return Tarih;
    // ZarfTip is a code with two meanings: in the list of system responses it is a type of
    // response, elsewhere a type of document. MasterZarfTip tells which list the item came from.
    case 2: return MasterZarfTip == TSistemYanit ? ResponseTypeText(ZarfTip) : DocumentTypeText(ZarfTip);
    case 3: return CariKodu;
    case 4: return CariIsim;
    case 5: return EnvelopeStatusText(Durum);
    case 6: return Aciklama;
    case 7: return SubeKodu;
    default: return QString();
    }
}

QVariant TFatuItem::GetValue(int column) const
{
    switch (column) {
    case 0: return GibFatirsNo;
    case 1: return FatirsNo.isEmpty() ? Msg(3736, "No document number") : FatirsNo;
    case 2: return Tarih;
    case 3: return KayitTarihi;
    case 4: return CariKod;
    case 5: return SenderName;
    case 6: return SenderVNo;
    // Scenarios other than basic and commercial leave the cell empty.
    case 7: return ProfileId == epBasic || ProfileId == epCommercial ? ScenarioText(ProfileId) : QString();
    case 8: return Yedek1.toUpper() == "E" ? "Basım Yapılmış." : QString();
    case 9: return AnswerText(Durum);
    case 10: return KullaniciIsim;
    // The control state is not stored in the item; it follows from whether there is a control
    // note, which column 12 shows.
    case 11: return KontrolAciklama.isEmpty() ? QString() : "Evet";
    case 12: return KontrolAciklama;
    case 13: return CariIlce;
    case 14: return CariIl;
    case 15: return DovizTipIsim.isEmpty() ? "TL" : DovizTipIsim;
    // A document without a currency name is taken to be in TL.
    case 16: return DovizTutar;
    case 17: return GenelToplam;
    case 18: return Kdv;
    case 19: return Otv;
    // No column of DocumentColumns has this number; it gives the key to whoever asks for 26.
    case 26: return EFatIncKeyNo;
    default: return QString();
    }
}

// ---- Statements

QString TZarfManager::GetSQLtext(TEFatKisit filter) const
{
    // The filter is a copy, so the caller's stays as it is. Approval, scenario, printing and
    // official number go back to their defaults, which leaves mainly the dates and branches to
    // narrow the list.
    const TEFatKisit fresh;
    // The same code that GetFaturaBazliSQLtext uses for the day of record.
    filter.TarihKisitTipi = "1";
    filter.OnayDurumu = fresh.OnayDurumu;
    filter.Senaryo = fresh.Senaryo;
    filter.BasimDurumu = fresh.BasimDurumu;
    filter.GibNo.clear();
    // Not each kind uses the whole filter: TLogZarf takes the two dates alone, and TSistemYanit
    // ignores it, so dates given to FillList have no effect there.
    switch (Kind) {
    case TGiden: filter.Sorgula = false; return BuildEnvelopeListSqlWithProfile(filter);
    case TGelen: return BuildEnvelopeListSql(filter);
    case TFatGiden:
    case TFatGelen: filter.ftirsip = Kind == TFatGiden ? "1" : "2"; return BuildEDocumentListSql(filter);
    case TLogZarf: return BuildEnvelopeListByDateSql(filter.DbFatBasTar, filter.DbFatBitTar);
    case TSistemYanit: return BuildUnansweredEnvelopeListSql();
    }
    return {};
}

using TChoices = std::initializer_list<std::pair<int, const char*>>;
// Turns a text chosen on the screen into the code for the statement. The comparison is with the
// catalogue's texts, so the choice must come from the same catalogue and language. The word for
// all is passed on unchanged, and an unknown text gives the code in other.
static QString CodeOfChoice(const QString& chosen, const TChoices& choices, const char* other)
{
    if (chosen == Msg(1175, "All"))
        return chosen;
    for (const auto& [message, code] : choices)
        if (chosen == InvoiceText(message))
            return code;
    return other;
}

// Expects the filter as the screen fills it, with words instead of codes. The text of message
// 3737, for instance, becomes 2 for waybills but 0 for invoices.
QString TZarfManager::GetFaturaBazliSQLtext(TEFatKisit filter) const
{
    // The answers to waybills have numbers of their own.
    filter.OnayDurumu = filter.Irsaliye
        ? CodeOfChoice(filter.OnayDurumu, {{3738, "1"}, {3737, "2"}, {4872, "3"}, {3775, "0"}}, "")
        : CodeOfChoice(filter.OnayDurumu, {{3738, "1"}, {3737, "0"}, {3943, "2"}, {4872, "3"}}, "");
    // A text that is not listed becomes 2, unlike the other choices, where it becomes empty.
    filter.Senaryo = CodeOfChoice(filter.Senaryo,
        {{3723, "1"}, {3722, "0"}, {5427, "3"}, {5085, "5"}, {5686, "6"}, {5787, "7"}, {5905, "8"}, {5906, "9"}}, "2");
    filter.BasimDurumu = CodeOfChoice(filter.BasimDurumu, {{3776, "E"}}, "");
    filter.TarihKisitTipi = filter.TarihKisitTipi == Msg(4584, "Day of record") ? "1" : "2";
    // Waybills have a statement for the document lists alone; other kinds get an empty text, which
    // the caller must not run.
    if (filter.Irsaliye)
        return IsByDocument(Kind) ? BuildEWaybillListSql(filter) : QString();
    // Kinds that are not by document keep the ftirsip that the caller set.
    if (IsByDocument(Kind))
        filter.ftirsip = Kind == TFatGiden ? "1" : "2";
    return BuildEDocumentListSql(filter);
}

// ---- Items

static std::unique_ptr<TListedItem> EnvelopeItem(const CachedRows& rows, int row, TZarfType kind)
{
    auto item = std::make_unique<TZarfItem>();
    item->ZarfId = rows.Text("ZARFID", row);
    item->Tarih = rows.Date("TARIH", row);
    item->ZarfTip = rows.Integer("ZARFTIP", row);
    item->CariKodu = rows.Text("CARI_KODU", row);
    item->Durum = rows.Integer("DURUM", row);
    item->Aciklama = rows.Text("ACIKLAMA", row);
    item->CariIsim = rows.Text("CARI_ISIM", row);
    item->Yedek3 = rows.Integer("YEDEK3", row);
    item->IncKeyno = rows.Integer("INCKEYNO", row);
    // Not all statements need to return the branch; without that column it is 0.
    item->SubeKodu = rows.HasField("SUBE_KODU") ? rows.Integer("SUBE_KODU", row) : 0;
    // GetValue needs the kind to read ZarfTip correctly.
    item->MasterZarfTip = kind;
    return item;
}

static std::unique_ptr<TListedItem> DocumentItem(const CachedRows& rows, int row)
{
    auto item = std::make_unique<TFatuItem>();
    item->FatInckeyNo = rows.Integer("FATINCKEYNO", row);
    item->IncKeyNo = rows.Integer("INCKEYNO", row);
    item->EFatIncKeyNo = rows.Integer("EFATINCKEYNO", row);
    item->GibFatirsNo = rows.Text("GIB_FATIRS_NO", row);
    item->FatirsNo = rows.Text("FATIRS_NO", row);
    item->FtirSip = rows.Text("FTIRSIP", row);
    item->CariKod = rows.Text("CARI_KOD", row);
    item->SenderName = rows.Text("SENDERNAME", row);
    item->SenderVNo = rows.Text("SENDERVNO", row);
    item->CariIlce = rows.Text("CARI_ILCE", row);
    item->CariIl = rows.Text("CARI_IL", row);
    item->Tarih = rows.Date("TARIH", row);
    item->KayitTarihi = rows.Date("KAYITTARIHI", row);
    item->HariciFatIptalTarih = rows.Date("YEDEK7", row);
    item->DovizTip = rows.Integer("DOVIZTIP", row);
    item->DovizTipIsim = rows.Text("DOVTIPISIM", row);
    item->DovizTutar = rows.Float("DOVIZTUTAR", row);
    item->GenelToplam = rows.Float("GENELTOPLAM", row);
    // The tax comes as one amount for each rate and is shown as a sum: 10 in KDV1T and 20 in KDV2T
    // make 30.
    for (const char* rate : {"KDV1T", "KDV2T", "KDV3T", "KDV4T", "KDV5T", "KDV6T"})
        item->Kdv += rows.Float(rate, row);
    item->Otv = rows.Float("OTV", row);
    item->ProfileId = rows.Integer("PROFILEID", row);
    // Yedek1 holds the printing mark from BASIM; column 8 tests it for E.
    item->Yedek1 = rows.Text("BASIM", row);
    item->Durum = rows.Text("DURUM", row);
    item->ZarfId = rows.Text("ZARFID", row);
    item->KullaniciIsim = rows.Text("KULLANICI_ISIM", row);
    item->KontrolAciklama = rows.Text("KONTROLACIKLAMA", row);
    item->UUID = rows.Text("UUID", row);
    return item;
}

void TZarfManager::FillList(bool subelerDahil, const QDateTime& from, const QDateTime& to)
{
    TEFatKisit filter;
    filter.DbFatBasTar = from;
    filter.DbFatBitTar = to;
    filter.subelerDahil = subelerDahil;
    // The rows are read before the old list is cleared, so if reading raises an error the list
    // stays as it was.
    const CachedRows rows = edoc::Read(GetSQLtext(filter));
    ZarfList.clear();
    for (int row = 0; row < rows.RowCount(); ++row)
        ZarfList.push_back(IsByDocument(Kind) ? DocumentItem(rows, row) : EnvelopeItem(rows, row, Kind));
}
