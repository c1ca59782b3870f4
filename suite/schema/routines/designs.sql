-- Brings a design that comes with the program. One that the company has changed stays as it is.
create or replace procedure ship_design(module int, name text, description text, body text) language sql as $$
    insert into tbldizaynsabit as stored (dizayntipi, dznadi, dznacik, grsdzn, metin, orijinal)
    values (module, name, description, case when body like '<%' then 'H' else 'E' end, body, md5(body))
    on conflict (dizayntipi, dznadi, sube_kodu) do update set metin = excluded.metin, orijinal = excluded.orijinal
    where md5(stored.metin) = stored.orijinal
$$;

-- Trade documents. Their fields are made in module/reports/rules/print/document_fields.cpp.
do $designs$
declare
    head text := $d$page 210 297 15 10 10 10
font 8.5

band head
column 0 108
  picture 50 18 "{Firma.Logo}"
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
  text "{Firma.Adres}"
  text "[{Firma.Ilce} / ]{Firma.Il}"
  text "[Vergi Dairesi: {Firma.VergiDairesi}    ][VKN: {Firma.VKN}    ][TCKN: {Firma.TCKN}]"
  text "[{Firma.Telefon}    ][{Firma.EPosta}    ]{Firma.Web}"
  text if=Firma.SicilNo "Ticaret Sicil No: {Firma.SicilNo}[ ({Firma.SicilYeri})]"
  space 4
  text bold size=7 color=566173 if=Cari.Kod "{CariRolu:upper}"
  rule color=8A94A3 if=Cari.Kod
  space 0.8
  text bold size=10 "{Cari.Unvan}"
  text "{Cari.Adres}"
  text "[{Cari.PostaKodu} ][{Cari.Ilce} / ]{Cari.Il}"
  text "[Vergi Dairesi: {Cari.VergiDairesi}    ][VKN: {Cari.VKN}    ][TCKN: {Cari.TCKN}]"
  text "Kodu: {Cari.Kod}" if=CariDegil
  text "Cari Kodu: {Cari.Kod}" unless=CariDegil
  space 1.5 if=Teslim.Kod
  text "Teslim Yeri: {Teslim.Unvan}[, {Teslim.Adres}][ {Teslim.Ilce}][ / {Teslim.Il}]" if=Teslim.Kod
column 117 68
  text bold size=14 right "{Baslik:upper}"
  text bold right color=B3261E if=Iade "İADE"
  text bold right color=B3261E if=Kaydedilmedi "KAYDEDİLMEMİŞ BELGE"
  text bold right color=B3261E if=Onaylanmadi "ONAYLANMAMIŞ BELGE"
  text bold right color=B3261E "{EBelgeUyarisi:upper}"
  space 2
  barcode qr 26 26 right "{Karekod}"
  space 1.5 if=Karekod
  grid 30 *r
  row bold "Resmî Belge No" "{ResmiNo}"
  row bold unless=ResmiNo "Belge No" "{No}"
  row if=ResmiNo "Belge No" "{No}"
  row "Tarih" "{Tarih}"
  row "Düzenleme Saati" "{Saat:time}"
  row "Vade Tarihi" "{Vade}"
  row "Teslim Tarihi" "{TeslimTarihi}"
  row "Fiilî Sevk Tarihi" "{SevkTarihi}"
  row "Sevk Zamanı" "{SevkZamani:datetime}"
  row "Araç Plakası" "{Plaka}"
  row unless=Plaka "Araç Plakası" "{AracPlakasi}"
  row "Taşıyıcı" "{Tasiyici}"
  row "Şoför" "{Sofor}"
  row "Proje" "{Proje}"
  row "Döviz / Kur" "{Doviz} / {Kur}" if=Doviz
  text right size=7 "ETTN: {Ettn}"
below
space 3
$d$;

    priced text := $d$grid 8r 24 * 18r 11 23r 15r 11r 25r
row bold fill=ECEEF2 pad=1.2 "No" "Kod" "Mal / Hizmet" "Miktar" "Birim" "Birim Fiyat" "İskonto" "KDV" "Tutar"
rule

band line Kalemler
row pad=1 "{Sira}" "{Kod}" "{Ad}[\n{Yapilandirma}][\n{Not}][\nMal fazlası: {MalFazlasi}][\n{DovizFiyat} {Doviz}]" "{Miktar}" "{Birim}" "{Fiyat}" "{Iskonto}" "%{KdvOrani}" "{Tutar}"
rule color=C8CCD2

band carried
grid *r 25r
row italic pad=1 always "Nakli Yekûn" "{Nakil.Tutar}"
rule

band closing
space 3
column 0 100
  grid 20 28r 28r
  row bold fill=ECEEF2 pad=0.8 if=Kdv "KDV Oranı" "Matrah" "KDV"
  row pad=0.6 each=Kdvler if=Kdv "%{Oran}" "{Matrah}" "{Tutar}"
  space 3 if=Kdv
  text bold "Yalnız {Yaziyla}"
  space 2
  text if=KdvDahil "Birim fiyatlara KDV dahildir."
  text if=IhracKayitli "İhraç kayıtlı teslimdir; vergiler tahsil edilmemiştir."
  text "İstisna: {Istisna}"
  text "İrsaliye: {Irsaliyeler}"
  text bold if=IrsaliyeYerine "İrsaliye yerine geçer."
  text "Sipariş: {Siparisler}"
  text "İade edilen fatura: {IadeEdilenler}"
  text each=Vadeler "Vade {Vade}: {Tutar}"
  text "{Aciklama}"
  text each=Notlar "{Not}"
column 107 78
  grid * 30r
  row pad=0.6 if=KdvDahil "KDV Dahil Satır Toplamı" "{SatirToplami}"
  row pad=0.6 always "Brüt Toplam" "{Brut}"
  row pad=0.6 "Mal Fazlası İskontosu" "{MalFazlasiIskontosu}"
  row pad=0.6 "Satır İskontosu" "{SatirIskontosu}"
  row pad=0.6 each=GenelIskontolar "Genel İskonto[ %{Oran}]" "{Tutar}"
  rule color=8A94A3
  row pad=0.6 always "Ara Toplam" "{AraToplam}"
  row pad=0.6 each=EkMaliyetler "{Ad}" "{Tutar}"
  row pad=0.6 "ÖTV" "{Otv}"
  row pad=0.6 "GEKAP" "{Gekap}"
  row pad=0.6 always "Hesaplanan KDV" "{Kdv}"
  row pad=0.6 "Yuvarlama" "{Yuvarlama}"
  rule color=8A94A3 if=KesintiVar
  row pad=0.6 if=KesintiVar "Vergiler Dahil Toplam" "{VergilerDahil}"
  row pad=0.6 each=Kesintiler "{Ad}" "{Tutar}"
  row pad=0.6 "ÖTV Tevkifatı" "{OtvTevkifati}"
  row pad=0.6 "Tahsil Edilmeyen Vergi" "{TahsilEdilmeyen}"
  space 0.5
  row bold size=10 fill=ECEEF2 pad=1.2 always "Ödenecek Tutar ({ParaBirimi})" "{Odenecek}"
  row pad=0.6 if=DovizToplam "Döviz Tutarı ({Doviz})" "{DovizToplam}"
below
$d$;

    payable text := $d$space 2
text "[{Firma.Banka}   ]IBAN: {Firma.IBAN}"
$d$;

    goods text := $d$grid 8r 32 * 24r 12 22r
row bold fill=ECEEF2 pad=1.2 "No" "Kod" "Malın Cinsi" "Miktar" "Birim" "Depo"
rule

band line Kalemler
row pad=1 "{Sira}" "{Kod}" "{Ad}[\n{Yapilandirma}][\n{Not}]" "{Miktar}" "{Birim}" "{Depo}[ → {GirisDeposu}]"
rule color=C8CCD2

band closing
space 3
text "Toplam {KalemAdedi} kalemdir."
text "Sipariş: {Siparisler}"
text "{Aciklama}"
text each=Notlar "{Not}"
$d$;

    handed text := $d$space 6
grid *c *c *c
row frame height=24 pad=1.2 "Düzenleyen\n{Duzenleyen}" "Teslim Eden" "Teslim Alan" always
$d$;

    signed text := $d$space 6
grid *c *c
row frame height=22 pad=1.2 "Teslim Eden" "Teslim Alan"
$d$;

    agreed text := $d$space 6
grid *c *c
row frame height=24 pad=1.2 "Düzenleyen\n{Duzenleyen}" "Onaylayan" always
$d$;

    foot text := $d$
band foot
space 2
rule color=C8CCD2
grid * 30r
row size=7 color=566173 pad=1 "{Baslik} {No}  ·  Basım: {BasimZamani:datetime} {Kullanici}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$;

    letter text := $d$<html><head><meta charset="utf-8"></head><body style="font-family: Verdana, Arial; font-size: 10pt">
<p>Sayın {{Cari.Unvan}},</p>
<p>{{Tarih}} tarihli, {{No}} numaralı {{Baslik}} aşağıdadır.</p>
<table cellpadding="4" border="1" style="border-collapse: collapse">
<tr><th>Mal / Hizmet</th><th>Miktar</th><th>Birim Fiyat</th><th>Tutar</th></tr>
{{#Kalemler}}<tr><td>{{Ad}}</td><td align="right">{{Miktar}} {{Birim}}</td><td align="right">{{Fiyat}}</td><td align="right">{{Tutar}}</td></tr>
{{/Kalemler}}</table>
<p>Ara toplam: {{AraToplam}}<br>KDV: {{Kdv}}<br><b>Ödenecek tutar: {{Odenecek}} {{ParaBirimi}}</b></p>
<p>{{Firma.Unvan}}</p>
</body></html>
$d$;

    label text := $d$page 100 50 5 3 5 3
font 9

band line Etiketler
text bold size=11 height=11 always "{Ad}[\n{Yapilandirma}]"
text center height=5 always "{Kod}[  ·  {Miktar} {Birim}][  ·  Depo {Depo}]"
barcode code128 80 15 center "{Barkod}"
text center "[Seri No: {SeriNo}  ][{SeriAciklama}  ][Belge: {No}]"
$d$;
    kind record;
begin
    for kind in select * from (values
        (1, 'FATURA', 'Satış faturası', priced || payable || signed),
        (2, 'FATURA', 'Alış faturası', priced),
        (3, 'IRSALIYE', 'Sevk irsaliyesi', goods || handed),
        (4, 'IRSALIYE', 'Alış irsaliyesi', goods || handed),
        (5, 'SIPARIS', 'Müşteri siparişi', priced || agreed),
        (6, 'SIPARIS', 'Satıcı siparişi', priced || agreed),
        (7, 'TRANSFER', 'Depolar arası transfer', goods || handed),
        (8, 'AMBAR', 'Ambar fişi', goods || handed),
        (25, 'TALEP', 'Satış talebi', goods || agreed),
        (26, 'TALEP', 'Satın alma talebi', goods || agreed),
        (27, 'TEKLIF', 'Satış teklifi', priced || agreed),
        (28, 'TEKLIF', 'Satın alma teklifi', priced || agreed)) as kinds (module, name, description, body)
    loop
        call ship_design(kind.module, kind.name, kind.description, head || kind.body || foot);
    end loop;
    call ship_design(1, 'MEKTUP', 'Satış faturası, e-posta metni', letter);
    call ship_design(24, 'ETIKET', 'Kalem ve seri etiketi', label);
    call ship_design(109, 'RISKLI', 'Riskli malzeme etiketi', $d$page 100 50 5 3 5 3
band head
text bold size=16 center frame pad=2 "DİKKAT: RİSKLİ MALZEME"
space 2
text bold size=11 center "{Ad}"
text center "{Kod}"
text center size=9 pad=1 "{Uyari}"
text center size=7 "{Firma.Unvan}"
$d$);
end
$designs$;
