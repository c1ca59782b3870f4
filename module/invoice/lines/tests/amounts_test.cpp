// Quantities, amounts and taxes of single lines.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"

// Begins without a session, which the first amounts must get along with, and returns the failures
// as exit code.
int main()
{
    TGnlFat document(nullptr, {}, afSFat, false, nullptr);
    TGnlKalemler& lines = document.FGnlKalemler;
    TGnlKalem line;
    CHECK(lines.HesMik(line) == 1 && lines.GCMFMik(line) == 0 && lines.OrtVadeGun() == 0);
    line.STra_GCMIK = 3, line.STra_MALFISK = 1, line.Stra_Exportmik = 2, line.STra_BF = 0.5;
    // The three quantities add up: 3 + 1 + 2 = 6, and 6 at 0.5 is 3.
    CHECK(lines.GCMFMik(line) == 6 && lines.HesMik(line) == 6 && lines.KalemTutar(line) == 3);
    line.KoliStok = true;
    CHECK(lines.GCMFMik(line) == 0 && lines.HesMik(line) == 0);

    TGnlKalem odd;
    odd.STra_GCMIK = 3, odd.STra_BF = 0.5, odd.BrCevrim = {{12, 0.5, 0, 0}}, odd.ST_BRAGIR = 0.1;
    // 3 at 0.5 is 1.5, which rounds to 2 without decimals. The session below sets YUVARLAMA to
    // 'E', and the same call keeps 1.5.
    CHECK(lines.KalemTutar(odd, 0) == 2 && lines.KlmCvr(2, odd) == 12 && lines.KlmCvr(3, odd) == 0.5
        && lines.KlmCvr(1, odd) == 1 && lines.KlmCvr(9, odd) == 1);
    {
        TBasisClass session({}, std::make_shared<TG_VClass>(), SpecialParams({{"FATURA/YUVARLAMA", "E"}}));
        SessionScope inForce(&session);
        CHECK(lines.KalemTutar(odd, 0) == 1.5);
    }
    // For this kind the price is the whole amount; the quantity of 3 does not multiply it.
    odd.STra_HTUR = 'E', odd.STra_BF = 250;
    CHECK(lines.KalemTutar(odd) == 250);

    // Days weighted by net amounts, as the last calculation left them.
    for (const auto& [days, net] : {std::pair(30, 100.0), {60, 200.0}}) {
        TGnlKalem due;
        due.STra_GCMIK = 2, due.STra_ODEGUN = int16_t(days), due.STra_NF = net, due.STra_BF = net,
        due.IskontoMuaf = days == 30 ? '1' : QChar();
        lines.KalemEkleDuzelt(due, nullptr, true);
    }
    lines.KalemBackUp();
    // The average is (30 * 100 + 60 * 200) / 300 = 50 days. The amounts are 2 * 100 + 2 * 200 =
    // 600, and 400 without the first line, which is exempt from discounts.
    CHECK(lines.OrtVadeGun() == 50 && lines.ToplamTutar(false) == 600 && lines.ToplamTutar(true) == 400
        && lines.ToplamMiktar('1', false) == 4);

    TGnlKalem taxed;
    taxed.Otvtut = 0.00025;
    // An Otvtut of 0.00025 is taken as a rate, one of 5 is not.
    CHECK(lines.GetKalemOtvOran(taxed) && lines.GetkalemOtvTutar(taxed) == 0.00025);
    taxed.Otvtut = 5;
    CHECK(!lines.GetKalemOtvOran(taxed));
    taxed.KalemDetay.GEKAPTutar = 3, taxed.KalemDetay.GEKAPAmbTutar = 1;
    CHECK(lines.GetKalemGEKAPTutar(taxed) == 0 && lines.GetKalemGEKAPToplamTutar(taxed) == 4);
    taxed.StokMevzuat = 10, taxed.KalemDetay.ExemptionCode = 308;
    CHECK(!lines.GetYatIstisnaKalem(taxed));
    return failures;
}
