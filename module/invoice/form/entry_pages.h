// What stands on the pages of the entry form, for all kinds of documents. The declarations are its design: the layout
// frees what a document does not have (layout), and the parts of the form give the fields their handlers.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/mrp/dialogs/controls/work_order_edit.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/memos.h"
#include "module/ui/controls/picker.h"
#include "module/ui/controls/variant_code.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/grids/str_grid.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/controls/menu.h"

class TEntryPages : public TFormChild {
public:
    using TFormChild::TFormChild;

    // clang-format off
    Own<TXQuery> KalemQ{this, "KalemQ"};
    Own<TDataSource> KalemQDS{this, "KalemQDS"};
    Own<TXQuery> Query{this, "Query"};
    Own<TXQuery> Query2{this, "Query2"};

    Ctl<TPageControl> SayfaKontrol{this, "SayfaKontrol"};
    Ctl<TStatusBar> UstSB{this, "UstSB"};                // which document is open, on every page

    Ctl<TTabSheet> SipTS{SayfaKontrol, "SipTS", {.msg = 2314}};

    Ctl<TTabSheet> UstTS{SayfaKontrol, "UstTS", {.text = "Üst Bilgiler"}};

    Ctl<TGroupBox> _FaturaSabitGrp{UstTS, "_FaturaSabitGrp"};
    Ctl<TEdit> Numara{_FaturaSabitGrp, "Numara", {.label = 1580, .text = "Numara", .chars = 22, .max = 15,
        .button = "NumRehBtn"}};
    Ctl<TComboBox> HareketTuru{_FaturaSabitGrp, "HareketTuru", {.text = "Hareket Türü"}};
    Ctl<TComboBox> CikisYeri{_FaturaSabitGrp, "CikisYeri", {.text = "Çıkış Yeri"}};
    Ctl<TCheckBox> TransDepoSube{_FaturaSabitGrp, "TransDepoSube", {.text = "Şube içi"}};
    Ctl<TComboBox> GidDepo{_FaturaSabitGrp, "GidDepo", {.text = "Gideceği Şube"}};
    Ctl<TEdit> CariKod{_FaturaSabitGrp, "CariKod", {.label = 943, .text = "Cari Kodu", .chars = 22, .max = 15,
        .button = "CariRehBtn"}};
    Ctl<TEdit> DCariKodu{_FaturaSabitGrp, "DCariKodu", {.text = "Cari Kodu", .chars = 22, .max = 30,
        .button = "DCariKoduReh"}};
    Ctl<TKorMaskEdit> Tarih{_FaturaSabitGrp, "Tarih", {.text = "Tarih", .documentDay = true}};
    Ctl<TKorMaskEdit> FatEntTar{_FaturaSabitGrp, "FatEntTar", {.text = "Entegre Tarihi", .documentDay = true}};
    Ctl<TKorMaskEdit> TeslimTarihi{_FaturaSabitGrp, "TeslimTarihi", {.text = "Teslim Tarihi"}};
    Ctl<TKorMaskEdit> fiilitarihi{_FaturaSabitGrp, "fiilitarihi", {.label = 2055, .text = "Fiili Tarih"}};
    Ctl<TKorMaskEdit> DovBTar{_FaturaSabitGrp, "DovBTar", {.text = "Döviz Baz Tarihi"}};
    Ctl<TComboBox> Tipi{_FaturaSabitGrp, "Tipi", {.text = "Tipi"}};
    Ctl<TComboBox> IthIhr_tipi{_FaturaSabitGrp, "IthIhr_tipi", {.text = "İth./İhr. Tipi"}};
    Ctl<TEdit> exportrefnumara{_FaturaSabitGrp, "exportrefnumara", {.text = "İhracat Referans No", .chars = 22, .max = 20}};
    Ctl<TComboBox> OzelKod1{_FaturaSabitGrp, "OzelKod1", {.text = "Özel Kod 1"}};
    Ctl<TEdit> ozelkod1_tablodan{_FaturaSabitGrp, "ozelkod1_tablodan", {.text = "Özel Kod 1", .chars = 22, .max = 1,
        .button = "ozelkod1_tablodanrehbtn"}};
    Ctl<TEdit> OzelKod2{_FaturaSabitGrp, "OzelKod2", {.text = "Özel Kod 2", .chars = 22, .max = 1,
        .button = "Ozelkod2rehbtn"}};
    Ctl<TEdit> Aciklama{_FaturaSabitGrp, "Aciklama", {.text = "Açıklama", .chars = 22, .max = 20}};
    Ctl<TEdit> PlasKod{_FaturaSabitGrp, "PlasKod", {.text = "Plasiyer Kodu", .chars = 22, .max = 8,
        .button = "PlasKodRehBtn"}};
    Ctl<TKorEdit> OdemeKodu{_FaturaSabitGrp, "OdemeKodu", {.text = "Ödeme Kodu", .chars = 22, .max = 8,
        .button = "Odemekodurehbtn"}};
    Ctl<TEdit> ProjeUst{_FaturaSabitGrp, "ProjeUst", {.text = "Proje Kodu", .chars = 22, .max = 15,
        .button = "ProjeUstRehBtn"}};
    Ctl<TCheckBox> Ebelge{_FaturaSabitGrp, "Ebelge", {.text = "E-İrsaliye"}};
    Ctl<TCheckBox> TevkifatIade{_FaturaSabitGrp, "TevkifatIade", {.text = "Tev. İade"}};
    Ctl<TCheckBox> Faturalasmayacak{_FaturaSabitGrp, "Faturalasmayacak", {.text = "Faturalanmayacak"}};
    Ctl<TCheckBox> chbKonaklama{_FaturaSabitGrp, "chbKonaklama", {.text = "Konaklama"}};
    Ctl<TComboBox> cmbHalFat{_FaturaSabitGrp, "cmbHalFat", {.text = "Hal Faturası"}};
    Ctl<TComboBox> cmbSarj{_FaturaSabitGrp, "cmbSarj", {.text = "Şarj"}};
    Ctl<TCheckBox> chbIlac{_FaturaSabitGrp, "chbIlac", {.text = "İlaç"}};
    Ctl<TCheckBox> chbYatirimTesvik{_FaturaSabitGrp, "chbYatirimTesvik", {.text = "Y. Teşvik"}};
    Ctl<TCheckBox> chbIdis{_FaturaSabitGrp, "chbIdis", {.text = "İDİS"}};
    Ctl<TCheckBox> chbHalirsaliye{_FaturaSabitGrp, "chbHalirsaliye", {.text = "Hal İrsaliyesi"}};
    Ctl<TCheckBox> BForm{_FaturaSabitGrp, "BForm", {.text = "B Formu"}};
    Ctl<TEdit> Gib_Numara{_FaturaSabitGrp, "Gib_Numara", {.text = "Resmi Fatura No", .chars = 22, .max = 16}};
    Ctl<TEdit> ambar_fisno{_FaturaSabitGrp, "ambar_fisno", {.text = "Ambar Fiş No", .chars = 22, .max = 15}};
    Ctl<TCheckBox> KDVDahil{_FaturaSabitGrp, "KDVDahil", {.text = "KDV Dahil"}};
    Ctl<TCheckBox> Transit_irs{_FaturaSabitGrp, "Transit_irs", {.text = "Transit İrs."}};
    Ctl<TKorEdit> Bolgf_isk{_FaturaSabitGrp, "Bolgf_isk", {.text = "Bölge Farkı İsk.", .nds = ndstOran}};
    Ctl<TKorEdit> baglantino{_FaturaSabitGrp, "baglantino", {.text = "Bağlantı No"}};
    Ctl<TKorMaskEdit> FiyatTarihi{_FaturaSabitGrp, "FiyatTarihi", {.text = "Fiyat Tarihi"}};

    Ctl<TGroupBox> gbKullanici{_FaturaSabitGrp, "gbKullanici", {.text = "Kullanıcı"}};
    Ctl<TComboBox> cbKulSecim{gbKullanici, "cbKulSecim", {.text = "Seçim", .chars = 14}};
    Ctl<TEdit> KullaniciNo{gbKullanici, "KullaniciNo", {.text = "Kullanıcı No", .chars = 14,
        .button = "KullaniciNoRehBtn"}};
    Ctl<TEdit> kulkodACK{gbKullanici, "kulkodACK"};
    Ctl<TEdit> KulGrupKod{gbKullanici, "KulGrupKod", {.text = "Grup Kodu", .chars = 14, .button = "NRKulGrupKod"}};
    Ctl<TEdit> grKodAck{gbKullanici, "grKodAck"};
    Ctl<TEdit> GrupKulNo{gbKullanici, "GrupKulNo"};

    Ctl<TGroupBox> TeslimatGrp{_FaturaSabitGrp, "TeslimatGrp", {.text = "Teslimat Bilgileri"}};
    Ctl<TEdit> TesKod{TeslimatGrp, "TesKod", {.text = "Kod", .chars = 22, .max = 15, .button = "TesKodRehBtn"}};
    Ctl<TKorDBMemo> TesIsim{TeslimatGrp, "TesIsim", {.text = "İsim"}};
    Ctl<TKorDBMemo> TesAdres{TeslimatGrp, "TesAdres", {.text = "Adres"}};
    Ctl<TEdit> TesIlce{TeslimatGrp, "TesIlce", {.text = "İlçe"}};
    Ctl<TEdit> TesIl{TeslimatGrp, "TesIl", {.text = "İl"}};

    Ctl<TKorEdit> fiyat_artirimi{_FaturaSabitGrp, "fiyat_artirimi", {.text = "Nakliye Katsayısı"}};
    Ctl<TEdit> TOPLUDEPOKODU{_FaturaSabitGrp, "TOPLUDEPOKODU", {.text = "Toplu Depo", .chars = 22, .max = 4,
        .button = "topludeporehbtn"}};
    Ctl<TEdit> TopluGDepo{_FaturaSabitGrp, "TopluGDepo", {.text = "Toplu Giriş Depo", .chars = 22, .max = 4,
        .button = "TopluGDepoRehbtn"}};
    Ctl<TCheckBox> Farklisube{_FaturaSabitGrp, "Farklisube", {.text = "Farklı Şube"}};
    Ctl<TKorEdit> BirimMaliyet{_FaturaSabitGrp, "BirimMaliyet", {.text = "Birim Maliyet", .nds = ndstFiyat}};
    Ctl<TComboBox> Sabitle{_FaturaSabitGrp, "Sabitle", {.text = "Sabitle"}};
    Ctl<TEdit> KalemlereGecEdit{_FaturaSabitGrp, "KalemlereGecEdit", {.chars = -1}};

    Ctl<TGroupBox> CariBilgiGrp{UstTS, "CariBilgiGrp", {.text = "Cari Bilgileri"}};
    Ctl<TEdit> CariIsim{CariBilgiGrp, "CariIsim", {.text = "İsim", .chars = 40}};
    Ctl<TEdit> CariAdres{CariBilgiGrp, "CariAdres", {.text = "Adres", .chars = 40}};
    Ctl<TEdit> CariIlce{CariBilgiGrp, "CariIlce", {.text = "İlçe", .chars = 20}};
    Ctl<TEdit> CariIl{CariBilgiGrp, "CariIl", {.text = "İl", .chars = 20}};
    Ctl<TEdit> CariVergiDairesi{CariBilgiGrp, "CariVergiDairesi", {.text = "Vergi Dairesi", .chars = 20}};
    Ctl<TEdit> CariVergiNo{CariBilgiGrp, "CariVergiNo", {.text = "Vergi No", .chars = 20}};
    Ctl<TEdit> CariTcKimlikNo{CariBilgiGrp, "CariTcKimlikNo", {.text = "TC Kimlik No", .chars = 20}};
    Ctl<TEdit> CariAciklama1{CariBilgiGrp, "CariAciklama1", {.text = "Açıklama 1", .chars = 40}};
    Ctl<TEdit> CariAciklama2{CariBilgiGrp, "CariAciklama2", {.text = "Açıklama 2", .chars = 40}};
    Ctl<TEdit> CariAciklama3{CariBilgiGrp, "CariAciklama3", {.text = "Açıklama 3", .chars = 40}};

    Ctl<TGroupBox> _FaturaEkGrp{UstTS, "_FaturaEkGrp", {.text = "Ek Sahalar"}};
    Ctl<TKorDBMemo> Aciklama1{_FaturaEkGrp, "Aciklama1", {.text = "Açıklama 1"}};
    Ctl<TKorDBMemo> Aciklama2{_FaturaEkGrp, "Aciklama2", {.text = "Açıklama 2"}};
    Ctl<TKorDBMemo> Aciklama3{_FaturaEkGrp, "Aciklama3", {.text = "Açıklama 3"}};
    Ctl<TKorDBMemo> Aciklama4{_FaturaEkGrp, "Aciklama4", {.text = "Açıklama 4"}};
    Ctl<TKorDBMemo> Aciklama5{_FaturaEkGrp, "Aciklama5", {.text = "Açıklama 5"}};
    Ctl<TKorDBMemo> Aciklama6{_FaturaEkGrp, "Aciklama6", {.text = "Açıklama 6"}};
    Ctl<TKorDBMemo> Aciklama7{_FaturaEkGrp, "Aciklama7", {.text = "Açıklama 7"}};
    Ctl<TKorDBMemo> Aciklama8{_FaturaEkGrp, "Aciklama8", {.text = "Açıklama 8"}};
    Ctl<TKorDBMemo> Aciklama9{_FaturaEkGrp, "Aciklama9", {.text = "Açıklama 9"}};
    Ctl<TKorDBMemo> Aciklama10{_FaturaEkGrp, "Aciklama10", {.text = "Açıklama 10"}};
    Ctl<TKorDBMemo> Aciklama11{_FaturaEkGrp, "Aciklama11", {.text = "Açıklama 11"}};
    Ctl<TKorDBMemo> Aciklama12{_FaturaEkGrp, "Aciklama12", {.text = "Açıklama 12"}};
    Ctl<TKorDBMemo> Aciklama13{_FaturaEkGrp, "Aciklama13", {.text = "Açıklama 13"}};
    Ctl<TKorDBMemo> Aciklama14{_FaturaEkGrp, "Aciklama14", {.text = "Açıklama 14"}};
    Ctl<TKorDBMemo> Aciklama15{_FaturaEkGrp, "Aciklama15", {.text = "Açıklama 15"}};
    Ctl<TKorDBMemo> Aciklama16{_FaturaEkGrp, "Aciklama16", {.text = "Açıklama 16"}};
    Ctl<TEdit> KalemlereGecEdit2{_FaturaEkGrp, "KalemlereGecEdit2", {.chars = -1}};

    Ctl<TTabSheet> KosulTS{SayfaKontrol, "KosulTS", {.text = "Koşul Bilgileri"}};

    Ctl<TTabSheet> KalemTS{SayfaKontrol, "KalemTS", {.text = "Kalem Bilgileri"}};
    Ctl<TPageControl> pgKalem{KalemTS, "pgKalem", {.align = alClient}};

    Ctl<TTabSheet> tsClassic{pgKalem, "tsClassic"};

    Ctl<TGroupBox> _KalemGrp{tsClassic, "_KalemGrp"};
    Ctl<TDBKEdit> Kod{_KalemGrp, "Kod", {.text = "Kod", .chars = 16, .max = 35, .button = "KodRehBtn",
        .source = KalemQDS, .field = "STOK_KODU"}};
    Ctl<TKorEdit> Isim{_KalemGrp, "Isim", {.text = "İsim", .chars = 30}};
    Ctl<TDBEsnekYap> dbyapkod{_KalemGrp, "dbyapkod", {.text = "Yap.Kodu", .source = KalemQDS, .field = "YAPKOD"}};
    Ctl<TDBKEdit> Stra_Kosul{_KalemGrp, "Stra_Kosul", {.text = "Koşul Kodu", .button = "Stra_KosulRehbtn",
        .source = KalemQDS, .field = "KOSULKODU"}};
    Ctl<TCheckBox> Stoktan_Ayirma{_KalemGrp, "Stoktan_Ayirma", {.text = "S/B"}};
    Ctl<TDBKEdit> SubeKodu{_KalemGrp, "SubeKodu", {.text = "Şube Kodu", .chars = 5, .button = "SubeKoduRehBtn",
        .source = KalemQDS, .field = "SUBE_KODU"}};
    Ctl<TDBKEdit> STRATESCARI{_KalemGrp, "STRATESCARI", {.text = "Tes.Cari Kod", .button = "STRATesCariRehbtn",
        .source = KalemQDS, .field = "STHAR_CARIKOD"}};
    Ctl<TDBKEdit> TalepNo{_KalemGrp, "TalepNo", {.text = "Talep No", .chars = 15, .button = "TalepNoRehBtn",
        .source = KalemQDS, .field = "AMBAR_KABULNO"}};
    Ctl<TDBComboBox> TalepKont{_KalemGrp, "TalepKont", {.text = "Talep Knt.", .chars = 5, .source = KalemQDS,
        .field = "STRA_IRSKONT"}};
    Ctl<TDBKEdit> IrsaliyeNo{_KalemGrp, "IrsaliyeNo", {.text = "İrsaliye No", .chars = 15, .button = "IrsaliyeNoRehBtn",
        .source = KalemQDS, .field = "IRSALIYE_NO"}};
    Ctl<TComboBox> IrsKont{_KalemGrp, "IrsKont", {.text = "İrs. Knt.", .chars = 5}};
    Ctl<TDBKEdit> SiparisNo{_KalemGrp, "SiparisNo", {.text = "Sipariş No", .chars = 15, .button = "SiparisNoRehBtn",
        .source = KalemQDS, .field = "STHAR_SIPNUM"}};
    Ctl<TDBComboBox> SipKont{_KalemGrp, "SipKont", {.text = "Sip. Knt.", .chars = 5, .source = KalemQDS,
        .field = "STRA_SIPKONT"}};
    Ctl<TKorEdit> IadeFatNo{_KalemGrp, "IadeFatNo", {.text = "İade Fatura No", .button = "IadeFatNoRehBtn"}};
    Ctl<TKorEdit> IadeFatTarih{_KalemGrp, "IadeFatTarih", {.text = "İade Fat. Tarih"}};
    Ctl<TCheckBox> Kesin_Plan{_KalemGrp, "Kesin_Plan", {.text = "Kesin./Plan."}};
    Ctl<TDBKEdit> YuklemeTar{_KalemGrp, "YuklemeTar", {.text = "Yük. Tar.", .chars = 10, .source = KalemQDS,
        .field = "IRSALIYE_TARIH"}};
    Ctl<TDBKEdit> SipTesTar{_KalemGrp, "SipTesTar", {.text = "Sip. Tes. Tar.", .chars = 10, .source = KalemQDS,
        .field = "STHAR_TESTAR"}};
    Ctl<TDBKEdit> AmbarEkAcik{_KalemGrp, "AmbarEkAcik", {.text = "Ek Açıklama", .button = "AmbarEkAcikRehBtn",
        .source = KalemQDS, .field = "EKALAN"}};
    Ctl<TScrollBox> SatAcik{_KalemGrp, "SatAcik"};
    Ctl<TKalemEdit> IsemriNo{_KalemGrp, "IsemriNo", {.text = "İş Emri No", .source = KalemQDS, .field = "IRSALIYE_NO"}};
    Ctl<TDBKEdit> DepoKod{_KalemGrp, "DepoKod", {.text = "Depo", .chars = 4, .button = "DepoKodRehBtn",
        .source = KalemQDS, .field = "DEPO_KODU"}};
    Ctl<TDBKEdit> GDKod{_KalemGrp, "GDKod", {.text = "Giriş Depo", .chars = 4, .button = "GDKodRehBtn",
        .source = KalemQDS, .field = "I_YEDEK8"}};
    Ctl<TDBKEdit> FiiliTar{_KalemGrp, "FiiliTar", {.label = 2055, .text = "Fiili Tarih", .chars = 10,
        .source = KalemQDS, .field = "D_YEDEK10"}};
    Ctl<TComboBox> FarkliBirim{_KalemGrp, "FarkliBirim", {.text = "Birim", .button = "FarkliBirimRehBtn"}};
    Ctl<TDBKEdit> EkAlan1{_KalemGrp, "EkAlan1", {.text = "Ek Alan 1", .source = KalemQDS, .field = "EKALAN"}};
    Ctl<TDBNumber> Miktar{_KalemGrp, "Miktar", {.text = "Miktar", .chars = 9, .nds = ndstMiktar, .source = KalemQDS,
        .field = "STHAR_GCMIK"}};
    Ctl<TDBNumber> Miktar2{_KalemGrp, "Miktar2", {.text = "Miktar 2", .chars = 9, .nds = ndstMiktar, .source = KalemQDS,
        .field = "STHAR_GCMIK2"}};
    Ctl<TDBNumber> Malfazlasi{_KalemGrp, "Malfazlasi", {.text = "Mal Fazlası", .chars = 8, .nds = ndstMiktar,
        .source = KalemQDS, .field = "STHAR_MALFISK"}};
    Ctl<TDBNumber> KoliMalFazlasi{_KalemGrp, "KoliMalFazlasi", {.text = "Koli Mal F.", .nds = ndstMiktar,
        .source = KalemQDS, .field = "KKMALF"}};
    Ctl<TComboBox> FiyatTipi{_KalemGrp, "FiyatTipi", {.text = "Fiyat Tipi"}};
    Ctl<TComboBox> FiyatBirimi{_KalemGrp, "FiyatBirimi", {.text = "Fiyat Birimi"}};
    Ctl<TDBKEdit> DovTip{_KalemGrp, "DovTip", {.text = "Döviz", .chars = 4, .button = "DovTipRehBtn",
        .source = KalemQDS, .field = "STHAR_DOVTIP"}};
    Ctl<TDBNumber> DovFiyat{_KalemGrp, "DovFiyat", {.text = "Döv. Fiyat", .chars = 10, .nds = ndstDovFiyat,
        .source = KalemQDS, .field = "STHAR_DOVFIAT"}};
    Ctl<TKorEdit> DovKur{_KalemGrp, "DovKur", {.text = "Kur", .chars = 8, .nds = ndstKur}};
    Ctl<TDBNumber> Fiyat{_KalemGrp, "Fiyat", {.text = "Fiyat", .chars = 10, .nds = ndstFiyat, .source = KalemQDS,
        .field = "STHAR_BF"}};
    Ctl<TKorEdit> dovOTVFiyat{_KalemGrp, "dovOTVFiyat", {.text = "Döv. Özel Fiyat", .nds = ndstDovFiyat}};
    Ctl<TDBNumber> OTVFiyat{_KalemGrp, "OTVFiyat", {.text = "ÖTV Alış Fiyatı", .nds = ndstFiyat,
        .button = "OTVFiyatRehBtn", .source = KalemQDS, .field = "OTVFIYAT"}};
    Ctl<TDBNumber> IadeMlyt{_KalemGrp, "IadeMlyt", {.text = "İade Maliyeti", .nds = ndstFiyat, .source = KalemQDS,
        .field = "STHAR_IAF"}};
    Ctl<TCheckBox> Tutarmi{_KalemGrp, "Tutarmi", {.text = "Y/T"}};
    Ctl<TKorEdit> IskDovTip{_KalemGrp, "IskDovTip", {.text = "İsk.Döv.Tip", .chars = 3}};
    Ctl<TKorEdit> Iskonto1{_KalemGrp, "Iskonto1", {.text = "İsk. 1", .chars = 6, .nds = ndstOran}};
    Ctl<TDBKEdit> Iskonto1tip{_KalemGrp, "Iskonto1tip", {.text = "İsk. 1 Tipi", .button = "Iskonto1tiprehbtn",
        .source = KalemQDS, .field = "SATISK1TIP"}};
    Ctl<TDBNumber> Iskonto2{_KalemGrp, "Iskonto2", {.text = "İsk. 2", .chars = 6, .nds = ndstOran, .source = KalemQDS,
        .field = "STHAR_SATISK2"}};
    Ctl<TDBKEdit> Iskonto2tip{_KalemGrp, "Iskonto2tip", {.text = "İsk. 2 Tipi", .button = "Iskonto2tiprehbtn",
        .source = KalemQDS, .field = "SATISK2TIP"}};
    Ctl<TDBNumber> iskonto3{_KalemGrp, "iskonto3", {.text = "İsk. 3", .chars = 6, .nds = ndstOran, .source = KalemQDS,
        .field = "STRA_SATISK3"}};
    Ctl<TDBKEdit> Iskonto3tip{_KalemGrp, "Iskonto3tip", {.text = "İsk. 3 Tipi", .button = "Iskonto3tiprehbtn",
        .source = KalemQDS, .field = "SATISK3TIP"}};
    Ctl<TDBNumber> Iskonto4{_KalemGrp, "Iskonto4", {.text = "İsk. 4", .chars = 6, .nds = ndstOran, .source = KalemQDS,
        .field = "STRA_SATISK4"}};
    Ctl<TDBKEdit> Iskonto4Tip{_KalemGrp, "Iskonto4Tip", {.text = "İsk. 4 Tipi", .button = "Iskonto4tiprehbtn",
        .source = KalemQDS, .field = "SATISK4TIP"}};
    Ctl<TDBNumber> iskonto5{_KalemGrp, "iskonto5", {.text = "İsk. 5", .chars = 6, .nds = ndstOran, .source = KalemQDS,
        .field = "STRA_SATISK5"}};
    Ctl<TDBKEdit> Iskonto5Tip{_KalemGrp, "Iskonto5Tip", {.text = "İsk. 5 Tipi", .button = "Iskonto5tiprehbtn",
        .source = KalemQDS, .field = "SATISK5TIP"}};
    Ctl<TDBNumber> iskonto6{_KalemGrp, "iskonto6", {.text = "İsk. 6", .chars = 6, .nds = ndstOran, .source = KalemQDS,
        .field = "STRA_SATISK6"}};
    Ctl<TDBKEdit> Iskonto6tip{_KalemGrp, "Iskonto6tip", {.text = "İsk. 6 Tipi", .button = "Iskonto6tiprehbtn",
        .source = KalemQDS, .field = "SATISK6TIP"}};
    Ctl<TDBNumber> SatKDV{_KalemGrp, "SatKDV", {.text = "KDV", .chars = 5, .nds = ndstOran, .source = KalemQDS,
        .field = "STHAR_KDV"}};
    Ctl<TKorEdit> kdvTutar{_KalemGrp, "kdvTutar", {.text = "KDV Tutar", .nds = ndstTutar}};
    Ctl<TDBKEdit> MuhasebeKodu{_KalemGrp, "MuhasebeKodu", {.text = "Muhasebe Kodu", .button = "MuhasebeKoduRehBtn",
        .source = KalemQDS, .field = "MUH_KODU"}};
    Ctl<TEdit> Muhisim{_KalemGrp, "Muhisim", {.text = "Hesap Adı"}};
    Ctl<TDBKEdit> Proje{_KalemGrp, "Proje", {.text = "Proje Kodu", .button = "ProjeRehBtn", .source = KalemQDS,
        .field = "PROJE_KODU"}};
    Ctl<TDBKEdit> stra_PlasKod{_KalemGrp, "stra_PlasKod", {.text = "Plasiyer Kodu", .button = "stra_PlasKodRehBtn",
        .source = KalemQDS, .field = "PLASIYER_KODU"}};
    Ctl<TDBKEdit> MuhRefKod{_KalemGrp, "MuhRefKod", {.text = "Muh.Ref.Kod", .button = "MuhRefKodRehBtn",
        .source = KalemQDS, .field = "S_YEDEK1"}};
    Ctl<TDBKEdit> EkAlan2{_KalemGrp, "EkAlan2", {.text = "Ek Alan 2", .button = "EkAlan2Rhb"}};
    Ctl<TDBKEdit> Odegun{_KalemGrp, "Odegun", {.text = "Vade Gün", .chars = 5, .source = KalemQDS,
        .field = "STHAR_ODEGUN"}};
    Ctl<TDBKEdit> vadetar{_KalemGrp, "vadetar", {.text = "Vade Tarihi", .chars = 10, .source = KalemQDS,
        .field = "VADE_TARIHI"}};
    Ctl<TKorEdit> Bolgef{_KalemGrp, "Bolgef", {.text = "Nakliye İsk.", .chars = 8, .nds = ndstOran}};
    Ctl<TCheckBox> SatsipOlus{_KalemGrp, "SatsipOlus", {.text = "Sat.Sip."}};
    Ctl<TKorEdit> saticikodu{_KalemGrp, "saticikodu", {.text = "Satıcı Kodu", .button = "saticikodurehbtn"}};
    Ctl<TKorEdit> KunyeNo{_KalemGrp, "KunyeNo", {.text = "Künye No"}};
    Ctl<TKorEdit> MalSahibi{_KalemGrp, "MalSahibi", {.text = "Mal Sahibi"}};
    Ctl<TKorEdit> MalSahibiTCKN{_KalemGrp, "MalSahibiTCKN", {.text = "Mal Sahibi TCKN"}};
    Ctl<TKorEdit> SarjSeri{_KalemGrp, "SarjSeri", {.text = "Şarj Seri", .max = 50}};
    Ctl<TKorEdit> KalemIstisnaKod{_KalemGrp, "KalemIstisnaKod", {.text = "İstisna Kodu", .chars = 5,
        .button = "KalemIstisnaKodRehBtn"}};
    Ctl<TKorEdit> gekapTutar{_KalemGrp, "gekapTutar", {.text = "Gekap Tutarı", .nds = ndstTutar}};
    Ctl<TKorEdit> gekapAmbTutar{_KalemGrp, "gekapAmbTutar", {.text = "Gekap Ambalaj Tutarı", .nds = ndstTutar}};
    Ctl<TKorEdit> stopajOran{_KalemGrp, "stopajOran", {.text = "Stopaj Oranı", .nds = ndstOran}};
    Ctl<TKorEdit> KonVerOran{_KalemGrp, "KonVerOran", {.text = "Kon. Ver. Oranı", .nds = ndstOran}};
    Ctl<TCheckBox> chbTevHesapla{_KalemGrp, "chbTevHesapla", {.text = "Tevkifat Hesaplansın"}};
    Ctl<TKorEdit> edtsevksubedepo{_KalemGrp, "edtsevksubedepo", {.text = "Şube Depo Kodu",
        .button = "edtsevksubeDeporeh"}};
    Ctl<TCheckBox> chkMusSevk{_KalemGrp, "chkMusSevk", {.text = "Müşteriye Sevk"}};
    Ctl<TCheckBox> kaplama{_KalemGrp, "kaplama", {.text = "Kaplama"}};
    Ctl<TKorEdit> DiibNo{_KalemGrp, "DiibNo", {.text = "Satıcı DİİB No"}};
    Ctl<TKorEdit> aliciDIIBNo{_KalemGrp, "aliciDIIBNo", {.text = "Alıcı DİİB No"}};
    Ctl<TKorEdit> dovtutar{_KalemGrp, "dovtutar", {.text = "Döv. Tutar", .nds = ndstDovTutar}};
    Ctl<TKorEdit> Tutar{_KalemGrp, "Tutar", {.text = "Tutar", .chars = 12, .nds = ndstTutar}};
    Ctl<TEdit> KalemEkleDuzeltEdit{_KalemGrp, "KalemEkleDuzeltEdit", {.chars = -1}};
    Ctl<TLabel> Aciklamalar{_KalemGrp, "Aciklamalar"};

    Ctl<TGroupBox> _KalemDetGrp{tsClassic, "_KalemDetGrp"};
    Ctl<TKorEdit> TopMik{_KalemDetGrp, "TopMik", {.text = "Toplam Miktar", .nds = ndstMiktar}};
    Ctl<TComboBox> SipNoList{_KalemDetGrp, "SipNoList", {.text = "Siparişler"}};
    Ctl<TComboBox> IrsNoList{_KalemDetGrp, "IrsNoList", {.text = "İrsaliyeler"}};
    Ctl<TComboBox> TalepNoList{_KalemDetGrp, "TalepNoList", {.text = "Talepler"}};
    Ctl<TKorEdit> SBakiye{_KalemDetGrp, "SBakiye", {.text = "Stok Bakiye", .nds = ndstMiktar}};

    Ctl<TGroupBox> KalemGosterGrp{tsClassic, "KalemGosterGrp", {.text = "Kalemlerin Listesi"}};
    Ctl<TPageControl> PageControl1{KalemGosterGrp, "PageControl1"};

    Ctl<TTabSheet> tsItems{PageControl1, "tsItems"};
    Ctl<TStrGrid> KalemListesi{tsItems, "KalemListesi", {.align = alClient}};

    Ctl<TStatusBar> MesajSB{KalemTS, "MesajSB"};

    Ctl<TTabSheet> KayitTS{SayfaKontrol, "KayitTS", {.text = "Toplamlar"}};

    Ctl<TTabSheet> VadelereBolTS{SayfaKontrol, "VadelereBolTS", {.text = "Vade Günleri"}};

    Ctl<TTabSheet> IrsFatlastirTS{SayfaKontrol, "IrsFatlastirTS", {.msg = 1659}};
    // clang-format on
};
