-- Beside an invoice: the customer's movements as a list, and the goods invoiced to him and by him as a chart.
update dwveriseti set kod = 'CARIHAR', verikaynagi = 0,
    vtsorgu = 'TARIH "Tarih", BELGE_NO "Belge No", BORC "Borç", ALACAK "Alacak", CARI_KOD "CARI_KOD" FROM CAHAR ORDER BY TARIH DESC, INC_KEY_NUMBER DESC'
where vtobjadi = 'CAHAR' and vtsorgu is null;
update dwveriseti set kod = 'CARISTOK', verikaynagi = 0,
    vtsorgu = 'STHAR_ACIKLAMA, STOK_KODU, SUM(CASE STHAR_GCKOD WHEN ''C'' THEN STHAR_GCMIK * STHAR_NF END) CIKAN,
        SUM(CASE STHAR_GCKOD WHEN ''G'' THEN STHAR_GCMIK * STHAR_NF END) GIREN
        FROM STHARTAMAM WHERE STHAR_FTIRSIP IN (''1'', ''2'') GROUP BY STHAR_ACIKLAMA, STOK_KODU ORDER BY STOK_KODU'
where vtobjadi = 'STHAR' and vtsorgu is null;
update dwgorsel set gorseltipi = 5 where kod = 'CARIHAR';
update dwgorsel set gorseltipi = 3, gorseladi = 'Stoklara göre fatura tutarı', baslik = 'Stoklara göre fatura tutarı',
    baslik_sahasi = 'STOK_KODU', sahalar1 = 'CIKAN,GIREN', ysahabaslik = 'TL'
where kod = 'CARISTOK';

-- The draft of the invoice summary can be put on a form too, and restricted by the columns of its view.
update tblraportaslak set dbobject_name = 'FATANA' where modul_no = 1 and program_no = 25 and dbobject_name is null;
