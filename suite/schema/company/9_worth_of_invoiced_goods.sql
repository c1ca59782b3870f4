-- The chart beside an invoice adds up what goods cost without VAT and with their discounts, also where the company keeps gross prices.
update dwveriseti set vtsorgu = 'FATUIRS_CARI_KODU "STHAR_ACIKLAMA", STSABIT_STOK_KODU "Stok Kodu", SUM(CASE FATUIRS_FTIRSIP WHEN ''1'' THEN STHAR_NETTUT END) "Çıkan",
        SUM(CASE FATUIRS_FTIRSIP WHEN ''2'' THEN STHAR_NETTUT END) "Giren"
        FROM HIZMETFATURAKALEM WHERE STHAR_MIKTAR1 <> 0 GROUP BY FATUIRS_CARI_KODU, STSABIT_STOK_KODU ORDER BY STSABIT_STOK_KODU'
where kod = 'CARISTOK' and regexp_replace(vtsorgu, '\s+', ' ', 'g') = 'STHAR_ACIKLAMA, STOK_KODU "Stok Kodu", SUM(CASE STHAR_GCKOD WHEN ''C'' THEN STHAR_GCMIK * STHAR_NF END) "Çıkan", '
    'SUM(CASE STHAR_GCKOD WHEN ''G'' THEN STHAR_GCMIK * STHAR_NF END) "Giren" FROM STHARTAMAM WHERE STHAR_FTIRSIP IN (''1'', ''2'') GROUP BY STHAR_ACIKLAMA, STOK_KODU ORDER BY STOK_KODU';
