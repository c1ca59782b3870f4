#include "module/invoice/document/document.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"

// Each price is raised by the same factor, so that every line bears its share of the costs. The lines themselves stay: the working copies change.
void TGnlFat::Ithalat_Dagit()
{
    const TIthalat& import = Ust.Ithalat;
    const auto number = [](double value) { return QString::number(value, 'g', 15); };
    long double costs = 0;
    for (int i = 1; i <= 5; i++)                         // the sixth is the value of the goods
        costs += import.Tutar[i];
    Ek.Acik[4] = number(import.Kur);
    for (int row = 0; row < 2; row++) {
        Ek.Acik[5 + row] = QStringList{import.Masraf[row * 3 + 1], import.Masraf[row * 3 + 2], import.Masraf[row * 3 + 3]}.join(' ');
        Ek.Acik[7 + row] = QStringList{number(import.Tutar[row * 3 + 1]), number(import.Tutar[row * 3 + 2]), number(import.Tutar[row * 3 + 3])}.join(' ');
    }

    if (const TGnlKalem* first = FGnlKalemler.IlkKalem())
        Ust.DovizTip = first->STra_DOVTIP;
    Ust.GenelToplam = Ust.BrutTutar = import.TLFob;
    Ust.KDV = Ust.DovizKdvTut = Ust.OTV = Ust.Sat_IskT = Ust.MFaz_IskT = 0;              // the price is what was agreed
    Ust.KDVDetay = {};
    Ust.Gen_Isk = {};
    Ust.DovizTut = Ust.DovizBrutToplam = import.Fob;
    Ust.Fat_AltM[1] = double(costs);

    const long double factor = import.TLFob != 0 ? (import.TLFob + costs) / import.TLFob : 1;
    for (const TGnlKalemPtr& line : FGnlKalemler.YedKlmList()) {
        const long double price = line->STra_DOVFIAT;
        line->STra_NF = line->STra_BF = double(price * import.Kur * factor);
        line->Yed_Bf = double(price * import.Kur);       // without the costs
        line->STra_DOVFIAT = double(price * factor);
        line->STra_KDV = line->SatirKdvTutari = 0;
    }
}
