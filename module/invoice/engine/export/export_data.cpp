#include "module/invoice/engine/export/export_data.h"
#include "module/core/sql/key_list.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/engine/details/line_details.h"
#include "module/invoice/lines/line_list.h"
#include "platform/database/app_lock.h"

static const TSpecialParam exportsByDossier{
    "IHRACAT", "ORTAKDOSYA", 44605, "Exports are followed by a common dossier, and their freight"};

bool IsExportByDossier() { return exportsByDossier.IsOn(); }

QString DossierOfReference(const TUstBilgiler& header)
{
    const QChar end = header.FtIrSip == afSProforma ? '@' : '&';
    return header.Exportrefno.contains(end) ? header.Exportrefno.section(end, 0, 0) : QString();
}

QHash<QString, QString> TariffCodesOfStocks(const QStringList& stocks)
{
    QHash<QString, QString> codes;
    TXQuery q;
    for (q.RecSQL(Sql("SELECT STOK_KODU, GUMRUKTARIFEKODU FROM STSABIT WHERE STOK_KODU IN %1", stocks)); !q.Eof();
         q.Next())
        codes[q.Fields(0).AsString()] = q.Fields(1).AsString();
    return codes;
}

// --- reading

TIhracatEfatObj::TIhracatEfatObj(TGnlFat& document, bool TeslimCari)
    : number(document.Ust.FatIrs_No), customer(TeslimCari ? document.Ust.TesCari.Kod : document.Ust.Cari.Kod),
      kind(AltFatKod[document.Ust.FtIrSip]), branch(document.Ust.Sube), decimals(GetNDSVal()[ndstMiktar])
{
    if (document.FGnlKalemler.KlmList().empty())
        document.KalemleriGetir(true);
    if (document.Ust.FtIrSip == afSProforma || byDossier) {
        DosyaNo = DossierOfReference(document.Ust);
    } else {
        DosyaNo = number;
        OpenDossier();
    }
    TXQuery q;
    const auto found = [&](const TValuePlace& place) {
        return q.RecSQL(Sql(
            "SELECT %1 FROM %2 WHERE %3", SqlPiece{place.column}, SqlPiece{place.table}, SqlPiece{place.condition}));
    };
    if (found(TransportPlace()) && !q.Fields(0).AsString().isEmpty())
        NakliyeTipi = q.Fields(0).AsString();
    if (found(PaymentPlace()))
        OdemeTipi = q.Fields(0).AsInteger();
    ReadLines(document);
    if (byDossier)
        PackWholeLines(document);
    else
        ReadPackingList();
    ReadPackageTypes();
}

TIhracatEfatObj::TValuePlace TIhracatEfatObj::PlaceInDocumentRow(const char* table, const char* column) const
{
    return {table, column, "DOSYANO, FATIRS_NO, FTIRSIP, CARI_KOD",
        Sql("%1, %2, %3, %4", DosyaNo, number, kind, customer), OfDocument()};
}

TIhracatEfatObj::TValuePlace TIhracatEfatObj::TransportPlace() const
{
    if (!byDossier)
        return PlaceInDocumentRow("TBLIHRNAKLIYETRA", "NAKLIYETIPI");
    return {"TBLIHRNAKLIYETRA", "NAKLIYE_TIPI", "IHRACATDOSYANO, FATIRSNO", Sql("%1, %2", DosyaNo, number),
        Sql("IHRACATDOSYANO = %1 AND FATIRSNO = %2", DosyaNo, number)};
}

TIhracatEfatObj::TValuePlace TIhracatEfatObj::PaymentPlace() const
{
    if (!byDossier)
        return PlaceInDocumentRow("TBLIHRAKREDATIF", "ODEME_SEKLI");
    return {
        "TBLIHRAKREDETIFTRA", "ODEME_SEKLI", "IHRACATDOSYANO", SqlValue(DosyaNo), Sql("IHRACATDOSYANO = %1", DosyaNo)};
}

QString TIhracatEfatObj::OfDocument() const
{
    return Sql("DOSYANO = %1 AND FATIRS_NO = %2 AND FTIRSIP = %3 AND CARI_KOD = %4", DosyaNo, number, kind, customer);
}

// A dossier that came with a copied document belongs to no branch (-99) until now.
void TIhracatEfatObj::OpenDossier()
{
    const db::AppLock alone(Database(), "IHRDOSYA " + DosyaNo.toStdString());
    TXQuery q;
    if (!q.RecSQL(Sql("SELECT SUBE_KODU FROM TBLIHRDOSYAMAS WHERE DOSYANO = %1", DosyaNo)))
        q.Execute(Sql("INSERT INTO TBLIHRDOSYAMAS (DOSYANO, FATIRS_NO, FTIRSIP, CARI_KOD, SUBE_KODU, TIP, C_YEDEK1)"
                      " VALUES (%1, %2, %3, %4, %5, 0, 'E')",
            DosyaNo, number, kind, customer, branch));
    else if (q.Fields(0).AsInteger() == -99)
        q.Execute(Sql("UPDATE TBLIHRDOSYAMAS SET SUBE_KODU = %1 WHERE DOSYANO = %2", branch, DosyaNo));
}

void TIhracatEfatObj::ReadLines(const TGnlFat& document)
{
    const TGnlKalemler& lines = document.FGnlKalemler;
    QStringList stocks;
    for (const TGnlKalemPtr& line : lines.KlmList())
        stocks += line->STra_KOD;
    const QHash<QString, QString> ofCards = TariffCodesOfStocks(stocks);
    for (const TGnlKalemPtr& line : lines.KlmList()) {
        const double quantity =
            line->KoliStok ? line->STra_GCMIK2 + line->STra_MALFISK + line->Stra_Exportmik : lines.GCMFMik(*line);
        const QString own = line->KalemDetay.STHAR_GTIP;
        const int key = line->CekiListesiEski ? 0 : line->IncKeyNo;  // a corrected line loses its packages at the save
        KalemItemList.push_back(std::make_unique<TIhracatKalemItem>(key, line->Sira, line->STra_KOD, line->MALADI,
            own.isEmpty() ? ofCards.value(line->STra_KOD) : own, quantity, quantity));
        if (key > 0)
            lineByKey[key] = KalemItemList.back().get();
    }
}

void TIhracatEfatObj::ReadPackingList()
{
    TXQuery q;
    for (q.RecSQL("SELECT * FROM TBLCEKILIST WHERE " + OfDocument() + " ORDER BY INCKEYNO"); !q.Eof(); q.Next()) {
        const TIhracatKalemItem* line = lineByKey.value(q.FieldByName("I_YEDEK1").AsInteger());
        if (!line)
            continue;
        TIhracatCekiItem& item = NewCekiItem(*line);
        item.Inckeyno = q.FieldByName("INCKEYNO").AsInteger();
        item.PaketNo = q.FieldByName("PAKET_NO").AsString();
        item.PaketTip = q.FieldByName("PAKET_KODU").AsString();
        item.KonteynerNo = q.FieldByName("KONTEYNER_NO").AsString();
        item.KonteynerTip = q.FieldByName("KONTEYNER_KODU").AsString();
        item.KapAdedi = q.FieldByName("KAPADEDI").AsFloat();
        SetMiktar(item, q.FieldByName("ADET").AsFloat());
    }
}

void TIhracatEfatObj::PackWholeLines(const TGnlFat& document)
{
    for (size_t i = 0; i < KalemItemList.size(); i++) {
        TIhracatCekiItem& item = NewCekiItem(*KalemItemList[i]);
        item.PaketTip = document.FGnlKalemler.GetKalem(int(i))->KalemDetay.PackageKind();
        SetMiktar(item, KalemItemList[i]->ilkMiktar);
    }
}

void TIhracatEfatObj::ReadPackageTypes()
{
    QStringList used;
    for (const auto& item : CekiItemList)
        used += item->PaketTip;
    used.removeDuplicates();
    TXQuery q;
    q.RecSQL(Sql("SELECT PAKET_KODU, S_YEDEK2, S_YEDEK1 FROM TBLPAKETMAS WHERE PAKET_KODU IN %1", used));
    for (; !q.Eof(); q.Next())
        packageTypes[q.Fields(0).AsString()] = {q.Fields(1).AsString(), q.Fields(2).AsString()};
}

QString TIhracatEfatObj::GetGTip(int lineKey) const
{
    for (const auto& item : CekiItemList)
        if (item->KalemInckeyno == lineKey)
            return item->Gtip;
    return {};
}

QString TIhracatEfatObj::EfatOdemeTip() const
{
    TXQuery q;
    return q.RecSQL(Sql("SELECT S_YEDEK1 FROM IHRODEMETIP WHERE ODEMETIP = %1", QString::number(OdemeTipi)))
        ? q.Fields(0).AsString()
        : QString();
}

// --- packing

TIhracatKalemItem* TIhracatEfatObj::LineOf(const TIhracatCekiItem& item) const
{
    return lineByKey.value(item.KalemInckeyno);
}

TIhracatCekiItem& TIhracatEfatObj::NewCekiItem(const TIhracatKalemItem& line)
{
    return *CekiItemList.emplace_back(new TIhracatCekiItem{.KalemInckeyno = line.KalemInckeyno,
        .KalemSira = line.Sira,
        .StokKodu = line.StokKodu,
        .StokAdi = line.StokAdi,
        .Gtip = line.Gtip});
}

bool TIhracatEfatObj::SetMiktar(TIhracatCekiItem& item, double quantity)
{
    TIhracatKalemItem* line = LineOf(item);
    if (!line || quantity < 0)
        return false;
    const double open = RoundToDecimals(static_cast<long double>(line->Miktar) + item.Miktar - quantity, decimals);
    if (open < 0)
        return false;
    line->Miktar = open;
    item.Miktar = quantity;
    OnDataChanged();
    return true;
}

void TIhracatEfatObj::RemoveCekiItem(TIhracatCekiItem& item)
{
    SetMiktar(item, 0);
    std::erase_if(CekiItemList, [gone = &item](const auto& each) { return each.get() == gone; });
    OnDataChanged();
}

// --- saving

void TIhracatEfatObj::SaveAndUpdate()
{
    const std::vector<int> lineKeys(lineByKey.keyBegin(), lineByKey.keyEnd());
    db::Transaction whole(Database());
    LockLineRows(BelgeTipiGrubu(kind), lineKeys);
    WriteValue(TransportPlace(), SqlValue(NakliyeTipi));
    WriteValue(PaymentPlace(), SqlValue(OdemeTipi));
    if (!byDossier)
        WritePackingList(lineKeys);
    whole.commit();
    if (!byDossier)
        TakeRowKeys(lineKeys);
    ReadPackageTypes();
}

void TIhracatEfatObj::WriteValue(const TValuePlace& place, const QString& value) const
{
    const SqlPiece table{place.table}, column{place.column};
    const QString update = Sql(
        "UPDATE %1 SET %2 = %3 WHERE %4", table, column, SqlPiece{value}, SqlPiece{place.condition});
    if (!Database().run(update.toStdString())->affected())
        TXQuery().Execute(Sql("INSERT INTO %1 (%2, SUBE_KODU, %3) VALUES (%4, %5, %6)", table,
            SqlPiece{place.keyColumns}, column, SqlPiece{place.keyValues}, branch, SqlPiece{value}));
}

// The rows of a line that is missing here stay: a correction may have deleted it, and may still be given up.
void TIhracatEfatObj::WritePackingList(const std::vector<int>& lineKeys) const
{
    std::vector<std::string> statements{
        ("DELETE FROM TBLCEKILIST WHERE " + OfDocument() + " AND I_YEDEK1 IN " + KeyList(lineKeys)).toStdString()};
    const SqlPiece ofDocument{Sql("%1, %2, %2, %2, %3, %4, %5", DosyaNo, number, kind, customer, branch)};
    const auto text = [](const QString& value) { return SqlPiece{value.isEmpty() ? "NULL" : SqlValue(value)}; };
    for (const auto& item : CekiItemList)
        statements.push_back(
            Sql("INSERT INTO TBLCEKILIST (DOSYANO, FATIRS_NO, CEKILISTNO, IRSALIYENO, FTIRSIP, CARI_KOD, SUBE_KODU,"
                " I_YEDEK1, SIRA, STOK_KODU, GTIP, ADET, KAPADEDI, PAKET_KODU, PAKET_NO, KONTEYNER_KODU, KONTEYNER_NO)"
                " VALUES (%1, %2, %3, %4, %5, %6, %7, %8, %9, %10, %11)",
                ofDocument, item->KalemInckeyno, item->KalemSira, item->StokKodu, text(item->Gtip), item->Miktar,
                item->KapAdedi, text(item->PaketTip), text(item->PaketNo), text(item->KonteynerTip),
                text(item->KonteynerNo))
                .toStdString());
    Database().runMany(statements);
}

void TIhracatEfatObj::TakeRowKeys(const std::vector<int>& lineKeys)
{
    TXQuery q;
    q.RecSQL(Sql("SELECT INCKEYNO FROM TBLCEKILIST WHERE %1 AND I_YEDEK1 IN %2 ORDER BY INCKEYNO",
        SqlPiece{OfDocument()}, SqlPiece{KeyList(lineKeys)}));
    for (const auto& item : CekiItemList) {
        item->Inckeyno = q.Fields(0).AsInteger();
        q.Next();
    }
}
