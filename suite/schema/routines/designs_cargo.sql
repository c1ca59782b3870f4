-- Labels of parcels that go to a carrier (49). Their fields are made in suite/designs/cargo_labels.cpp.
call ship_design(49, 'KARGO', 'Kargo etiketi', $d$page 100 150 6 6 6 6
font 10

band line Koliler
text bold size=17 height=9 always "{Kargo}"
rule color=8A94A3
space 2
text size=7 color=566173 "GÖNDEREN"
text bold "{Firma.Unvan}"
text "{Firma.Adres}"
text "[{Firma.Ilce} / ]{Firma.Il}"
space 4
text size=7 color=566173 "ALICI"
text bold size=13 "{Cari.Unvan}"
text size=11 height=14 always "{Cari.Adres}"
text bold size=12 "[{Cari.Ilce} / ]{Cari.Il}"
text "Tel: {Cari.Tel}"
space 4
barcode code128 88 24 center unless=BarkodResmi "{GonderiNo}"
picture 88 40 center if=BarkodResmi "{BarkodResmi}"
text bold center size=12 "{GonderiNo}"
space 2
rule color=8A94A3
grid * 26r
row pad=0.5 "Belge No: {No}" "{Tarih}"
row bold pad=0.5 "" "Koli {Koli} / {KoliSayisi}"
$d$);
