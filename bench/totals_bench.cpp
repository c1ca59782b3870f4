// The totals of a document in memory: 1,000 lines under 10 ms, and no more than in line with the lines.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include <algorithm>
#include <chrono>
#include <cstdio>

static double Milliseconds(int count)
{
    TGnlFat document(nullptr, {}, afSFat, false, nullptr);
    document.Ust.Gen_Isk[1].Oran = 3.3;
    static constexpr double kRates[] = {20, 10, 1};
    for (int i = 0; i < count; i++) {
        TGnlKalem line;
        line.STra_KOD = "STK-" + QString::number(i);
        line.MALADI = "Mal " + QString::number(i);
        line.STra_GCMIK = i % 17 + 1;
        line.STra_BF = line.Yed_Bf = 10 + i * 0.37;
        line.STra_KDV = kRates[i % 3];
        line.STra_SatIsk = i % 5;
        document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
    }
    double best = 1e9;  // a busy machine only adds to it
    for (int round = 0; round < 25; round++) {
        const auto start = std::chrono::steady_clock::now();
        document.ToplamOlustur();
        best = std::min(
            best, std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

int main()
{
    TBasisClass session({}, std::make_shared<TG_VClass>(), {});
    SessionScope inForce(&session);
    const double thousand = Milliseconds(1000), fourThousand = Milliseconds(4000);
    // the lines outgrow the processor's cache; a square would give 4
    const double growth = fourThousand / thousand / 4;
    std::printf("totals of 1,000 lines %.2f ms (limit 10)   4,000 lines %.2f ms   growth a line %.2f (limit 2.5)\n",
        thousand, fourThousand, growth);
    return thousand > 10 || growth > 2.5;
}
