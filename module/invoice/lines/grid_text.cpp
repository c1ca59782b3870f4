// One line as the texts of a grid row.
#include "module/invoice/lines/grid_text.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/params/param_record.h"

namespace {
// Holds references only, so it must not outlive the row being written. KalemMetni makes one for
// each column and hands it to a function of the table or to OtherUnit.
struct TCell {  // what a column may need
    const TGnlKalemler& lines;
    const TGnlKalem& line;
    const TGnlFat& document;
    const TKalemMetniForm& form;
    const TKalemMetniSutun& column;
    // Quantities are multiplied by it and prices divided, so their product stays the same: 24 at 5
    // with a ratio of 1/12 show as 2 at 60. It must not be 0.
    double ratio;  // from the line's own unit to the main one; 1 where lines are shown in that

    // The form's NDSOndalikTipi is applied here, so numbers that should follow it have to pass
    // through. The VAT rate goes by FormatAmount and does not.
    QString Fixed(double value, int decimals) const { return FormatNDSValue(value, decimals, form.NDSOndalikTipi); }
    // Takes the decimals that the document has for this kind of number. Quantity and price call
    // Fixed instead, with those of their own column.
    QString Of(TNDSType kind, double value) const { return Fixed(value, document.NDSVal[kind]); }
    // Exported goods are in it, free goods are not: whoever needs those adds STra_MALFISK.
    double Quantity() const { return line.STra_GCMIK + line.Stra_Exportmik; }
    double ForeignPrice() const { return ForeignPriceOf(document, line); }
};
}
// Everything up to the blank, the zero character of an unset field included, becomes one blank.
static QString Letter(QChar c) { return c > ' ' ? QString(c) : QString(" "); }
// The slot is a template parameter because the table holds plain function pointers, which cannot
// carry a number along.
template <int n> static QString DiscountKind(const TCell& c) { return QString::number(c.line.Sat_IskTipleri[n]); }

// By the name of the line editor, in the spelling of the form.
static const QHash<QString, QString (*)(const TCell&)>& Texts()
{
    // Built at the first call and kept. The keys match by exact case, so Iskonto4 and iskonto5
    // have to stay as the form spells them. Several editors may show one field: EkAlan1,
    // saticikodu and AmbarEkAcik all read Ekalan. The second quantity follows the ratio only on a
    // line with KoliStok, where it counts parcels.
    static const QHash<QString, QString (*)(const TCell&)> kTexts = {
        {"Kod",
            [](const TCell& c) {
                // The mark counts towards the 38 characters, so a code inside a parcel is cut
                // after 35. Other codes are shown in full.
                return c.line.IsInParcel() ? ("-- " + c.line.STra_KOD).left(38) : QString(c.line.STra_KOD);
            }},
        {"Isim", [](const TCell& c) { return QString(c.line.MALADI); }},
        {"Stoktan_Ayirma", [](const TCell& c) { return Letter(c.line.STra_SIP_TURU); }},
        {"TalepNo", [](const TCell& c) { return QString(c.line.Ambarkabulno); }},
        {"TalepKont", [](const TCell& c) { return QString::number(c.line.Stra_IrsKont); }},
        {"IrsaliyeNo", [](const TCell& c) { return QString(c.line.Irsaliyeno); }},
        {"SiparisNo", [](const TCell& c) { return QString(c.line.STra_SIPNUM); }},
        {"SipKont", [](const TCell& c) { return QString::number(c.line.STra_SIPKONT); }},
        {"Kesin_Plan", [](const TCell& c) { return Letter(c.line.C_Yedek6); }},
        {"YuklemeTar", [](const TCell& c) { return DateText(c.line.Irsaliyetar); }},
        {"SipTesTar", [](const TCell& c) { return DateText(c.line.STra_testar); }},
        {"Miktar", [](const TCell& c) { return c.Fixed(c.Quantity() * c.ratio, c.column.Ondalik); }},
        {"Miktar2",
            [](const TCell& c) { return c.Of(ndstMiktar, c.line.STra_GCMIK2 * (c.line.KoliStok ? c.ratio : 1)); }},
        {"Malfazlasi", [](const TCell& c) { return c.Of(ndstMiktar, c.line.STra_MALFISK * c.ratio); }},
        {"KoliMalFazlasi", [](const TCell& c) { return c.Of(ndstMiktar, c.line.KKMalF * c.ratio); }},
        {"DepoKod", [](const TCell& c) { return QString::number(c.line.DEPO_KODU); }},
        {"GDKod", [](const TCell& c) { return QString::number(c.line.Gir_Depo_Kodu); }},
        {"GDIsim", [](const TCell& c) { return QString(c.line.GidecekDepoIsim); }},
        {"EkAlan1", [](const TCell& c) { return QString(c.line.Ekalan); }},
        {"EkAlan2", [](const TCell& c) { return QString(c.line.Ekalan1); }},
        {"saticikodu", [](const TCell& c) { return QString(c.line.Ekalan); }},
        {"AmbarEkAcik", [](const TCell& c) { return QString(c.line.Ekalan); }},
        {"edtsevksubedepo", [](const TCell& c) { return QString::number(c.line.KalemDetay.SevkSubeDepo); }},
        {"Fiyat", [](const TCell& c) { return c.Fixed(c.line.STra_BF / c.ratio, c.column.Ondalik); }},
        {"Iskonto1",
            [](const TCell& c) { return c.Of(c.line.Isk_Flag == itTutar ? ndstTutar : ndstOran, c.line.STra_SatIsk); }},
        {"Iskonto2", [](const TCell& c) { return c.Of(ndstOran, c.line.STra_SatIsk2); }},
        {"iskonto3", [](const TCell& c) { return c.Of(ndstOran, c.line.STra_SatIsk3); }},
        {"Iskonto4", [](const TCell& c) { return c.Of(ndstOran, c.line.STra_SatIsk4); }},
        {"iskonto5", [](const TCell& c) { return c.Of(ndstOran, c.line.STra_SatIsk5); }},
        {"iskonto6", [](const TCell& c) { return c.Of(ndstOran, c.line.STra_SatIsk6); }},
        {"SatKDV", [](const TCell& c) { return FormatAmount(c.line.STra_KDV); }},
        {"Odegun", [](const TCell& c) { return QString::number(c.line.STra_ODEGUN); }},
        {"vadetar", [](const TCell& c) { return DateText(c.line.Vadetar); }},
        {"Bolgef", [](const TCell& c) { return c.Fixed(c.line.BolgFarr, 0); }},
        {"FiiliTar", [](const TCell& c) { return DateText(c.line.Stra_FiiliTar); }},
        {"Tutar",
            [](const TCell& c) {
                // Matters only for the first of the two ways below; KalemTutar is given the line
                // alone.
                const double free = CountsFreeGoods(c.document) ? c.line.STra_MALFISK : 0;
                // With TUTARDAN_BIRIM_FIATA at 'E' this is plain quantity times price, without
                // discounts: 10 and 2 free ones at 5 show 60 where free goods count, else 50. The
                // ratio is left out, as an amount is the same in every unit.
                return c.Of(ndstTutar,
                    c.document.Prm.TUTARDAN_BIRIM_FIATA == 'E' ? (c.Quantity() + free) * c.line.STra_BF
                                                               : c.lines.KalemTutar(c.line));
            }},
        {"dovtutar",
            [](const TCell& c) {
                return c.Of(ndstDovTutar,
                    c.lines.KalemDovTutar(
                        c.line, uint8_t(c.document.NDSVal[ndstDovTutar]), uint8_t(c.document.NDSVal[ndstDovFiyat])));
            }},
        {"DovTip", [](const TCell& c) { return QString::number(c.line.STra_DOVTIP); }},
        {"DovFiyat", [](const TCell& c) { return c.Of(ndstDovFiyat, c.ForeignPrice() / c.ratio); }},
        {"DovKur",
            [](const TCell& c) { return c.Of(ndstKur, c.ForeignPrice() ? c.line.STra_BF / c.ForeignPrice() : 0); }},
        {"OTVFiyat", [](const TCell& c) { return c.Of(ndstFiyat, c.line.Stra_OTVFiyat); }},
        {"IrsKont", [](const TCell& c) { return QString::number(c.line.Stra_IrsKont); }},
        {"Iskonto1tip", DiscountKind<1>}, {"Iskonto2tip", DiscountKind<2>}, {"Iskonto3tip", DiscountKind<3>},
        {"Iskonto4Tip", DiscountKind<4>}, {"Iskonto5Tip", DiscountKind<5>}, {"Iskonto6tip", DiscountKind<6>},
        {"IsemriNo", [](const TCell& c) { return QString(c.line.Irsaliyeno); }},
        {"IadeMlyt", [](const TCell& c) { return c.Of(ndstTutar, c.line.STra_IAF); }},
        {"MuhasebeKodu", [](const TCell& c) { return QString(c.line.MuhasebeKodu); }},
        {"MuhRefKod", [](const TCell& c) { return QString(c.line.ReferansKodu); }},
        {"Proje", [](const TCell& c) { return QString(c.line.ProjeKodu); }},
        {"stra_PlasKod", [](const TCell& c) { return QString(c.line.Plasiyer_Kodu); }},
        {"Stra_Kosul", [](const TCell& c) { return QString(c.line.Stra_KosulK); }},
        {"STRATESCARI", [](const TCell& c) { return QString(c.line.STra_CARI_KOD); }},
        {"FarkliBirim",
            [](const TCell& c) {
                // Names are read for units 1 to 5 only. Any other number must not reach the array
                // and counts as a unit without a name.
                const QString unit =
                    c.line.Olcubr >= 1 && c.line.Olcubr <= 5 ? QString(c.line.OBR[c.line.Olcubr]) : QString();
                // Two blanks tell a unit that has no name from a line that has no unit, whose
                // empty text KalemMetni turns into a single blank.
                return unit.isEmpty() && c.line.Olcubr ? QString("  ") : unit;
            }},
        {"SubeKodu", [](const TCell& c) { return QString::number(c.line.Stra_SubeKodu); }},
        {"dbyapkod", [](const TCell& c) { return QString(c.line.Yapkod); }},
        {"dbYapAcik", [](const TCell& c) { return QString(c.line.YapAcik); }},
        {"KunyeNo", [](const TCell& c) { return QString(c.line.KalemDetay.KunyeNo); }},
        {"DiibNo", [](const TCell& c) { return QString(c.line.KalemDetay.DIIBNO); }},
        {"aliciDIIBNo", [](const TCell& c) { return QString(c.line.KalemDetay.AliciDIIBNO); }},
        {"SarjSeri", [](const TCell& c) { return QString(c.line.KalemDetay.SarjSeri); }},
        {"MalSahibi", [](const TCell& c) { return QString(c.line.KalemDetay.MalSahibi); }},
        {"MalSahibiTCKN", [](const TCell& c) { return QString(c.line.KalemDetay.MalSahibiTCKNO); }},
        {"gekapTutar", [](const TCell& c) { return c.Of(ndstTutar, c.line.KalemDetay.GEKAPTutar); }},
        {"gekapAmbTutar", [](const TCell& c) { return c.Of(ndstTutar, c.line.KalemDetay.GEKAPAmbTutar); }},
        {"kdvTutar", [](const TCell& c) { return c.Of(ndstTutar, c.line.KalemDetay.KdvTutar); }},
        {"stopajOran", [](const TCell& c) { return c.Of(ndstOran, c.line.KalemDetay.StopajOran); }},
        {"KonVerOran", [](const TCell& c) { return c.Of(ndstOran, c.line.KalemDetay.AccommodationRate); }},
        {"chbTevHesapla",
            [](const TCell& c) { return c.line.KalemDetay.IsNotWithheld() ? Msg(1086, "No") : Msg(1085, "Yes"); }},
        {"IadeFatNo", [](const TCell& c) { return QString(c.line.KalemDetay.IadeFaturaNo); }},
        {"IadeFatTarih", [](const TCell& c) { return DateText(c.line.KalemDetay.IadeFaturaTarihi); }}};
    return kTexts;
}

// Two columns count in the stock's other units; they are known by their titles.
static QString OtherUnit(const TCell& c)
{
    // A line without a unit counts in the first one.
    const int unit = c.line.Olcubr ? c.line.Olcubr : 1;
    const auto ratio = [&](int i) { return c.line.BrCevrim[i]; };
    // Compared with the catalogue's text, so the form must take its title from the same message,
    // in the same language. On a line in the first unit, 20 with a BrCevrim[1] of 0.1 show as 2;
    // on one in the second they stay 20.
    if (c.form.FarkliBirim && c.column.Baslik == Msg(308, "Quantity in the 2nd unit"))
        return c.Of(ndstMiktar, c.Quantity() * (unit == 1 ? ratio(1) : 1));
    if (c.form.FarkliBirim && c.column.Baslik == Msg(309, "Quantity in the 3rd unit"))
        return c.Of(ndstMiktar, c.Quantity() * ratio(unit <= 2 ? 2 : 1));
    // Columns that neither the table nor the titles know end here too, and become a blank cell.
    return {};
}

// The row is one text with a line for each cell, in the order of Form.Sutunlar after the row mark.
// Whoever takes it apart counts lines, so each column has to add exactly one, whether it has
// something to show or not.
void TGnlKalemler::KalemMetni(const TKalemMetniForm& Form, const TGnlKalem& GnlKalem, QString& Metin) const
{
    // The line is converted only where the form shows different units; otherwise its figures
    // appear as they are stored.
    const double own = Form.FarkliBirim ? KlmCvr(GnlKalem.Olcubr, GnlKalem) : 1;
    // Replaces whatever the caller had in Metin.
    Metin = " \r\n";  // the cell of the row mark
    for (const TKalemMetniSutun& column : Form.Sutunlar) {
        // A conversion of 0 becomes 1, since the price columns divide by it.
        const TCell cell{*this, GnlKalem, FFatObj, Form, column, own ? own : 1};
        // For an unknown editor value() gives a null pointer, which sends the column to OtherUnit.
        // A misspelt name therefore raises nothing and only leaves its cell blank.
        const auto text = Texts().value(column.Editor);
        const QString shown = text ? text(cell) : OtherUnit(cell);
        Metin += (shown.isEmpty() ? QString(" ") : shown) + "\r\n";  // an empty line would move the cells after it
    }
}
