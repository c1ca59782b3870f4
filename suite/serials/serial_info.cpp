// Stands for the suite's viewer of a serial: where it came from and where it went.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/pickers/grid_box.h"
#include "platform/system/suite_libraries.h"

// The query splits the one quantity column by GCKOD: a row of 5 with 'G' shows 5 under GIRIS and
// nothing under CIKIS, so each direction gets its own column and its own sum in the footer. Rows
// of one date are put in order by INCKEYNO.
static void ShowSerialMovements(TBasisClass&, const QString& stock, const QString& serial)
{
    TKorGridBoxParams box{.Caption = Msg(24049, "Movements of a serial") + " - " + stock + " / " + serial,
        .SQL = Sql("SELECT TARIH, BELGENO, HARACIK, DEPOKOD, CASE GCKOD WHEN 'G' THEN MIKTAR END GIRIS,"
                   " CASE GCKOD WHEN 'C' THEN MIKTAR END CIKIS FROM SERITRA WHERE STOK_KODU = %1 AND SERI_NO = %2"
                   " ORDER BY TARIH, INCKEYNO",
            stock, serial),
        .Columns = {{.Caption = "#503", .FieldName = "TARIH", .FieldType = ftDateTime, .PropertiesType = ptDate},
            {.Caption = "#1758", .FieldName = "BELGENO", .Width = 140},
            {.Caption = "#1121", .FieldName = "HARACIK", .Width = 110}, {.Caption = "#508", .FieldName = "DEPOKOD"}},
        .Width = 680,
        .Height = 340,
        .ShowButtons = false,
        .DblClkOk = false};
    // The two quantity columns differ in field and title alone, so they are built here and follow
    // the four fixed ones. The field names must match the aliases GIRIS and CIKIS of the query.
    for (const auto& [field, title] : {std::pair{"GIRIS", Msg(4, 1878, "In")}, {"CIKIS", Msg(4, 1879, "Out")}})
        box.Columns.push_back({.Caption = title,
            .FieldName = field,
            .FieldType = ftFloat,
            .PropertiesType = ptDouble,
            .NDSType = ndstMiktar,
            .FooterKind = fkSum});
    ShowKorGridBox(box);
}

// The comma makes the call part of a static's initialiser, so the viewer is registered while the
// statics are set up.
static const bool serialInfoRegistered = (RegisterExport("GenelServis", "ShowSeriInfo", ShowSerialMovements), true);
