// What a journal line says, and which document it names for the electronic ledger.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/text_helpers.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/invoice/posting/journal/journal_steps.h"

// Composes the description of a journal line and fills in the number, date and type of the
// document that the line names. The description joins the customer's name, the document number and
// a suffix chosen by the letter of the line's kind; depot documents, exports made from a voucher,
// import costs and posted purchase waybills leave earlier with texts of their own. Both paths
// prefer the electronic number and fall back on the document's own.
static QString Number(const TUstBilgiler& header)
{
    return header.Gib_Fatirs_No.isEmpty() ? QString(header.FatIrs_No) : QString(header.Gib_Fatirs_No);
}

static QString Suffix(char letter, const PARAM& prm)
{
    switch (letter) {
    case 'E': return prm.FAT_ALTM1_TANIM;
    case 'F': return prm.FAT_ALTM2_TANIM;
    case 'G': return prm.FAT_ALTM3_TANIM;
    case 'H': return " YUVARL";
    case 'I': return " ISK.";
    case 'K': return " KDVSI";
    case 'O': return ChargesCommunicationTax.IsOn() ? " ÖİV" : " ÖTV";
    case 'P': return " GEKAP ";
    case 'R': return " GEKAP AMBALAJ";
    case 'S': return " ÖTV TEVKIFAT";
    // Goods lines, letter N, end up here and get no suffix.
    default: return {};
    }
}

// The order of the tests matters: the first that holds decides the whole text, so an import cost
// line of a depot document still gets the depot text.
QString JournalBuilder::SatirAciklamasi(char Harf) const
{
    if (Fat.IsDepoBelgesi())
        return DepoAciklamasi();
    if (Fat.Flagler.contains(fgDekIhrIth) && Fat.Totals.IsExportInvoice())
        return Ust.CaMuhAcik[2];
    if (Harf == 'T')  // what an import cost
        return Ust.FatIrs_No + ' ' + Msg(1533, "COSTS OF IMPORT");
    const QString number = BelgeNoDuzenle(Number(Ust)),
                  name = Ust.Cari.ACIK2 == "XX" ? QString("MUHTELIF MUSTERI") : Ust.Cari.Isim;
    if (Ust.FtIrSip == afAIrs && Fat.Flagler.contains(fgAlisIrsMuh))
        return number + " NOLU IRSALIYE";
    const bool waybill = IsWaybill(Ust.FtIrSip);
    // Direction is tested before the waybill, so an incoming waybill is worded like an incoming
    // invoice.
    const QString document = !Ust.Aciklama.isEmpty() && Prm.FACIK_KUL == 'E' ? Ust.Aciklama.left(20) + " NO:" + number
        : Direction == 'G'                                                   ? "FT.NIZ NO:" + number
        : waybill                                                            ? "IRS.N:" + BelgeNoDuzenle(Ust.FatIrs_No)
                                                                             : "FT.MIZ NO:" + number;
    const QString text = '.' + document + Suffix(Harf, Prm);
    // Where numbers are shortened the name takes the room that is left.
    const qsizetype room = PlainDocumentNumbers.IsOn() ? std::max<qsizetype>(100 - text.size(), 10) : 10;
    // With plain numbers, a text of 30 characters leaves 70 for the name. One of 95 still leaves
    // 10, so the result can reach 105.
    return name.left(room) + text;
}

QString JournalBuilder::MuhAciklamasiGetir(uint8_t Kind, const QString& Metin)
{
    return KendiMetinleri.Al(Kind, Metin);
}

// Number and date are set first as defaults, and the branches below overwrite them where another
// document counts. A transfer leaves the record untouched.
void JournalBuilder::BelgeBilgileriYaz(Enteg_rec& Satir) const
{
    if (IsTransfer())
        return;
    const bool receipt = Fat.Flagler.contains(fgPosFisi), returned = Ust.Tipi == ftIade;
    // Without an actual date only the electronic number is taken, which may be empty.
    Satir.Belge_No = IsZeroDate(Ust.FiiliTarih) ? QString(Ust.Gib_Fatirs_No) : Number(Ust);
    Satir.Belge_Tarih = IsZeroDate(Ust.FiiliTarih) || InvoiceDateOfRecord.IsOn() ? Ust.Tarih : Ust.FiiliTarih;
    if (Ust.SipIrsFatFlag == 'Z') {
        // Number and date stay as set above.
        Satir.Belge_Tipi = "Z Raporu";
    } else if (Fat.Flagler.contains(fgOkcBilgi) && !Fat.Ek.OKCFisno.isEmpty() && Fat.OKCBelgesiMi()) {
        Satir.Belge_Tipi = Fat.Ek.OKCFisTip;
        Satir.Belge_Tarih = Fat.Ek.OKCTarih;
        Satir.Belge_No = Fat.Ek.OKCFisno;
    } else if (receipt) {
        // Only here is the line's description replaced, too.
        Satir.Belge_Tipi = returned ? "Gider Pusulası" : "Z Raporu";
        Satir.Belge_Tarih = Ust.Tarih;
        Satir.Belge_No = returned ? QString(Ust.ZRaporNo) : PadLeftChar(Ust.ZRaporNo, 4, '0');
        Satir.Aciklama = returned ? DateText(Ust.Tarih) + '/' + Ust.ZRaporNo + " GID.P" : QString("ÖKC SATISLARI");
    } else {
        // The receipt number doubles as a marker for freight here.
        Satir.Belge_Tipi = Ust.FtIrSip == afAFat && Fat.Ek.OKCFisno == "Navlun" ? "Navlun" : "Fatura";
    }
    if (Ust.Tipi == ftIhracat && Fat.IsFatura())
        Satir.KaynakDovKurBilgisi = Ust.FtIrSip == afSFat ? "İhracat Sözleşmesi" : "İthalat Sözleşmesi";
    else
        Satir.KaynakDovKurBilgisi = GetDovizKurTipi(Ust.FtIrSip);
}
