-- The uniform chart of accounts: groups have two digits, main accounts three. "(-)" marks those that lessen their side.
create temp table chart on commit drop as
select split_part(line, ' ', 1) as code, substr(line, strpos(line, ' ') + 1) as name
from regexp_split_to_table($$10 Hazır değerler
100 Kasa
101 Alınan çekler
102 Bankalar
103 Verilen çekler ve ödeme emirleri (-)
108 Diğer hazır değerler
11 Menkul kıymetler
110 Hisse senetleri
111 Özel kesim tahvil, senet ve bonoları
112 Kamu kesimi tahvil, senet ve bonoları
118 Diğer menkul kıymetler
119 Menkul kıymetler değer düşüklüğü karşılığı (-)
12 Ticari alacaklar
120 Alıcılar
121 Alacak senetleri
122 Alacak senetleri reeskontu (-)
124 Kazanılmamış finansal kiralama faiz gelirleri (-)
126 Verilen depozito ve teminatlar
127 Diğer ticari alacaklar
128 Şüpheli ticari alacaklar
129 Şüpheli ticari alacaklar karşılığı (-)
13 Diğer alacaklar
131 Ortaklardan alacaklar
132 İştiraklerden alacaklar
133 Bağlı ortaklıklardan alacaklar
135 Personelden alacaklar
136 Diğer çeşitli alacaklar
137 Diğer alacak senetleri reeskontu (-)
138 Şüpheli diğer alacaklar
139 Şüpheli diğer alacaklar karşılığı (-)
15 Stoklar
150 İlk madde ve malzeme
151 Yarı mamuller - üretim
152 Mamuller
153 Ticari mallar
157 Diğer stoklar
158 Stok değer düşüklüğü karşılığı (-)
159 Verilen sipariş avansları
17 Yıllara yaygın inşaat ve onarım maliyetleri
170 Yıllara yaygın inşaat ve onarım maliyetleri
178 Yıllara yaygın inşaat enflasyon düzeltme hesabı
179 Taşeronlara verilen avanslar
18 Gelecek aylara ait giderler ve gelir tahakkukları
180 Gelecek aylara ait giderler
181 Gelir tahakkukları
19 Diğer dönen varlıklar
190 Devreden KDV
191 İndirilecek KDV
192 Diğer KDV
193 Peşin ödenen vergiler ve fonlar
195 İş avansları
196 Personel avansları
197 Sayım ve tesellüm noksanları
198 Diğer çeşitli dönen varlıklar
199 Diğer dönen varlıklar karşılığı (-)
22 Ticari alacaklar
220 Alıcılar
221 Alacak senetleri
222 Alacak senetleri reeskontu (-)
224 Kazanılmamış finansal kiralama faiz gelirleri (-)
226 Verilen depozito ve teminatlar
229 Şüpheli alacaklar karşılığı (-)
23 Diğer alacaklar
231 Ortaklardan alacaklar
232 İştiraklerden alacaklar
233 Bağlı ortaklıklardan alacaklar
235 Personelden alacaklar
236 Diğer çeşitli alacaklar
237 Diğer alacak senetleri reeskontu (-)
239 Şüpheli diğer alacaklar karşılığı (-)
24 Mali duran varlıklar
240 Bağlı menkul kıymetler
241 Bağlı menkul kıymetler değer düşüklüğü karşılığı (-)
242 İştirakler
243 İştiraklere sermaye taahhütleri (-)
244 İştirakler sermaye payları değer düşüklüğü karşılığı (-)
245 Bağlı ortaklıklar
246 Bağlı ortaklıklara sermaye taahhütleri (-)
247 Bağlı ortaklıklar sermaye payları değer düşüklüğü karşılığı (-)
248 Diğer mali duran varlıklar
249 Diğer mali duran varlıklar karşılığı (-)
25 Maddi duran varlıklar
250 Arazi ve arsalar
251 Yer altı ve yer üstü düzenleri
252 Binalar
253 Tesis, makine ve cihazlar
254 Taşıtlar
255 Demirbaşlar
256 Diğer maddi duran varlıklar
257 Birikmiş amortismanlar (-)
258 Yapılmakta olan yatırımlar
259 Verilen avanslar
26 Maddi olmayan duran varlıklar
260 Haklar
261 Şerefiye
262 Kuruluş ve örgütlenme giderleri
263 Araştırma ve geliştirme giderleri
264 Özel maliyetler
267 Diğer maddi olmayan duran varlıklar
268 Birikmiş amortismanlar (-)
269 Verilen avanslar
27 Özel tükenmeye tabi varlıklar
271 Arama giderleri
272 Hazırlık ve geliştirme giderleri
277 Diğer özel tükenmeye tabi varlıklar
278 Birikmiş tükenme payları (-)
279 Verilen avanslar
28 Gelecek yıllara ait giderler ve gelir tahakkukları
280 Gelecek yıllara ait giderler
281 Gelir tahakkukları
29 Diğer duran varlıklar
291 Gelecek yıllarda indirilecek KDV
292 Diğer KDV
293 Gelecek yıllar ihtiyacı stoklar
294 Elden çıkarılacak stoklar ve maddi duran varlıklar
295 Peşin ödenen vergiler ve fonlar
297 Diğer çeşitli duran varlıklar
298 Stok değer düşüklüğü karşılığı (-)
299 Birikmiş amortismanlar (-)
30 Mali borçlar
300 Banka kredileri
301 Finansal kiralama işlemlerinden borçlar
302 Ertelenmiş finansal kiralama borçlanma maliyetleri (-)
303 Uzun vadeli kredilerin ana para taksitleri ve faizleri
304 Tahvil ana para borç, taksit ve faizleri
305 Çıkarılmış bonolar ve senetler
306 Çıkarılmış diğer menkul kıymetler
308 Menkul kıymetler ihraç farkı (-)
309 Diğer mali borçlar
32 Ticari borçlar
320 Satıcılar
321 Borç senetleri
322 Borç senetleri reeskontu (-)
326 Alınan depozito ve teminatlar
329 Diğer ticari borçlar
33 Diğer borçlar
331 Ortaklara borçlar
332 İştiraklere borçlar
333 Bağlı ortaklıklara borçlar
335 Personele borçlar
336 Diğer çeşitli borçlar
337 Diğer borç senetleri reeskontu (-)
34 Alınan avanslar
340 Alınan sipariş avansları
349 Alınan diğer avanslar
35 Yıllara yaygın inşaat ve onarım hakedişleri
350 Yıllara yaygın inşaat ve onarım hakediş bedelleri
358 Yıllara yaygın inşaat enflasyon düzeltme hesabı
36 Ödenecek vergi ve diğer yükümlülükler
360 Ödenecek vergi ve fonlar
361 Ödenecek sosyal güvenlik kesintileri
368 Vadesi geçmiş, ertelenmiş veya taksitlendirilmiş vergi ve diğer yükümlülükler
369 Ödenecek diğer yükümlülükler
37 Borç ve gider karşılıkları
370 Dönem kârı vergi ve diğer yasal yükümlülük karşılıkları
371 Dönem kârının peşin ödenen vergi ve diğer yükümlülükleri (-)
372 Kıdem tazminatı karşılığı
373 Maliyet giderleri karşılığı
379 Diğer borç ve gider karşılıkları
38 Gelecek aylara ait gelirler ve gider tahakkukları
380 Gelecek aylara ait gelirler
381 Gider tahakkukları
39 Diğer kısa vadeli yabancı kaynaklar
391 Hesaplanan KDV
392 Diğer KDV
393 Merkez ve şubeler cari hesabı
397 Sayım ve tesellüm fazlaları
399 Diğer çeşitli yabancı kaynaklar
40 Mali borçlar
400 Banka kredileri
401 Finansal kiralama işlemlerinden borçlar
402 Ertelenmiş finansal kiralama borçlanma maliyetleri (-)
405 Çıkarılmış tahviller
407 Çıkarılmış diğer menkul kıymetler
408 Menkul kıymetler ihraç farkı (-)
409 Diğer mali borçlar
42 Ticari borçlar
420 Satıcılar
421 Borç senetleri
422 Borç senetleri reeskontu (-)
426 Alınan depozito ve teminatlar
429 Diğer ticari borçlar
43 Diğer borçlar
431 Ortaklara borçlar
432 İştiraklere borçlar
433 Bağlı ortaklıklara borçlar
436 Diğer çeşitli borçlar
437 Diğer borç senetleri reeskontu (-)
438 Kamuya olan ertelenmiş veya taksitlendirilmiş borçlar
44 Alınan avanslar
440 Alınan sipariş avansları
449 Alınan diğer avanslar
47 Borç ve gider karşılıkları
472 Kıdem tazminatı karşılığı
479 Diğer borç ve gider karşılıkları
48 Gelecek yıllara ait gelirler ve gider tahakkukları
480 Gelecek yıllara ait gelirler
481 Gider tahakkukları
49 Diğer uzun vadeli yabancı kaynaklar
492 Gelecek yıllara ertelenmiş veya terkin edilecek KDV
493 Tesise katılma payları
499 Diğer çeşitli uzun vadeli yabancı kaynaklar
50 Ödenmiş sermaye
500 Sermaye
501 Ödenmemiş sermaye (-)
502 Sermaye düzeltmesi olumlu farkları
503 Sermaye düzeltmesi olumsuz farkları (-)
52 Sermaye yedekleri
520 Hisse senetleri ihraç primleri
521 Hisse senedi iptal kârları
522 Maddi duran varlık yeniden değerleme artışları
523 İştirakler yeniden değerleme artışları
529 Diğer sermaye yedekleri
54 Kâr yedekleri
540 Yasal yedekler
541 Statü yedekleri
542 Olağanüstü yedekler
548 Diğer kâr yedekleri
549 Özel fonlar
57 Geçmiş yıllar kârları
570 Geçmiş yıllar kârları
58 Geçmiş yıllar zararları
580 Geçmiş yıllar zararları (-)
59 Dönem net kârı (zararı)
590 Dönem net kârı
591 Dönem net zararı (-)
60 Brüt satışlar
600 Yurt içi satışlar
601 Yurt dışı satışlar
602 Diğer gelirler
61 Satış indirimleri (-)
610 Satıştan iadeler (-)
611 Satış iskontoları (-)
612 Diğer indirimler (-)
62 Satışların maliyeti (-)
620 Satılan mamuller maliyeti (-)
621 Satılan ticari mallar maliyeti (-)
622 Satılan hizmet maliyeti (-)
623 Diğer satışların maliyeti (-)
63 Faaliyet giderleri (-)
630 Araştırma ve geliştirme giderleri (-)
631 Pazarlama, satış ve dağıtım giderleri (-)
632 Genel yönetim giderleri (-)
64 Diğer faaliyetlerden olağan gelir ve kârlar
640 İştiraklerden temettü gelirleri
641 Bağlı ortaklıklardan temettü gelirleri
642 Faiz gelirleri
643 Komisyon gelirleri
644 Konusu kalmayan karşılıklar
645 Menkul kıymet satış kârları
646 Kambiyo kârları
647 Reeskont faiz gelirleri
648 Enflasyon düzeltmesi kârları
649 Diğer olağan gelir ve kârlar
65 Diğer faaliyetlerden olağan gider ve zararlar (-)
653 Komisyon giderleri (-)
654 Karşılık giderleri (-)
655 Menkul kıymet satış zararları (-)
656 Kambiyo zararları (-)
657 Reeskont faiz giderleri (-)
658 Enflasyon düzeltmesi zararları (-)
659 Diğer olağan gider ve zararlar (-)
66 Finansman giderleri (-)
660 Kısa vadeli borçlanma giderleri (-)
661 Uzun vadeli borçlanma giderleri (-)
67 Olağan dışı gelir ve kârlar
671 Önceki dönem gelir ve kârları
679 Diğer olağan dışı gelir ve kârlar
68 Olağan dışı gider ve zararlar (-)
680 Çalışmayan kısım gider ve zararları (-)
681 Önceki dönem gider ve zararları (-)
689 Diğer olağan dışı gider ve zararlar (-)
69 Dönem net kârı (zararı)
690 Dönem kârı veya zararı
691 Dönem kârı vergi ve diğer yasal yükümlülük karşılıkları (-)
692 Dönem net kârı veya zararı
697 Yıllara yaygın inşaat enflasyon düzeltme hesabı
698 Enflasyon düzeltme hesabı
70 Maliyet muhasebesi bağlantı hesapları
700 Maliyet muhasebesi bağlantı hesabı
701 Maliyet muhasebesi yansıtma hesabı
71 Direkt ilk madde ve malzeme giderleri
710 Direkt ilk madde ve malzeme giderleri
711 Direkt ilk madde ve malzeme yansıtma hesabı
712 Direkt ilk madde ve malzeme fiyat farkı
713 Direkt ilk madde ve malzeme miktar farkı
72 Direkt işçilik giderleri
720 Direkt işçilik giderleri
721 Direkt işçilik giderleri yansıtma hesabı
722 Direkt işçilik ücret farkları
723 Direkt işçilik süre farkları
73 Genel üretim giderleri
730 Genel üretim giderleri
731 Genel üretim giderleri yansıtma hesabı
732 Genel üretim giderleri bütçe farkları
733 Genel üretim giderleri verimlilik farkları
734 Genel üretim giderleri kapasite farkları
74 Hizmet üretim maliyeti
740 Hizmet üretim maliyeti
741 Hizmet üretim maliyeti yansıtma hesabı
742 Hizmet üretim maliyeti fark hesapları
75 Araştırma ve geliştirme giderleri
750 Araştırma ve geliştirme giderleri
751 Araştırma ve geliştirme giderleri yansıtma hesabı
752 Araştırma ve geliştirme gider farkları
76 Pazarlama, satış ve dağıtım giderleri
760 Pazarlama, satış ve dağıtım giderleri
761 Pazarlama, satış ve dağıtım giderleri yansıtma hesabı
762 Pazarlama, satış ve dağıtım giderleri fark hesabı
77 Genel yönetim giderleri
770 Genel yönetim giderleri
771 Genel yönetim giderleri yansıtma hesabı
772 Genel yönetim gider farkları hesabı
78 Finansman giderleri
780 Finansman giderleri
781 Finansman giderleri yansıtma hesabı
782 Finansman giderleri fark hesabı
79 Gider çeşitleri
790 İlk madde ve malzeme giderleri
791 İşçi ücret ve giderleri
792 Memur ücret ve giderleri
793 Dışarıdan sağlanan fayda ve hizmetler
794 Çeşitli giderler
795 Vergi, resim ve harçlar
796 Amortismanlar ve tükenme payları
797 Finansman giderleri
798 Gider çeşitleri yansıtma hesapları
799 Üretim maliyet hesabı
900 Borçlu nazım hesaplar
901 Alacaklı nazım hesaplar$$, '\n') line;

-- The accounts that documents are posted to.
insert into chart values
    ('100-01-001', 'Merkez kasa'),
    ('101-01-001', 'Portföydeki çekler'),
    ('102-01-001', 'Bankalar, vadesiz hesap'),
    ('103-01-001', 'Verilen çekler'),
    ('108-01-001', 'POS alacakları'),
    ('120-01-001', 'Yurt içi alıcılar'),
    ('120-02-001', 'Yurt dışı alıcılar'),
    ('121-01-001', 'Portföydeki senetler'),
    ('136-01-001', 'Tevkif edilen KDV'),
    ('153-01-001', 'Ticari mallar'),
    ('157-02-001', 'Yoldaki ve şubedeki mallar'),
    ('191-01-001', 'İndirilecek KDV %1'),
    ('191-01-010', 'İndirilecek KDV %10'),
    ('191-01-020', 'İndirilecek KDV %20'),
    ('309-01-001', 'Firma kredi kartı'),
    ('320-01-001', 'Yurt içi satıcılar'),
    ('320-02-001', 'Yurt dışı satıcılar'),
    ('321-01-001', 'Borç senetleri'),
    ('360-01-001', 'Ödenecek özel tüketim vergisi'),
    ('360-02-001', 'Ödenecek stopaj'),
    ('360-02-002', 'Ödenecek SSDF'),
    ('391-01-001', 'Hesaplanan KDV %1'),
    ('391-01-010', 'Hesaplanan KDV %10'),
    ('391-01-020', 'Hesaplanan KDV %20'),
    ('393-01-001', 'Merkez ve şubeler cari hesabı'),
    ('600-01-001', 'Yurt içi satışlar'),
    ('601-01-001', 'Yurt dışı satışlar'),
    ('602-01-001', 'Nakliye gelirleri'),
    ('610-01-001', 'Satıştan iadeler'),
    ('679-01-001', 'Yuvarlama farkı gelirleri'),
    ('689-01-001', 'Yuvarlama farkı giderleri'),
    ('760-01-010', 'Pazarlama giderleri'),
    ('760-03-001', 'Nakliye giderleri'),
    ('770-01-010', 'Genel yönetim giderleri'),
    ('770-02-001', 'Havale ve EFT masrafları'),
    ('770-02-002', 'BSMV giderleri'),
    ('770-03-001', 'Müşavirlik giderleri'),
    ('780-01-001', 'Banka komisyonları');

insert into tblmugrup (grup_kod, grup_isim) select code, name from chart where length(code) = 2 on conflict do nothing;
insert into tblmuplan (hesap_kodu, hs_adi, agm, hs_grkod, calis_tip, calis_bag, hs_blkz)
select distinct on (account.code) account.code, account.name, account.kind, left(main.code, 2),
    case when (main.code ~ '^([127]|6[123568]|900)') <> (main.code < '6' and main.name like '%(-)') then 'B' else 'A' end, 'H', 'H'
from (select code, name, case length(code) when 3 then 'A' else 'M' end as kind from chart where length(code) > 2
    union all select left(code, 6), name, 'G' from chart where length(code) = 10) as account
join chart main on main.code = left(account.code, 3)
order by account.code, account.name
on conflict do nothing;
drop table chart;

-- The posting code of ordinary goods: every stock card names one.
insert into tblstmuhdetay (sube_kodu, muh_detaykod, satis_hesabi, satistan_iade, alis_hesabi, alistan_iade)
values (0, 1, '600-01-001', '610-01-001', '153-01-001', '153-01-001') on conflict do nothing;
