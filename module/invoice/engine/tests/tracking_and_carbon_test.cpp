// Tracking files from outside, and the CO2 of consumptions.
#include "module/invoice/engine/details/carbon.h"
#include "module/invoice/engine/details/tracking_file.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"
#include <QBuffer>

// The products, or the reason for refusing the file.
static QString Read(QByteArray xml)
{
    QBuffer file(&xml);
    file.open(QIODevice::ReadOnly);
    try {
        QStringList products;
        for (const QStringList& product : ReadTrackingFile(file))
            products += product.join('/');
        return products.join(' ');
    } catch (const EKorvanWarning& refusal) {
        return refusal.what();
    }
}

static void TrackingFiles()
{
    const auto carried = [](const QByteArray& list, int depth = 1) {
        return "<t>" + QByteArray("<carrier>").repeated(depth) + list + QByteArray("</carrier>").repeated(depth)
            + "</t>";
    };
    const QByteArray one = "<productList GTIN='1'><serialNumber>A</serialNumber></productList>";
    CHECK(Read(carried(
              "<productList GTIN='8' lotNumber='L' expirationDate='2026-03-31+03:00'><serialNumber>A</serialNumber>"
              "<note>x</note><serialNumber>B</serialNumber></productList>"
                  + one,
              3))
        == "8/L//31.03.2026/A 8/L//31.03.2026/B 1////A");
    CHECK(Read("<t>" + one + "</t>").isEmpty());

    const std::pair<QByteArray, const char*> refused[] = {{"", "Root element not found"},
        {carried(one).chopped(3), "Geçersiz XML"}, {carried(one) + "<more/>", "Geçersiz XML"},
        {carried(one, 100'000), "derin"},
        {"<!DOCTYPE t [<!ENTITY e SYSTEM 'file:///etc/hostname'>]>" + carried(one), "DOCTYPE"},
        {carried("<productList expirationDate='2026-02-30'/>"), "2026-02-30"},
        {carried("<productList GTIN='" + QByteArray(51, '1') + "'/>"), "50"}, {QByteArray(33 << 20, ' '), "MB"}};
    for (const auto& [xml, reason] : refused)
        if (const QString answer = Read(xml); !answer.contains(reason))
            std::printf("expected %s: %s\n", reason, qPrintable(answer)), failures++;
}

static void Carbon()
{
    const std::pair<TConsumption, double> cases[] = {{{ctFlight, 2, 3}, 336.1033}, {{ctFlight, 0.05, 1}, -2.6183},
        {{ctVehicleFuel, 0, 0, 100, 4}, 259.9}, {{ctHeatingFuel, 0, 0, 10, 1}, 20.2},
        {{ctElectricity, 0, 0, 1000}, 472}, {{ctWater, 0, 0, 50}, 0}, {{ctHeatingFuel, 0, 0, 10, 7}, 0}};
    for (const auto& [consumption, kilograms] : cases)
        CHECK(std::abs(CarbonOf(consumption) - kilograms) < 1e-4);
}

int main()
{
    TrackingFiles();
    Carbon();
    return failures;
}
