/*
 * Answers what follows from a document's kind: its parameters, entry program, movement letter,
 * group, captions and the customer whose rates count. Much of it is read from tables indexed by
 * TAltFat or computed from the distance to afAlTalep. Whoever adds or moves a kind therefore has
 * to adjust these tables and ranges together. FindAltFatByCode goes the other way, from a stored
 * letter back to the kind.
 */
#include "module/invoice/document/kind_rules.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/params/params.h"

PARAM GetFatParam(TAltFat AltFat, int Sube_Kodu)
{
    // Requests and offers have a part each, found by their distance from afAlTalep, so both
    // enumerations must list them in the same order. Other kinds share two parts: C in AltFatGC
    // means sales, any other letter purchase.
    const TParamPart part = AltFat >= afAlTalep && AltFat <= afSatTeklif
        ? TParamPart(int(TParamPart::PurchaseRequest) + AltFat - afAlTalep)
        : AltFatGC[AltFat] == 'C' ? TParamPart::Sales
                                  : TParamPart::Purchase;
    return GetFatParamRecord(part, Sube_Kodu);
}

TProgramNo KindProgram(TAltFat AltFat)
{
    // Indexed by kind up to afAmbarC. Requests and offers are counted from 1 in module 40, so
    // afAlTalep gives {40, 1}.
    static constexpr int kPrograms[] = {1, 2, 3, 4, 11, 11, 8, 7, 12, 75};
    if (AltFat <= afAmbarC)
        return {1, kPrograms[AltFat]};
    if (AltFat >= afAlTalep && AltFat <= afSatTeklif)
        return {40, AltFat - afAlTalep + 1};
    return {NeededSession().Module(), NeededSession().Program()};
}

static const TSpecialParam returnsMarked{
    "FATURA", "IADETIPI", 43809, "Waybills of returns are marked as such among the movements"};

QChar GetStharHtur(TAltFat AltFat, TFatTip Tipi, QChar AmbHarTur)
{
    // Transfers and slips carry the letter of their header. A transfer without one gets B, while a
    // slip keeps its blank.
    if (IsTransfer(AltFat) || IsSlip(AltFat))
        return IsTransfer(AltFat) && AmbHarTur <= ' ' ? QChar('B') : AmbHarTur;
    const bool invoice = AltFat == afSFat || AltFat == afAFat;
    const bool returned = (AltFat == afSIrs || AltFat == afAIrs) && IsReturn(Tipi) && returnsMarked.IsOn();
    // A blank in FatTipHTur means that the type has no letter of its own, and the kind's letter is
    // used. Export invoices take the kind's letter in any case; waybills take the type's only for
    // returns, and only with the parameter on.
    return (invoice && Tipi != ftIhracat && FatTipHTur[Tipi] != ' ') || returned
        ? FatTipHTur[Tipi]
        : AltFatHTur[AltFat];
}

// What is given back is named by what it was: a sale that is a return takes a purchase back.
QString BelgeIslemTipi(TAltFat AltFat, TFatTip Tipi)
{
    if (!CurrentSession() || CurrentSession()->State().OtomatikIslemTipi != 'E')
        return {};
    const bool returned = IsReturn(Tipi);
    switch (AltFat) {
    case afSFat: return returned ? "AI" : "SF";
    case afAFat: return returned ? "SI" : "AF";
    case afAmbarG: return "AG";
    case afAmbarC: return "AC";
    default: return {};
    }
}

bool IsSiparisVeyaTeklif(TAltFat AltFat)
{
    return AltFat == afASip || AltFat == afSSip || AltFat == afAlTeklif || AltFat == afSatTeklif;
}

int BelgeTipiGrubu(QChar Kod)
{
    // The place in this list is the group number: D is in the third text and gives 3. A letter
    // found in none gives 0.
    static const QString kGroups[] = {"123489ABEFZ", "67", "CDGH", "PQR"};
    const auto group = std::ranges::find_if(kGroups, [&](const QString& letters) { return letters.contains(Kod); });
    return group == std::end(kGroups) ? 0 : int(group - kGroups) + 1;
}

int GetBelgeGrubu(const TGnlKalem& Kalem) { return BelgeTipiGrubu(Kalem.STra_FTIRSIP); }

const char* KalemYeri(TAltFat AltFat)
{
    switch (AltFat) {
    case afASip:
    case afSSip: return "1";
    case afSIrs:
    case afAIrs: return "2";
    case afSFat:
    case afAFat: return "3";
    case afAlTalep:
    case afAlTeklif:
    case afSatTalep:
    case afSatTeklif: return "4";
    default: return "";
    }
}

// Local transfers are marked D and slips X. The letter 8 stands for both and for transfers between branches.
TAltFat FindAltFatByCode(QChar Kod, QChar Yedek, bool Yedekkontrol)
{
    // The first kind that fits wins, so the order of the enumeration decides where several do.
    // Without Yedekkontrol a slip fits by its letter alone.
    for (int kind = afSFat; kind <= afAKProforma; kind++) {
        const bool fits = kind == afLokalDepo ? Yedek == 'D'
            : kind == afAmbarG || kind == afAmbarC
            ? Yedek == 'X' || !Yedekkontrol
            : Yedek != 'D' && Yedek != 'X';
        if (fits && Kod == AltFatKod[kind])
            return TAltFat(kind);
    }
    // An unknown letter also ends here, so callers cannot tell it from a sales invoice.
    return afSFat;
}

QString GetAltFatCaption(TAltFat AltFat)
{
    struct Text {
        int number, module;
    };
    // One entry for each kind, in the order of TAltFat. An empty entry has number 0 and gives an
    // empty caption.
    static constexpr Text kTexts[] = {{18, 1}, {20, 1}, {22, 1}, {24, 1}, {34, 1}, {1582, 1}, {32, 1}, {30, 1}, {36, 1},
        {50, 1}, {22, 1}, {}, {7, 40}, {8, 40}, {9, 40}, {10, 40}, {22, 1}, {}, {}, {}, {}, {}};
    const auto [number, module] = kTexts[AltFat];
    return number ? GetModuleMessageText(number, module).remove('&') : QString();
}

QString GetKodText(int TipKodu)
{
    // Types 1 to 8 have the messages 538 to 545 in a row: type 3 reads 540.
    return TipKodu >= 1 && TipKodu <= 8 ? GetModuleMessageText(538 + TipKodu - 1, 1) : QString();
}

QString GetExportTypeText(TIhrIthTip Tip)
{
    // The leading 0 fills the place of index 0, so that a term's value is its index. The rest must
    // keep the order of ExportTypeTexts, whose item 0 is the term 1.
    static constexpr int kTexts[] = {0, 1884, 1885, 1886, 1887, 1888, 2028, 2029, 2333, 3582, 3583, 2379, 3584, 3585,
        3586, 3587, 3588, 3589, 3590, 3649, 5275};
    return Tip != ftBosTip && size_t(Tip) < std::size(kTexts) ? GetModuleMessageText(kTexts[Tip], 1) : QString();
}

void GetDocTypeTexts(
    TAltFat AltFat, const QString& CikisYeri, const QString& CariKod, QString& Sonuc, const QString& CariKod2)
{
    const bool slip = AltFat == afAmbarG || AltFat == afAmbarC;
    // A local transfer counts by its second customer, and a slip has a customer only if CikisYeri
    // begins with F.
    const QString code = AltFat == afLokalDepo ? CariKod2 : slip && !CikisYeri.startsWith('F') ? QString() : CariKod;
    if (!code.isEmpty())
        Sonuc = code;
}

QString KurCariKoduGetir(const TUstBilgiler& Ust)
{
    QString customer;
    GetDocTypeTexts(Ust.FtIrSip, Ust.CikisYeri, Ust.Cari.Kod, customer, Ust.Cari_Kod2);
    return customer;
}

bool IsHizmetKodu(const QString& Kod) { return Kod.startsWith("HIZ"); }
