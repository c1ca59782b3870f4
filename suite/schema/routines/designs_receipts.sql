-- Receipts of collections and payments (18). Their fields are made in module/banking/rules/cards/receipt_print.cpp.
call ship_design(18, 'MAKBUZ', 'Tahsilat ve tediye makbuzu', $d$page 210 297 15 10 10 10
font 8.5

band head
column 0 108
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
  text "{Firma.Adres}"
  text "[{Firma.Ilce} / ]{Firma.Il}"
  text "[{Firma.VergiDairesi} V.D.  ][{Firma.VKN}]"
column 117 68
  text bold size=14 right "{Baslik:upper}"
  space 2
  grid 22 *r
  row bold "Belge No" "{No}"
  row "Tarih" "{Tarih}"
below
space 4
text size=7 color=566173 unless=Odeme "ÖDEYEN"
text size=7 color=566173 if=Odeme "ÖDENEN"
text bold size=10 "{Cari.Unvan} ({Cari.Kod})"
text "{Cari.Adres}"
text "[{Cari.Ilce} / ]{Cari.Il}"
text "[{Cari.VergiDairesi} V.D.  ][{Cari.VKN}]"
space 3
grid 8r 28 * 14r 32r 28r
row bold fill=ECEEF2 pad=1.2 "No" "Ödeme Şekli" "Açıklama" "Taksit" "Döviz Tutarı" "Tutar"
rule

band line Kalemler
row pad=1 "{Sira}" "{Tur}" "{Kod}[  {KartNo}][\n{Aciklama}]" "{Taksit:blank}" "[{DovizTutari} {Doviz}][\nKur {Kur}]" "{Tutar}"
rule color=C8CCD2

band closing
space 2
grid * 30r 34r
row pad=1 always "Yalnız {Yaziyla}" "Toplam" "{Toplam} {ParaBirimi}"
space 3
text unless=Odeme "Yukarıda dökümü bulunan tutar tahsil edilmiştir."
text if=Odeme "Yukarıda dökümü bulunan tutar ödenmiştir."
space 12
grid *c *c
row "Teslim Eden" "Teslim Alan"

band foot
rule color=8A94A3
grid * 40r
row size=7 color=566173 pad=0.8 always "{Baslik} {No}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$);
