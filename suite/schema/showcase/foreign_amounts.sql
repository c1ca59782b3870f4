-- Cheques, transfers and collections in foreign currencies.
update tblparam set doviz_takibi = 'E';
