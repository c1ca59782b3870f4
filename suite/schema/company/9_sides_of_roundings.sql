-- What rounding costs is an expense, what it brings an income. Companies of earlier versions began with the two accounts the other way round.
update tblparam set yuvarlama_kodu = '689-01-001', yuvarlama_kodu_alacak = '679-01-001'
where yuvarlama_kodu = '679-01-001' and yuvarlama_kodu_alacak = '689-01-001';
update tblmuhaprm set yuvhesapkodu = '689-01-001', ayuvhesapkodu = '679-01-001'
where yuvhesapkodu = '679-01-001' and ayuvhesapkodu = '689-01-001';
