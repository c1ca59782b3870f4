#include "module/edoc/engine/records/texts.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/profiles.h"
#include "platform/base/errors.h"
#include <QLocale>
#include <map>

QString EnvelopeStatusText(int status)
{
    // clang-format off
    static const std::map<int, const char*> texts = {
        {0, "ZARF OLUSTURULDU"},
        {1, "ZARF OLUSTURULDU"},
        {1000, "ZARF KUYRUGA EKLENDI"},
        {1100, "ZARF ISLENIYOR"},
        {1110, "ZIP DOSYASI DEGIL"},
        {1111, "ZARF ID UZUNLUGU GECERSIZ"},
        {1120, "ZARF ARSIVDEN_KOPYALANAMADI"},
        {1130, "ZIP ACILAMADI"},
        {1131, "ZIP BIR DOSYA ICERMELI"},
        {1132, "XML DOSYASI DEGIL"},
        {1133, "ZARF ID VE XML DOSYASININ ADI AYNI OLMALI"},
        {1140, "DOKUMAN AYRISTIRILAMADI"},
        {1141, "ZARF ID YOK"},
        {1142, "ZARF ID VE ZIP DOSYASI ADI AYNI OLMALI"},
        {1143, "GECERSIZ_VERSIYON"},
        {1150, "SCHEMATRON KONTROL SONUCU HATALI"},
        {1160, "XML SEMA KONTROLUNDEN GECEMEDI"},
        {1161, "IMZA SAHIBI TCKN VKN ALINAMADI"},
        {1162, "IMZA KAYDEDILEMEDI"},
        {1163, "GONDERILEN ZARF SISTEMDE DAHA ONCE KAYITLI OLAN BIR FATURAYI ICERMEKTEDIR"},
        {1170, "YETKI KONTROL EDILEMEDI"},
        {1171, "GONDERICI BIRIM YETKISI YOK"},
        {1172, "POSTA KUTUSU YETKISI YOK"},
        {1175, "IMZA YETKISI KONTROL EDILEMEDI"},
        {1176, "IMZA SAHIBI YETKISIZ"},
        {1180, "ADRES KONTROL EDILEMEDI"},
        {1181, "ADRES BULUNAMADI"},
        {1190, "SISTEM YANITI HAZIRLANAMADI"},
        {1195, "UYGULAMA YANITI 8 GUN GECIKTIGI ICIN CEVAP KABUL EDILMEDI"},
        {1200, "ZARF BASARIYLA ISLENDI"},
        {1210, "DOKUMAN BULUNAN ADRESE GONDERILEMEDI"},
        {1220, "HEDEFTEN SISTEM YANITI GELMEDI"},
        {1230, "HEDEFTEN SISTEM YANITI BASARISIZ GELDI"},
        {1300, "BASARIYLA TAMAMLANDI"},
    };
    // clang-format on
    const auto found = texts.find(status);
    return found == texts.end() ? QString() : found->second;
}

QString EnvelopeKindText(const QString& kindCode)
{
    const QString text = kindCode == "1" || kindCode == "P" ? Msg(1105, "Sale of goods")
        : kindCode == "2"                                   ? Msg(1104, "Purchase of goods")
                                                            : QString();
    const bool turkish = std::ranges::any_of(text, [](QChar letter) { return letter.unicode() > 127; });
    return turkish ? QLocale(QLocale::Turkish).toUpper(text) : text.toUpper();
}

QString DocumentTypeText(int envelopeType)
{
    switch (envelopeType) {
    case 1: return Msg(4713, "Document envelope");
    case 2: return Msg(4714, "Answer envelope");
    case 3: return Msg(4715, "System envelope");
    default: RaiseWarning(Msg(4716, "Unknown type of envelope."));
    }
}

QString ResponseTypeText(int envelopeType)
{
    switch (envelopeType) {
    case 1: return Msg(685, "Invoice");
    case 2: return Msg(4717, "Application response");
    case 3: return Msg(4718, "System response");
    default: RaiseWarning(Msg(4716, "Unknown type of envelope."));
    }
}

QString AnswerText(const QString& stateCode)
{
    return stateCode == "0" ? Msg(3737, "Accept")
        : stateCode == "1"  ? Msg(3738, "Reject")
        : stateCode == "2"  ? Msg(3943, "Accepted after 8 days")
        : stateCode == "3"  ? Msg(4872, "In part")
                            : Msg(3942, "No answer");
}

QString ScenarioText(int profile, bool waybill)
{
    if (waybill)
        return profile == epMarket ? Msg(5102, "Waybill of a wholesale market")
            : profile == epIdis    ? Msg(5917, "Waybill for building steel")
                                   : Msg(4559, "Basic waybill");
    switch (profile) {
    case epBasic: return Msg(3722, "Basic invoice");
    case epCommercial: return Msg(3723, "Commercial invoice");
    case epExport: return Msg(4560, "Export invoice");
    case epPublic: return Msg(5427, "Invoice to a public administration");
    case epWaybill: return Msg(4559, "Basic waybill");
    case epMarket: return Msg(5085, "Invoice of a wholesale market");
    case epEnergy: return Msg(5686, "Invoice for energy");
    case epDrugs: return Msg(5787, "Invoice for drugs and devices");
    case epIncentive: return Msg(5905, "Invoice for an incentive");
    case epIdis: return Msg(5906, "Invoice for building steel");
    default: return {};
    }
}
