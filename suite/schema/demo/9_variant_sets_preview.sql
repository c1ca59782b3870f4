-- The preview of assortments groups shoes by their colour.
update tblesnyapprof set c_yedek2 = 'E' where stok_kodu = 'AYK-001' and ozkod = 'RENK';
