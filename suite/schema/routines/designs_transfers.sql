-- Transfers (21). Their fields are made in module/banking/engine/transfer_print/transfer_print.cpp.
call ship_design(21, 'HAVALE', 'Havale / EFT fişi', $d$page 210 297 15 10 10 10
font 9

band head
column 0 100
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
  text "{Firma.Adres}"
  text "[{Firma.Ilce} / ]{Firma.Il}"
column 105 80
  text bold size=13 right "{Baslik:upper}"
  text bold right color=B3261E if=TersKayit "TERS KAYIT"
  space 2
  grid 30 *r
  row bold "Referans No" "{No}"
  row "İşlem Tarihi" "{Tarih}"
  row "Valör Tarihi" "{Valor}"
  row "Dekont No" "{DekontNo}"
  row "Ters Referans No" "{TersNo}"
below
space 5
grid 25 * *
row bold fill=ECEEF2 pad=1.2 "" "Hesabımız" "Karşı Hesap"
row pad=1 "Hesap" "{Hesap.Ad}\n{Hesap.Kod}" "{Karsi.Ad}\n{Karsi.Kod}"
row pad=1 "Banka" "{Hesap.Banka}" "{Karsi.Banka}"
row pad=1 "Şube" "{Hesap.Sube}" "{Karsi.Sube}"
row pad=1 "Hesap No" "{Hesap.No}" "{Karsi.No}"
row pad=1 "IBAN" "{Hesap.IBAN}" "{Karsi.IBAN}"
rule color=C8CCD2
space 3
grid * 50r
row pad=1 if=Doviz "Döviz Tutarı" "{DovizTutar} {Doviz}"
row pad=1 "Kur" "{Kur}"
row pad=1 bold size=11 "Tutar" "{Tutar} {ParaBirimi}"

band line Masraflar
grid * 50r
row pad=1 "{Ad}" "{Tutar} {ParaBirimi}"

band closing
space 3
text "Yalnız {TutarYazi}"
text "Açıklama: {Aciklama}"
text "Proje: {Proje}"
space 14
grid *c *c *c
row "Hazırlayan" "Kontrol Eden" "Onaylayan"

band foot
rule color=8A94A3
grid * 40r
row size=7 color=566173 pad=0.8 always "{Baslik} {No}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$);
