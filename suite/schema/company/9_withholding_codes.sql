-- What buyers withhold of the VAT, by kind of work: special codes 2 with their shares and the authority's codes. A company that has codes of its own keeps them.
create temp table withheld on commit drop as select * from (values
    ('B', 7, 615, 'Baskı ve basım'), ('D', 9, 602, 'Danışmanlık, denetim, proje'), ('E', 5, 604, 'Yemek servisi'), ('G', 9, 607, 'Özel güvenlik'),
    ('I', 9, 606, 'İşgücü temini'), ('M', 7, 603, 'Makine ve taşıt bakımı'), ('N', 2, 624, 'Yük taşımacılığı'), ('R', 3, 625, 'Ticari reklam'),
    ('S', 5, 614, 'Servis taşımacılığı'), ('T', 9, 612, 'Temizlik'), ('Y', 4, 601, 'Yapım işleri')) as work (code, share, official, name)
where current_schema not in ('demo', 'ortak') and not exists (select from tbltevkifatkod) and not exists (select from tblozelkod2)
    and 2 = (select count(*) from tblmuplan where hesap_kodu in ('136-01-001', '360-03-001') and agm = 'M');
insert into tblozelkod2 (ozelkod, aciklama) select code, name || ' tevkifatı' from withheld;
insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, alis_hesap_kodu, pay, payda, i_yedek3, aciklama)
select code, -1, -1, '136-01-001', '360-03-001', share, 10, official, name from withheld;
drop table withheld;
