-- Maintenance orders (43). Their fields are made in module/maintenance/engine/printing.cpp.
call ship_design(43, 'BAKIM', 'Bakım emri', $d$page 210 297 15 10 10 10
font 8.5

band head
column 0 108
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
column 117 68
  text bold size=14 right "BAKIM EMRİ"
  text bold right "{No}"
below
space 3
column 0 92
  grid 24 *
  row bold "Makine" "{Makine.Kod}[  {Makine.Ad}]"
  row "İstasyon" "{Makine.Istasyon}"
  row "Masraf merkezi" "{Makine.Masraf}"
  row "Sorumlu" "{Personel.Kod}[  {Personel.Ad}]"
  row "Arıza" "{Ariza.Kod}[  {Ariza.Ad}]"
column 101 84
  grid 24 *
  row bold "Durum" "{Durum}[ / {BakimDurumu}]"
  row "Talep" "{TalepTarihi:datetime}"
  row "Başlangıç" "{Baslangic:datetime}"
  row "Bitiş" "{Bitis:datetime}"
below
space 2
text "[Talep: {TalepAciklama}]"
text "[Yapılan: {BakimAciklama}]"
space 3
grid 12r 44 * 36 20r
row bold fill=ECEEF2 pad=1.2 "No" "İşlem" "Açıklama" "Durum" "Miktar"
rule

band line Satirlar
row bold pad=1 if=Islem "{Sira}" "{Islem}" "{Aciklama}" "{Durum}" ""
row pad=0.6 if=Stok "" "{Stok}" "{Ad}" "{Belge}" "{Miktar}"
row pad=0.6 if=Personel "" "{Personel}" "{Ad}" "" ""

band closing
space 14
grid *c *c *c
row "Sorumlu" "Bakımı Yapan" "Teslim Alan"

band foot
rule color=8A94A3
grid * 40r
row size=7 color=566173 pad=0.8 always "Bakım emri {No}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$);
