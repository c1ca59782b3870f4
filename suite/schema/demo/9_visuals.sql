-- Beside an invoice: the customer's movements as a list, and what he bought as a chart.
update dwveriseti set kod = 'CARIHAR', verikaynagi = 0,
    vtsorgu = 'TARIH "Tarih", BELGE_NO "Belge No", BORC "Borç", ALACAK "Alacak", CARI_KOD FROM CAHAR ORDER BY TARIH DESC, INC_KEY_NUMBER DESC'
where vtobjadi = 'CAHAR' and vtsorgu is null;
update dwveriseti set kod = 'CARISTOK', verikaynagi = 0,
    vtsorgu = 'STHAR_ACIKLAMA, STOK_KODU, SUM(STHAR_GCMIK * STHAR_NF) TUTAR FROM STHAR WHERE STHAR_FTIRSIP IN (''1'', ''2'') GROUP BY STHAR_ACIKLAMA, STOK_KODU ORDER BY 3 DESC'
where vtobjadi = 'STHAR' and vtsorgu is null;
update dwgorsel set gorseltipi = 5 where kod = 'CARIHAR';
update dwgorsel set gorseltipi = 3, gorseladi = 'Stoklara göre fatura tutarı', baslik = 'Stoklara göre fatura tutarı',
    baslik_sahasi = 'STOK_KODU', sahalar1 = 'TUTAR', ysahabaslik = 'TL'
where kod = 'CARISTOK';
