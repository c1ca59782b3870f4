-- The tax authority's lists. TIP: 1 special bases, 2 exemptions, 3 partial exemptions, 4 withholding, 5 special consumption tax.
-- A code has three digits at the start of its line. What a company has written itself stays.
insert into tblefatozelkod (tip, kod, aciklama)
select list, left(line, 3)::int, substr(line, 5) from (values
(1, $$801 Milli Piyango, Spor Toto ve benzeri oyunlar
802 At yarışları ve diğer müşterek bahis ve talih oyunları
803 Profesyonel sanatçıların ve sporcuların yer aldığı gösteri, konser, maç ve yarışmalar
804 Gümrük depolarında ve müzayede mahallerinde yapılan satışlar
805 Altından mamul veya altın içeren ziynet eşyaları ile sikke altınların teslimi
806 Tütün mamulleri ve bazı alkollü içkiler
807 Gazete, dergi ve benzeri süreli yayınlar
808 Gümüşten mamul veya gümüş içeren ziynet eşyaları ile sikke gümüşlerin teslimi
809 Şehir içi yolcu taşımacılığı bilet ve kartlarının bayilerce satışı
810 Ön ödemeli elektronik haberleşme hizmetleri
811 TŞOF tarafından araç plakaları ile sürücü kurslarında kullanılan evrakın teslimi
812 KDV uygulanmadan alınan ikinci el motorlu kara taşıtı veya taşınmaz teslimi$$),
(2, $$001 Diplomatik istisna
301 11/1-a Mal ihracatı
302 11/1-a Hizmet ihracatı
303 11/1-a Roaming hizmetleri
304 13/a Deniz, hava ve demiryolu taşıma araçlarının teslimi, inşa, tadil, bakım ve onarımları
305 13/b Deniz ve hava taşıma araçları için liman ve hava meydanlarında yapılan hizmetler
306 13/c Petrol aramaları ile petrol boru hatlarının inşa ve modernizasyonu
307 13/c Maden arama; altın, gümüş ve platin madenlerinde işletme, zenginleştirme ve rafinaj
308 13/d Teşvikli yatırım mallarının teslimi
309 13/e Liman ve hava meydanlarının inşası, yenilenmesi ve genişletilmesi
310 13/f Ulusal güvenlik amaçlı teslim ve hizmetler
311 14/1 Uluslararası taşımacılık
312 15/a Diplomatik organ ve misyonlara yapılan teslim ve hizmetler
313 15/b Uluslararası kuruluşlara yapılan teslim ve hizmetler
314 19/2 Uluslararası anlaşmalar kapsamındaki istisnalar
315 14/3 İhraç konusu eşyayı taşıyan araçlara yapılan motorin teslimleri
316 11/1-a Serbest bölgelerdeki müşteriler için yapılan fason hizmetler
317 17/4-s Engellilerin kullandığı araç, gereç ve bilgisayar programları
318 Geçici 29 Yap-işlet-devret modeliyle gerçekleştirilen projeler
319 13/g Başbakanlık merkez teşkilatına yapılan araç teslimleri
320 Geçici 16 İstanbul Proje Koordinasyon Birimine yapılan teslim ve hizmetler
321 Geçici 26 Birleşmiş Milletler ve NATO temsilciliklerine yapılan teslim ve hizmetler
322 11/1-a Türkiye'de ikamet etmeyenlere özel fatura ile yapılan teslimler (bavul ticareti)
323 13/ğ Ürün senetlerinin ihtisas veya ticaret borsaları aracılığıyla ilk teslimi
324 13/h Türkiye Kızılay Derneğine yapılan ve derneğin yaptığı teslim ve hizmetler
325 13/ı Yem teslimleri
326 13/ı Tescil edilmiş gübrelerin teslimi
327 13/ı Gübrelerin hammaddelerinin gübre üreticilerine teslimi
328 13/i Konut veya iş yeri teslimleri
329 FATİH projesi kapsamında Milli Eğitim Bakanlığına yapılan teslim ve hizmetler
330 13/j Organize sanayi bölgeleri ile küçük sanayi sitelerinin inşası
331 13/m Ar-Ge, yenilik ve tasarımda kullanılacak yeni makine ve teçhizat teslimleri
332 Geçici 39 İmalat sanayiinde kullanılacak yeni makine ve teçhizat teslimleri
333 13/k Kamuya bağışlanan tesislerin inşası
334 13/l Yabancılara verilen sağlık hizmetleri
335 13/n Basılı kitap ve süreli yayınların teslimleri
336 Geçici 40 UEFA müsabakaları kapsamındaki teslim ve hizmetler
337 TürkAkım gaz boru hattı anlaşması kapsamındaki gaz taşıma hizmetleri
338 11/1-a Mikro ihracat
339 Yatırım teşvik belgesi kapsamındaki inşaat işlerine ilişkin teslim ve hizmetler
340 Elektrik motorlu taşıtların geliştirilmesine yönelik mühendislik hizmetleri
341 Afetzedelere bağışlanacak konutların inşası
342 Genel bütçeli kamu idarelerine bağışlanacak taşınmazların inşası
343 Kamu idarelerine bağışlanacak konutların yabancı devlet kurumlarına teslimi
344 Gelir İdaresinin 344 numaralı istisnası
350 Diğerleri
351 KDV - istisna olmayan diğer
501 Türkiye'de ikamet etmeyenlere KDV hesaplanarak yapılan satışlar (yolcu beraberi eşya)
555 KDV oran kontrolüne tabi olmayan satışlar
701 11/1-c kapsamındaki ihraç kayıtlı satış
702 DİİB ve geçici kabul rejimi kapsamındaki satışlar
703 4760 sayılı ÖTV Kanununun 8/2 maddesi kapsamındaki ihraç kayıtlı satış
704 11/1-c ve 4760 sayılı ÖTV Kanununun 8/2 maddesi kapsamındaki ihraç kayıtlı satış$$),
(3, $$201 17/1 Kültür ve eğitim amacı taşıyan işlemler
202 17/2-a Sağlık, çevre ve sosyal yardım amaçlı işlemler
204 17/2-c Yabancı diplomatik organ ve hayır kurumlarının bağışlarıyla ilgili alışlar
205 17/2-d Taşınmaz kültür varlıklarına ilişkin teslimler ve mimarlık hizmetleri
206 17/2-e Mesleki kuruluşların işlemleri
207 17/3 Askeri fabrika, tersane ve atölyelerin işlemleri
208 17/4-c Birleşme, devir, dönüşüm ve bölünme işlemleri
209 17/4-e Banka ve sigorta muameleleri vergisi kapsamına giren işlemler
211 17/4-h Zirai amaçlı su teslimleri ile köylerin içme suyu teslimleri
212 17/4-ı Serbest bölgelerde verilen hizmetler
213 17/4-j Boru hattı ile yapılan petrol ve gaz taşımacılığı
214 17/4-k Organize sanayi bölgelerindeki arsa ve iş yeri teslimleri, konut kooperatiflerinin üyelerine teslimleri
215 17/4-l Varlık yönetim şirketlerinin işlemleri
216 17/4-m Tasarruf Mevduatı Sigorta Fonunun işlemleri
217 17/4-n Basın-Yayın ve Enformasyon Genel Müdürlüğüne verilen haber hizmetleri
218 17/4-o Gümrük antrepoları, geçici depolama yerleri ve vergisiz mağazalarla ilgili hizmetler
219 17/4-p Hazine ve Arsa Ofisi Genel Müdürlüğünün işlemleri
220 17/4-r İki tam yıl süreyle sahip olunan taşınmaz ve iştirak hisseleri satışları
221 Geçici 15 Konut yapı kooperatifleri ile belediyelere verilen inşaat taahhüt hizmetleri
223 Geçici 20/1 Teknoloji geliştirme bölgelerinde yapılan işlemler
225 Geçici 23 Milli Eğitim Bakanlığına yapılan bilgisayar bağışları
226 17/2-b Özel okul ve üniversitelerin bedelsiz eğitim ve öğretim hizmetleri
227 17/2-b Kanunların gösterdiği gerek üzerine bedelsiz yapılan teslim ve hizmetler
228 17/2-b Kanunun 17/1 maddesinde sayılan kurumlara bedelsiz yapılan teslimler
229 17/2-b Gıda bankacılığı yapan dernek ve vakıflara bağışlanan maddeler
230 17/4-g Külçe altın, külçe gümüş ve kıymetli taşların teslimi
231 17/4-g Metal, plastik, lastik, kauçuk, kâğıt ve cam hurda ve atıkların teslimi
232 17/4-g Döviz, para, damga pulu, değerli kâğıtlar, hisse senedi ve tahvil teslimleri
233 Gelir İdaresinin 233 numaralı kısmi istisnası
234 17/4-ş Konut finansmanı amacıyla teminat gösterilen ve ipotek konulan konutların teslimi
235 16/1-c Transit, antrepo, geçici depolama ve serbest bölge hükümlerine tabi malların teslimi
236 19/2 Uluslararası anlaşmalar kapsamındaki istisnalar (iade hakkı tanınmayan)
237 17/4-t Ürün senetlerinin ilk teslimlerinden sonraki teslimleri
238 17/4-u Varlıkların varlık kiralama şirketlerine devri, kiralanması ve geri devri
239 17/4-y Taşınmazların finansal kiralama şirketlerine devri, kiralanması ve geri devri
240 17/4-z Patentli veya faydalı model belgeli buluşlara ilişkin gayri maddi haklar
241 TürkAkım gaz boru hattı anlaşmasının 9/b maddesindeki hizmetler
242 17/4-ö İthalat, ihracat ve transit mallar için verilen ardiye, depolama ve terminal hizmetleri
250 Diğerleri$$),
(4, $$601 Yapım işleri ile birlikte verilen mühendislik, mimarlık ve etüt - proje hizmetleri
602 Etüt, plan - proje, danışmanlık, denetim ve benzeri hizmetler
603 Makine, teçhizat, demirbaş ve taşıtlara ait tadil, bakım ve onarım hizmetleri
604 Yemek servis hizmeti
605 Organizasyon hizmeti
606 İşgücü temin hizmetleri
607 Özel güvenlik hizmeti
608 Yapı denetim hizmetleri
609 Fason tekstil ve konfeksiyon, çanta ve ayakkabı dikim işleri
610 Turistik mağazalara müşteri bulma hizmetleri
611 Spor kulüplerinin yayın, reklam ve isim hakkı gelirleri
612 Temizlik hizmeti
613 Çevre ve bahçe bakım hizmetleri
614 Servis taşımacılığı hizmeti
615 Her türlü baskı ve basım hizmetleri
616 Diğer hizmetler
617 Hurda metalden elde edilen külçe teslimleri
618 Diğer bakır, çinko, alüminyum ve kurşun külçe teslimleri
619 Bakır, çinko, alüminyum ve kurşun ürünlerinin teslimi
620 İstisnadan vazgeçenlerin hurda ve atık teslimi
621 Hurda ve atıklardan elde edilen hammadde teslimi
622 Pamuk, tiftik, yün ve yapağı ile ham post ve deri teslimleri
623 Ağaç ve orman ürünleri teslimi
624 Yük taşımacılığı hizmeti
625 Ticari reklam hizmetleri
626 Diğer teslimler
627 Demir - çelik ürünlerinin teslimi$$),
(5, $$101 İhracat istisnası
102 Diplomatik istisna
103 Askeri amaçlı istisna
104 Petrol arama faaliyetlerinde bulunanlara yapılan teslimler
105 Uluslararası anlaşmadan doğan istisna
106 Diğer istisnalar
107 7/a maddesi kapsamında yapılan teslimler
108 Geçici 5. madde kapsamında yapılan teslimler
151 ÖTV - istisna olmayan diğer$$)) as lists (list, lines), regexp_split_to_table(lines, '\n') line
on conflict do nothing;

-- Where the buyer withholds the whole VAT, the kinds of work have codes of their own: 801 to 825, without the two "others".
insert into tblefatozelkod (tip, kod, aciklama)
select 4, 800 + row_number() over (order by kod), aciklama || ' (tam tevkifat)' from tblefatozelkod
where tip = 4 and kod between 601 and 627 and kod not in (616, 626)
on conflict do nothing;
