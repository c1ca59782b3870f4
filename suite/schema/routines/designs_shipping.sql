-- Dispatch orders (22) and loading orders (23). Their fields are made in module/dispatch/engine/reports/print_fields.cpp.
do $designs$
declare
    head text := $d$page 210 297 15 10 10 10
font 8.5

band head
column 0 108
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
  text "{Firma.Adres}"
  text "[{Firma.Ilce} / ]{Firma.Il}"
column 117 68
  text bold size=14 right "{Baslik:upper}"
  text bold right color=B3261E if=Tamamlanmadi "TAMAMLANMAMIŞ BELGE"
  space 2
  grid 22 *r
  row bold "Belge No" "{No}"
  row "Tarih" "{Tarih}"
  row "Kod 1" "{Kod1}"
  row "Kod 2" "{Kod2}"
  row "Plaka" "{Kamyon}"
  row "Şoför" "{Sofor}"
below
space 3
grid 8r 22 * 40 30 11r 17r 11 17r
$d$;
    goods text := $d$row pad=1 "{Sira}" "{Kod}" "{Ad}[\n{Yapilandirma}][\n{EkAlan}][\n{Not}][\nMal fazlası: {MalFazlasi}]" "{TeslimUnvan}\n{TeslimKod}" $d$;
    closing text := $d$ "{Depo:blank}" "{Miktar}" "{Birim}" "{Agirlik:blank}"
rule color=C8CCD2

band closing
space 3
column 0 110
  text each=Notlar "{Not}"
column 117 68
  grid * 30r
  row pad=0.6 always "Kalem Sayısı" "{KalemSayisi}"
  row pad=0.6 bold "Toplam Ağırlık" "{ToplamAgirlik}"
  row pad=0.6 "Toplam Hacim" "{ToplamHacim}"
below
space 14
grid *c *c *c
$d$;
    foot text := $d$

band foot
rule color=8A94A3
grid * 40r
row size=7 color=566173 pad=0.8 always "{Baslik} {No}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$;
begin
    call ship_design(22, 'SEVKEMRI', 'Sevk emri', head
        || $d$row bold fill=ECEEF2 pad=1.2 "No" "Kod" "Mal" "Teslim Yeri" "Sipariş / Teslim" "Depo" "Miktar" "Birim" "Kg"
rule

band line Kalemler
$d$ || goods || $d$"{SiparisNo}[\n{TeslimTarihi}]"$d$ || closing || $d$row "Hazırlayan" "Onaylayan" "Depo Sorumlusu"$d$ || foot);
    call ship_design(23, 'YUKLEME', 'Yükleme emri', head
        || $d$row bold fill=ECEEF2 pad=1.2 "No" "Kod" "Mal" "Teslim Yeri" "Sipariş / Sevk" "Depo" "Miktar" "Birim" "Kg"
rule

band line Kalemler
$d$ || goods || $d$"{SiparisNo}\n{SevkNo}"$d$ || closing || $d$row "Hazırlayan" "Yükleyen" "Şoför"$d$ || foot);
end $designs$;
