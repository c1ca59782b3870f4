/*
 * Loads a waybill that lies in the API tables and lends it the shape a print design expects.
 * BulveGetir must run first: it reads the header row, then the lines and notes that point to it,
 * and fills UstBilgiler, Kalemler and Notes. DesignData works from those three; it copies header
 * and lines into a temporary TGnlFat, so that the routine that names the fields of saved waybills
 * can serve here too.
 */
#include "module/edoc/engine/despatch/api_waybill.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/ubl/design_values.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/designs/design_data.h"

namespace {
TPartyCard ApiCustomerOf(const CachedRows& row)
{
    const auto text = [&](const QString& column) { return row.Text("CUST_CARI_" + column); };
    return {.Isim = text("ISIM"),
        .Vergi_Numarasi = text("VERGINUMARASI"),
        .TCKimlikNo = text("TCKIMLIKNO"),
        .Vergi_Dairesi = text("VERGIDAIRESI"),
        .Adres = text("ADRES"),
        .Ilce = text("ILCE"),
        .Il = text("IL"),
        .PostaKodu = text("POSTAKODU"),
        .UlkeKodu = text("ULKEKODU"),
        .Eposta = text("EPOSTA")};
}

TEIrsEkBilgiler ApiShipmentOf(const CachedRows& row)
{
    const auto text = [&](const QString& column) { return row.Text("SHIP_" + column); };
    // The trailer columns have no underscore after SHIP, so they are read by their full names;
    // through text, DORSEPLAKA1 would become SHIP_DORSEPLAKA1.
    return {
        .LICENSEPLATEID = text("LICENSEPLATEID"),
        .CARRIERVKN = text("CARRIERVKN"),
        .CARRIERNAME = text("CARRIERNAME"),
        .CARRIERSUBCITY = text("CARRIERSUBCITY"),
        // Some programs fill only the district.
        .CARRIERCITY = text(row.IsNull("SHIP_CARRIERCITY") ? "CARRIERSUBCITY" : "CARRIERCITY"),
        .CARRIERCOUNTRY = text("CARRIERCOUNTRY"),
        .DPERSON1FIRSTNAME = text("DPERSON1FIRSTNAME"),
        .DPERSON1FAMILYNAME = text("DPERSON1FAMILYNAME"),
        .DPERSON1TITLE = text("DPERSON1TITLE"),
        .DPERSON1NID = text("DPERSON1NID"),
        .DPERSON2FIRSTNAME = text("DPERSON2FIRSTNAME"),
        .DPERSON2FAMILYNAME = text("DPERSON2FAMILYNAME"),
        .DPERSON2TITLE = text("DPERSON2TITLE"),
        .DPERSON2NID = text("DPERSON2NID"),
        .DPERSON3FIRSTNAME = text("DPERSON3FIRSTNAME"),
        .DPERSON3FAMILYNAME = text("DPERSON3FAMILYNAME"),
        .DPERSON3TITLE = text("DPERSON3TITLE"),
        .DPERSON3NID = text("DPERSON3NID"),
        .SEVKTAR = row.Date("SHIP_SEVKTAR"),
        .DORSEPLAKA1 = row.Text("SHIPDORSEPLAKA1"),
        .DORSEPLAKA2 = row.Text("SHIPDORSEPLAKA2"),
        .DORSEPLAKA3 = row.Text("SHIPDORSEPLAKA3"),
    };
}

TEIrsaliyeKalem ApiWaybillLineOf(const CachedRows& rows, int i)
{
    return {.Sira = rows.Integer("SIRA", i),
        .StokKodu = rows.Text("STOK_KODU", i),
        .StokAdi = rows.Text("STOK_ADI", i),
        .OlcuBr = rows.Text("OLCUBR", i),
        .Stra_GCMik = rows.Float("STRA_GCMIK", i),
        .Stra_BF = rows.Float("STRA_BF", i),
        .SiparisNo = rows.Text("SIPARISNO", i),
        .SiparisTarih = rows.Date("SIPARIS_TARIH", i),
        .SipKont = rows.Integer("SIPKONT", i)};
}
}

// The members change only once the header row is found; on false they keep what they held before.
// On success the lines and notes are replaced, so one object can load several waybills in turn.
bool TGnlEIrsaliye::BulveGetir(int incKeyNo)
{
    const std::string key = std::to_string(incKeyNo);
    // The key alone is not enough: the kind's letter must match FTIRSIP too, so the key of a
    // waybill of another kind counts as not found.
    const CachedRows header(Database().run(
        "Select * From TBLEIRSMAS Where INCKEYNO = $1 And FTIRSIP = $2", {key, std::string(1, AltFatKod[Altfat])}));
    if (!header.Found())
        return false;
    UstBilgiler = {.IncKeyNo = incKeyNo,
        .FatirsNo = header.Text("FATIRS_NO"),
        .CariKod = header.Text("CARIKOD"),
        .Tarih = header.Date("TARIH"),
        .DovizTip = header.Integer("DOVIZTIP"),
        .GenelToplam = header.Float("GENELTOPLAM"),
        .Cust = ApiCustomerOf(header),
        .Ship = ApiShipmentOf(header)};

    // SIRA decides the order and INCKEYNO settles ties: of two lines with SIRA 1 and keys 8 and 5,
    // the one with 5 comes first. The position reached here is the index by which the design is
    // later asked for a line's fields.
    const CachedRows lines(
        Database().run("Select * From TBLEIRSKALEM Where EIRSMASINC = $1 Order By SIRA, INCKEYNO", {key}));
    Kalemler.clear();
    for (int i = 0; i < lines.RowCount(); i++)
        Kalemler.push_back(ApiWaybillLineOf(lines, i));

    const CachedRows notes(Database().run("Select * From TBLEIRSNOTES Where EIRSMASINC = $1 Order By INCKEYNO", {key}));
    Notes.clear();
    for (int i = 0; i < notes.RowCount(); i++)
        Notes.push_back({notes.Text("DESCRIPTION", i), notes.Text("NOTE", i)});
    return true;
}

// The designs are those of saved waybills and may name any of their fields, so they are shown one.
TDesignData TGnlEIrsaliye::DesignData() const
{
    // A scratch document that lives only for this call. Just the fields set below come from the
    // API tables; the others keep what the constructor gave them.
    TGnlFat shown(nullptr, GetFatParam(Altfat), Altfat, true, nullptr);
    shown.Ust.FatIrs_No = shown.Ust.Gib_Fatirs_No = UstBilgiler.FatirsNo;
    shown.Ust.Tarih = UstBilgiler.Tarih;
    shown.Ust.GenelToplam = UstBilgiler.GenelToplam;
    shown.Ust.Cari = CustomerOfCard(UstBilgiler.CariKod, UstBilgiler.Cust);
    shown.EIrsEkBilgiler = UstBilgiler.Ship;
    for (const TEIrsaliyeKalem& row : Kalemler) {
        TGnlKalem& line = *shown.FGnlKalemler.KlmList().emplace_back(std::make_unique<TGnlKalem>());
        line.STra_KOD = row.StokKodu;
        line.MALADI = row.StokAdi;
        // Place 1 is the main unit; an API line has no other.
        line.OBR[1] = row.OlcuBr;
        line.STra_GCMIK = row.Stra_GCMik;
        line.STra_BF = row.Stra_BF;
        line.STra_SIPNUM = row.SiparisNo;
    }
    TDesignData data = EDocDesignDataOf(shown);
    // Added after the conversion, since shown does not carry the notes. Only the text goes in; the
    // Description is not offered to the design.
    for (const TEIrsaliyeNote& note : Notes)
        data.Lists["Notlar"].push_back({{"Not", note.Note}});
    return data;
}
