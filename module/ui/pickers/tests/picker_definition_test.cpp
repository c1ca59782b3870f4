/*
 * Checks that picker definitions and saved picker states survive being written as XML and read
 * back, and that damaged input is refused. One definition is built in memory, written, loaded and
 * written again; small XML fragments then test defaults and errors. The last part ties a saved
 * state to its definition through a hash. CHECK and CHECK_RAISES report into failures, which
 * becomes the exit code.
 */
#include "module/ui/pickers/picker_definition.h"
#include "platform/base/check.h"
#include "platform/base/errors.h"

int main()
{
    TKorvanRehberType definition{.Baslik = "Stoklar & \"reçeteler\"", .Rehber = {}};
    TRehberType& list = definition.Add();
    // The line break, the < and the quotes must come back unchanged, because the SQL is compared
    // after loading.
    list.SQL = "SELECT STOK_KODU,\r\n STOK_ADI FROM STSABIT WHERE X <> 'a'";
    list.Numara = "STK";
    list.NDSModulNo = 1;
    list.VeriTabani = {.AktifVT = false, .VTTip = dtOracle, .VTSunucuAdi = "sunucu", .VTAdi = {}, .VTKullanici = {}};
    list.Kolonlar = {.GeriyeDonus = "STOK_KODU",
        .IlkSiralama = "STOK_ADI",
        .IlkSiralamaType = fsrtDesc,
        .Kolon = {{.Adi = "Distinct STOK_KODU", .Baslik = "Kod", .SahaTipi = TFieldType(23)},
            {.Adi = "BAKIYE", .Baslik = "Bakiye", .SahaTipi = ftFloat, .Arama = false, .NDSTipi = ndstMiktar}}};
    list.Aksiyonlar = {{.ID = 2, .Caption = "Aç", .AktifSatir = true, .params = {{"FATIRS_NO", {}}, {{}, "7"}}}};
    definition.Add().type = NldvSystem;
    const QString xml = definition.XML();
    // The text is already decoded, so the encoding named in the declaration must not upset the
    // loader.
    const TKorvanRehberType read = LoadKorvanRehber("<?xml version=\"1.0\" encoding=\"windows-1254\"?>" + xml);
    CHECK(read.XML() == xml && read.Rehber.size() == 2 && read.Rehber[0]->SQL == list.SQL);
    // FieldName drops the leading Distinct: "Distinct STOK_KODU" gives STOK_KODU.
    CHECK(read.Rehber[0]->Kolonlar.Kolon[0].FieldName() == "STOK_KODU"
        && read.Rehber[0]->Aksiyonlar[0].params[1].DefaultValue == "7");

    // What others wrote: any order of attributes, unknown parts, what is missing takes its default.
    const auto lists = [](const QString& inside) {
        return LoadKorvanRehber("<KorvanRehber><Neu/><Rehber>" + inside + "</Rehber></KorvanRehber>").Rehber.at(0);
    };
    // Unreadable values fall back here: abc sorts ascending and width x becomes 0, while TRUE
    // counts as true in capitals.
    const auto bare = lists("<Kolonlar IlkSiralamaType='abc'><Kolon Arama='TRUE' ColWidth='x' SahaTipi='3' "
                            "Adi='A'/></Kolonlar><Anderes><Kolon/></Anderes>");
    CHECK(bare->OtoDegistir && bare->NDSModulNo == -1 && bare->CustomizationId == -1 && bare->type == 0
        && bare->VeriTabani.AktifVT);
    CHECK(bare->Kolonlar.IlkSiralamaType == fsrtAsc && bare->Kolonlar.Kolon.at(0).ColWidth == 0
        && bare->Kolonlar.Kolon[0].Arama);
    // Unlike a bad ColWidth, these raise; the last one is an element that is not closed.
    for (const char* damaged :
        {"<Kolonlar><Kolon Arama='true'/></Kolonlar>", "<Kolonlar><Kolon Arama='yes' SahaTipi='1'/></Kolonlar>",
            "<Aksiyonlar><Aksiyon ID='x'/></Aksiyonlar>", "<Kolonlar>"})
        CHECK_RAISES(EKorvanWarning, lists(damaged));
    CHECK_RAISES(EKorvanWarning, LoadKorvanRehber("select 1"));
    // Well-formed XML is still refused when its root is not KorvanRehber.
    CHECK_RAISES(EKorvanWarning, LoadKorvanRehber("<Rehber/>"));

    const TKorvanRehberSonBilgiType state{.WinLeft = 5,
        .WinWidth = 600,
        .SolAlanGenislik = 226,
        .XMLHash = DefinitionHash(list),
        .Sahalar = {{fsrtDesc, fsearchLike, 120}, {}}};
    const auto again = LoadKorvanRehberSonBilgi(state.XML());
    CHECK(again.XML() == state.XML() && again.Sahalar.at(0).SearchType == fsearchLike);
    CHECK_RAISES(EKorvanWarning, LoadKorvanRehberSonBilgi("<KorvanRehberSonBilgi/>"));
    // One added space is enough to change the hash, so a state can be told from one saved for
    // another SQL.
    list.SQL += ' ';
    CHECK(DefinitionHash(list) != state.XMLHash);
    return failures;
}
