-- Notes (12) and slips of cheques and notes (16). Their fields are made in suite/designs/cheque_designs.cpp.
call ship_design(12, 'SENET', 'Emre muharrer senet', $d$page 210 148 12 10 12 8
font 9

band head
grid 30c 30c *c 32c 42r
row bold fill=ECEEF2 pad=1.2 frame "Ödeme Günü" "Düzenleme Günü" "Senet No" "Seri No" "Tutar"
row bold frame pad=1.8 size=10 always "{Vade}" "{Duzenleme}" "{No}" "{Seri}" "[{DovizTutari} {Doviz}\n]{Tutar} {ParaBirimi}"
space 5
text size=10 pad=1 "İşbu emre muharrer senedim mukabilinde {Vade} tarihinde Sayın {Firma.Unvan} veya emruhavalesine yukarıda yazılı yalnız {Yaziyla} ödeyeceğim."
text size=10 pad=1 "Bedeli malen alınmıştır. Vadesinde ödenmediği takdirde[ {Firma.Il}] mahkemelerinin ve icra dairelerinin yetkisini şimdiden kabul ederim."
space 5
column 0 112
  text bold size=7 color=566173 "ÖDEYECEK"
  text bold size=11 "{Borclu}"
  text if=Kendisi "{Cari.Adres}"
  text if=Kendisi "[{Cari.Ilce} / ]{Cari.Il}"
  text "[T.C. Kimlik No: {Borclu.TCKN}    ][Vergi No: {Borclu.VKN}]"
  text "Ödeme Yeri: {Banka}[ {Sube}]"
  space 2
  text bold size=7 color=566173 if=Kefil "KEFİL"
  text each=Kefiller "{Ad}[  T.C. Kimlik No: {TCKN}]"
column 118 68
  grid *
  row center frame height=30 pad=1.2 "İmza"
below

band foot
rule color=8A94A3
grid * 60r
row size=7 color=566173 pad=0.8 always "{Firma.Unvan}" "[Bordro {BordroNo}]"
$d$);

call ship_design(16, 'BORDRO', 'Çek ve senet bordrosu', $d$page 210 297 12 10 10 10
font 8.5

band head
column 0 108
  text bold size=13 "{Firma.Unvan}"
  text bold "{Firma.Sube}"
  text "{Firma.Adres}"
  text "[{Firma.Ilce} / ]{Firma.Il}"
  text "[{Firma.VergiDairesi} V.D.  ][{Firma.VKN}]"
column 112 76
  text bold size=13 right "{Baslik:upper}"
  space 2
  grid 24 *r
  row bold "Bordro No" "{No}"
  row "Tarih" "{Tarih}"
  row "Proje" "{Proje}"
below
space 4
text size=7 color=566173 unless=Verildi "TESLİM EDEN"
text size=7 color=566173 if=Verildi "TESLİM ALAN"
text bold size=10 "{Cari.Unvan} ({Cari.Kod})"
text "{Cari.Adres}"
text "[{Cari.Ilce} / ]{Cari.Il}"
text "[{Cari.VergiDairesi} V.D.  ][{Cari.VKN}  ][T.C. Kimlik No: {Cari.TCKN}]"
space 3
grid 8r 28 18 * 49 25r 24r
row bold fill=ECEEF2 pad=1.2 unless=Senet "No" "Çek No" "Vade" "Asıl Borçlu" "Banka, Hesap ve Seri No" "Döviz Tutarı" "Tutar"
row bold fill=ECEEF2 pad=1.2 if=Senet "No" "Senet No" "Vade" "Asıl Borçlu" "Ödeme Yeri" "Döviz Tutarı" "Tutar"
rule

band line Kalemler
row pad=1 "{Sira}" "{No}" "{Vade}" "{Borclu}" "{Banka}[ {Sube}][\n{Hesap}][\nSeri No {Seri}]" "[{DovizTutari} {Doviz}]" "{Tutar}"
rule color=C8CCD2

band carried
grid * 30r
row bold pad=1 "Nakli Yekûn" "{Nakil.Tutar}"

band closing
space 2
grid * 30r 36r
row bold pad=1 always "Yalnız {Yaziyla}" "Toplam {Adet} adet" "{Toplam} {ParaBirimi}"
row pad=0.5 each=Dovizler "" "{Doviz}" "{DovizToplami}"
row pad=0.5 "" "Ortalama Vade" "{OrtalamaVade}"
space 3
text "{Aciklama1}"
text "{Aciklama2}"
text "{Aciklama3}"
space 12
grid *c *c
row "Teslim Eden" "Teslim Alan"

band foot
rule color=8A94A3
grid * 40r
row size=7 color=566173 pad=0.8 always "{Baslik} {No}" "Sayfa {Sayfa} / {SayfaAdedi}"
$d$);

call ship_design(16, 'EPOSTA', 'Çek ve senet bordrosu, e-posta metni', $d$<html><head><meta charset="utf-8"></head><body style="font-family: Verdana, Arial; font-size: 10pt">
<p>Sayın {{Cari.Unvan}},</p>
<p>{{Tarih}} tarihli, {{No}} numaralı bordro ile teslim ettiğiniz çek ve senetler aşağıdadır.</p>
<table cellpadding="4" border="1" style="border-collapse: collapse">
<tr><th>No</th><th>Vade</th><th>Asıl Borçlu</th><th>Banka / Ödeme Yeri</th><th>Seri No</th><th>Döviz Tutarı</th><th>Tutar</th></tr>
{{#Kalemler}}<tr><td>{{No}}</td><td>{{Vade}}</td><td>{{Borclu}}</td><td>{{Banka}}</td><td>{{Seri}}</td><td align="right">{{DovizTutari:blank}} {{Doviz}}</td><td align="right">{{Tutar}}</td></tr>
{{/Kalemler}}</table>
<p>Toplam {{Adet}} adet: <b>{{Toplam}} {{ParaBirimi}}</b><br>Ortalama vade: {{OrtalamaVade}}</p>
<p>{{Firma.Unvan}}</p>
</body></html>
$d$);
