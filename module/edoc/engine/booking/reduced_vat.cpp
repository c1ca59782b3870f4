/*
 * Reports the reduced VAT of a stored voucher to its register. The lines are cut into runs with
 * the same FISNO, DocumentOf condenses a run into one record or none, and RegisteredLine adds the
 * customer's data from the database. The records then go to a library function that is looked up
 * at run time. The voucher must be saved first, because the tax office is read back by its series,
 * number and line.
 */
#include "module/edoc/engine/booking/reduced_vat.h"
#include "module/core/format/numbers.h"
#include "platform/system/suite_libraries.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/records/rows.h"

static TIndKDVKayit RegisteredLine(const TFaturaDekoTraItem& line)
{
    // Empty texts count as missing. The number in tckimlikno goes before vergi_numarasi, and the
    // tax office stored with this line goes before the one on the customer's card. The customer is
    // found by BFORMCARI_KODU, so that field must be filled by now.
    const CachedRows other = edoc::Read(
        "select c.cari_isim, coalesce(nullif(e.tckimlikno, ''), c.vergi_numarasi) kimlik, coalesce("
        " (select nullif(vergi_dairesi, '') from dekotraek where dekseri_no = $2 and dekdekont_no = $3"
        " and deksira_no = $4), c.vergi_dairesi) daire"
        " from casabit c left join casabitek e on e.cari_kod = c.cari_kod where c.cari_kod = $1",
        {line.BFORMCARI_KODU, line.SERI_NO, line.DEKONT_NO, line.SIRA_NO});
    return {.Tarih = line.TARIH,
        .No = line.FISNO,
        .CariIsim = other.Text("cari_isim"),
        .KimlikNo = other.Text("kimlik"),
        .VergiDairesi = other.Text("daire"),
        .Donem = line.TARIH.toString("yyyyMM"),
        .Satis = !line.IsDebit()};
}

static std::optional<TIndKDVDekont> DocumentOf(std::span<const TFaturaDekoTraItem> lines)
{
    std::optional<TIndKDVDekont> document;
    QStringList stocks, quantities;
    int first = 0;
    for (const TFaturaDekoTraItem& line : lines) {
        if (line.C_M == "S") {
            stocks += edoc::Read("select stok_adi from stsabit where stok_kodu = $1", {line.KOD}).Text("stok_adi");
            quantities += FormatAmount(line.MIKTAR);
        }
        if (line.INDKDV != "E")
            continue;
        first = first ? first : line.SIRA_NO;
        if (!document && IndKDVParametreVarMi(true, !line.IsDebit()))
            document = {.Kayit = RegisteredLine(line), .FISNO = line.FISNO};
    }
    if (!document)
        return {};
    document->SIRA_NO = first;
    document->Tur = stocks.isEmpty() ? 'M' : 'S';
    document->Kayit.Mallar = stocks.join(',');
    document->Kayit.Miktarlar = quantities.join(',');
    return document;
}

std::vector<TIndKDVDekont> IndKDVDekontKayitlari(const std::vector<TFaturaDekoTraItem>& lines)
{
    std::vector<TIndKDVDekont> documents;
    for (auto begin = lines.begin(); begin != lines.end();) {
        // Only neighbours are compared: FISNO A, A, B gives a run of two lines and a run of one,
        // but A, B, A gives three runs.
        const auto end = std::find_if(begin, lines.end(), [&](const auto& line) { return line.FISNO != begin->FISNO; });
        if (auto document = DocumentOf({begin, end}))
            documents.push_back(std::move(*document));
        begin = end;
    }
    return documents;
}

void IndKdvDekontKaydi(const std::vector<TFaturaDekoTraItem>& lines)
{
    std::vector<TIndKDVDekont> documents = IndKDVDekontKayitlari(lines);
    if (documents.empty())
        return;
    const auto enter = IndKDVGirisi<bool(TBasisClass&, int branch, const QString& series, int number, int line,
        TIndKDVKayit&, const QString& document, QChar kind)>("IndKDVDekontGiris");
    if (!enter)
        return;
    // A record implies at least one line, so lines[0] exists. Its series and number serve for all
    // records, so the lines must belong to one voucher.
    for (TIndKDVDekont& document : documents)
        enter(NeededSession(), NeededSession().Branch(), lines[0].SERI_NO, lines[0].DEKONT_NO, document.SIRA_NO,
            document.Kayit, document.FISNO, document.Tur);
}
