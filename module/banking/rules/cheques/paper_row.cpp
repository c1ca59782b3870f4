#include "module/banking/rules/cheques/paper_row.h"
#include "platform/base/dataset.h"

TCekSenetSatiri CekSenetSatiri(TDataSet& Satir)
{
    const auto text = [&](const char* column) { return Satir.FieldByName(column).AsString(); };
    const auto number = [&](const char* column) { return Satir.FieldByName(column).AsInteger(); };
    const auto amount = [&](const char* column) { return Satir.FieldByName(column).AsFloat(); };
    const auto date = [&](const char* column) { return Satir.FieldByName(column).AsDateTime(); };
    const auto letter = [&](const char* column, QChar none) {
        const QString value = text(column).trimmed();
        return value.isEmpty() ? none : value[0];
    };
    return {.SC_NO = text("SC_NO"),
        .SC_ALB_NO = text("SC_ALB_NO"),
        .SC_VERB_NO = text("SC_VERB_NO"),
        .SC_GIRTRH = date("SC_GIRTRH"),
        .SC_CIKTRH = date("SC_CIKTRH"),
        .VADETRH = date("VADETRH"),
        .SC_VERENK = text("SC_VERENK"),
        .SC_YERI = letter("SC_YERI", ' '),
        .SC_SONDUR = letter("SC_SONDUR", ' '),
        .TUTAR = amount("TUTAR"),
        .DOVTIP = number("DOVTIP"),
        .DOVTUT = amount("DOVTUT"),
        .YEDEK3 = number("YEDEK3"),
        .FIRMADOVTUT = amount("FIRMADOVTUT"),
        .PROJE_KODU = text("PROJE_KODU"),
        .PLASIYER_KODU = text("PLASIYER_KODU"),
        .RAPOR_KODU = text("RAPOR_KODU"),
        .RAP_KOD = text("RAP_KOD"),
        .REFKOD = text("REFKOD"),
        .CEKSERI = text("CEKSERI"),
        .YEDEK5 = text("YEDEK5"),
        .YEDEK9 = number("YEDEK9"),
        .GIRIS_BORDRO = letter("GIRIS_BORDRO", 'H'),
        .ONAYTIPI = letter("ONAYTIPI", 'A'),
        .ONAYNUM = number("ONAYNUM")};
}
