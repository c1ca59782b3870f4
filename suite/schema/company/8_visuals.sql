-- Beside an invoice: the customer's movements as a list, and the goods invoiced to him and by him as a chart.
do $visuals$ begin
    if exists (select from dwgorsel) then return; end if;
    insert into dwveriseti (kod, aciklama, vtobjadi, vtobjsaha, verikaynagi, vtsorgu) values
        ('CARIHAR', 'Cari hareketleri', 'CAHAR', 'TARIH;BELGE_NO;ACIKLAMA;BORC;ALACAK', 0,
         'TARIH "Tarih", BELGE_NO "Belge No", BORC "Borç", ALACAK "Alacak", CARI_KOD "CARI_KOD" FROM CAHAR ORDER BY TARIH DESC, INC_KEY_NUMBER DESC'),
        ('CARISTOK', 'Stok hareketleri', 'STHAR', 'STHAR_TARIH;FISNO;STOK_KODU;STHAR_GCMIK;STHAR_NF', 0,
         'STHAR_ACIKLAMA, STOK_KODU, SUM(CASE STHAR_GCKOD WHEN ''C'' THEN STHAR_GCMIK * STHAR_NF END) CIKAN,
        SUM(CASE STHAR_GCKOD WHEN ''G'' THEN STHAR_GCMIK * STHAR_NF END) GIREN
        FROM STHARTAMAM WHERE STHAR_FTIRSIP IN (''1'', ''2'') GROUP BY STHAR_ACIKLAMA, STOK_KODU ORDER BY STOK_KODU');
    insert into dwgorsel (kod, gorseladi, baslik, gorseltipi, baslik_sahasi, sahalar1, ysahabaslik, verisetiid)
    select visual.*, (select inckeyno from dwveriseti where kod = visual.kod) from (values
        ('CARIHAR', 'Cari hareketleri', 'Cari hareketleri', 5, null, null, null),
        ('CARISTOK', 'Stoklara göre fatura tutarı', 'Stoklara göre fatura tutarı', 3, 'STOK_KODU', 'CIKAN,GIREN', 'TL'))
        as visual (kod, name, title, kind, labels, amounts, axis) order by kod;
    insert into formgorsel (formname, gorselid, datatip) select 'GnlFatFrm', inckeyno, 0 from dwgorsel order by inckeyno;
    insert into formgorselkisit (formgorselid, saha, operator, kaynak, kisitdegeri)
    select f.inckeyno, case g.kod when 'CARIHAR' then 'CARI_KOD' else 'STHAR_ACIKLAMA' end, 'EQ', 0, 'CariKod'
    from formgorsel f join dwgorsel g on g.inckeyno = f.gorselid order by f.inckeyno;
end $visuals$;
