-- Documents of each kind with their customer, notes and names, for lists: NLDVSFAT has the sales invoices, and so on.
do $$
declare kind record;
begin
    for kind in select * from (values
        ('nldvsfat', 'fatuirs', '1'), ('nldvafat', 'fatuirs', '2'), ('nldvsirs', 'fatuirs', '3'), ('nldvairs', 'fatuirs', '4'),
        ('nldvmsip', 'sipamas', '6'), ('nldvssip', 'sipamas', '7'),
        ('nldvatal', 'teklifmas', 'C'), ('nldvatek', 'teklifmas', 'D'), ('nldvstal', 'teklifmas', 'G'), ('nldvstek', 'teklifmas', 'H')) as k(name, source, letter)
    loop
        execute format($view$
            create view %I as
            select b.fatirs_no, b.tarih, b.cari_kodu, c.cari_isim, b.aciklama,
                   b.bruttutar - coalesce(b.sat_iskt, 0) - coalesce(b.mfaz_iskt, 0) - coalesce(b.gen_isk1t, 0) - coalesce(b.gen_isk2t, 0) - coalesce(b.gen_isk3t, 0) as net_toplam,
                   b.kdv, b.geneltoplam, b.doviztip, b.doviztut, b.odemetarihi, b.odemegunu, b.siparis_test, b.tipi, b.kod1, b.kod2,
                   c.grup_kodu, c.rapor_kodu1, c.rapor_kodu2, b.bruttutar, b.sat_iskt, b.mfaz_iskt,
                   b.gen_isk1o, b.gen_isk1t, b.gen_isk2o, b.gen_isk2t, b.gen_isk3o, b.gen_isk3t, b.toplam_mik, b.yuvarlama,
                   b.cari_kod2, b.pla_kodu, b.ks_kodu, b.proje_kodu, p.proje_aciklama, b.kosulkodu as kosul_kodu, b.onaytipi, b.onaynum,
                   e.acik1, e.acik2, e.acik3, e.acik4, e.acik5, e.acik6, e.acik7, e.acik8, e.acik9, e.acik10
            from %I b
            left join casabit c on c.cari_kod = b.cari_kodu
            left join proje p on p.proje_kodu = b.proje_kodu
            left join fatuek e on e.fkod = b.ftirsip and e.fatirsno = b.fatirs_no and e.ckod = b.cari_kodu
            where b.ftirsip = %L and b.update_kodu is distinct from 'Y'$view$, kind.name, kind.source, kind.letter);
    end loop;
end $$;
